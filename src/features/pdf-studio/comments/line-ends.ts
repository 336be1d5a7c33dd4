/** Arrowheads and the other ends of a line or polyline from another viewer. */

import type { PDFDict } from '@cantoo/pdf-lib';
import { distance, type Point, TAU } from '#core/geometry';
import { fixed } from '#core/numbers';
import { colourOfShares } from '#engines/pdf/colour';
import { listAt, numbersAt, textOf } from '#engines/pdf/objects';

type Corner = readonly [x: number, y: number];

const ARROW: readonly Corner[] = [
  [9, -4.5],
  [0, 0],
  [9, 4.5],
];
const REVERSED: readonly Corner[] = ARROW.map(([x, y]) => [-x, y]);
const CIRCLE = Array.from(
  { length: 24 },
  (_, i): Corner => [3 * Math.cos((i * TAU) / 24), 3 * Math.sin((i * TAU) / 24)],
);

/** In line widths. The line ends at 0, 0 and comes from the right. */
const OPEN_ENDS = new Map<string, readonly Corner[]>([
  ['OpenArrow', ARROW],
  ['ROpenArrow', REVERSED],
  [
    'Butt',
    [
      [0, -3],
      [0, 3],
    ],
  ],
  [
    'Slash',
    [
      [-1.5, -2.6],
      [1.5, 2.6],
    ],
  ],
]);
const CLOSED_ENDS = new Map<string, readonly Corner[]>([
  ['ClosedArrow', ARROW],
  ['RClosedArrow', REVERSED],
  ['Circle', CIRCLE],
  [
    'Square',
    [
      [-3, -3],
      [3, -3],
      [3, 3],
      [-3, 3],
    ],
  ],
  [
    'Diamond',
    [
      [-3, 0],
      [0, -3],
      [3, 0],
      [0, 3],
    ],
  ],
]);

/** How far an end reaches, in line widths. */
export const END_REACH = 10;

export const operands = (values: readonly number[]): string => values.map((value) => fixed(value, 4)).join(' ');

export const pathOf = (points: readonly Point[]): string =>
  points.map(({ x, y }, i) => `${operands([x, y])} ${i === 0 ? 'm' : 'l'}`).join(' ');

/** The outlines of the ends that a path has. The first style is that of its beginning. */
export const endsOf = (styles: readonly string[], path: readonly Point[], width: number) =>
  styles.flatMap((style, end) => {
    const corners = OPEN_ENDS.get(style) ?? CLOSED_ENDS.get(style);
    const [tip, next] = end === 0 ? path : [path[path.length - 1], path[path.length - 2]];
    const length = corners && next ? distance(tip, next) : 0;
    if (!corners || length === 0) return [];
    const [across, up] = [(next.x - tip.x) / length, (next.y - tip.y) / length].map((share) => share * width);
    const points = corners.map(([x, y]) => ({ x: tip.x + x * across - y * up, y: tip.y + x * up + y * across }));
    return [{ points, isOpen: OPEN_ENDS.has(style) }];
  });

/** What draws the ends of a path with the pen that is set. A closed one is filled if the comment has a colour for it. */
export function drawEnds(dict: PDFDict, path: readonly Point[], width: number): string[] {
  const fill = colourOfShares(numbersAt(dict, 'IC'));
  const ends = endsOf(listAt(dict, 'LE').map(textOf), path, width).map(
    ({ points, isOpen }) => `${pathOf(points)} ${isOpen ? 'S' : fill ? 'b' : 's'}`,
  );
  return fill ? [`${operands([fill.red, fill.green, fill.blue])} rg`, ...ends] : ends;
}
