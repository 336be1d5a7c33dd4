import type { Point } from '#core/geometry';

/** A 3 by 3 perspective map in row order. */
export type Homography = readonly number[];

const CORNERS = 4;
const SINGULAR_PIVOT = 1e-12;
const HORIZON = 1e-9;

const identity = (): Homography => [1, 0, 0, 0, 1, 0, 0, 0, 1];

/** Gauss-Jordan elimination with partial pivoting; each row ends in its right-hand side. Nothing when singular. */
function solve(rows: number[][]): number[] | undefined {
  for (let column = 0; column < rows.length; column++) {
    let best = column;
    for (let row = column + 1; row < rows.length; row++) {
      if (Math.abs(rows[row][column]) > Math.abs(rows[best][column])) best = row;
    }
    const pivot = rows[best][column];
    if (Math.abs(pivot) < SINGULAR_PIVOT) return undefined;
    const pivotRow = rows[best].map((value) => value / pivot);
    rows[best] = rows[column];
    for (const [index, row] of rows.entries()) {
      rows[index] = index === column ? pivotRow : row.map((value, i) => value - row[column] * pivotRow[i]);
    }
  }
  return rows.map((row) => row[rows.length]);
}

/** The map that takes four points onto four others; the identity when there is none. */
export function computeHomography4Pt(srcPts?: readonly Point[], dstPts?: readonly Point[]): Homography {
  if (!srcPts || !dstPts || srcPts.length < CORNERS || dstPts.length < CORNERS) return identity();
  const equations = srcPts.slice(0, CORNERS).flatMap(({ x, y }, corner) => {
    const { x: u, y: v } = dstPts[corner];
    return [
      [x, y, 1, 0, 0, 0, -u * x, -u * y, u],
      [0, 0, 0, x, y, 1, -v * x, -v * y, v],
    ];
  });
  const solution = solve(equations);
  // Adding zero turns the elimination's negative zeros into plain ones.
  return solution ? [...solution.map((value) => value + 0), 1] : identity();
}

/** A point that the map sends to infinity comes back unchanged. */
export function applyHomographyPt(H: Homography | null | undefined, x: number, y: number): Point {
  if (!H || H.length < 9) return { x, y };
  const w = H[6] * x + H[7] * y + H[8];
  if (Math.abs(w) < HORIZON) return { x, y };
  return { x: (H[0] * x + H[1] * y + H[2]) / w, y: (H[3] * x + H[4] * y + H[5]) / w };
}
