import { describe, expect, test } from 'vitest';
import type { Rect } from '#core/geometry';
import { createOverlayComposer, DEFAULT_INK_STYLE, type InkStyle, type OverlayMode } from './composite';
import { type DiffOptions, diffPixels } from './diff';
import { type Mark, sheetOf, shifted, WHITE } from './fixtures/sheets';
import { ignoredAreas } from './ignore-zones';
import { ONLY_A, ONLY_B, type Rgb, UNCHANGED } from './model';
import { placeWords } from './page-text';
import { parseHexColor } from './pixels';
import { matchPageText } from './text-regions';

const OPTIONS: DiffOptions = { dpi: 300, tol: 40, edge: 0, minpx: 2, background: WHITE };
const PAD: Mark = { x: 40, y: 40, w: 16, h: 16 };
const GREEN_BOARD: Rgb = [6, 31, 18];
const RED: Rgb = [255, 20, 20];
const GOLD: Rgb = [212, 175, 55];

const compare = (a: Mark[], b: Mark[], options: Partial<DiffOptions> = {}, background = WHITE) =>
  diffPixels(sheetOf(a, background), sheetOf(b, background), { ...OPTIONS, background, ...options });

describe('the pixel pass', () => {
  const dot = { x: 9, y: 9, w: 1, h: 1 };
  const line = { x: 20, y: 100, w: 200, h: 1 };
  const tinted = (mark: Mark, shade: number): Mark => ({ ...mark, colour: [shade, shade, shade] });
  /** A line whose smoothed edges share its last pixel between them. */
  const smoothed = (above: number): Mark[] => [
    tinted({ ...line, y: 99 }, 255 - above),
    line,
    tinted({ ...line, y: 101 }, 225 + above),
  ];
  const edged = (shade: number): Mark[] => [line, tinted({ ...line, y: 101 }, shade)];
  const greyed = (shade: number): Mark[] => [tinted(line, shade), tinted({ ...line, y: 101 }, (shade + 255) / 2)];
  const drawn = { images: [] };
  const scanned = { tol: 50, softens: true };
  const blurred = [-1, 0, 1].map((y) => tinted({ ...line, y: line.y + y }, y === 0 ? 145 : 200));
  const bold = { ...line, h: 3 };
  /** A line that is now darker than the tolerance for scans, now paler. */
  const flickering = [190, 215, 190, 215, 190].map((shade, i) => tinted({ ...bold, x: 20 + 40 * i, w: 40 }, shade));
  /** Slanting lines in black and white, whose steps begin at another place in every scan. */
  const steps = (from: number): Mark[] =>
    [100, 220, 240, 260].flatMap((y) =>
      [0, 1, 2, 3, 4, 5].map((step) => {
        const [x, end] = [Math.max(20, from + 40 * step), Math.min(200, from + 40 * step + 40)];
        return { x, y: y + step, w: end - x, h: 3 };
      }),
    );
  /** The ink above and below the gap of a 6, and the stroke that fills the gap in an 8. */
  const six = [
    { x: 101, y: 40, w: 3, h: 6 },
    { x: 91, y: 49, w: 10, h: 3 },
  ];
  const closing = { x: 101, y: 46, w: 3, h: 3 };
  const hairline = { ...line, y: 160, w: 44 };
  const hairlineInPieces = (from: number): Mark[] => [0, 120].map((x) => ({ ...hairline, x: from + x }));
  /** White lines on black. */
  const inverted = (marks: Mark[]): Mark[] => [
    tinted({ x: 0, y: 0, w: 400, h: 300 }, 0),
    ...marks.map((mark) => tinted(mark, 255)),
  ];
  const stamp: Mark = { ...PAD, colour: RED };
  const rim = [40, 120, 200].flatMap((at) => [
    { x: at, y: 0, w: 20, h: 3 },
    { x: 4, y: at, w: 3, h: 20 },
  ]);
  /** Paper that lies in the shade to its right. */
  const shade = Array.from({ length: 50 }, (_, i) => tinted({ x: 8 * i, y: 0, w: 8, h: 300 }, 250 - 2 * i));
  const ruled = [140, 170, 200].map((y) => tinted({ ...bold, y, w: 360 }, 40));
  const softEdged = [...ruled, ...ruled.map((mark) => tinted({ ...mark, y: mark.y + mark.h, h: 1 }, 160))];
  /** Ink leaves a share of its paper's light. */
  const inkedOn = ([red, green, blue]: Rgb): Mark[] =>
    [1, 0.04, 0.3].map((left, i) => ({
      ...(i === 0 ? { x: 0, y: 0, w: 400, h: 300 } : { ...bold, y: 50 * i }),
      colour: [red * left, green * left, blue * left],
    }));
  const traces = [0, 5, 10, 15, 20].map((x) => ({ x: 30 + x, y: 30, w: 2, h: 60 }));
  const short = { x: 34, y: 50, w: 12, h: 12 };
  /** Fills with a gap of one pixel between them, and the same half a pixel to the left. */
  const fills = [0, 10, 20].map((x) => ({ x: 30 + x, y: 30, w: 9, h: 60 }));
  const halfAside = [
    ...fills,
    ...fills.flatMap(({ x }) => [8, 9].map((gap) => tinted({ x: x + gap, y: 30, w: 1, h: 60 }, 128))),
  ];
  test.each<[string, Mark[], Mark[], Partial<DiffOptions>, string]>([
    ['removed ink', [PAD], [], {}, 'r'],
    ['added ink', [], [PAD], {}, 'a'],
    ['moved ink', [PAD], shifted([PAD], 4, 0), {}, 'c'],
    ['recoloured ink', [{ ...PAD, colour: [255, 0, 0] }], [{ ...PAD, colour: [0, 0, 255] }], { edge: 2 }, 'c'],
    ['a shade at the tolerance', [{ ...PAD, colour: [215, 255, 255] }], [], {}, ''],
    ['a shade past the tolerance', [{ ...PAD, colour: [214, 255, 255] }], [], {}, 'r'],
    ['a speck under the cell minimum', [dot], [], {}, ''],
    ['a speck at the cell minimum', [dot], [], { minpx: 1 }, 'r'],
    ['a line moved within the edge radius', [line], shifted([line], 0, 2), { edge: 2 }, ''],
    ['a line moved past the edge radius', [line], shifted([line], 0, 3), { edge: 2 }, 'c'],
    ['a short between traces closer than the edge radius', traces, [...traces, short], { edge: 2 }, 'a'],
    ['the same short removed', [...traces, short], traces, { edge: 2 }, 'r'],
    ['a narrow gap half a pixel aside', fills, halfAside, { edge: 1 }, ''],
    ['pale ink on a scan', [], [tinted(PAD, 220)], {}, ''],
    ['pale ink on a drawn page', [], [tinted(PAD, 220)], drawn, 'a'],
    ['a pale hairline that leaves a drawn page', [tinted(line, 240)], [], drawn, 'r'],
    ['a fill in a slightly other shade', [tinted(PAD, 120)], [tinted(PAD, 130)], drawn, 'c'],
    ['pale ink on an image of a drawn page', [], [tinted(PAD, 220)], { images: [{ x: 0, y: 0, w: 60, h: 60 }] }, ''],
    ['an edge that is smoothed otherwise', smoothed(0), smoothed(30), drawn, ''],
    ['a line drawn twice', edged(128), edged(64), drawn, ''],
    ['a grey line in the same shades', greyed(128), greyed(64), drawn, 'a'],
    ['a line that one scanner drew less sharply', [tinted(line, 90)], blurred, scanned, ''],
    ['a line that one scanner drew more faintly', [tinted(bold, 60)], [tinted(bold, 125)], scanned, ''],
    ['a line in another colour on a scan', [tinted(bold, 20), stamp], [{ ...bold, colour: RED }, stamp], scanned, 'c'],
    ['a coloured line on a scan in grey', [tinted(bold, 92)], [{ ...bold, colour: RED }], scanned, ''],
    [
      'a filled area in another shade on a scan',
      [tinted({ ...PAD, w: 60, h: 60 }, 90)],
      [tinted({ ...PAD, w: 60, h: 60 }, 150)],
      scanned,
      'r',
    ],
    ['a pale hairline that leaves a scan with bold ones', [...ruled, tinted(line, 165)], ruled, scanned, 'r'],
    ['a soft edge that only one scanner gave to bold lines', softEdged, ruled, scanned, ''],
    ['a pad on a scan in uneven light', ruled, [...shade, ...ruled, PAD], scanned, 'a'],
    ['black lines on paper that has browned', inkedOn([250, 250, 245]), inkedOn([235, 214, 158]), scanned, ''],
    ['a third of a scan that was filled in grey', [], [tinted({ x: 0, y: 0, w: 400, h: 100 }, 180)], scanned, 'a'],
    ["the paper's edge on one of two scans", flickering, [], scanned, 'r'],
    ['pieces of two of its edges', [], rim, scanned, 'aa'],
    ['a slanting line in black and white', steps(0), steps(-20), scanned, ''],
    ['a stroke beside it', steps(0), [...steps(-20), { x: 90, y: 60, w: 3, h: 12 }], scanned, 'a'],
    ['a small 6 that became an 8', [...steps(0), ...six], [...steps(-20), ...six, closing], scanned, 'a'],
    ['a hairline that leaves a scan in black and white', [...steps(0), hairline], steps(-20), scanned, 'r'],
    ['one that moves', [...steps(0), hairline], [...steps(-20), { ...hairline, y: 176 }], scanned, 'c'],
    ['one that leaves a negative', inverted([...steps(0), hairline]), inverted(steps(-20)), scanned, 'r'],
    [
      'one that each scan has in other pieces',
      [...steps(0), ...hairlineInPieces(20)],
      [...steps(-20), ...hairlineInPieces(80)],
      scanned,
      '',
    ],
    [
      'a gap of two pixels that fills',
      [...steps(0), ...[160, 164].map((y) => ({ ...line, y, h: 2 }))],
      [...steps(-20), { ...line, y: 160, h: 6 }],
      scanned,
      'a',
    ],
    ['the stroke of a small digit on a scan', blurred, [...blurred, { x: 40, y: 40, w: 2, h: 6 }], scanned, 'a'],
    ['ink in the last pixels of the raster', [], [{ x: 398, y: 299, w: 2, h: 1 }], { edge: 4 }, 'a'],
  ])('%s', (_, a, b, options, kinds) => {
    const { regions } = compare(a, b, options);
    expect(regions.map((region) => region.kind).join('')).toBe(kinds);
  });

  test.each<[string, Rgb]>([
    ['red', [230, 0, 0]],
    ['orange', [255, 128, 0]],
    ['magenta', [230, 0, 230]],
    ['pale', [153, 204, 255]],
    ['grey', [128, 128, 128]],
  ])('lists new %s digits and lines on a clean picture that was aligned like a scan', (_, colour) => {
    const added = [{ ...bold, y: 80 }, ...[40, 52].map((x) => ({ x, y: 240, w: 2, h: 14 }))];
    const black = [140, 170, 200].map((y) => ({ ...bold, y, w: 360 }));
    const now = [...black, ...added.map((mark) => ({ ...mark, colour }))];
    expect(compare(black, now, scanned).regions.map(({ y }) => y)).toEqual([80, 240]);
  });

  const greyHairline = [line, { ...line, y: 101 }].map((mark) => tinted(mark, 128));
  test.each<[string, Mark[], Mark[], boolean]>([
    ['a line that moved by a pixel', [line], shifted([line], 0, 1), true],
    ['a line that moved by two pixels', [line], shifted([line], 0, 2), false],
    ['a hairline that falls between two pixels', [line], greyHairline, true],
    ['a hairline that turned pale', [line], [tinted(line, 128)], false],
    ['a line in a wider pen', [bold], [{ ...bold, y: 99, h: 5 }], true],
    ['traces half a pixel aside', fills, halfAside, true],
    ['a short between close traces', traces, [...traces, short], false],
    ['a dot beside a line', [bold], [bold, { x: 90, y: 105, w: 2, h: 2 }], false],
    ['a line in another colour', [line], [{ ...line, colour: RED }], false],
  ])('tells mere line edges: %s', (_, a, b, isEdge) => {
    expect(compare(a, b).regions.map((region) => region.isLineEdges === true)).toContain(isEdge);
  });

  test('lists a lost mark apart from the frame around it, whose edges lie a hair aside', () => {
    const sides: Mark[] = [
      { x: 10, y: 10, w: 380, h: 2 },
      { x: 10, y: 280, w: 380, h: 2 },
      { x: 10, y: 10, w: 2, h: 270 },
    ];
    const lost = { x: 24, y: 24, w: 8, h: 8 };
    const { regions } = compare([...sides, lost], shifted(sides, 1, 1));
    expect(regions.filter((region) => !region.isLineEdges)).toMatchObject([{ x: 8, y: 8, w: 40, h: 40 }]);
  });

  test('takes the lighter side for the inked one on a dark substrate', () => {
    const diff = compare([{ ...PAD, colour: GOLD }], [], {}, GREEN_BOARD);
    expect(diff).toMatchObject({ isDarkSubstrate: true, background: GREEN_BOARD });
    expect(diff.regions).toMatchObject([{ ...PAD, kind: 'r', onlyA: 256, onlyB: 0 }]);
  });

  test('calls a difference "Colour only" only when no shape can have changed', () => {
    const red: Mark = { ...line, colour: [255, 0, 0] };
    const highlight: Mark = { x: 10, y: 80, w: 240, h: 40, colour: [255, 255, 0] };
    expect(compare([line], [red]).regions[0].note).toBe('Colour only');
    expect(compare([line], [{ ...red, w: 202 }]).regions[0].note).toBeUndefined();
    expect(compare([highlight, line], [highlight]).regions[0].note).toBeUndefined();
  });

  test('lists regions band by band, and from the left within a band', () => {
    const marks = [
      [8, 200],
      [304, 8],
      [104, 96],
    ].map(([x, y]) => ({ x, y, w: 8, h: 8 }));
    expect(compare(marks, []).regions.map((region) => region.x)).toEqual([104, 304, 8]);
  });

  test('still reports the part of a change that reaches out of overlapping ignore zones', () => {
    const ignore = [
      { x: 50, y: 90, w: 30, h: 20 },
      { x: -10, y: 90, w: 210, h: 20 },
    ];
    expect(compare([line], [], { ignore }).regions).toMatchObject([{ x: 200, onlyA: 20 }]);
  });

  test('ignores a zone down to its bottom edge, and only on its own page', () => {
    const zone = { id: 1, page: 2, x: 0, y: 0, w: 50, h: 24 };
    const onPage = (n: number) => compare([PAD], [], { ignore: ignoredAreas([zone], n, 144) }).regions;
    expect(onPage(2)).toMatchObject([{ y: 48, onlyA: 128 }]);
    expect(onPage(1)).toMatchObject([{ y: 40, onlyA: 256 }]);
  });

  test('keeps at most 240 sub-boxes of a region', () => {
    const [{ subBoxes }] = compare([{ x: 0, y: 0, w: 200, h: 200 }], [], { subBoxes: true }).regions;
    expect(subBoxes.length).toBeLessThanOrEqual(240);
    expect(Math.max(...subBoxes.map((box) => box.y))).toBe(192);
  });
});

