/** Whether two closed outlines run alike, however many corners each has and wherever it begins. */
import { distance, nearestOnSegment, type Point, signedArea } from '#core/geometry';
import { sideOfLine } from './shape';

/** A part of a side, from 0 at its first corner to 1 at its last. */
interface Stretch {
  from: number;
  to: number;
}

const NONE: Stretch = { from: Infinity, to: -Infinity };
const isEmpty = ({ from, to }: Stretch): boolean => from > to;
const notBefore = (start: number, { from, to }: Stretch): Stretch => ({ from: Math.max(start, from), to });

/** What of the side from `a` to `b` lies within reach of a point. */
function stretchNear({ x, y }: Point, a: Point, b: Point, reach: number): Stretch {
  const [dx, dy, px, py] = [b.x - a.x, b.y - a.y, x - a.x, y - a.y];
  const lengthSquared = dx * dx + dy * dy;
  if (lengthSquared === 0) return px * px + py * py <= reach * reach ? { from: 0, to: 1 } : NONE;
  const middle = (px * dx + py * dy) / lengthSquared;
  const halfSquared = (reach * reach) / lengthSquared - ((px * dy - py * dx) / lengthSquared) ** 2;
  if (halfSquared < 0) return NONE;
  const half = Math.sqrt(halfSquared);
  return { from: Math.max(0, middle - half), to: Math.min(1, middle + half) };
}

/**
 * Whether two walkers can go from end to end of two paths, neither ever turning back, and stay within reach of each other.
 * Each side of `a` is held against those few of `b` that the second walker can have come to by then.
 */
function canWalkTogether(a: readonly Point[], b: readonly Point[], reach: number): boolean {
  /** Where on each side of `b` the second walker can be while the first stands at a corner of `a`. */
  const reached = new Array<Stretch>(b.length - 1).fill(NONE);
  reached[0] = { from: 0, to: 0 };
  let [first, last] = [0, 0];
  for (let side = 0; side < a.length - 1; side++) {
    /** Where on this side the first walker can be while the second stands at a corner of `b`. */
    let met = NONE;
    let [nextFirst, nextLast] = [reached.length, -1];
    for (let other = first; other < reached.length && (other <= last || !isEmpty(met)); other++) {
      const before = reached[other];
      const atCorner = stretchNear(a[side + 1], b[other], b[other + 1], reach);
      const atOtherCorner = stretchNear(b[other + 1], a[side], a[side + 1], reach);
      reached[other] = isEmpty(met) ? notBefore(before.from, atCorner) : atCorner;
      met = isEmpty(before) ? notBefore(met.from, atOtherCorner) : atOtherCorner;
      if (isEmpty(reached[other])) continue;
      nextFirst = Math.min(nextFirst, other);
      nextLast = other;
    }
    [first, last] = [nextFirst, nextLast];
    if (last < 0) return false;
  }
  return reached[reached.length - 1].to === 1;
}

const startingAt = (index: number, points: readonly Point[]): Point[] => [
  ...points.slice(index),
  ...points.slice(0, index),
];

function withoutSpursPastStart(points: readonly Point[]): Point[] {
  const path: Point[] = [];
  const turnsBack = ([from, tip]: Point[], to: Point): boolean =>
    sideOfLine(from, tip, to) === 0 && (tip.x - from.x) * (to.x - tip.x) + (tip.y - from.y) * (to.y - tip.y) <= 0;
  for (const point of points) {
    while (path.length > 1 && turnsBack(path.slice(-2), point)) path.pop();
    path.push(point);
  }
  return path;
}

/** Writers that cut outlines to a window leave lines along its edges which run out and back, and enclose nothing. */
function withoutSpurs(points: readonly Point[]): Point[] {
  const path = withoutSpursPastStart(points);
  return withoutSpursPastStart(startingAt(path.length >> 1, path));
}

/** Closed, anticlockwise, and from a tip on, where no other part of the outline runs beside it. */
function roundOf(points: readonly Point[]): Point[] {
  const path = withoutSpurs(points);
  if (signedArea(path) < 0) path.reverse();
  const tip = path.reduce((best, { x, y }, at) => (x + y > path[best].x + path[best].y ? at : best), 0);
  return [...startingAt(tip, path), path[tip]];
}

/**
 * Walks both once round together. Then not only does each lie within the tolerance of the other all along: they also wind
 * alike about every place that is further away, so no notch, spike, slot or hole of the one is missing in the other.
 */
export function isSameOutline(a: readonly Point[], b: readonly Point[], tolerance: number): boolean {
  const [pathA, pathB] = [roundOf(a), roundOf(b)];
  const [start] = pathA;
  const meetings = pathB.slice(1).map((corner, index) => nearestOnSegment(start, pathB[index], corner));
  const gaps = meetings.map((meeting) => distance(start, meeting));
  const nearest = gaps.reduce((best, gap, index) => (gap < gaps[best] ? index : best), 0);
  if (gaps[nearest] > tolerance) return false;
  const meeting = meetings[nearest];
  const fromMeeting = [meeting, ...startingAt(nearest + 1, pathB.slice(0, -1)), meeting];
  return canWalkTogether(pathA, fromMeeting, tolerance);
}
