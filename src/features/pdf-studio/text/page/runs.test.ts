import { describe, expect, test } from 'vitest';
import { rectContains } from '#core/geometry';
import { editablePieces, isPartOf, type Measure, type Run, readItems, wordsOf } from '#engines/pdf/text-runs';
import { searchPage, searchRunOf } from '../find/search';
import { readInk } from './ink';
import { letterAreas } from './letter-areas';
import { findLetters, LETTER, markLetters, OTHER, pieceOf } from './letter-ink';
import { lettersSet } from './letter-marks';
import { mergeIntoLines } from './lines';
import type { Drawing } from './painted';
import { runsBetween } from './reading-flow';
import { ITEM_REACH, isUpright, runAt, runsIn, type TextItem, WORD_REACH } from './runs';

/** A letter page at scale 1. */
const VIEWPORT = [1, 0, 0, -1, 0, 792];
const LEVEL = [10, 0, 0, 10];
const UPWARDS = [0, 10, -10, 0];

/** Runs of 10-point text, five points to the letter, each starting at a point of the page as shown. */
function runsOf(...runs: [str: string, x: number, base: number, direction?: number[]][]) {
  const items = runs.map(([str, x, base, direction = LEVEL]) => ({
    str,
    transform: [...direction, x, 792 - base],
    width: 5 * str.length,
    height: 10,
    dir: 'ltr',
    fontName: 'f',
    hasEOL: false,
  }));
  return readItems({ items, styles: {} }, VIEWPORT);
}

/** An "i" is a quarter as wide as any other letter. */
const measure: Measure = (_, text) => text.length - 0.75 * (text.match(/i/g)?.length ?? 0);

describe('runs', () => {
  test('blank runs are left out, and words are cut by the widths of their letters', () => {
    const items = runsOf(['  ', 0, 50], ['iiii bb', 100, 50]);
    expect(items).toMatchObject([{ index: 1, x: 100, base: 50, w: 35, h: 10 }]);
    expect(wordsOf(items[0], measure)).toMatchObject([
      { x: 100, w: 8.75 },
      { str: 'bb', x: 117.5, w: 17.5 },
    ]);
  });

  test.each([
    ['Lot: ____ Qty:______ pcs', ['Lot:', '____', 'Qty:', '______', 'pcs']],
    ['BOARD THICKNESS ...... 1.60 mm', ['BOARD THICKNESS', '......', '1.60 mm']],
    ['| T01 | +0.08 / -0.05 |', ['|', 'T01', '|', '+0.08 / -0.05', '|']],
    ['EN_5V__A ... TYP.', ['EN_5V__A ... TYP.']],
  ])('of "%s" what stands between blanks, leaders and borders is edited by itself', (line, pieces) => {
    expect(editablePieces(runsOf([line, 100, 50])[0], measure).map(({ str }) => str)).toEqual(pieces);
  });

  test('the first word of a Hebrew text is at its right end', () => {
    const item = { str: 'אב ג', dir: 'rtl', transform: [...LEVEL, 100, 742], width: 40, height: 10, fontName: '' };
    const [run] = readItems({ items: [item], styles: {} }, VIEWPORT);
    expect(wordsOf(run, (_, str) => str.length)).toMatchObject([
      { str: 'אב', x: 120, w: 20 },
      { str: 'ג', x: 100, w: 10 },
    ]);
  });

  test('a point on the last letter of a word is not taken for the word that follows closely', () => {
    expect(runAt(runsOf(['0.5', 100, 50], ['mm', 116, 50]), { x: 114, y: 47 }, WORD_REACH)?.str).toBe('0.5');
  });

  test('beside the end of a short cell, the row is taken and not a longer cell above', () => {
    const cells = runsOf(['10.00 H7', 100, 50], ['H7', 100, 59]);
    expect(runAt(cells, { x: 118, y: 56 }, ITEM_REACH)?.str).toBe('H7');
  });

  test('a value is taken, and not a much larger text that lies over it', () => {
    const values = runsOf(['412', 100, 50], ['DRAFT', 95, 59, [30, 0, 0, 30]]);
    expect([47, 35].map((y) => runAt(values, { x: 105, y }, ITEM_REACH)?.str)).toEqual(['412', 'DRAFT']);
  });

  test.each([
    [LEVEL, true],
    [[10, 0, 2, 10], true],
    [UPWARDS, false],
    [[-10, 0, 0, -10], false],
    [[10, 0, 0, -10], false],
  ])('text set by %j is upright: %s', (direction, upright) => {
    expect(isUpright(runsOf(['25', 0, 0, direction])[0])).toBe(upright);
  });

  test.each([
    [133, 50, 'left'],
    [134.5, 50, undefined],
    [296, 160, 'dimension!'],
    [340, 198, undefined],
  ])('the run at (%d, %d) is %s', (x, y, found) => {
    const items = runsOf(['left', 100, 50], ['dimension!', 300, 200, UPWARDS]);
    expect(runAt(items, { x, y }, ITEM_REACH)?.str).toBe(found);
  });

  test('an area takes the runs it covers in reading order, and not those it only grazes', () => {
    const items = runsOf(['below', 100, 62], ['two', 150, 49], ['one', 100, 50]);
    expect(runsIn(items, [{ x: 90, y: 40, w: 100, h: 15 }]).map(({ str }) => str)).toEqual(['one', 'two']);
  });

  test('pieces of a selection join only where they touch', () => {
    const piece = (x0: number, y0: number) => ({ x0, y0, x1: x0 + 20, y1: y0 + 10 });
    expect(
      mergeIntoLines([piece(121, 50), piece(100, 50), piece(10, 50.5), piece(100, 51), piece(100, 62)]),
    ).toMatchObject([{ x0: 100, x1: 141 }, { x0: 10, x1: 30 }, { y0: 62 }]);
  });
});

