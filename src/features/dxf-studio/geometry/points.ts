/** Between the loose coordinates of drawing records and points. */
import { normalizeDegrees, type Point, toDegrees } from '#core/geometry';
import { rotation } from '#core/matrix';
import type { Vertex } from '#engines/dxf';

interface TwoPoints {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

export const ORIGIN: Readonly<Point> = { x: 0, y: 0 };

export const pointOf = ([x, y]: Vertex): Point => ({ x, y });

export const startOf = ({ x1, y1 }: TwoPoints): Point => ({ x: x1, y: y1 });

export const endOf = ({ x2, y2 }: TwoPoints): Point => ({ x: x2, y: y2 });

export const centreOf = ({ cx, cy }: { cx: number; cy: number }): Point => ({ x: cx, y: cy });

export const between = (start: Point, end: Point): TwoPoints => ({ x1: start.x, y1: start.y, x2: end.x, y2: end.y });

export const vectorTo = (from: Point, to: Point): Point => ({ x: to.x - from.x, y: to.y - from.y });

export const dot = (a: Point, b: Point): number => a.x * b.x + a.y * b.y;

/** Positive when `b` points to the left of `a`. */
export const cross = (a: Point, b: Point): number => a.x * b.y - a.y * b.x;

/** Degrees in (-180, 180]. */
export const signedHeading = (from: Point, to: Point): number => toDegrees(Math.atan2(to.y - from.y, to.x - from.x));

/** Degrees in [0, 360). */
export const heading = (from: Point, to: Point): number => normalizeDegrees(signedHeading(from, to));

export function polarPoint(centre: Point, radius: number, degrees: number): Point {
  const [cos, sin] = rotation(degrees);
  return { x: centre.x + radius * cos, y: centre.y + radius * sin };
}

/** Where the foot of the perpendicular from `point` lies on the line: 0 at `start`, 1 at `end`. */
export function parameterOf(point: Point, start: Point, end: Point): number {
  const along = vectorTo(start, end);
  return dot(vectorTo(start, point), along) / dot(along, along);
}
