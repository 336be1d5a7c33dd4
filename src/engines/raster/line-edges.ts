/** A drawing that was exported again, by a newer program or with another pen, has line edges that lie a hair aside. */
import { rectToBox } from '#core/geometry';
import { SPLIT_GAP } from './classify';
import { type ComparedPixels, UNCHANGED } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';
import { type CellGrid, cellRect } from './regions';

/** Of the tolerance: a shade that is only somewhat like its own may be another line's. */
const LIKE_SHARE = 0.5;
/** Of a thin line's ink: so much is still there when the line falls between two pixels, or has a finer pen. */
const LINE_SHARE = 0.6;
/** Of the differing pixels in a cell: where lines cross, the odd one has no like. */
const MOST_ODD = 2;
const ODD_SHARE = 1 / 3;

/**
 * Whether the other side has the like of a pixel at its place or one pixel around it: a shade on both sides of its own, or
 * as much of a thin line, spread over two pixels.
 */
function hasLikeAround(
  own: Uint32Array,
  other: Uint32Array,
  { i, width, ground, like, gap }: { i: number; width: number; ground: number; like: number; gap: number },
): boolean {
  for (let shift = 0; shift < 24; shift += 8) {
    const blank = (ground >> shift) & 0xff;
    const ink = Math.abs(((own[i] >> shift) & 0xff) - blank);
    let [least, most, sum, ownLeast, ownSum] = [0xff, 0, 0, 0xff, 0];
    for (let row = i - width; row <= i + width; row += width) {
      for (let at = row - 1; at <= row + 1; at++) {
        const near = Math.abs(((other[at] >> shift) & 0xff) - blank);
        const ownNear = Math.abs(((own[at] >> shift) & 0xff) - blank);
        if (near < least) least = near;
        if (near > most) most = near;
        if (ownNear < ownLeast) ownLeast = ownNear;
        sum += near;
        ownSum += ownNear;
      }
    }
    if (ink < least - gap) return false;
    const isThinLine = ownLeast <= ink / 2;
    if (ink > most + like && !(isThinLine && sum >= LINE_SHARE * ownSum)) return false;
  }
  return true;
}

/** Marks the cells in which nothing differs but edges of lines, which lie no more than a pixel aside. */
export function cellsOfLineEdges(
  { A, B, classes, background }: ComparedPixels,
  grid: CellGrid,
  tol: number,
): Uint8Array {
  const { width, height } = A;
  const [a, b] = [A, B].map(pixelsOf);
  const ground = packPixel(background);
  const like = LIKE_SHARE * tol;
  const odd = new Uint8Array(grid.onlyA.length);
  for (let cell = 0; cell < odd.length; cell++) {
    if (grid.onlyA[cell] + grid.onlyB[cell] === 0) continue;
    const { minX, minY, maxX, maxY } = rectToBox(cellRect(grid, cell));
    for (let y = minY; y < maxY; y++) {
      for (let x = minX; x < maxX; x++) {
        const i = y * width + x;
        if (classes[i] === UNCHANGED) continue;
        const isAtRim = x === 0 || y === 0 || x === width - 1 || y === height - 1;
        const surplus = channelDistance(a[i], ground) - channelDistance(b[i], ground);
        // The gap between two lines loses some of its light when one of them moves.
        const around = { i, width, ground, like };
        const isEdge =
          !isAtRim &&
          hasLikeAround(a, b, { ...around, gap: surplus >= -like ? like : SPLIT_GAP }) &&
          hasLikeAround(b, a, { ...around, gap: surplus <= like ? like : SPLIT_GAP });
        if (!isEdge) odd[cell]++;
      }
    }
  }
  return odd.map((count, cell) => {
    const all = grid.onlyA[cell] + grid.onlyB[cell];
    return Number(all > 0 && count <= Math.min(MOST_ODD, ODD_SHARE * all));
  });
}
