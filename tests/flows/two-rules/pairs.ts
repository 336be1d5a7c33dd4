/** Small pairs whose changes are known without comparing them. */
import type { NamedBytes } from '#bridge/native';
import type { Point, Rect, Size } from '#core/geometry';
import type { Slot } from '#core/slots';
import { gerberText, testPoint } from '#engines/cam/fixtures/boards';
import { compareDXFEntities, DXFParser } from '#engines/dxf';
import { dxfFile, record } from '#engines/dxf/fixtures/dxf-text';
import { textFile } from '#tests/bad-files/files';
import { compareDropped } from '#tests/bad-files/roads';
import type { App } from '#tests/driver';
import { openFiles } from '#tests/driver/compare';
import { drawing, greyScan } from '../../../src/features/compare/fixtures/drawings';
import { plateFile } from '../../../src/features/dxf-workbench/fixtures/plates';

export interface Change {
  /** Stays the same for as long as the change does. */
  name: string;
  /** Nothing when its layer is on no page. */
  page?: number;
  /** The revision that has it now; of a change in place, either. */
  slot: Slot;
  /** In that revision's own coordinates. */
  at: Point;
  /** What its row says, when the place does not tell it from others. */
  says?: string;
  /** What a report has to name when it leaves the change out. */
  layer?: string;
  /** It lies within the tolerance in force. */
  isTolerated?: boolean;
  /** Nobody has compared it, so no step that approves many rows may approve this one. */
  standsAlone?: boolean;
}

export interface Pair {
  /** Of the pages whose changes go by their place, in points, when others have another. */
  pageSize?: Size;
  open(app: App): Promise<unknown>;
  /** Given when one of them can be opened by itself, without a question. */
  files?: readonly NamedBytes[];
  /** Opens what a session file names but does not hold. */
  prepareForSession?(app: App, nameA: string): Promise<unknown>;
  changes(app: App): Promise<Change[]>;
  /** Whether a revision is no longer what its file holds. */
  isEdited?(app: App): Promise<boolean>;
  /** Files of the same kind that have nothing to do with these, or a later Rev B. */
  others?: readonly NamedBytes[];
}

/** The slot of each revision, given the name of a file that Rev A's slot holds. */
const slotsBy = (name: string): Record<Slot, Slot> =>
  /^(a|revA)\./.test(name) ? { A: 'A', B: 'B' } : { A: 'B', B: 'A' };

const REPLIES = ['zinc', 'paint', 'none'];

// Twins lie where a mirror or a half turn would put each other, so that an approval could stray.
// On the second page nothing is drawn, so that no way in which two sizes can lie on each other makes a difference of its own.
const PDF_FILES = [
  await drawing('a.pdf', [
    { squares: [{ x: 120, y: 160 }] },
    { frameless: true, comments: ['Which finish?'] },
    { texts: [{ x: 200, y: 100, text: '3' }] },
  ]),
  await drawing('b.pdf', [
    { squares: [60, 280].map((x) => ({ x, y: 60 })) },
    { frameless: true, size: [450, 240], comments: ['Which finish?', ...REPLIES] },
    { texts: [{ x: 200, y: 100, text: '7' }], greySquares: [{ x: 60, y: 60 }] },
  ]),
];

/** Where the last revision has a digit, a square and a grey square, this one has others. */
const LATER_REVISION = await drawing('c.pdf', [
  { squares: [60, 280].map((x) => ({ x, y: 62 })) },
  {},
  { texts: [{ x: 200, y: 100, text: '8' }], greySquares: [{ x: 60, y: 62 }] },
]);

const GREY_DISTANCE = 102;

/** Opened by themselves, and held by no session. */
const documents = (files: readonly NamedBytes[]): Pick<Pair, 'files' | 'open' | 'prepareForSession'> => ({
  files,
  open: (app) => openFiles(app, files),
  prepareForSession: (app, nameA) => openFiles(app, slotsBy(nameA).A === 'A' ? files : files.toReversed()),
});