test.each<[OverlayMode, Partial<InkStyle>, string[]]>([
  ['paper', { opC: 100 }, ['e11414', '00a53c', '94a3b8', 'ffffff']],
  ['paper', { showA: false, opB: 0, showC: false }, ['ffffff', 'ffffff', 'ffffff', 'ffffff']],
  ['over', { tintA: '#f0f', opC: 100 }, ['ff00ff', '00a53c', '94a3b8', '0c1017']],
  ['diff', {}, ['e11414', '00a53c', '0c1017', '0c1017']],
])('the %s overlay with %o colours removed, added, common and no ink', (mode, style, colours) => {
  const dot = (x: number): Mark => ({ x, y: 5, w: 1, h: 1 });
  const row = sheetOf([], WHITE, 400, 1);
  createOverlayComposer(compare([dot(0), dot(2)], [dot(1), dot(2)]), mode, { ...DEFAULT_INK_STYLE, ...style })(row, 5);
  expect(colours.map((_, x) => Buffer.from(row.data.slice(x * 4, x * 4 + 3)).toString('hex'))).toEqual(colours);
});

test('takes ink that both sides have for common ink, whichever of its two colours it is drawn in', () => {
  const [night, grey, red, green] = ['0c1017', '94a3b8', 'e11414', '00a53c'].map(parseHexColor);
  const dots = (colours: (Rgb | null)[]) =>
    colours.flatMap((colour, x) => (colour ? { x, y: 5, w: 1, h: 1, colour } : []));
  const inks = { A: [grey, red], B: [grey, green] } as const;
  const diff = compare(
    dots([red, grey, red, null, grey]),
    dots([green, green, null, green, [0, 0, 255]]),
    { inks },
    night,
  );
  const row = sheetOf([], WHITE, 400, 1);
  createOverlayComposer(diff, 'over', { ...DEFAULT_INK_STYLE, opC: 100 })(row, 5);
  expect([...row.data.slice(0, 8)]).toEqual([...grey, 255, ...grey, 255]);
  createOverlayComposer(diff, 'over', { ...DEFAULT_INK_STYLE, opC: 100, onPaper: true })(row, 5);
  expect([...row.data.slice(0, 3), ...row.data.slice(20, 23)]).toEqual([...grey, ...WHITE]);
  expect([...diff.classes.slice(5 * 400, 5 * 400 + 5)]).toEqual([UNCHANGED, UNCHANGED, ONLY_A, ONLY_B, ONLY_B]);

  const towardsBlue = Array.from({ length: 20 }, (_, step): Rgb => [red[0], red[1], red[2] + 10 * step]);
  const shifted = compare(
    dots(towardsBlue.slice(1)),
    dots(towardsBlue.slice(0, -1)),
    { inks: { A: inks.A, B: inks.A } },
    night,
  );
  expect(new Set(shifted.classes)).toEqual(new Set([UNCHANGED]));
});

