/*
 * Gathers the differing pixels of a classified picture into rectangular regions. `copperRegions`
 * turns missing and added pixels and the clearance warnings into marks, `clusters` joins marks
 * whose coarse cells touch, and `toRegion` measures and counts each cluster. The same grid helper
 * serves twice, with large cells for joining and small ones for the sub-boxes.
 */
import { groupBy } from '#core/collections';
import { boxOfPoints, boxToRect, type Point, type Rect } from '#core/geometry';
import { MILS_PER_INCH } from '#core/numbers';
import { PIXEL, type PixelMap } from './pixel-classes';

/** A difference in raster pixels. One that holds both missing and added copper takes the kind it has more of. */
export interface CAMRasterRegion extends Rect {
  kind: 'r' | 'a';
  type: 'removed' | 'added';
  /** Pixels that are missing, added, and too close to old copper. */
  sa: number;
  sb: number;
  sw: number;
  pixelCount: number;
  dpi: number;
  subBoxes: (Rect & { kind: 'r' | 'a' })[];
}

interface Mark extends Point {
  pixel: number;
}

/**
 * In pixels. Marks up to 12 apart on both axes are sure to join, and from 24 apart on either axis
 * they need others between them.
 */
const CELL_SIZE = 12;
const SUB_BOX_MILS = 8;

export const regionKind = (isRemoved: boolean): Pick<CAMRasterRegion, 'kind' | 'type'> =>
  isRemoved ? { kind: 'r', type: 'removed' } : { kind: 'a', type: 'added' };

const countOf = (marks: readonly Mark[], pixel: number): number => marks.filter((mark) => mark.pixel === pixel).length;
/**
 * A tie counts as added, and so does a cluster that holds nothing but warnings.
 */
const kindOf = (marks: readonly Mark[]) => regionKind(countOf(marks, PIXEL.missing) > countOf(marks, PIXEL.added));

/** A spare column on the right keeps the end of a row from neighbouring the start of the next. */
function intoCells(marks: readonly Mark[], size: number, width: number) {
  const stride = Math.ceil(width / size) + 1;
  return { stride, cells: groupBy(marks, ({ x, y }) => Math.floor(y / size) * stride + Math.floor(x / size)) };
}

/** Cells join when they touch, also at a corner. */
function clusters(marks: readonly Mark[], width: number): Mark[][] {
  const { stride, cells } = intoCells(marks, CELL_SIZE, width);
  const neighbours = [-stride, 0, stride].flatMap((row) => [row - 1, row, row + 1]);
  const unvisited = new Set(cells.keys());
  const found: Mark[][] = [];
  for (const seed of cells.keys()) {
    // Deleting a cell from the set also claims it, so no cell ends up in two clusters. The loop
    // below also visits the cells pushed while it runs, which makes `cluster` its own queue.
    if (!unvisited.delete(seed)) continue;
    const cluster = [seed];
    for (const cell of cluster) {
      for (const step of neighbours) if (unvisited.delete(cell + step)) cluster.push(cell + step);
    }
    found.push(cluster.flatMap((cell) => cells.get(cell) ?? []));
  }
  return found;
}

function toRegion(marks: Mark[], width: number, dpi: number): CAMRasterRegion {
  const { x, y, w, h } = boxToRect(boxOfPoints(marks));
  const [sa, sb, sw] = [PIXEL.missing, PIXEL.added, PIXEL.warning].map((pixel) => countOf(marks, pixel));
  // At 600 dpi, 4.8 is rounded to 5 pixels. The floor of 1 keeps a low resolution from giving
  // cells of size 0.
  const side = Math.max(1, Math.round((SUB_BOX_MILS * dpi) / MILS_PER_INCH));
  const subBoxes = Array.from(intoCells(marks, side, width).cells.values(), (cell) => ({
    x: cell[0].x - (cell[0].x % side),
    y: cell[0].y - (cell[0].y % side),
    w: side,
    h: side,
    kind: kindOf(cell).kind,
  }));
  // The box spans pixel positions, so a single pixel has width 0 before the 1 is added. Warnings
  // stay out of `pixelCount` because a warned pixel may already be counted as added.
  return { x, y, w: w + 1, h: h + 1, ...kindOf(marks), sa, sb, sw, pixelCount: sa + sb, dpi, subBoxes };
}

export function copperRegions(
  { width, values }: PixelMap,
  warnings: readonly number[],
  dpi: number,
): CAMRasterRegion[] {
  const markAt = (at: number, pixel: number): Mark => ({ x: at % width, y: Math.floor(at / width), pixel });
  const marks: Mark[] = [];
  values.forEach((pixel, at) => {
    if (pixel === PIXEL.missing || pixel === PIXEL.added) marks.push(markAt(at, pixel));
  });
  for (const at of warnings) marks.push(markAt(at, PIXEL.warning));
  return clusters(marks, width).map((cluster) => toRegion(cluster, width, dpi));
}
