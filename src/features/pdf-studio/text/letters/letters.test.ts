/*
 * Checks how the letters of a run are told from lines and other text, and how they are covered
 * without touching those. The first two groups paint bars into a small grid of pixels, where a bar
 * stands for a letter, a line or a ground, and share one run and three letters; one group measures
 * the covers, the other what is recognised as letters. The tests at the end paint nothing: they
 * hand over places of set letters in painting order, since that order decides which text a letter
 * belongs to.
 */
import { describe, expect, test } from 'vitest';
import { type Point, rectContains } from '#core/geometry';
import { isPartOf, type Run } from '#engines/pdf/text-runs';
import { runsOf } from '../../fixtures/runs';
import type { TextItem } from '../page/runs';
import { letterAreas, markLetters } from './covers';
import { lettersSet } from './painted-letters';
import type { Drawing } from './painting';
import { LETTER, OTHER, pieceOf } from './pixels';
import { findLetters } from './scanned-letters';

const SIZE = { width: 240, height: 120 };
const SCALE = 4;
type Bar = [x: number, y: number, w: number, h: number, colour?: number];
const pixelsOf = ([x, y, w, h]: Bar) =>
  Array.from({ length: w * h }, (_, i) => ({ x: x + (i % w), y: y + Math.floor(i / w) }));
/**
 * Counts pixels row by row, so the bytes of a pixel begin at four times this: (44, 32) is pixel
 * 7724 and byte 30896.
 */
const indexOf = ({ x, y }: Point) => y * SIZE.width + x;

/** Four points to the pixel; the run's letters are 7 points tall and stand on y = 15. */
const RUN = { x: 10.5, base: 15, w: 11, h: 9.5 };
/**
 * In pixels: the first begins at 44 / 4 = 11 points and its foot is at 60 / 4 = 15, the baseline.
 * The run spans pixels 42 to 86, so it holds all three with a little room at both ends.
 */
const LETTERS: Bar[] = [
  [44, 32, 6, 28],
  [60, 32, 6, 28],
  [76, 32, 6, 28],
];

const patchOf = (bars: readonly Bar[], paper = 255) => {
  const data = new Uint8ClampedArray(4 * SIZE.width * SIZE.height).fill(paper);
  for (const bar of bars) {
    const [, , , , colour = 0] = bar;
    // Only three channels are filled; the fourth byte keeps the value of the paper.
    for (const pixel of pixelsOf(bar)) data.fill(colour, 4 * indexOf(pixel), 4 * indexOf(pixel) + 3);
  }
  return { data, ...SIZE, x: 0, y: 0, scale: SCALE };
};

describe('covering letters', () => {
  const areasBeside = (others: readonly Bar[]) => {
    const marks = new Uint8Array(SIZE.width * SIZE.height);
    for (const pixel of LETTERS.flatMap(pixelsOf)) marks[indexOf(pixel)] = LETTER;
    // Marked after the letters, so a pixel that belongs to both counts as the other thing.
    for (const pixel of others.flatMap(pixelsOf)) marks[indexOf(pixel)] = OTHER;
    return letterAreas(patchOf([]), marks, RUN.h);
  };

  test('covers what is free between letters and a line close above them, but for a pixel', () => {
    // The line ends at row 30 and the letters begin at row 32. Of the two free rows only row 31 is
    // covered, as a rim grows only while the row after it is free too.
    expect(Math.min(...areasBeside([[0, 27, 240, 3]]).map(({ y }) => y))).toBe(31 / SCALE);
  });

  test('covers a letter as far as its line may be drawn elsewhere, though something stands off its corner', () => {
    const areas = areasBeside([[84, 22, 6, 8]]);
    const isCovered = (x: number, y: number) => areas.some((area) => rectContains(area, { x, y }));
    // Both points are at pixel 85.6, right of the last letter, which ends at 82. Beside the
    // letters the rim reaches 87; above them, at row 29.2, the sign stops it at 83.
    expect([isCovered(21.4, 12), isCovered(21.4, 7.3)]).toEqual([true, false]);
  });

  test('covers each letter in the colour that it stands on', () => {
    // The dark ground begins at pixel 56, under the second and third letter. They are 336 of the
    // 504 letter pixels, so black is found first and white in the next round.
    const rest = patchOf([[56, 20, 100, 50]]);
    const pieces = LETTERS.map((bar) => pieceOf(rest, RUN, pixelsOf(bar).map(indexOf)));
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
  ])('spares %s', (_, others) => {
    const areas = areasBeside(others);
    const isCovered = ({ x, y }: Point) => {
      // The middle of the pixel, so that a cover that merely ends at its edge does not count.
      const at = { x: (x + 0.5) / SCALE, y: (y + 0.5) / SCALE };
      return areas.some((area) => rectContains(area, at));
    };
    const isOther = ({ x, y }: Point) =>
      others.some(([left, top, w, h]) => x >= left && x < left + w && y >= top && y < top + h);
    expect(others.flatMap(pixelsOf).filter(isCovered)).toEqual([]);
    // A letter's pixels under a line may stay bare; every other one has to be covered.
    expect(LETTERS.flatMap(pixelsOf).filter((pixel) => !isCovered(pixel) && !isOther(pixel))).toEqual([]);
  });
});

