import { degrees, PDFDocument, PDFName, PDFString, StandardFonts } from '@cantoo/pdf-lib';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { describe, expect, it, vi } from 'vitest';
import { computeStandaloneEntityBBox } from '../compare/standalone-box';
import { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import { exportPDFToDXF, type PDFExportOptions } from './export';
import type { ExportedMarkup } from './review-records';
import type { SourcePage } from './source-page';

/**
 * Exports a page of 600 by 800 points. Its form `/Stamp` draws a line of 10, twice as large and 100 to the right.
 * `comment` is drawn by a text box at (300, 400).
 */
async function exported(
  content: string,
  options: PDFExportOptions = {},
  { rotate = 0, comment = '' } = {},
): Promise<DXFEntity[]> {
  const source = await PDFDocument.create();
  const { context } = source;
  const page = source.addPage([600, 800]);
  const form = context.stream('0 0 m 10 0 l S', {
    Subtype: 'Form',
    BBox: [0, 0, 10, 10],
    Matrix: [2, 0, 0, 2, 100, 0],
  });
  const offLayer = context.register(context.obj({ Type: 'OCG', Name: PDFString.of('Superseded') }));
  source.catalog.set(PDFName.of('OCProperties'), context.obj({ OCGs: [offLayer], D: { OFF: [offLayer] } }));
  const resources = page.node.normalizedEntries().Resources;
  resources.set(PDFName.of('Properties'), context.obj({ Off: offLayer }));
  page.setRotation(degrees(rotate));
  page.node.setXObject(PDFName.of('Stamp'), context.register(form));
  const font = (await source.embedFont(StandardFonts.Helvetica)).ref;
  page.node.setFontDictionary(PDFName.of('F'), font);
  const Resources = { Font: { F: font } };
  const N = context.register(context.stream(comment, { Subtype: 'Form', BBox: [0, 0, 100, 50], Resources }));
  const box = context.obj({ Subtype: 'FreeText', Rect: [300, 400, 400, 450], AP: { N } });
  if (comment) page.node.addAnnot(context.register(box));
  page.node.addContentStream(context.register(context.stream(content)));

  const pdf = await getDocument({ data: await source.save(), verbosity: 0 }).promise;
  const layers = await pdf.getOptionalContentConfig();
  const dxf = await exportPDFToDXF(await pdf.getPage(1), { unit: 'unitless', layers, ...options });
  await pdf.loadingTask.destroy();
  const [_border, ...entities] = new DXFParser(dxf).parse().entities;
  return entities;
}

function brief(entity: DXFEntity): string {
  if (entity.type === 'TEXT') return `"${entity.text}" ${entity.x},${entity.y}`;
  if (entity.type !== 'LWPOLYLINE') return entity.type;
  return `${entity.points.map(([x, y]) => `${x},${y}`).join(' ')}${entity.closed ? ' closed' : ''}`;
}

const label = (text: string, x: number, y: number) => `BT /F 12 Tf ${x} ${y} Td (${text}) Tj ET`;

describe('page content', () => {
  it.each([
    ['0 0 m 9 0 l 9 9 l s 1 1 m 2 2 l h S', ['0,0 9,0 9,9 closed', '1,1 2,2']],
    ['q 2 0 0 2 5 5 cm 0 0 1 2 re f Q 0 0 m 1 0 l S', ['5,5 7,5 7,9 5,9 closed', '0,0 1,0']],
    ['0 0 m 5 5 l 7 0 l W n', []],
    ['/Stamp Do 0 0 m 1 0 l S', ['100,0 120,0', '0,0 1,0']],
  ])('%s', async (content, outlines) => expect((await exported(content)).map(brief)).toEqual(outlines));

  it('keeps the bends of an S-curve and tells the border from other rectangles', async () => {
    const [curve, border] = await exported('0 200 m 100 300 0 100 100 200 c S 2 2 595 795 re S');
    expect(computeStandaloneEntityBBox(curve).maxY).toBeCloseTo(228.9, 0);
    expect([curve.layer, border.layer]).toEqual(['GEOMETRY', 'SHEET_BORDER']);
  });

  it('leaves out what lies on a layer that is off', async () => {
    const superseded = `/OC /Off BDC q 2 0 0 2 0 0 cm 0 0 m 5 0 l S 1 1 5 5 re f ${label('R 12.5', 10, 20)} Q EMC`;
    const entities = await exported(`${superseded} ${label('R 12.5', 10, 20)} 0 0 m 9 0 l S`);
    expect(entities.map(brief)).toEqual(['"R 12.5" 10,20', '0,0 9,0']);
  });

  it('keeps the words of comments, each where it stands', async () => {
    const comment = 'q 2 0 0 2 0 0 cm BT /F 10 Tf 8 TL 1 20 Td (Weld) Tj [(a) -500 (ll)] TJ T* (round) Tj ET Q';
    const [own, ...words] = await exported(label('R 12.5', 10, 20), {}, { comment });
    expect([own, ...words].map(brief)).toEqual([
      '"R 12.5" 10,20',
      '"Weld" 302,440',
      '"a ll" 347.56,440',
      '"round" 302,424',
    ]);
    expect(words[0]).toMatchObject({ height: 14.2857 });
  });

  it('turns with the page', async () => {
    const entities = await exported(`0 0 m 100 0 l S ${label('UP', 10, 20)}`, {}, { rotate: 90 });
    expect(entities.map(brief)).toEqual(['"UP" 20,590', '0,600 0,500']);
    expect(entities[0]).toMatchObject({ height: 8.5714, rotation: -90 });
  });

  it('reads unpacked operators too, and tells of unreadable text', async () => {
    const page: SourcePage = {
      getViewport: () => ({ width: 600, height: 800 }),
      getTextContent: () => Promise.reject(new Error('damaged')),
      getOperatorList: async () => ({
        fnArray: [11, 13, 91, 21],
        argsArray: [
          null,
          [0, 0],
          [
            [14, 14],
            [4, 0, 4, 4],
          ],
          null,
        ],
      }),
    };
    const onUnreadable = vi.fn();
    const { entities } = new DXFParser(await exportPDFToDXF(page, { unit: 'unitless', onUnreadable })).parse();
    expect(onUnreadable.mock.calls).toEqual([['text']]);
    expect(entities.map(brief).slice(1)).toEqual(['0,0 4,0 4,4 closed']);
  });
});

describe('review marks', () => {
  it('writes a difference as a labelled cloud in the chosen unit', async () => {
    const diffRegions = [{ id: 1, type: 'removed', x: 300, y: 300, w: 150, h: 75, dpi: 300 }];
    const [cloud, caption] = await exported('', { unit: 'in', diffRegions });
    expect(cloud).toMatchObject({ layer: 'TAVRICK_DIFFS', color: 1 });
    expect(brief(cloud)).toMatch(/^1,9\.8611 /);
    expect(caption).toMatchObject({ text: '#1 REMOVED' });
  });

  it('places the marks of this page from pixels and from points', async () => {
    const entities = await exported('', {
      imgWidth: 1200,
      pageNumber: 1,
      annotations: [
        {
          kind: 'dist',
          pts: [
            { x: 0, y: 0 },
            { x: 100, y: 0 },
          ],
          label: '5 mm',
        },
        { kind: 'pin', page: 2, x: 0, y: 0 },
        { t: 'pin', x: 88, y: 70, pinNum: 4 },
      ],
      tallyItems: [{ number: 2, x: 200, y: 200, page: 1 }],
    });
    expect(entities.map(brief)).toEqual([
      '0,800 50,800',
      '"5 mm" 50,804',
      'CIRCLE',
      '"#4 PIN" 108,697',
      'CIRCLE',
      '"#2: BOM" 110,697',
    ]);
  });

  it('writes the measurements of PDF Studio with their values, and its balloons', async () => {
    const corner = [
      [100, 200],
      [100, 100],
      [200, 100],
    ];
    const entities = await exported('', {
      annotations: [
        { t: 'area', pts: corner, text: '1 in²' },
        { t: 'angle', pts: corner, text: '90°' },
        { t: 'rad3', pts: corner, text: 'R71' },
        { t: 'fai', x: 88, y: 88, w: 24, h: 24, charNo: 3, reqText: '5 ±0.1' },
      ],
    });
    expect(entities.map(brief)).toEqual([
      '100,600 100,700 200,700 closed',
      '"1 in²" 100,604',
      '100,600 100,700 200,700',
      '"90°" 100,704',
      'CIRCLE',
      '"R71" 150,654',
      'CIRCLE',
      '"#3 5 ±0.1" 114,697',
    ]);
  });

  it('writes the angles, circles and balloons of Compare', async () => {
    const pts = [
      { x: 200, y: 400 },
      { x: 200, y: 200 },
      { x: 400, y: 200 },
    ];
    const entities = await exported('', {
      imgWidth: 1200,
      annotations: [
        { kind: 'angle', pts, label: '90°' },
        { kind: 'rad3', pts, label: 'R71' },
        { kind: 'fai', x: 200, y: 200, charNo: 3, label: 'FAI #3: 5 ±0.1' },
      ],
    });
    expect(entities.map(brief)).toEqual([
      '100,600 100,700 200,700',
      '"90°" 100,704',
      'CIRCLE',
      '"R71" 150,654',
      'CIRCLE',
      '"FAI #3: 5 ±0.1" 110,697',
    ]);
  });

  it('keeps marks on what they mark when the page was shown a quarter turn clockwise', async () => {
    const entities = await exported('10 770 20 10 re S', {
      imgWidth: 1200,
      shownToPage: [0, -1, 1, 0, 0, 800],
      scallopedDiffs: false,
      diffRegions: [{ x: 770, y: 10, w: 10, h: 20, dpi: 72 }],
      tallyItems: [{ number: 1, x: 1540, y: 20 }],
    });
    const [difference, badge, , marked] = entities;
    expect(brief(difference)).toBe(brief(marked));
    expect(badge).toMatchObject({ cx: 10, cy: 770 });
  });

  const box: ExportedMarkup = {
    kind: 'redact',
    pts: [
      { x: 400, y: 240 },
      { x: 200, y: 160 },
    ],
  };

  it.each<PDFExportOptions>([
    { annotations: [{ t: 'text', x: 110, y: 90, text: 'Agreed: 4500' }, box] },
    { redactions: [{ t: 'redact', x: 100, y: 80, w: 100, h: 40 }] },
  ])('leaves out what a redaction covers (%#)', async (options) => {
    const content = `${label('Price 4711', 70, 700)} ${label('Public', 70, 600)} 0 700 m 400 700 l S 120 690 5 5 re f`;
    const entities = await exported(content, { imgWidth: 1200, ...options });
    expect(entities.map(brief)).toEqual(['"Public" 70,600', '0,700 100,700', '200,700 400,700']);
  });
});
