import { distanceToSegment, midpoint, type Point } from '#core/geometry';

/** Points. */
const FLATNESS = 0.5;
const MAX_SPLITS = 5;

/** The curve as a run of points from `p0` to `p3`; every flat piece gives its middle and its end. */
export function flattenCubicBezier(p0: Point, p1: Point, p2: Point, p3: Point): Point[] {
  const points = [p0];
  const flatten = (start: Point, first: Point, second: Point, end: Point, splits: number): void => {
    const [left, centre, right] = [midpoint(start, first), midpoint(first, second), midpoint(second, end)];
    const [before, after] = [midpoint(left, centre), midpoint(centre, right)];
    const middle = midpoint(before, after);
    // The middle of an S-curve lies on its chord, so only the control points tell whether a piece is flat.
    const isFlat = Math.max(distanceToSegment(first, start, end), distanceToSegment(second, start, end)) <= FLATNESS;
    if (isFlat || splits === MAX_SPLITS) {
      points.push(middle, end);
      return;
    }
    flatten(start, left, before, middle, splits + 1);
    flatten(middle, after, right, end, splits + 1);
  };
  flatten(p0, p1, p2, p3, 0);
  return points;
}
