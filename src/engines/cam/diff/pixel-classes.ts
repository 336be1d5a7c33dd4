import type { Size } from '#core/geometry';

export const PIXEL = { background: 0, common: 1, missing: 2, added: 3, warning: 4 };

const CLASS_COLOURS = [
  [10, 15, 12, 255],
  [71, 85, 105, 255],
  [239, 68, 68, 255],
  [34, 197, 94, 255],
  [245, 158, 11, 255],
];

/** Above these, a pixel drawn in the standard theme is copper or the ring of a hole. */
const COPPER_RED = 40;
const COPPER_GREEN = 70;

/** One byte for each pixel, row by row from the top. */
export interface PixelMap extends Size {
  values: Uint8Array;
}

export function copperMask(rgba: Uint8ClampedArray, { width, height }: Size): PixelMap {
  const values = new Uint8Array(width * height);
  for (let at = 0; at < values.length; at++)
    values[at] = Number(rgba[4 * at] > COPPER_RED || rgba[4 * at + 1] > COPPER_GREEN);
  return { width, height, values };
}

function hasCopperNear({ width, height, values }: PixelMap, x: number, y: number, reach: number): boolean {
  for (let row = Math.max(0, y - reach); row <= Math.min(height - 1, y + reach); row++) {
    for (let column = Math.max(0, x - reach); column <= Math.min(width - 1, x + reach); column++) {
      if (values[row * width + column]) return true;
    }
  }
  return false;
}

/** Copper of one revision is common when the other has copper within `tolerance` pixels. */
export function classifyCopper(a: PixelMap, b: PixelMap, tolerance: number): PixelMap {
  const { width, height } = a;
  const values = new Uint8Array(width * height);
  for (let at = 0; at < values.length; at++) {
    const inA = a.values[at];
    if (!inA && !b.values[at]) continue;
    const isCommon = (inA && b.values[at]) || hasCopperNear(inA ? b : a, at % width, Math.floor(at / width), tolerance);
    if (isCommon) values[at] = PIXEL.common;
    else values[at] = inA ? PIXEL.missing : PIXEL.added;
  }
  return { width, height, values };
}

/** The pixels of new copper within `radius` of old copper. Every second row and column is sampled, as are the offsets. */
export function clearanceWarnings(a: PixelMap, b: PixelMap, radius: number): number[] {
  const { width, height } = a;
  if (2 * radius >= Math.min(width, height)) return [];
  const offsets: number[] = [];
  for (let dy = -radius; dy <= radius; dy += 2) {
    for (let dx = -radius; dx <= radius; dx += 2)
      if (dx * dx + dy * dy <= radius * radius) offsets.push(dy * width + dx);
  }
  const warnings: number[] = [];
  for (let y = radius; y < height - radius; y += 2) {
    for (let x = radius; x < width - radius; x += 2) {
      const at = y * width + x;
      if (b.values[at] && !a.values[at] && offsets.some((offset) => a.values[at + offset])) warnings.push(at);
    }
  }
  return warnings;
}

export function paintClasses(rgba: Uint8ClampedArray, classes: PixelMap, warnings: readonly number[]): void {
  for (let at = 0; at < classes.values.length; at++) rgba.set(CLASS_COLOURS[classes.values[at]], 4 * at);
  for (const at of warnings) rgba.set(CLASS_COLOURS[PIXEL.warning], 4 * at);
}