describe('a drag', () => {
  // A table of three rows, drawn column by column, and a note of two lines whose first is in two pieces.
  const rows = [50, 59, 68];
  const column = (name: string, x: number) => rows.map((base, i): [string, number, number] => [`${name}${i}`, x, base]);
  const items = runsOf(
    ...column('size', 100),
    ...column('tol', 200),
    ...column('qty', 300),
    ...column('x', 600),
    ...column('y', 616),
    ['end', 135, 200],
    ['note that', 85, 200],
    ['goes on below', 85, 212],
    ['25.4', 400, 200, UPWARDS],
    ['beside', 500, 53],
    ['the table', 500, 56],
  );
  // A size with its tolerances stacked behind it.
  const small = { h: 5, w: 10 };
  items.push(
    { ...runsOf(['+0.05', 721, 300])[0], ...small },
    { ...runsOf(['-0.02', 721, 305])[0], ...small },
    ...runsOf(['25.40', 695, 305], ['THRU', 740, 305]),
  );
  const hold = (name: string) => {
    const run = items.find(({ str }) => str === name) ?? items[0];
    return { run, at: { x: run.x + 2, y: run.base - 3 } };
  };

  test.each([
    ['size1', 'qty1', [['size1', 'tol1', 'qty1']]],
    ['tol2', 'tol0', [['tol0'], ['tol1'], ['tol2']]],
    ['x0', 'x2', [['x0'], ['x1'], ['x2']]],
    [
      'tol0',
      'qty1',
      [
        ['tol0', 'qty0'],
        ['tol1', 'qty1'],
      ],
    ],
    ['25.40', '+0.05', [['25.40', '+0.05', '-0.02']]],
    ['-0.02', '25.40', [['25.40', '+0.05', '-0.02']]],
    ['25.40', 'THRU', [['25.40', '+0.05', '-0.02', 'THRU']]],
    ['+0.05', '-0.02', [['+0.05'], ['-0.02']]],
    ['end', 'goes on below', [['end'], ['goes on below']]],
    ['note that', 'goes on below', [['note that', 'end'], ['goes on below']]],
  ])('from %s to %s takes what lies between them on the page', (from, to, lines) => {
    const taken = runsBetween(items, hold(from), hold(to));
    expect(taken.map((line) => line.map(({ str }) => str))).toEqual(lines);
  });
});

