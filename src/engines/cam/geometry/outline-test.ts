import { boxOfPoints, clamp, type Point } from '#core/geometry';

const EDGES_PER_ROW = 4;
const MOST_ROWS = 4096;

/** Answers as `polygonContains` does, and looks only at the edges on the point's own height: a pour can have 100,000. */
export function insideTest(outline: readonly Point[]): (point: Point) => boolean {
  const { minX, minY, maxX, maxY } = boxOfPoints(outline);
  const rowCount = clamp(Math.floor(outline.length / EDGES_PER_ROW), 1, MOST_ROWS);
  const rowAt = (y: number): number => clamp(Math.floor(((y - minY) / (maxY - minY)) * rowCount) || 0, 0, rowCount - 1);
  const rows: [Point, Point][][] = Array.from({ length: rowCount }, () => []);
  for (const [index, a] of outline.entries()) {
    const b = outline[(index + 1) % outline.length];
    const lastRow = rowAt(Math.max(a.y, b.y));
    for (let row = rowAt(Math.min(a.y, b.y)); row <= lastRow; row++) rows[row].push([a, b]);
  }
  return ({ x, y }) => {
    if (x < minX || x > maxX || y < minY || y > maxY) return false;
    let inside = false;
    for (const [a, b] of rows[rowAt(y)]) {
      if (a.y > y !== b.y > y && x < ((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x) inside = !inside;
    }
    return inside;
  };
}
