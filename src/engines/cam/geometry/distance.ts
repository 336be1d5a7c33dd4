import { clamp, distance, lerp, nearestOnSegment, type Point, polygonContains } from '#core/geometry';
import { ORIGIN, type Shape, type ShapePart, sideOfLine } from './shape';

/** A shortest way between a segment and something else. */
export interface Gap {
  length: number;
  onSegment: Point;
  onOther: Point;
}

const gapBetween = (onSegment: Point, onOther: Point): Gap => ({
  length: distance(onSegment, onOther),
  onSegment,
  onOther,
});

const ROUNDING_NOISE = 1e-9;

/** The first wins a tie. */
export const shorterGap = (a: Gap, b: Gap): Gap => (b.length < a.length - ROUNDING_NOISE ? b : a);

/** From each end of two segments to the other segment. Unless they cross, one of the four is the shortest way. */
export const endGaps = (from: Point, to: Point, otherFrom: Point, otherTo: Point): Gap[] => [
  gapBetween(from, nearestOnSegment(from, otherFrom, otherTo)),
  gapBetween(to, nearestOnSegment(to, otherFrom, otherTo)),
  gapBetween(nearestOnSegment(otherFrom, from, to), otherFrom),
  gapBetween(nearestOnSegment(otherTo, from, to), otherTo),
];

export const segmentsCross = (from: Point, to: Point, otherFrom: Point, otherTo: Point): boolean =>
  sideOfLine(from, to, otherFrom) * sideOfLine(from, to, otherTo) < 0 &&
  sideOfLine(otherFrom, otherTo, from) * sideOfLine(otherFrom, otherTo, to) < 0;

/** Makes no objects, as comparing two pours asks it millions of times. */
export function isNearSegment({ x, y }: Point, a: Point, b: Point, reach: number): boolean {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const lengthSquared = dx * dx + dy * dy;
  const t = lengthSquared === 0 ? 0 : clamp(((x - a.x) * dx + (y - a.y) * dy) / lengthSquared, 0, 1);
  const awayX = x - a.x - t * dx;
  const awayY = y - a.y - t * dy;
  return awayX * awayX + awayY * awayY <= reach * reach;
}

function gapToPart({ points, radius }: ShapePart, from: Point, to: Point): Gap {
  const nearCentre = nearestOnSegment(ORIGIN, from, to);
  const touching = gapBetween(nearCentre, nearCentre);
  if (polygonContains(points, from)) return touching;

  const sides = points.map((corner, index) => [corner, points[(index + 1) % points.length]]);
  if (sides.some(([corner, next]) => segmentsCross(from, to, corner, next))) return touching;
  // Along a side that runs parallel to the segment all ways tie; the one opposite the centre comes first, and wins.
  const gap = [
    ...sides.map(([corner, next]) => gapBetween(nearCentre, nearestOnSegment(nearCentre, corner, next))),
    ...sides.flatMap(([corner, next]) => endGaps(from, to, corner, next)),
  ].reduce(shorterGap);
  if (gap.length <= radius) return touching;
  return { ...gap, length: gap.length - radius, onOther: lerp(gap.onOther, gap.onSegment, radius / gap.length) };
}

/** From the outside of a shape that draws something; 0 when the segment touches it. Cut-outs are not considered. */
export const gapToShape = (shape: Shape, from: Point, to: Point): Gap =>
  shape.parts
    .filter((part) => part.exposure)
    .map((part) => gapToPart(part, from, to))
    .reduce(shorterGap);