describe('page text', () => {
  const words = (str: string) =>
    placeWords([{ str, transform: [20, 0, 0, -20, 38, 56], width: 22 }], [1, 0, 0, 1, 0, 0]);
  const FRAME = [20, 72].flatMap((edge) => [
    { x: 20, y: edge, w: 56, h: 4 },
    { x: edge, y: 20, w: 4, h: 56 },
  ]);
  const lineAt = (y: number): Mark => ({ x: 35, y, w: 28, h: 1 });
  const withStroke = [PAD, { x: 56, y: 44, w: 2, h: 8 }];

  test.each([
    ['within it', withStroke, ''],
    ['also beyond it', [PAD, { x: 56, y: 44, w: 60, h: 8 }], ', with other changes around it'],
    ['also close around it', [...withStroke, ...FRAME], ', with other changes around it'],
    [
      'and a frame no higher than its letters may be',
      [...withStroke, lineAt(37), lineAt(62)],
      ', with other changes around it',
    ],
  ])('names a changed word, and knows it for a change though it only gained ink %s', (_, inB, more) => {
    expect(matchPageText(compare([PAD], inB), words('R3'), words('R8'), OPTIONS)).toMatchObject([
      { kind: 'c', note: `Text changed: "R3" → "R8"${more}` },
    ]);
  });

  test('says so when more than the words came between them', () => {
    const labels = [38, 238].flatMap((x) =>
      placeWords([{ str: 'Q2', transform: [20, 0, 0, -20, x, 56], width: 22 }], [1, 0, 0, 1, 0, 0]),
    );
    const letters = [PAD, { ...PAD, x: 240 }];
    const route = [52, 72, 92, 112, 132, 152, 172, 192, 212].map((x) => ({ x, y: 44 + (x % 8), w: 24, h: 3 }));
    const notesOn = (marks: Mark[]) =>
      matchPageText(compare([], marks), [], labels, OPTIONS).map(({ note = '' }) => note);
    expect(notesOn(letters)).toEqual(['Text added: "Q2"', 'Text added: "Q2"']);
    expect(notesOn([...letters, ...route])).toEqual(['Text added: "Q2 Q2", with other changes around it']);
  });

  test('makes one difference of the changed letters of one word', () => {
    const word = (str: string) =>
      placeWords([{ str, transform: [20, 0, 0, -20, 38, 56], width: 90 }], [1, 0, 0, 1, 0, 0]);
    const diff = compare([], [PAD, { ...PAD, x: 104 }]);
    expect(diff.regions).toHaveLength(2);
    expect(matchPageText(diff, word('1000001'), word('2000002'), OPTIONS)).toMatchObject([
      { x: 40, w: 80, onlyB: 512 },
    ]);
  });

  test('quotes a changed word on its own row alone when the edges of the frame around it moved as well', () => {
    const frame = [10, 280].flatMap((edge): Mark[] => [
      { x: 10, y: edge, w: 272, h: 2 },
      { x: edge, y: 10, w: 2, h: 272 },
    ]);
    const diff = compare([...frame, PAD], [...shifted(frame, 1, 1), ...withStroke]);
    const notes = matchPageText(diff, words('R3'), words('R8'), OPTIONS).map(({ note }) => note);
    expect(notes).toEqual([undefined, 'Text changed: "R3" → "R8"']);
  });

  test('gives away a changed word that the edge radius forgave', () => {
    const diff = compare([PAD], withStroke, { edge: 4 });
    expect(diff.regions).toEqual([]);
    const rowsBeside = (ignored: Rect) =>
      matchPageText(diff, words('R3'), words('R8'), { ...OPTIONS, ignore: [ignored] });
    expect(rowsBeside({ x: 0, y: 54, w: 200, h: 20 })).toMatchObject([{ kind: 'c', onlyB: 16 }]);
    expect(rowsBeside({ x: 30, y: 30, w: 50, h: 30 })).toEqual([]);
  });

  test.each([
    ['3.800', '3.80'],
    ['3.80', '3.800'],
  ])('quotes both %s and %s, though one ends short of what changed', (before, after) => {
    const word = (str: string) =>
      placeWords([{ str, transform: [20, 0, 0, -20, 38, 56], width: 11 * str.length }], [1, 0, 0, 1, 0, 0]);
    const digit = { x: 84, y: 40, w: 8, h: 16 };
    const diff = before.length > after.length ? compare([PAD, digit], [PAD]) : compare([PAD], [PAD, digit]);
    expect(matchPageText(diff, word(before), word(after), OPTIONS)).toMatchObject([
      { kind: 'c', note: `Text changed: "${before}" → "${after}"` },
    ]);
  });

  test('gives away a changed word that is too pale for the pixel pass, and shows where', () => {
    const pale = (marks: Mark[]) => marks.map((mark): Mark => ({ ...mark, colour: [230, 230, 230] }));
    const options = { ...OPTIONS, images: [] };
    const diff = compare(pale([PAD]), pale(withStroke), options);
    expect(matchPageText(diff, words('R3'), words('R8'), options)).toMatchObject([{ kind: 'c', onlyB: 16 }]);
    expect(diff.classes[48 * 400 + 57]).toBe(ONLY_B);
  });

  test('does not call the words removed that a page without text shows as a scan or as outlines', () => {
    const noteOf = (inB: Mark[], images: Rect[] = []) =>
      matchPageText(compare([PAD], inB), words('R3'), [], { ...OPTIONS, images })[0].note;
    expect(noteOf([])).toBe('Text removed: "R3"');
    expect(noteOf([], [{ x: 0, y: 0, w: 400, h: 200 }])).toBeUndefined();
    expect(noteOf(withStroke)).toBeUndefined();
  });

  const LIST = ['Ixx 7 kg', 'Ixy 3 kg', 'Iyy 9 m'];
  const PINS = ['1 RX in', '2 TX out', '3 CK i/o', '4 - -'];
  const HOLES = ['7 ◇ 3.2', '4 □ 1.1', '9 ○ 0.8'];
  test.each([
    ['a table that got another line', LIST, ['Mass 5 g', ...LIST], ['Iyy', 'Ixy', '9', '3', 'm']],
    ['such a table with another value', LIST, ['Mass 5 g', 'Ixx 7 kg', 'Ixy 4 kg', 'Iyy 9 m'], []],
    ['values that were exchanged', ['R1 10k 1%', 'R2 22k 5%', 'R3 1k 2%'], ['R1 22k 5%', 'R2 10k 1%', 'R3 1k 2%'], []],
    ['signals that went to the next pin', PINS, ['1 EN in', '2 RX in', '3 TX out', '4 CK i/o'], []],
    ['parts that got other numbers', ['C1 1u', 'C2 1u', 'C3 1u'], ['C9 1u', 'C1 1u', 'C2 1u', 'C3 1u'], []],
    ['hole sizes that kept their drawn symbols', HOLES, ['5 △ 4.0', ...HOLES], ['4', '9', '1.1', '0.8']],
    ['hole sizes that got other symbols', HOLES, ['5 ◇ 4.0', '7 □ 3.2', '4 ○ 1.1', '9 △ 0.8'], []],
    ['lines that traded places', ['2X 5.0', '4X 3.2'], ['4X 3.2', '2X 5.0'], []],
  ])('says of %s only what is certain to have moved', (_, before, after, moved) => {
    const cells = (lines: string[]) =>
      lines.flatMap((line, row) =>
        line.split(' ').map((str, column) => ({ str, x: 8 + 120 * column, y: 8 + 40 * row })),
      );
    const inked = (lines: string[]): Mark[] =>
      cells(lines).flatMap(({ str, x, y }) =>
        [...str].map((letter, i) => ({ x: x + 8 * i, y, w: 3, h: (letter.charCodeAt(0) * 7) % 16 })),
      );
    const read = (lines: string[]) =>
      placeWords(
        cells(lines)
          .filter(({ str }) => str < '\u2500')
          .map(({ str, x, y }) => ({ str, transform: [20, 0, 0, -20, x, y + 16], width: 8 * str.length })),
        [1, 0, 0, 1, 0, 0],
      );
    const rows = matchPageText(compare(inked(before), inked(after)), read(before), read(after), OPTIONS);
    expect(rows.flatMap(({ note = '' }) => /^Text moved: "(.*)"$/.exec(note)?.[1] ?? [])).toEqual(moved);
  });

  test('lists nothing where only invisible text differs', () => {
    expect(matchPageText(compare([PAD], [PAD]), words('R3'), words('R8'), OPTIONS)).toEqual([]);
  });
});
