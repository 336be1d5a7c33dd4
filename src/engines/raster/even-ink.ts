/**
 * One scanner draws all ink darker or bolder than another. On lines that two scans have in common, the ink of the fainter
 * one is brought to the strength of the other, so that nothing gets any fainter.
 */

import type { RasterImage, Rgb } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';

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
/** Of the sheet: less than the lines of any drawing cover, and more than specks do. */
const DRAWN_SHARE = 1 / 500;

/** The commonest shade of each channel. */
export function paperOf(pixels: Uint32Array): Rgb {
  const [red, green, blue] = SHIFTS.map((shift) => {
    const counts = new Uint32Array(256);
    for (let i = 0; i < pixels.length; i += STEP) counts[(pixels[i] >>> shift) & 0xff]++;
    return counts.indexOf(Math.max(...counts));
  });
  return [red, green, blue];
}

/** How much darker than its paper the ink of a scan is, 0 to 255. A blank sheet has none. */
export function strengthOfInk(image: RasterImage): number {
  const { width, height } = image;
  const pixels = pixelsOf(image);
  const paper = packPixel(paperOf(pixels));
  const counts = new Uint32Array(256);
  const [left, top] = [width, height].map((side) => Math.ceil(side * RIM));
  for (let y = top; y < height - top; y++) {
    for (let i = y * width + left + (y % STEP); i < (y + 1) * width - left; i += STEP)
      counts[channelDistance(pixels[i], paper)]++;
  }
  const drawn = counts.reduce((sum, count) => sum + count) * DRAWN_SHARE;
  let strength = counts.length;
  for (let darker = 0; darker < drawn; ) darker += counts[--strength];
  return strength < CLEAR_INK ? 0 : strength;
}

/**
 * For each shade on one paper, the ink that it is on a lighter one: ink leaves a share of the paper's light. What is lighter
 * than its own paper is ink below 0.
 */
const inksOn = (own: number, paper: number): Int16Array =>
  Int16Array.from({ length: 256 }, (_, shade) => (shade < own ? ((own - shade) * paper) / own : own - shade));

/** How often each amount of ink is found on both scans' common lines. `inks` has that of every shade by side and channel. */
function countInks(
  sides: readonly Uint32Array[],
  inks: readonly (readonly Int16Array[])[],
  width: number,
): Uint32Array[] {
  const counts = sides.map(() => new Uint32Array(256));
  const height = sides[0].length / width;
  const [left, top] = [width, height].map((side) => Math.max(STROKE_REACH, Math.ceil(side * RIM)));
  for (const [channel, shift] of SHIFTS.entries()) {
    const inkAt = (side: number, i: number): number => inks[side][channel][(sides[side][i] >>> shift) & 0xff];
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
  const [red, green, blue] = papers[0].map((shade, channel) => Math.max(shade, papers[1][channel]));
  const paper = [red, green, blue] as const;
  const inks = papers.map((own) => own.map((shade, channel) => inksOn(shade, paper[channel])));
  const counts = countInks(sides, inks, width);
  for (const [side, pixels] of sides.entries()) {
    const strengths = strengthened(counts[side], counts[1 - side]);
    const [reds, greens, blues] = inks[side].map((amounts, channel) =>
      Uint8ClampedArray.from(amounts, (ink) => paper[channel] - (strengths[ink] ?? ink)),
    );
    for (let i = 0; i < pixels.length; i++) {
      const pixel = pixels[i];
      pixels[i] =
        (pixel & 0xff000000) |
        (blues[(pixel >>> 16) & 0xff] << 16) |
        (greens[(pixel >>> 8) & 0xff] << 8) |
        reds[pixel & 0xff];
    }
  }
  return packPixel(paper);
}
