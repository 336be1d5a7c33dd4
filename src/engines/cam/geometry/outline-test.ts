import { type Box, boxOfPoints, clamp, type Point } from '#core/geometry';

export type Edge = readonly [Point, Point];

export interface Outline {
  /** Answers as `polygonContains` does. */
  contains(point: Point): boolean;
  /** Where a horizontal line crosses the edges, from left to right. */
  crossings(y: number): number[];
  /** Whether an edge passes a test, of those whose boxes touch a box. */
  hasEdge(near: Box, test: (edge: Edge) => boolean): boolean;
}

const EDGES_PER_ROW = 4;
const MOST_ROWS = 4096;

/** Keeps the edges by their height, to look only at those that matter: a pour can have 100,000. */
export function outlineOf(corners: readonly Point[]): Outline {
  const { minX, minY, maxX, maxY } = boxOfPoints(corners);
  const rowCount = clamp(Math.floor(corners.length / EDGES_PER_ROW), 1, MOST_ROWS);
  const rowAt = (y: number): number => clamp(Math.floor(((y - minY) / (maxY - minY)) * rowCount) || 0, 0, rowCount - 1);
  const rows: Edge[][] = Array.from({ length: rowCount }, () => []);
  for (const [index, a] of corners.entries()) {
    const b = corners[(index + 1) % corners.length];
    const edge: Edge = [a, b];
    const lastRow = rowAt(Math.max(a.y, b.y));
    for (let row = rowAt(Math.min(a.y, b.y)); row <= lastRow; row++) rows[row].push(edge);
  }
  return {
    contains({ x, y }) {
      if (x < minX || x > maxX || y < minY || y > maxY) return false;
      let inside = false;
      for (const [a, b] of rows[rowAt(y)]) {
        if (a.y > y !== b.y > y && x < ((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x) inside = !inside;
      }
      return inside;
    },
    crossings(y) {
      const found: number[] = [];
      for (const [a, b] of rows[rowAt(y)]) {
        if (a.y > y !== b.y > y) found.push(((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x);
      }
      return found.sort((a, b) => a - b);
    },
    hasEdge(near, test) {
      const isNear = ([a, b]: Edge): boolean =>
        Math.min(a.x, b.x) <= near.maxX &&
        Math.max(a.x, b.x) >= near.minX &&
        Math.min(a.y, b.y) <= near.maxY &&
        Math.max(a.y, b.y) >= near.minY;
      const lastRow = rowAt(near.maxY);
      for (let row = rowAt(near.minY); row <= lastRow; row++) {
        if (rows[row].some((edge) => isNear(edge) && test(edge))) return true;
      }
      return false;
    },
  };
}
