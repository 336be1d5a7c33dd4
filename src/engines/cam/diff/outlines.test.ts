/*
 * Checks which changes to a region's outline count as a difference and which do not. Corner lists
 * in millimetres become Gerber text in `region`, and `count` has two such texts compared and
 * returns the number of differences. Pairs in the first table must give none and pairs in the
 * second at least one, with either side as the old revision.
 */
import { expect, it } from 'vitest';
import type { Point } from '#core/geometry';
import { gerber } from '../fixtures/boards';
import { pointOnCircle } from '../geometry/arc';
import { comparePrimitives } from './match';

/** In millimetres, as are all places; 0.25 mil. */
const TOLERANCE = 0.00635;

type Corner = readonly [x: number, y: number];

/**
 * Corner lists leave out the closing point: the first corner is the D02 start and is written again
 * as the last D01. Five decimals keep rounding far below the tolerance.
 */
const region = ([first, ...rest]: readonly Corner[]): string => {
  const place = ([x, y]: Corner): string => `X${x.toFixed(5)}Y${y.toFixed(5)}`;
  return `G36*${place(first)}D02*${[...rest, first].map((corner) => `${place(corner)}D01*`).join('')}G37*`;
};

const count = (before: string, after: string, compareTolMils?: number): number =>
  comparePrimitives(gerber(before, 'MM'), gerber(after, 'MM'), { compareTolMils }).totalDiffs;

const startingAt = (index: number, corners: readonly Corner[]): Corner[] => [
  ...corners.slice(index),
  ...corners.slice(0, index),
];

/** A pour of 5 mm with a hole that its outline reaches through a slit. */
const HOLE: Corner[] = [
  [2, 2],
  [2, 3],
  [3, 3],
  [3, 2],
];
const SQUARE: Corner[] = [
  [0, 0],
  [5, 0],
  [5, 5],
  [0, 5],
];
const TRIANGLE: Corner[] = SQUARE.slice(0, 3);
/**
 * The outline closes to [0, 0] by itself, so the slit to `hole[0]` is run once each way and
 * encloses nothing. A hole of one corner leaves just that slit.
 */
const pierced = (hole: readonly Corner[]): Corner[] => [...SQUARE, [0, 0], ...hole, hole[0]];

const withDetour = (...detour: Corner[]): Corner[] => [[0, 0], ...detour, ...SQUARE.slice(1)];

/** In little steps along the sides of the square, each a little off them. */
function inSteps(depth: number): Corner[] {
  return SQUARE.flatMap(([x, y], side): Corner[] => {
    const [nextX, nextY] = SQUARE[(side + 1) % 4];
    return Array.from({ length: 50 }, (_, step): Corner => {
      const [along, off] = [step / 50, step % 2 ? depth : 0];
      const place: Corner = [x + (nextX - x) * along, y + (nextY - y) * along];
      // Odd steps lie `off` to the left of the side, which is inward as the corners run
      // counter-clockwise. The 5 is the side length: step 1 of the first side with depth 0.005715
      // gives [0.1, 0.005715].
      return [place[0] - ((nextY - y) / 5) * off, place[1] + ((nextX - x) / 5) * off];
    });
  });
}

it.each<[string, Corner[], Corner[]]>([
  ['begins at another corner', SQUARE, startingAt(2, SQUARE)],
  ['runs the other way round', pierced(HOLE), pierced(HOLE).toReversed()],
  ['has more corners, all within the tolerance', SQUARE, inSteps(0.9 * TOLERANCE)],
  [
    'was cut to a window and runs out and back along its edges',
    TRIANGLE,
    [
      [0, 0],
      [0, 5],
      [0, 0],
      [5, 0],
      [5, 5],
    ],
  ],
  [
    'begins with such a line',
    TRIANGLE,
    [
      [0, 5],
      [0, 0],
      [5, 0],
      [5, 5],
      [0, 0],
    ],
  ],
])('takes an outline for the same that %s', (_, before, after) => {
  expect([count(region(before), region(after)), count(region(after), region(before))]).toEqual([0, 0]);
});

it('passes over a region that encloses nothing', () => {
  expect(
    count(
      region(SQUARE),
      region(SQUARE) +
        region([
          [7, 0],
          [7, 5],
          [7, 2],
        ]),
    ),
  ).toBe(0);
});

/**
 * The two long sides of a spike or slot are thus within the tolerance of each other, while its tip
 * is 1 mm from the nearest side of the square.
 */
const THIN = 0.5 * TOLERANCE;

// Parity decides the last two: a hole gone round twice is enclosed three times, which is odd and
// dark, a square gone round twice two times, which is even and clear.
it.each<[string, Corner[], Corner[]]>([
  ['a corner a little beyond the tolerance', SQUARE, SQUARE.with(2, [5, 5 + 1.2 * TOLERANCE])],
  ['steps beyond the tolerance', SQUARE, inSteps(1.2 * TOLERANCE)],
  ['a notch', SQUARE, withDetour([2, 0], [2, 0.01], [2.01, 0.01], [2.01, 0])],
  ['a long spike thinner than the tolerance', SQUARE, withDetour([2, 0], [2, -1], [2 + THIN, -1], [2 + THIN, 0])],
  ['a long slot thinner than the tolerance', SQUARE, withDetour([2, 0], [2, 4], [2 + THIN, 4], [2 + THIN, 0])],
  ['a hole that went away', pierced(HOLE), SQUARE],
  ['a hole of which only the slit is left', pierced(HOLE), pierced(HOLE.slice(0, 1))],
  ['a hole that is covered by going round it twice', pierced(HOLE), pierced([...HOLE, ...HOLE])],
  ['a square that going round it twice clears', SQUARE, [...SQUARE, ...SQUARE]],
])('lists %s', (_, before, after) => {
  const found = [count(region(before), region(after)), count(region(after), region(before))];
  expect(found.map((differences) => differences > 0)).toEqual([true, true]);
});

it('lists a hole that has gone from one of two like regions, and a region that turned clear', () => {
  const both = region(pierced(HOLE)) + region(pierced(HOLE));
  expect(count(both, region(pierced(HOLE)) + region(SQUARE))).toBeGreaterThan(0);
  expect(count(region(SQUARE) + region(HOLE), `${region(SQUARE)}%LPC*%${region(HOLE)}`)).toBeGreaterThan(0);
});

it('holds pours of thousands of corners against each other', () => {
  const wavy = (corners: number, bump = 0): Corner[] =>
    Array.from({ length: corners }, (_, index) => {
      const angle = (index / corners) * 2 * Math.PI;
      const radius = 20 + Math.sin(40 * angle) + (index === 700 ? bump : 0);
      const { x, y }: Point = pointOnCircle({ x: 0, y: 0 }, radius, angle);
      return [x, y];
    });
  expect(count(region(wavy(20_000)), region(startingAt(5000, wavy(17_000))))).toBe(0);
  // One corner of 17,000, moved out by 0.0127 mm, makes the whole region differ: one removed and
  // one added.
  expect(count(region(wavy(20_000)), region(startingAt(5000, wavy(17_000, 2 * TOLERANCE))))).toBe(2);
});