describe('covering a run', () => {
  const SIZE = { width: 240, height: 120 };
  const SCALE = 4;
  type Bar = [x: number, y: number, w: number, h: number, colour?: number | readonly number[]];
  const pixelsOf = ([x, y, w, h]: Bar) =>
    Array.from({ length: w * h }, (_, i) => ({ x: x + (i % w), y: y + Math.floor(i / w) }));

  /** Four points to the pixel; the run's letters are 7 points tall and stand on y = 15. */
  const LETTERS: Bar[] = [
    [44, 32, 6, 28],
    [60, 32, 6, 28],
    [76, 32, 6, 28],
  ];

  /** As close as the letters of a word are in most faces. */
  const WIDER = LETTERS.map(([x, y, , h]): Bar => [x, y, 10, h]);

  const patchOf = (bars: readonly Bar[]) => {
    const data = new Uint8ClampedArray(4 * SIZE.width * SIZE.height).fill(255);
    for (const bar of bars) {
      const [, , , , colour = 0] = bar;
      const channels = typeof colour === 'number' ? [colour, colour, colour] : colour;
      for (const { x, y } of pixelsOf(bar)) data.set(channels, 4 * (y * SIZE.width + x));
    }
    return { data, ...SIZE, x: 0, y: 0, scale: SCALE };
  };

  const areasOf = (patch: ReturnType<typeof patchOf>, run: Run, others: Run[]) =>
    letterAreas(patch, findLetters(patch, { ...run, str: 'III' }, others).marks, run.h);

  test('covers a letter whose strokes have shifted towards the next text on the line', () => {
    const run = { x: 15, base: 15, w: 8, h: 9.5 };
    const areas = areasOf(patchOf(WIDER), run, [{ ...run, x: 2, w: 7 }]);
    expect(areas.some((area) => rectContains(area, { x: 11.75, y: 12 }))).toBe(true);
  });

  test('spares the last letter of the word before, whose recognised text ends too early, where two letters touch', () => {
    const run = { x: 10.5, base: 15, w: 11, h: 9.5, str: 'IIII' };
    const patch = patchOf([...LETTERS, [24, 32, 6, 28]]);
    const { marks } = findLetters(patch, run, [{ ...run, x: 1, w: 4 }]);
    expect(Math.min(...letterAreas(patch, marks, run.h).map(({ x }) => x))).toBeGreaterThan(7.5);
  });

  const MINUS: Bar = [44, 45, 10, 3];

  test.each([
    ['ends too early and has a speck between its letters', 'III', 7, WIDER[0]],
    ['was read with too few letters', 'I', 10, WIDER[0]],
    ['was read without its minus', 'II', 10, MINUS],
  ])('covers the last letter of a recognised word that %s', (_, str, w, first) => {
    const run = { x: 10.5, base: 15, w, h: 9.5, str };
    const patch = patchOf([first, ...WIDER.slice(1), [56, 52, 1, 1]]);
    const areas = letterAreas(patch, findLetters(patch, run, []).marks, run.h);
    expect(areas.some((area) => rectContains(area, { x: 19.75, y: 12 }))).toBe(true);
  });

  test('a bar over scanned letters, which recognisers pass over, stays when they are replaced', () => {
    const run = { x: 10.5, base: 15, w: 11, h: 9.5, str: 'III' };
    const found = findLetters(patchOf([...LETTERS.map(([x, , w]): Bar => [x, 37, w, 23]), [44, 30, 38, 5]]), run, []);
    const marksAt = (y: number) => found.marks[y * SIZE.width + 46];
    expect([marksAt(32), marksAt(40)]).toEqual([OTHER, LETTER]);
  });

  test('takes the decimal point of a value that was recognised too high, as the next row was', () => {
    const run = { x: 10.5, base: 12, w: 11, h: 9.5, str: 'II.I' };
    const { marks } = findLetters(patchOf([...LETTERS, [70, 56, 3, 4]]), run, [{ ...run, base: 22 }]);
    expect(marks[57 * SIZE.width + 71]).toBe(LETTER);
  });

  test('finds the one letter of a recognised word that ends before the middle of it', () => {
    const run = { x: 10.5, base: 15, w: 1, h: 9.5, str: 'I' };
    const { marks } = findLetters(patchOf(LETTERS.slice(0, 1)), run, []);
    expect(letterAreas(patchOf([]), marks, run.h).some((area) => rectContains(area, { x: 11.75, y: 12 }))).toBe(true);
  });

  test('covers scanned letters that blur into a border and, through it, into the row below', () => {
    const rows = [32, 68].flatMap((y) => LETTERS.map(([x, , w, h]): Bar => [x, y, w, h]));
    const run = { x: 10.5, base: 15, w: 11, h: 9.5 };
    const areas = areasOf(patchOf([[0, 60, 240, 8, 200], [0, 62, 240, 4], ...rows]), run, [{ ...run, base: 24 }]);
    for (const x of [11.75, 15.75, 19.75]) expect(areas.some((area) => rectContains(area, { x, y: 12 }))).toBe(true);
  });

  test('covers what is free between letters and a line close above them, but for a pixel', () => {
    const areas = areasOf(patchOf([...LETTERS, [0, 27, 240, 3]]), { x: 10.5, base: 15, w: 11, h: 9.5 }, []);
    expect(Math.min(...areas.map(({ y }) => y))).toBe(31 / SCALE);
  });

  test('covers a letter as far as its line may be drawn elsewhere, though something stands off its corner', () => {
    const areas = areasOf(patchOf([...LETTERS, [84, 22, 6, 8]]), { x: 10.5, base: 15, w: 11, h: 9.5 }, []);
    const isCovered = (x: number, y: number) => areas.some((area) => rectContains(area, { x, y }));
    expect([isCovered(21.4, 12), isCovered(21.4, 7.3)]).toEqual([true, false]);
  });

  test.each([
    ['light letters on a dark', 250, 20],
    ['dark letters on a light', 0, 200],
  ])('covers %s and grainy ground, and not its grain', (_, ink, ground) => {
    const letters = LETTERS.map(([x, y, w, h]): Bar => [x, y, w, h, ink]);
    const patch = patchOf([[0, 26, 240, 40, ground], ...letters]);
    for (let pixel = 0, seed = 1; pixel < patch.width * patch.height; pixel++) {
      seed = (seed * 16807) % 2147483647;
      if (patch.data[4 * pixel] === ground) patch.data.fill(ground + (seed % 40), 4 * pixel, 4 * pixel + 3);
    }
    const { marks, paper } = findLetters(patch, { x: 10.5, base: 15, w: 11, h: 9.5, str: 'III' }, []);
    expect(Math.abs(Number.parseInt(paper.slice(1, 3), 16) - ground - 20)).toBeLessThan(25);
    const covered = [...marks.keys()].filter((pixel) => marks[pixel] === LETTER);
    expect(covered).toHaveLength(letters.reduce((sum, [, , w, h]) => sum + w * h, 0));
  });

  test('covers each letter in the colour that it stands on', () => {
    const rest = patchOf([[56, 20, 100, 50]]);
    const pieces = LETTERS.map((bar) => {
      const pixels = pixelsOf(bar).map(({ x, y }) => y * SIZE.width + x);
      return pieceOf(rest, { x: 10.5, base: 15, w: 11, h: 9.5 }, pixels);
    });
    const covers = markLetters(rest, pieces, pieces).map(({ marks, paper }) => [
      paper,
      letterAreas(rest, marks, 9).length,
    ]);
    expect(covers).toEqual([
      ['#000000', 1],
      ['#ffffff', 1],
    ]);
  });

  test.each<[string, Bar[]]>([
    [
      'the borders of its cell and the row below',
      [
        [0, 26, 240, 2],
        [0, 64, 240, 2],
        [36, 0, 2, 120],
        [44, 68, 6, 28],
      ],
    ],
    ['a wire that it stands on', [[0, 60, 240, 3]]],
    ['a line that strikes through it', [[0, 45, 240, 3]]],
    ['a sign that lies off its corner', [[83, 61, 9, 2]]],
    [
      'a scanned line above it, whose edge is pale and uneven',
      [[0, 30, 240, 2], ...Array.from({ length: 24 }, (_, i): Bar => [10 * i, 29, 8, 1, 150])],
    ],
  ])('spares %s', (_, others) => {
    const run = { x: 10.5, base: 15, w: 11, h: 9.5 };
    const areas = areasOf(patchOf([...LETTERS, ...others]), run, [{ ...run, base: 24 }]);
    const isCovered = ({ x, y }: { x: number; y: number }) => {
      const at = { x: (x + 0.5) / SCALE, y: (y + 0.5) / SCALE };
      return areas.some((area) => rectContains(area, at));
    };
    const isOther = ({ x, y }: { x: number; y: number }) =>
      others.some(([left, top, w, h]) => x >= left && x < left + w && y >= top && y < top + h);
    expect(others.flatMap(pixelsOf).filter(isCovered)).toEqual([]);
    expect(LETTERS.flatMap(pixelsOf).filter((pixel) => !isCovered(pixel) && !isOther(pixel))).toEqual([]);
  });
});

