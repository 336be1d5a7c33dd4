/** A drawing that was exported again, by a newer program or with another pen, has line edges that lie a hair aside. */

/**
 * Among close traces all new ink lies near old ink, and a short between them shows only by the gaps that it fills. A gap
 * of one pixel loses half its light where it falls between two, so only a greater loss is a filled gap.
 */
export const SPLIT_GAP = 128;

/** Of the tolerance: a shade that is only somewhat like its own may be another line's. */
const LIKE_SHARE = 0.5;
/** Of a thin line's ink: so much is still there when the line falls between two pixels, or has a finer pen. */
const LINE_SHARE = 0.6;

interface Sheets {
  a: Uint32Array;
  b: Uint32Array;
  width: number;
  height: number;
  background: number;
  tol: number;
}

/** The ink of a pixel, and of the nine with those around it. */
interface Surroundings {
  ink: number;
  least: number;
  most: number;
  sum: number;
}

/** Sees one colour channel, as the amount by which it differs from the ground. */
function inkAround(pixels: Uint32Array, width: number, i: number, shift: number, background: number): Surroundings {
  const blank = (background >> shift) & 0xff;
  let least = 0xff;
  let most = 0;
  let sum = 0;
  for (let row = i - width; row <= i + width; row += width) {
    for (let at = row - 1; at <= row + 1; at++) {
      const ink = Math.abs(((pixels[at] >> shift) & 0xff) - blank);
      if (ink < least) least = ink;
      if (ink > most) most = ink;
      sum += ink;
    }
  }
  return { ink: Math.abs(((pixels[i] >> shift) & 0xff) - blank), least, most, sum };
}

/** Whether the other side has a shade on both sides of a pixel's own, or as much of a thin line, spread over two pixels. */
function hasLike(own: Surroundings, other: Surroundings, like: number): boolean {
  // The gap between two lines loses some of its light when one of them moves.
  const gap = own.ink >= other.ink - like ? like : SPLIT_GAP;
  if (own.ink < other.least - gap) return false;
  const isThinLine = own.least <= own.ink / 2;
  return own.ink <= other.most + like || (isThinLine && other.sum >= LINE_SHARE * own.sum);
}

/** Of the three, by its place in a pixel. */
function channelThatDiffersMost(p: number, q: number): number {
  const red = Math.abs((p & 0xff) - (q & 0xff));
  const green = Math.abs(((p >> 8) & 0xff) - ((q >> 8) & 0xff));
  const blue = Math.abs(((p >> 16) & 0xff) - ((q >> 16) & 0xff));
  if (red >= green && red >= blue) return 0;
  return green >= blue ? 8 : 16;
}

/** Whether a pixel differs only by the edge of a line, which lies no more than a pixel aside. */
export function isOnLineEdge({ a, b, width, height, background, tol }: Sheets, x: number, y: number): boolean {
  if (x === 0 || y === 0 || x === width - 1 || y === height - 1) return false;
  const i = y * width + x;
  const shift = channelThatDiffersMost(a[i], b[i]);
  const inA = inkAround(a, width, i, shift, background);
  const inB = inkAround(b, width, i, shift, background);
  return hasLike(inA, inB, LIKE_SHARE * tol) && hasLike(inB, inA, LIKE_SHARE * tol);
}
