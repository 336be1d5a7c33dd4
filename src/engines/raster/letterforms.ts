/** How alike letters look, whatever their size, their width and their weight. */
import { boxOfPoints, type Point } from '#core/geometry';

/** A picture of letters, as wide and as high as their ink. */
export interface Letterform {
  readonly width: number;
  readonly height: number;
  /** For each pixel whether it is ink: 1 or 0. */
  readonly ink: Uint8Array;
}

/** From the pixels that are ink. */
export function letterformOf(pixels: readonly Point[]): Letterform {
  const { minX, minY, maxX, maxY } = boxOfPoints(pixels);
  const [width, height] = [maxX - minX + 1, maxY - minY + 1];
  const ink = new Uint8Array(width * height);
  for (const { x, y } of pixels) ink[(y - minY) * width + x - minX] = 1;
  return { width, height, ink };
}

/** How many strokes are met on the way through each row. */
export const strokesInRows = ({ width, height, ink }: Letterform): number[] =>
  Array.from({ length: height }, (_, y) => {
    const row = ink.subarray(y * width, (y + 1) * width);
    return row.reduce((count, isInk, x) => (isInk === 1 && row[x - 1] !== 1 ? count + 1 : count), 0);
  });

/** As it looks on a line of text that runs upwards, and on one that runs downwards. */
export function quarterTurns({ width, height, ink }: Letterform): Letterform[] {
  const upwards = new Uint8Array(ink.length);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) upwards[(width - 1 - x) * height + y] = ink[y * width + x];
  }
  const turned = { width: height, height: width };
  return [
    { ...turned, ink: upwards },
    { ...turned, ink: upwards.toReversed() },
  ];
}

/** Of a cell of the smaller picture. Thin strokes do not fill one. */
const INK_SHARE = 1 / 3;

/** Where each of `count` cells begins and ends. */
const cellsOf = (length: number, count: number): [number, number][] =>
  Array.from({ length: count }, (_, i) => {
    const start = Math.floor((i * length) / count);
    return [start, Math.max(start + 1, Math.ceil(((i + 1) * length) / count))];
  });

function resized({ ink, width, height }: Letterform, columns: number, rows: number): Letterform {
  const across = cellsOf(width, columns);
  const cells = cellsOf(height, rows).flatMap(([top, bottom]) =>
    across.map(([left, right]) => {
      let count = 0;
      for (let y = top; y < bottom; y++) for (let x = left; x < right; x++) count += ink[y * width + x];
      return count >= INK_SHARE * (right - left) * (bottom - top) ? 1 : 0;
    }),
  );
  return { width: columns, height: rows, ink: Uint8Array.from(cells) };
}

/** From each pixel to the nearest ink. */
function distancesIn({ ink, width, height }: Letterform): Float32Array {
  // With a margin, so that no pixel lacks a neighbour.
  const stride = width + 2;
  const distances = new Float32Array(stride * (height + 2)).fill(width + height);
  const pixels: number[] = [];
  for (let pixel = 0; pixel < ink.length; pixel++) {
    const at = (Math.floor(pixel / width) + 1) * stride + (pixel % width) + 1;
    pixels.push(at);
    if (ink[pixel] === 1) distances[at] = 0;
  }
  const spread = (at: number, back: 1 | -1): void => {
    const straight = Math.min(distances[at - back], distances[at - back * stride]) + 1;
    const aslant = Math.min(distances[at - back * (stride + 1)], distances[at - back * (stride - 1)]) + Math.SQRT2;
    distances[at] = Math.min(distances[at], straight, aslant);
  };
  for (const at of pixels) spread(at, 1);
  for (const at of pixels.toReversed()) spread(at, -1);
  return Float32Array.from(pixels, (at) => distances[at]);
}

/** The root mean square of the way from the ink of one to that of the other. */
function distanceFrom({ ink }: Letterform, distances: Float32Array): number {
  let [sum, count] = [0, 0];
  for (let pixel = 0; pixel < ink.length; pixel++) {
    if (ink[pixel] === 0) continue;
    sum += distances[pixel] ** 2;
    count++;
  }
  return Math.sqrt(sum / (count || 1));
}

/** How far the strokes of other letters lie from those of one, once they fill the same box of `columns` and `rows`. */
export function unlikenessTo(letterform: Letterform, columns: number, rows: number): (other: Letterform) => number {
  const own = resized(letterform, columns, rows);
  const fromOwn = distancesIn(own);
  return (letters) => {
    const other = resized(letters, columns, rows);
    return Math.max(distanceFrom(own, distancesIn(other)), distanceFrom(other, fromOwn));
  };
}