const marksOf = (run: TextItem, others: readonly TextItem[], drawing: Partial<Drawing>) =>
  lettersSet(run, [run, ...others], (word) => word === run, {
    patch: { data: [], width: 0, height: 0, x: 0, y: 0, scale: 1 },
    letters: [],
    marks: [],
    takenOff: new Map(),
    ...drawing,
  });

test('a sign that reaches into a size, before or behind it, is not taken for a letter of the size', () => {
  const [sign, size, tolerance] = runsOf(['-', 98.8, 50], ['12.5', 100, 50], ['-0.02', 119, 50]);
  const letters = [100, 105, 110, 115, 119, 124, 98.8].map((x, number) => ({ number, at: { x, y: 50 }, angle: 0 }));
  expect(marksOf(size, [sign, tolerance], { letters }).map(({ number }) => number)).toEqual([0, 1, 2, 3]);
});

test.each([
  ['GND_A', 'SIG_B', 118],
  ['+.08/-.30', '412', 137],
  ['25.25', 'SLOT', 115],
])('of "%s" and "%s", which lie over one another, each has its own letters', (before, behind, x) => {
  const [first, second] = runsOf([before, 100, 50], [behind, x, 50]);
  const set = ({ str, x: start }: typeof first) => [...str].map((_, i) => ({ x: start + 5 * i, y: 50 }));
  const letters = [...set(first), ...set(second)].map((at, number) => ({ number, at, angle: 0 }));
  const numbersOf = (run: typeof first, other: typeof first) =>
    marksOf(run, [other], { letters }).map(({ number }) => number);
  const numbers = letters.map(({ number }) => number);
  expect(numbersOf(first, second)).toEqual(numbers.slice(0, before.length));
  expect(numbersOf(second, first)).toEqual(numbers.slice(before.length));
  expect(isPartOf(first, second), 'an edit of the first leaves the second').toBe(false);
});

