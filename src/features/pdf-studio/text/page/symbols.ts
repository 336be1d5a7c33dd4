/** The symbols of drawings that recognisers take for letters and figures, as they do not know them. */
import { distanceToSegment, type Point } from '#core/geometry';
import { type Letterform, letterformOf } from '#engines/raster';

const SIZE = 24;
const LEFT_TOP = { x: 0, y: 0 };
const TOP = { x: SIZE / 2, y: 0 };
const RIGHT_TOP = { x: SIZE, y: 0 };
const RIGHT = { x: SIZE, y: SIZE / 2 };
const RIGHT_BOTTOM = { x: SIZE, y: SIZE };
const BOTTOM = { x: SIZE / 2, y: SIZE };
const LEFT_BOTTOM = { x: 0, y: SIZE };
const LEFT = { x: 0, y: SIZE / 2 };

function drawnWith(...lines: readonly (readonly Point[])[]): Letterform {
  const isInk = (pixel: Point): boolean =>
    lines.some((line) => line.slice(1).some((end, i) => distanceToSegment(pixel, line[i], end) <= 1));
  const pixels = Array.from({ length: (SIZE + 1) ** 2 }, (_, i) => ({
    x: i % (SIZE + 1),
    y: Math.floor(i / (SIZE + 1)),
  }));
  return letterformOf(pixels.filter(isInk));
}

const outlineOf = (...corners: readonly Point[]): Letterform => drawnWith([...corners, corners[0]]);

export const SYMBOLS: readonly Letterform[] = [
  // Revision marks, ground symbols, and those of a diode.
  outlineOf(TOP, RIGHT_BOTTOM, LEFT_BOTTOM),
  outlineOf(LEFT_TOP, RIGHT_TOP, BOTTOM),
  outlineOf(LEFT_TOP, RIGHT, LEFT_BOTTOM),
  outlineOf(RIGHT_TOP, RIGHT_BOTTOM, LEFT),
  outlineOf(TOP, RIGHT, BOTTOM, LEFT),
  // Perpendicular to.
  drawnWith([TOP, BOTTOM], [LEFT_BOTTOM, RIGHT_BOTTOM]),
  // The depth of a hole.
  drawnWith(
    [LEFT_TOP, RIGHT_TOP],
    [TOP, BOTTOM],
    [{ x: 0.1 * SIZE, y: 0.7 * SIZE }, BOTTOM, { x: 0.9 * SIZE, y: 0.7 * SIZE }],
  ),
];

/** Of the height of the letters: the bar over the name of a signal that is active when low, and the gap below it. */
const BAR = 0.1;

export function withBar({ width, height, ink }: Letterform): Letterform {
  const rows = Math.max(1, Math.round(BAR * height));
  const barred = new Uint8Array(width * (height + 2 * rows)).fill(1, 0, width * rows);
  barred.set(ink, 2 * width * rows);
  return { width, height: height + 2 * rows, ink: barred };
}
