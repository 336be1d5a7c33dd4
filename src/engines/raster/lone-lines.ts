/**
 * Scanned in black and white, a line has its edges a pixel aside each time, and a hairline comes in pieces. What tells a
 * change from both is ink that has none beside it on the other scan.
 */
import type { RasterImage } from './model';
import { pixelsOf } from './pixels';

/** A line that falls between two pixels of the raster leaves half its ink in each. */
const DARK = 128;
/** A pixel that falls between four still leaves a quarter of its ink in each. */
const BLANK = 215;
/** Ink that is this light all over is pale by itself. */
const PALE = 200;

/** In pixels, to each side: a hairline that lies slightly askew comes and goes within so many. */
const REACH = 150;
/** In pixels. */
const LEAST_LENGTH = 36;
/** In pixels, to each side. */
const PATCH_REACH = 2;
/** In black pixels: a piece of a hairline has no more in a square of that reach, nor has the step of an edge. */
const MOST_OF_PIECE = 2 * PATCH_REACH + 1;
/** Where the other scan alone has pieces of the same line, each of them only drew it in other pieces. */
const OTHER_PIECES_WEIGHT = 3;

/** The darkest and the lightest shade of a pixel and the eight around it. */
function shadesAround(pixels: Uint32Array, i: number, width: number): [darkest: number, lightest: number] {
  let [darkest, lightest] = [0xff, 0];
  for (let row = i - width; row <= i + width; row += width) {
    for (let at = row - 1; at <= row + 1; at++) {
      const shade = pixels[at] & 0xff;
      if (shade < darkest) darkest = shade;
      if (shade > lightest) lightest = shade;
    }
  }
  return [darkest, lightest];
}

/** For each pixel, 1 where the first scan alone is dark, -1 where the second one alone is, and otherwise 0. */
export function loneInkOf(images: readonly RasterImage[]): Int8Array {
  const { width } = images[0];
  const [a, b] = images.map(pixelsOf);
  const lone = new Int8Array(a.length);
  /** Either ink where the other scan is blank all around, or all around dark where that one has a blank pixel. */
  const isAlone = (own: Uint32Array, other: Uint32Array, i: number): boolean => {
    const shade = own[i] & 0xff;
    if (shade >= PALE || (other[i] & 0xff) <= BLANK) return false;
    const [darkest, lightest] = shadesAround(own, i, width);
    // The soft rim of a dark line is no ink of its own.
    if (shade >= DARK && darkest < DARK) return false;
    return lightest < DARK || shadesAround(other, i, width)[0] > BLANK;
  };
  for (let i = 0; i < lone.length; i++) {
    if (a[i] === b[i]) continue;
    if (isAlone(a, b, i)) lone[i] = 1;
    else if (isAlone(b, a, i)) lone[i] = -1;
  }
  return lone;
}

/** How much of the level or upright line through a pixel its scan alone has, less what the other one alone has of it. */
function lengthAlone(lone: Int8Array, i: number, along: number, across: number): number {
  let length = 0;
  for (let at = i - REACH * along; at <= i + REACH * along; at += along) {
    const side = lone[at] || lone[at - across] || lone[at + across];
    if (side) length += side === lone[i] ? 1 : -OTHER_PIECES_WEIGHT;
  }
  return length;
}

/** Whether one scan alone has more ink around a pixel than a hairline, as where a 6 became an 8. */
function isPatchAlone(lone: Int8Array, i: number, width: number, [a, b]: readonly Uint32Array[]): boolean {
  let ink = 0;
  for (let row = i - PATCH_REACH * width; row <= i + PATCH_REACH * width; row += width) {
    for (let at = row - PATCH_REACH; at <= row + PATCH_REACH; at++) {
      if (lone[at]) ink += (b[at] & 0xff) - (a[at] & 0xff);
    }
  }
  return Math.abs(ink) > 0xff * MOST_OF_PIECE;
}

/**
 * Averaging leaves hardly anything of a hairline, nor of a short stroke among others. Where only one scan has such ink,
 * `sides` get their own pixels back.
 */
export function restoreLoneLines(sides: readonly Uint32Array[], images: readonly RasterImage[], lone: Int8Array): void {
  const { width } = images[0];
  const originals = images.map(pixelsOf);
  for (let i = 0; i < lone.length; i++) {
    if (lone[i] === 0) continue;
    const isChange =
      isPatchAlone(lone, i, width, originals) ||
      lengthAlone(lone, i, 1, width) >= LEAST_LENGTH ||
      lengthAlone(lone, i, width, 1) >= LEAST_LENGTH;
    if (!isChange) continue;
    for (const [side, pixels] of sides.entries()) pixels[i] = originals[side][i];
  }
}