const pdf: Pair = {
  pageSize: { width: 360, height: 240 },
  others: [LATER_REVISION],
  ...documents(PDF_FILES),
  async changes(app) {
    const { A: a, B: b } = slotsBy(await app.page.evaluate(() => window.CMP.names.A));
    const isTolerated = (await app.page.evaluate(() => window.CompareParams.tol)) > GREY_DISTANCE;
    return [
      { name: 'removed square', page: 1, slot: a, at: { x: 130, y: 170 } },
      { name: 'left square', page: 1, slot: b, at: { x: 70, y: 70 } },
      { name: 'right square', page: 1, slot: b, at: { x: 290, y: 70 } },
      { name: 'digit', page: 3, slot: b, at: { x: 201.5, y: 98 } },
      { name: 'grey square', page: 3, slot: b, at: { x: 70, y: 70 }, isTolerated },
      ...[...REPLIES.map((reply) => `"${reply}"`), 'page sizes'].map((says) => ({
        name: says,
        page: 2,
        slot: b,
        at: { x: 179, y: 51 },
        says,
      })),
    ];
  },
};

/** Once its only difference is taken back, nothing is left of the review. */
const single: Pair = {
  others: [await drawing('c.pdf', [{ squares: [{ x: 60, y: 62 }] }])],
  ...documents([await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }])]),
  async changes(app) {
    const { B: slot } = slotsBy(await app.page.evaluate(() => window.CMP.names.A));
    return [{ name: 'square', page: 1, slot, at: { x: 70, y: 70 } }];
  },
};

/** In pixels of the scans, with twins as above. */
const stroke = (x: number, y: number): Rect => ({ x, y, w: 24, h: 6 });

const SCANS = [
  await greyScan('a.pdf', [stroke(170, 220)]),
  await greyScan('b.pdf', [stroke(80, 100), stroke(396, 100)]),
];

const scan: Pair = {
  others: [await greyScan('c.pdf', [stroke(80, 103), stroke(396, 103)])],
  ...documents(SCANS),
  async changes(app) {
    const { A: a, B: b } = slotsBy(await app.page.evaluate(() => window.CMP.names.A));
    return [
      { name: 'removed stroke', page: 1, slot: a, at: { x: 131, y: 160.6 } },
      { name: 'left stroke', page: 1, slot: b, at: { x: 66.2, y: 74.2 } },
      { name: 'right stroke', page: 1, slot: b, at: { x: 293.8, y: 74.2 } },
    ];
  },
};

const hole = (x: number, y: number) => record('CIRCLE', `8=HOLES 10=${x} 20=${y} 40=5`);

const patch = (x: number, y: number) => {
  const corners = `10=${x} 20=${y} 10=${x + 8} 20=${y} 10=${x + 8} 20=${y + 8} 10=${x} 20=${y + 8}`;
  return record('HATCH', `8=NOTES 2=SOLID 70=1 91=1 92=2 72=0 73=1 93=4 ${corners}`);
};

const DXF_FILES = [
  plateFile('a.dxf', { more: [hole(100, 80), hole(170, 80)] }),
  plateFile('b.dxf', { holeX: 52, more: [hole(170, 80), hole(70, 30), hole(130, 30), patch(96, 46)] }),
];

/** Whether a drawing of these files is no longer what its file holds. */
async function isAnyEdited({ page }: App, files: readonly NamedBytes[]): Promise<boolean> {
  const shown = await page.evaluate(() => {
    const { nameA, nameB, rawA, rawB } = window.DXFState;
    return [
      { name: nameA, text: rawA },
      { name: nameB, text: rawB },
    ];
  });
  return files.some(({ name, bytes }) => {
    const [now, then] = [shown.find((file) => file.name === name)?.text ?? '', bytes].map((source) =>
      new DXFParser(source).parse(),
    );
    const { added, removed } = compareDXFEntities(then, now, { respectLayerVisibility: false });
    return added.length + removed.length > 0;
  });
}

