/*
 * Plain measurements on points in whatever unit the caller uses; nothing here knows of scale or
 * resolution. Missing points give zeros, or a circle marked invalid, instead of an exception.
 */
import { distance, midpoint, type Point, pathLength, signedArea, TAU, toDegrees } from '#core/geometry';
import { roundTo } from '#core/numbers';

export interface AngleResult {
  /** 0 to 180, to two decimals. */
  degrees: number;
  /**
   * Not rounded, unlike `degrees`, so further arithmetic should start from this one.
   */
  radians: number;
  /** The directions from the vertex to the first and the third point, in radians. */
  startAngle: number;
  endAngle: number;
}

export interface CircleResult {
  cx: number;
  cy: number;
  r: number;
  diameter: number;
  /**
   * When false, `r` is not to be used, and the centre may be only a stand-by position from
   * `noCircle`.
   */
  valid: boolean;
}

/**
 * Compared with four times the signed area of the triangle, so it is in squared units of the
 * input.
 */
const COLLINEAR_LIMIT = 1e-6;

export const calcDistance = (p1: Point, p2: Point): number => distance(p1, p2);

export const calcPolylineLength = (points?: readonly Point[] | null): number => pathLength(points ?? []);

export const calcPolygonArea = (points?: readonly Point[] | null): number => Math.abs(signedArea(points ?? []));

export function calc3PointAngle(p1?: Point, vertex?: Point, p3?: Point): AngleResult {
  if (!p1 || !vertex || !p3) return { degrees: 0, radians: 0, startAngle: 0, endAngle: 0 };
  const startAngle = Math.atan2(p1.y - vertex.y, p1.x - vertex.x);
  const endAngle = Math.atan2(p3.y - vertex.y, p3.x - vertex.x);
  const sweep = Math.abs(endAngle - startAngle);
  // Each direction lies between -π and π, so their difference can reach a full turn: 170° and
  // -170° differ by 340°, which becomes 20°.
  const radians = sweep > Math.PI ? TAU - sweep : sweep;
  return { degrees: roundTo(toDegrees(radians), 2), radians, startAngle, endAngle };
}

const noCircle = ({ x, y }: Point): CircleResult => ({ cx: x, cy: y, r: 0, diameter: 0, valid: false });

export function calc3PointCircle(p1?: Point, p2?: Point, p3?: Point): CircleResult {
  if (!p1 || !p2 || !p3) return noCircle({ x: 0, y: 0 });
  const denominator = 2 * (p1.x * (p2.y - p3.y) + p2.x * (p3.y - p1.y) + p3.x * (p1.y - p2.y));
  if (Math.abs(denominator) < COLLINEAR_LIMIT) return noCircle(midpoint(p1, p3));
  // For (0,0), (10,0), (0,10) these are 0, 100 and 100, and the denominator is 200, so cx and cy
  // are both 1000 / 200 = 5.
  const [s1, s2, s3] = [p1, p2, p3].map(({ x, y }) => x * x + y * y);
  const cx = (s1 * (p2.y - p3.y) + s2 * (p3.y - p1.y) + s3 * (p1.y - p2.y)) / denominator;
  const cy = (s1 * (p3.x - p2.x) + s2 * (p1.x - p3.x) + s3 * (p2.x - p1.x)) / denominator;
  const r = distance(p1, { x: cx, y: cy });
  // NaN coordinates slip past the collinear test, since comparing NaN gives false; they are caught
  // here.
  return { cx, cy, r, diameter: 2 * r, valid: Number.isFinite(r) && r > 0 };
}
