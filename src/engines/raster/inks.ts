/**
 * A page may draw one ink in two colours: a DXF drawing tints its changed entities, and a board its pads. Where both
 * revisions have ink it is common ink, whichever colour it has, so such pixels are compared in the plain colour.
 */
import { clamp } from '#core/geometry';
import type { Slot } from '#core/slots';
import type { InkPair, Rgb } from './model';
import { packPixel, unpackPixel } from './pixels';

export type ToPlainInk = (pixel: number) => number;

/** A pixel further than this from every blend of the two colours and the substrate shows something else. */
const FOREIGN_COLOUR = 64;
/** The squared sine of the angle below which two colours are shades of one, and a blend cannot be taken apart. */
const LEAST_SPREAD = 0.005;

const asItIs: ToPlainInk = (pixel) => pixel;

const dot = (p: Rgb, q: Rgb): number => p[0] * q[0] + p[1] * q[1] + p[2] * q[2];

const plus = (p: Rgb, share: number, q: Rgb): Rgb => [p[0] + share * q[0], p[1] + share * q[1], p[2] + share * q[2]];

/** Finds, by least squares, how much of a pixel each colour covers, and gives the plain one both shares. */
function unmixer(background: Rgb, inks: InkPair): ToPlainInk {
  const [plain, tint] = inks.map((ink) => plus(ink, -1, background));
  const [pp, pt, tt] = [dot(plain, plain), dot(plain, tint), dot(tint, tint)];
  const determinant = pp * tt - pt * pt;
  if (determinant <= LEAST_SPREAD * pp * tt) return asItIs;

  function unmix(pixel: number): number {
    const ink = plus(unpackPixel(pixel), -1, background);
    const ofPlain = (dot(ink, plain) * tt - dot(ink, tint) * pt) / determinant;
    const ofTint = (dot(ink, tint) * pp - dot(ink, plain) * pt) / determinant;
    const rest = plus(plus(ink, -Math.max(0, ofPlain), plain), -Math.max(0, ofTint), tint);
    if (Math.hypot(...rest) > FOREIGN_COLOUR) return pixel;
    const [red, green, blue] = plus(background, clamp(ofPlain + ofTint, 0, 1), plain).map(Math.round);
    return packPixel([red, green, blue]);
  }

  const known = new Map<number, number>();
  return (pixel) => {
    if (!known.has(pixel)) known.set(pixel, unmix(pixel));
    return known.get(pixel) ?? pixel;
  };
}

export const toPlainInks = (background: Rgb, inks?: Record<Slot, InkPair>): Record<Slot, ToPlainInk> =>
  inks ? { A: unmixer(background, inks.A), B: unmixer(background, inks.B) } : { A: asItIs, B: asItIs };
