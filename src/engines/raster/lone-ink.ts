import type { ComparedPixels } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';

/** Fainter marks may be grain. */
const CLEAR_INK = 64;
/** In pixels: no line is as wide, but the dark border that a scanner leaves around the paper is. */
const BROAD = 12;
/** A prime falls in with no grid or hatch. */
const STEP = 7;

/**
 * How much of the ink of both revisions has none on the other one, or within `reach` pixels of there, 0 to 1. Of broad
 * areas only the rim counts.
 */
export function shareOfLoneInk(
  { A, B, background }: Pick<ComparedPixels, 'A' | 'B' | 'background'>,
  reach: number,
): number {
  const ground = packPixel(background);
  const { width, height } = A;
  const sides = [A, B].map(pixelsOf);
  let [inked, lone] = [0, 0];
  for (const [pixels, other] of [sides, sides.toReversed()]) {
    const hasInkNear = (x: number, y: number, least: number): boolean => {
      for (let row = y - reach; row <= y + reach; row++) {
        for (let i = row * width + x - reach; i <= row * width + x + reach; i++)
          if (channelDistance(other[i], ground) >= least) return true;
      }
      return false;
    };
    const isInk = (x: number, y: number): boolean =>
      x < 0 || y < 0 || x >= width || y >= height || channelDistance(pixels[y * width + x], ground) >= CLEAR_INK;
    const isAmidInk = (x: number, y: number): boolean =>
      isInk(x - BROAD, y) && isInk(x + BROAD, y) && isInk(x, y - BROAD) && isInk(x, y + BROAD);
    for (let i = reach * (width + 1); i < width * (height - reach) - reach; i += STEP) {
      if (pixels[i] === ground) continue;
      const ink = channelDistance(pixels[i], ground);
      const [x, y] = [i % width, Math.floor(i / width)];
      if (ink < CLEAR_INK || isAmidInk(x, y)) continue;
      inked++;
      if (!hasInkNear(x, y, ink / 2)) lone++;
    }
  }
  return inked > 0 ? lone / inked : 0;
}