describe('the letters of a recognised text', () => {
  // Only the lower part of each letter, 15 of 28 pixels, on the same baseline.
  const FLAT = LETTERS.map(([x, , w]): Bar => [x, 45, w, 15]);

  test.each<[string, Partial<Run>, Bar[], Run[]?]>([
    ['ends before its last letter', { w: 7 }, LETTERS],
    ['reaches over two rows', { h: 12 }, [...FLAT, ...FLAT.map(([x, , w, h]): Bar => [x, 24, w, h])]],
    ['lies beside its letters', { x: 13 }, LETTERS],
    ['is much taller than its letters', { h: 20 }, FLAT],
    ['leaves out a minus', {}, [...LETTERS, [28, 45, 10, 3]]],
    ['lies over a part of upright letters', {}, [...LETTERS, [50, 66, 20, 20]]],
    ['is a part of a value that was read in two', { w: 7 }, LETTERS, [{ ...RUN, x: 18.5, w: 3 }]],
    ['has a letter that runs into a line', {}, [...LETTERS, [62, 0, 3, 120]]],
    ['lies over a line', {}, [[0, 45, 240, 3]]],
  ])('are not known where it %s', (_, misread, bars, others = []) => {
    // Passes both when nothing is found and when the letters are found without a paper.
    expect(findLetters(patchOf(bars), { ...RUN, ...misread }, others)?.paper).toBeUndefined();
  });

  test.each<[string, Bar[], number]>([
    ['light letters on a dark', LETTERS.map(([x, y, w, h]) => [x, y, w, h, 250]), 20],
    ['grey letters on a light', LETTERS.map(([x, y, w, h]) => [x, y, w, h, 70]), 200],
  ])('are told from their ground and from the lines around them: %s and grainy one', (_, letters, ground) => {
    const [[, , , , ink = 0]] = letters;
    const patch = patchOf([...letters, [0, 26, 240, 2, ink], [0, 64, 240, 2, ink], [30, 0, 2, 120, ink]], ground);
    for (let pixel = 0, seed = 1; pixel < patch.width * patch.height; pixel++) {
      // The same grain on each run: the first seed is 16807, which adds 7, so the first pixel of
      // the dark ground turns from 20 to 27.
      seed = (seed * 16807) % 2147483647;
      if (patch.data[4 * pixel] === ground) patch.data.fill(ground + (seed % 40), 4 * pixel, 4 * pixel + 3);
    }
    const found = findLetters(patch, RUN, []);
    const marked = [...(found?.marks ?? []).entries()].flatMap(([pixel, mark]) => (mark === LETTER ? pixel : []));
    expect(marked).toEqual(
      letters
        .flatMap(pixelsOf)
        .map(indexOf)
        .sort((a, b) => a - b),
    );
    expect(found?.ink).toBe(`#${ink.toString(16).repeat(3)}`);
    // The grain adds 0 to 39, about 20 on average. Without a paper this is NaN, which fails too.
    expect(Math.abs(Number.parseInt(found?.paper.slice(1, 3) ?? '', 16) - ground - 20)).toBeLessThan(25);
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
  // The size has four letters, so the one at 119 cannot go on with it and begins the tolerance.
  // The last, at 98.8, lies before the tolerance and begins the sign.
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
  // Letters stand 5 apart, so the last of "25.25" is at 120, beyond the start of "SLOT" at 115.
  // Place alone cannot part them; the count of letters does.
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
  // The old text begins about a point off the first letter, too far for any letter to be taken as
  // its beginning, so all five stay with the value.
  const others = [{ ...old, w: value.w - 0.1 }];
  expect(marksOf(value, others, { letters })).toHaveLength(5);
});
