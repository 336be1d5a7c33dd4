import { distance, lerp, type Point, toDegrees } from '#core/geometry';
import { centreOf, cross, heading, parameterOf, polarPoint, vectorTo } from './points';
import { arcOf, COINCIDENT, distanceToSpan, type Span, shareBefore } from './spans';

export interface Crossing extends Point {
  /** Along the first line: 0 at its start, 1 at its end. */
  t: number;
  /** The same along the second line. */
  u: number;
}

interface Circle {
  cx: number;
  cy: number;
  r: number;
}

/** The sine of the angle below which two lines are parallel. */
const PARALLEL = 1e-9;
/** The share of its length by which a segment may fall short of a crossing. */
const END_SLACK = 1e-4;
/** The share of its radius by which a circle may be missed and still be touched: files round their tangents. */
const TANGENT_SLACK = 1e-5;

const isOnSegment = (parameter: number): boolean => parameter >= -END_SLACK && parameter <= 1 + END_SLACK;

export function lineLineIntersection(a: Point, b: Point, c: Point, d: Point, infinite = false): Crossing | null {
  const first = vectorTo(a, b);
  const second = vectorTo(c, d);
  const denominator = cross(first, second);
  if (Math.abs(denominator) <= PARALLEL * distance(a, b) * distance(c, d)) return null;
  const t = cross(vectorTo(a, c), second) / denominator;
  const u = cross(vectorTo(a, c), first) / denominator;
  return infinite || (isOnSegment(t) && isOnSegment(u)) ? { ...lerp(a, b, t), t, u } : null;
}

/** The parameters at which the endless line through `a` and `b` meets a circle. */
function lineCircleParameters(a: Point, b: Point, circle: Circle, slack: number): number[] {
  const foot = parameterOf(centreOf(circle), a, b);
  const depth = 1 - distance(centreOf(circle), lerp(a, b, foot)) / circle.r;
  if (depth < -TANGENT_SLACK) return [];
  if (depth <= slack) return [foot];
  const clearance = (1 - depth) * circle.r;
  const halfChord = Math.sqrt(circle.r ** 2 - clearance ** 2) / distance(a, b);
  return [foot - halfChord, foot + halfChord];
}

function circleCirclePoints(first: Circle, second: Circle, slack: number): Point[] {
  const centre = centreOf(first);
  const apart = distance(centre, centreOf(second));
  if (apart <= COINCIDENT) return [];
  const cosine = (apart ** 2 + first.r ** 2 - second.r ** 2) / (2 * apart * first.r);
  const towards = heading(centre, centreOf(second));
  const depth = 1 - Math.abs(cosine);
  if (depth < -TANGENT_SLACK) return [];
  if (depth <= slack) return [polarPoint(centre, first.r, cosine > 0 ? towards : towards + 180)];
  const spread = toDegrees(Math.acos(cosine));
  return [polarPoint(centre, first.r, towards + spread), polarPoint(centre, first.r, towards - spread)];
}

/**
 * Where two spans would meet if each went on for ever along its line or circle. Within `slack` of a tangent they meet once.
 */
function extendedCrossings(first: Span, second: Span, slack = 0): Point[] {
  const firstArc = arcOf(first);
  const secondArc = arcOf(second);
  if (firstArc)
    return secondArc ? circleCirclePoints(firstArc, secondArc, slack) : extendedCrossings(second, first, slack);
  const { from, to } = first;
  if (secondArc) return lineCircleParameters(from, to, secondArc, slack).map((t) => lerp(from, to, t));
  const crossing = lineLineIntersection(from, to, second.from, second.to, true);
  return crossing ? [{ x: crossing.x, y: crossing.y }] : [];
}

/** Where two spans cross as they stand. */
export const spanCrossings = (first: Span, second: Span): Point[] =>
  extendedCrossings(first, second).filter((point) =>
    [first, second].every((span) => distanceToSpan(point, span) <= COINCIDENT),
  );

/** Where the endless line or circle of `course` meets a span as it stands. */
export const crossingsAhead = (course: Span, edge: Span): Point[] =>
  extendedCrossings(course, edge, TANGENT_SLACK).filter((point) => isOnSegment(shareBefore(point, edge)));

/** Where the end of `first` and the start of `second` meet once both are cut or lengthened. */
export function mitreOf(first: Span, second: Span): Point | undefined {
  const reach = (point: Point) => distance(point, first.to) + distance(point, second.from);
  return extendedCrossings(first, second).sort((a, b) => reach(a) - reach(b))[0];
}
