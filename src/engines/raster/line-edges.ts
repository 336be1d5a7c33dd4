/** A drawing that was exported again, by a newer program or with another pen, has line edges that lie a hair aside. */
import { type Rect, rectToBox } from '#core/geometry';
import { SPLIT_GAP } from './classify';
import { type ComparedPixels, UNCHANGED } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';

/** Of the tolerance: a shade that is only somewhat like its own may be another line's. */
const LIKE_SHARE = 0.5;

/** Whether a shade lies between those that the other side has at its place and one pixel around it. */
function hasLikeAround(other: Uint32Array, width: number, i: number, pixel: number, tol: number): boolean {
  for (let shift = 0; shift < 24; shift += 8) {
    const value = (pixel >> shift) & 0xff;
    let [least, most] = [0xff, 0];
    for (let row = i - width; row <= i + width; row += width) {
      for (let at = row - 1; at <= row + 1; at++) {
        const shade = (other[at] >> shift) & 0xff;
        if (shade < least) least = shade;
        if (shade > most) most = shade;
      }
    }
    if (value < least - tol || value > most + tol) return false;
  }
  return true;
}

/** Whether all that differs in an area is edges of lines, which lie no more than a pixel aside. */
export function areLineEdges(area: Rect, { A, B, classes, background }: ComparedPixels, tol: number): boolean {
  const { width, height } = A;
  const { minX, minY, maxX, maxY } = rectToBox(area);
  if (minX < 1 || minY < 1 || maxX >= width || maxY >= height) return false;
  const [a, b] = [A, B].map(pixelsOf);
  const ground = packPixel(background);
  const like = LIKE_SHARE * tol;
  for (let y = minY; y < maxY; y++) {
    for (let i = y * width + minX; i < y * width + maxX; i++) {
      if (classes[i] === UNCHANGED) continue;
      const surplus = channelDistance(a[i], ground) - channelDistance(b[i], ground);
      // The gap between two lines loses some of its light when one of them moves.
      if (!hasLikeAround(b, width, i, a[i], surplus >= -like ? like : SPLIT_GAP)) return false;
      if (!hasLikeAround(a, width, i, b[i], surplus <= like ? like : SPLIT_GAP)) return false;
    }
  }
  return true;
}
