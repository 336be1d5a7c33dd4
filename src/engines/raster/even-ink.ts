/**
 * One scanner draws all ink darker or bolder than another. On lines that two scans have in common, the ink of the fainter
 * one is brought to the strength of the other, so that nothing gets any fainter.
 */

import type { Rgb } from './model';
import { packPixel } from './pixels';

/** Of red, green and blue in a packed pixel. */
const SHIFTS = [0, 8, 16];
/** Enough of a sheet to tell; a prime falls in with no grid or hatch. */
const STEP = 7;
/** Fainter marks may be grain. */
const CLEAR_INK = 24;
/** In pixels. What is wider than a stroke may well have another shade in the new revision. */
const STROKE_REACH = 12;
/** Of each side of the sheet: what a scanner leaves round the paper is no ink. */
const RIM = 1 / 16;
/** A greater difference is another colour. */
const MOST_GAIN = 1.5;

/** The commonest shade of each channel. */
export function paperOf(pixels: Uint32Array): Rgb {
  const [red, green, blue] = SHIFTS.map((shift) => {
    const counts = new Uint32Array(256);
    for (let i = 0; i < pixels.length; i += STEP) counts[(pixels[i] >>> shift) & 0xff]++;
    return counts.indexOf(Math.max(...counts));
  });
  return [red, green, blue];
}

/** How often each amount of ink is found on both scans' common lines. */
function countInks(sides: readonly Uint32Array[], papers: readonly Rgb[], width: number): Uint32Array[] {
  const counts = sides.map(() => new Uint32Array(256));
  const height = sides[0].length / width;
  const [left, top] = [width, height].map((side) => Math.max(STROKE_REACH, Math.ceil(side * RIM)));
  for (const [channel, shift] of SHIFTS.entries()) {
    const inkAt = (side: number, i: number): number => papers[side][channel] - ((sides[side][i] >>> shift) & 0xff);
    const isAlone = (i: number, reach: number): boolean =>
      inkAt(0, i - reach) < CLEAR_INK && inkAt(0, i + reach) < CLEAR_INK;
    for (let y = top; y < height - top; y++) {
      for (let i = y * width + left + (y % STEP); i < (y + 1) * width - left; i += STEP) {
        const [a, b] = [inkAt(0, i), inkAt(1, i)];
        if (a < CLEAR_INK || b < CLEAR_INK) continue;
        if (!isAlone(i, STROKE_REACH) && !isAlone(i, STROKE_REACH * width)) continue;
        counts[0][a]++;
        counts[1][b]++;
      }
    }
  }
  return counts;
}

/** For each amount of ink, that of the same rank on the other scan where this is more. */
function strengthened(own: Uint32Array, other: Uint32Array): Uint32Array {
  let [rank, amount, reached] = [0, 0, other[0]];
  return own.map((count, ink) => {
    while (reached < rank + count / 2) reached += other[++amount];
    rank += count;
    return Math.max(ink, Math.min(amount, MOST_GAIN * ink));
  });
}

/** Changes the pixels of two scans in place. Answers the colour of their paper, which is then the same. */
export function evenInk(sides: readonly Uint32Array[], width: number): number {
  const papers = sides.map(paperOf);
  const counts = countInks(sides, papers, width);
  for (const [side, pixels] of sides.entries()) {
    const inks = strengthened(counts[side], counts[1 - side]);
    const [red, green, blue] = papers[side].map((paper, channel) =>
      Uint8ClampedArray.from(
        { length: 256 },
        (_, shade) => papers[0][channel] - (inks[paper - shade] ?? paper - shade),
      ),
    );
    for (let i = 0; i < pixels.length; i++) {
      const pixel = pixels[i];
      pixels[i] =
        (pixel & 0xff000000) |
        (blue[(pixel >>> 16) & 0xff] << 16) |
        (green[(pixel >>> 8) & 0xff] << 8) |
        red[pixel & 0xff];
    }
  }
  const [red, green, blue] = papers[0];
  return packPixel([red, green, blue]);
}