test('an edited value has its letters, though the hidden text of the old one lies there too', () => {
  const [value, old] = runsOf(['11.11', 100, 50], ['14.17', 100.3, 51]);
  const letters = [0, 1, 2, 3, 4].map((number) => ({ number, at: { x: 100 + 5 * number, y: 50 }, angle: 0 }));
  const others = [{ ...old, w: value.w - 0.1 }];
  expect(marksOf(value, others, { letters })).toHaveLength(5);
});

describe('search', () => {
  const search = (query: string, ...runs: Parameters<typeof runsOf>) =>
    searchPage(runsOf(...runs).map(searchRunOf), query, measure);

  test('counts overlapping hits in any case', () => {
    expect(search('aA', ['AAaa', 100, 50]).map(({ x }) => x)).toEqual([100, 105, 110]);
  });

  test('takes the micro sign and the Greek letter for the same', () => {
    expect(search('10µf', ['C1 10µF', 100, 50], ['C2 10μF', 100, 62])).toHaveLength(2);
  });

  test('boxes a hit in turned text where its letters are', () => {
    expect(search('40', ['25.40', 300, 200, UPWARDS])).toEqual([{ x: 292, y: 175, w: 10, h: 10 }]);
  });

  test('finds a value that comes in pieces, but none made up of two cells', () => {
    const cells: Parameters<typeof runsOf> = [
      ['R 25', 100, 50],
      ['.4', 120, 50],
      ['0', 130, 50],
      ['25', 200, 50],
      ['.40', 220, 50],
    ];
    expect(search('25.40', ...cells)).toMatchObject([{ x: 110, w: 25 }]);
  });

  test('finds a phrase that is spread over two runs', () => {
    const runs: Parameters<typeof runsOf> = [
      ['DO NOT', 100, 50],
      ['SCALE', 100, 62],
      ['A', 0, 0],
    ];
    expect(search('not scale', ...runs)).toHaveLength(2);
    expect(search('scale not', ...runs)).toEqual([]);
  });
});

test.each([
  [[255, 128, 128], [255, 255, 255], { fg: '#ff0000', bg: '#ffffff' }],
  [[120, 120, 120], [250, 250, 250], { fg: '#000000', bg: '#ffffff' }],
  [[200, 200, 200], [255, 255, 255], { fg: '#c8c8c8', bg: '#ffffff' }],
  [[40, 40, 160], [255, 240, 120], { fg: '#2828a0', bg: '#fff078' }],
  [[250, 250, 250], [255, 255, 255], { bg: '#ffffff' }],
  [[255, 255, 255], [0, 32, 96], { fg: '#ffffff', bg: '#002060' }],
])('letters of %j on %j read as %j', (ink, paper, colours) => {
  expect(readInk([paper, ink, paper, paper, paper, paper].flatMap((pixel) => [...pixel, 255]))).toEqual(colours);
});

test('reads light letters on the dark, grainy ground of a scan', () => {
  const ground = Array.from({ length: 41 }, (_, grain) => 40 + grain);
  const greys = [...ground, ...Array<number>(12).fill(150)];
  expect(readInk(greys.flatMap((grey) => [grey, grey, grey, 255]))).toEqual({ fg: '#969696', bg: '#3c3c3c' });
});
