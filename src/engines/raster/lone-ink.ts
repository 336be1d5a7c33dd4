import { type Rect, rectToBox } from '#core/geometry';
import { paperOf } from './even-ink';
import type { ComparedPixels } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';

/** Fainter marks may be grain. */
const CLEAR_INK = 64;
/** In pixels: no line is as wide, but the dark border that a scanner leaves around the paper is. */
const BROAD = 12;
/** A prime falls in with no grid or hatch. */
const STEP = 7;

type Pictures = Pick<ComparedPixels, 'A' | 'B'>;

interface Side {
  pixels: Uint32Array;
  /** Two scans seldom have paper of one shade. */
  ground: number;
}

/** Goes through samples of the ink of both revisions, of broad areas only the rim, `margin` pixels off the edges. */
function visitInk(
  { A, B }: Pictures,
  margin: number,
  visit: (x: number, y: number, ink: number, other: Side) => void,
): void {
  const { width, height } = A;
  const sides = [A, B].map(pixelsOf).map((pixels): Side => ({ pixels, ground: packPixel(paperOf(pixels)) }));
  for (const [{ pixels, ground }, other] of [sides, sides.toReversed()]) {
    const isInk = (x: number, y: number): boolean =>
      x < 0 || y < 0 || x >= width || y >= height || channelDistance(pixels[y * width + x], ground) >= CLEAR_INK;
    const isAmidInk = (x: number, y: number): boolean =>
      isInk(x - BROAD, y) && isInk(x + BROAD, y) && isInk(x, y - BROAD) && isInk(x, y + BROAD);
    for (let i = margin * (width + 1); i < width * (height - margin) - margin; i += STEP) {
      if (pixels[i] === ground) continue;
      const ink = channelDistance(pixels[i], ground);
      const [x, y] = [i % width, Math.floor(i / width)];
      if (ink >= CLEAR_INK && !isAmidInk(x, y)) visit(x, y, ink, other);
    }
  }
}

/** How much of the ink of both revisions has none on the other one, or within `reach` pixels of there, 0 to 1. */
export function shareOfLoneInk(pictures: Pictures, reach: number): number {
  const { width } = pictures.A;
  const hasInkNear = ({ pixels, ground }: Side, x: number, y: number, least: number): boolean => {
    for (let row = y - reach; row <= y + reach; row++) {
      for (let i = row * width + x - reach; i <= row * width + x + reach; i++)
        if (channelDistance(pixels[i], ground) >= least) return true;
    }
    return false;
  };
  let [inked, lone] = [0, 0];
  visitInk(pictures, reach, (x, y, ink, other) => {
    inked++;
    if (!hasInkNear(other, x, y, ink / 2)) lone++;
  });
  return inked > 0 ? lone / inked : 0;
}

/** How much of the ink of both revisions lies in an area, 0 to 1. */
export function shareOfInkIn(pictures: Pictures, area: Rect): number {
  const { minX, minY, maxX, maxY } = rectToBox(area);
  let [inked, inside] = [0, 0];
  visitInk(pictures, 0, (x, y) => {
    inked++;
    if (x >= minX && x < maxX && y >= minY && y < maxY) inside++;
  });
  return inked > 0 ? inside / inked : 0;
}