/** The editor changes the drawings, so their changes are read off them: each entity that only one has. */
const entitiesOfOne = ({ page }: App): Promise<Change[]> =>
  page.evaluate(() => {
    const { CMP, DXFState } = window;
    const entitiesIn = (slot: Slot) => {
      const parsed = CMP[slot]?.isNativeDXF ? DXFState[`parsed${slot}`] : null;
      return (parsed?.entities ?? []).flatMap((entity) => {
        const box = parsed?.getEntityBBox(entity);
        if (!box || !['CIRCLE', 'HATCH'].includes(entity.type)) return [];
        const at = { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 };
        const name = `${entity.type} at ${at.x.toFixed(1)}, ${at.y.toFixed(1)} of ${DXFState[`name${slot}`]}`;
        return { name, page: 1, slot, at, layer: entity.layer };
      });
    };
    const all = [...entitiesIn('A'), ...entitiesIn('B')];
    const hasPartner = ({ slot, at }: (typeof all)[number], reach: number) =>
      all.some((other) => other.slot !== slot && Math.hypot(other.at.x - at.x, other.at.y - at.y) <= reach);
    return all
      .filter((entity) => !hasPartner(entity, 0.01))
      .map((entity) => ({ ...entity, isTolerated: hasPartner(entity, DXFState.compareTol) }));
  });

const dxf: Pair = {
  open: (app) => compareDropped(app, DXF_FILES, '#dxf-pre-start'),
  isEdited: (app) => isAnyEdited(app, DXF_FILES),
  changes: entitiesOfOne,
};

/** Holes in two corners fix the extents of the drawing. The document has none of what it holds, and is as large as its sheet. */
const DRAWING_AND_DOCUMENT = [
  textFile('a.dxf', dxfFile({ entities: [hole(5, 5), hole(205, 145), hole(50, 100), patch(150, 40)] })),
  await drawing('b.pdf', [
    {
      size: [1100, 800],
      frameless: true,
      squares: [
        { x: 300, y: 600 },
        { x: 800, y: 300 },
      ],
    },
  ]),
];

const mixed: Pair = {
  ...documents(DRAWING_AND_DOCUMENT),
  isEdited: (app) => isAnyEdited(app, DRAWING_AND_DOCUMENT.slice(0, 1)),
  async changes(app) {
    const { B: slot } = slotsBy(await app.page.evaluate(() => window.CMP.names.A));
    return [
      ...(await entitiesOfOne(app)),
      { name: 'left square', page: 1, slot, at: { x: 310, y: 610 } },
      { name: 'right square', page: 1, slot, at: { x: 810, y: 310 } },
    ];
  },
};

/** Pads in the corners fix the extents: 3 by 2 inches. */
const plot = (body: string) =>
  gerberText(`%ADD10C,0.06*%%ADD11C,0.006*%%ADD12C,0.005*%D10*X0Y0D03*X30000D03*Y20000D03*X0D03*${body}`);

const holes = (more: string) => `M48\nINCH\nT1C0.03\n%\nT1\nX0.0Y0.0\nX3.0Y2.0\n${more}M30\n`;

const pins = (net: string) =>
  [testPoint('GND', 'J1', '1', 0), testPoint('GND', 'J1', '2', 30000), testPoint(net, 'U1', '1', 15000, 5000)].join(
    '\n',
  );

const BOARD_FILES: NamedBytes[] = [
  textFile('revA.gtl', plot('D11*X4000Y10000D02*X8000D01*')),
  textFile('revB.gtl', plot('X25000Y10000D03*D12*X4000Y10000D02*X8000D01*')),
  textFile('revA.gbl', plot('')),
  textFile('revB.gbl', plot('X10000Y16000D03*X20000D03*')),
  textFile('revA.gto', plot('')),
  textFile('revB.gto', plot('')),
  textFile('revA.drl', holes('X1.5Y1.2\n')),
  textFile('revB.drl', holes('')),
  textFile('revA.ipc', pins('VCC')),
  textFile('revB.ipc', pins('CLK')),
  ...['A', 'B'].flatMap((revision) => [
    textFile(`rev${revision}-notes.txt`, `Copper of Rev ${revision}`),
    textFile(`rev${revision}-parts.csv`, `Parts of Rev ${revision}`),
  ]),
];

