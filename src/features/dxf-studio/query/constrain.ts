import type { Point } from '#core/geometry';
import { dot, heading, ORIGIN, polarPoint, vectorTo } from '../geometry/points';

const POLAR_STEP = 45;
/** Degrees from a polar ray within which the cursor is pulled onto it. */
const POLAR_CAPTURE = 3;

/** The point straight beside or above `from`, whichever is nearer to the cursor. */
export function orthoPoint(from: Point, cursor: Point): Point {
  const { x, y } = vectorTo(from, cursor);
  return Math.abs(x) >= Math.abs(y) ? { x: cursor.x, y: from.y } : { x: from.x, y: cursor.y };
}

/** The cursor on the 45° ray from `from` that it is close to, or where it is. */
export function trackedPoint(from: Point, cursor: Point): Point {
  const direction = heading(from, cursor);
  const ray = Math.round(direction / POLAR_STEP) * POLAR_STEP;
  if (Math.abs(direction - ray) > POLAR_CAPTURE) return cursor;
  return polarPoint(from, dot(vectorTo(from, cursor), polarPoint(ORIGIN, 1, ray)), ray);
}
