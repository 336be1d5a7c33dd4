import { describe, expect, test } from 'vitest';
import { rectContains } from '#core/geometry';
import { isPartOf, type Run } from '#engines/pdf/text-runs';
import { runsOf } from '../../fixtures/runs';
import type { TextItem } from '../page/runs';
import { letterAreas, markLetters } from './covers';
import { lettersSet } from './painted-letters';
import type { Drawing } from './painting';
import { LETTER, OTHER, pieceOf } from './pixels';
import { findLetters } from './scanned-letters';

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

  test('spares the diameter sign before a scanned value, one of whose letters has run into a line', () => {
    const run = { x: 10.5, base: 15, w: 11, h: 9.5, str: 'III' };
    const { marks } = findLetters(patchOf([[20, 32, 20, 28], ...LETTERS.slice(0, 2)]), run, []);
    expect([marks[40 * SIZE.width + 30], marks[40 * SIZE.width + 46]]).toEqual([OTHER, LETTER]);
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
      'a corner of the part above it',
      [
        [50, 8, 16, 4],
        [50, 8, 4, 14],
      ],
    ],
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