const BOARD_CHANGES = [
  { name: 'narrowed track', layer: '.gtl', revision: 'B', at: { x: 0.6, y: 1 } },
  { name: 'top pad', layer: '.gtl', revision: 'B', at: { x: 2.5, y: 1 } },
  { name: 'left bottom pad', layer: '.gbl', revision: 'B', at: { x: 1, y: 1.6 } },
  { name: 'right bottom pad', layer: '.gbl', revision: 'B', at: { x: 2, y: 1.6 } },
  { name: 'hole', layer: '.drl', revision: 'A', at: { x: 1.5, y: 1.2 } },
  { name: 'net', layer: '.ipc', revision: 'B', at: { x: 1.5, y: 0.5 } },
] as const;

const CENTRE = { x: 1.5, y: 1 };

const board: Pair = {
  others: [textFile('other_revA.gtl', plot('X5000Y5000D03*')), textFile('other_revB.gtl', plot('X6000Y5000D03*'))],
  open: (app) => compareDropped(app, BOARD_FILES, '#cam-pre-start-cmp'),
  async changes(app) {
    const { files, isComposite, flipsBottom } = await app.page.evaluate(() => {
      const { perLayerCompareStats, stackCompareMode, autoMirrorBottom, mirrorX } = window.CAMState;
      const files = perLayerCompareStats.map(({ nameA }) => nameA);
      return { files, isComposite: stackCompareMode === 'composite', flipsBottom: autoMirrorBottom && !mirrorX };
    });
    const slots = slotsBy(await app.page.evaluate(() => window.CAMState.layersA[0].name));
    const onSheets = BOARD_CHANGES.map(({ revision, at, ...change }) => {
      const index = files.findIndex((name) => name.endsWith(change.layer));
      const x = isComposite && flipsBottom && change.layer === '.gbl' ? 3 - at.x : at.x;
      const page = isComposite ? 1 : index + 1;
      return { ...change, page: index < 0 ? undefined : page, slot: slots[revision], at: { ...at, x } };
    });
    const beside = ['notes.txt', 'parts.csv'].map((says) => ({
      ...{ name: says, page: 1, slot: slots.B, at: CENTRE, says },
      standsAlone: true,
    }));
    return [...onSheets, ...beside];
  },
};

export const PAIRS = { pdf, dxf, board, scan, single, mixed };

export type Kind = keyof typeof PAIRS;

/** A job that has nothing to do with these. Its changes are so small that a setting left over would hide them. */
export const NEXT_JOBS: Record<string, { files: NamedBytes[]; confirm?: string }> = {
  pdf: {
    files: await Promise.all(
      ['4x M6', '4x M8'].map((text, index) =>
        drawing(`next_${index}.pdf`, [{ texts: [{ x: 90, y: 90, text }], greySquares: [{ x: 200 + index, y: 120 }] }]),
      ),
    ),
  },
  dxf: {
    files: [0, 5].map((shift) =>
      plateFile(`next_${shift}.dxf`, { shift, holeX: 80, more: [hole(120 + shift / 5, 30)] }),
    ),
    confirm: '#dxf-pre-start',
  },
  board: {
    files: [7, 6].map((width, index) =>
      textFile(
        `next_rev${'AB'[index]}.gtl`,
        plot(`%ADD13C,0.00${width}*%D13*X4000Y15000D02*X9000Y${15_000 + index}D01*`),
      ),
    ),
    confirm: '#cam-pre-start-cmp',
  },
  scan: { files: await Promise.all([0, 1].map((down) => greyScan(`next_${down}.pdf`, [stroke(200, 150 + down)]))) },
};
