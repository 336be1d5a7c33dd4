import {
  type Box,
  boxOfPoints,
  distance,
  emptyBox,
  includeBox,
  isEmptyBox,
  type Point,
  padBox,
  signedArea,
  TAU,
} from '#core/geometry';
import { determinant, type Matrix, transformPoint } from '#core/matrix';
import { pointOnCircle } from './arc';

/**
 * A polygon grown by `radius`, its corners anticlockwise. One corner makes a disc and two an obround, so round pads
 * stay exact. A part with a radius is convex.
 */
export interface ShapePart {
  /** False cuts the part out of those before it. */
  exposure: boolean;
  points: Point[];
  radius: number;
}

/** The picture of an aperture about its own origin. */
export interface Shape {
  parts: ShapePart[];
  /** Of the exposed parts; the origin alone when there are none. */
  box: Box;
}

export const ORIGIN: Point = { x: 0, y: 0 };

/** The Gerber format allows 12 sides. Far more are damage, and this many draw a circle already. */
export const MAX_POLYGON_SIDES = 360;

export const disc = (centre: Point, radius: number, exposure = true): ShapePart => ({
  exposure,
  points: [centre],
  radius,
});

export function polygon(corners: readonly Point[], exposure = true): ShapePart {
  const points = corners.filter((corner, index) => distance(corner, corners[(index + 1) % corners.length]) > 0);
  return { exposure, points: signedArea(points) < 0 ? points.reverse() : points, radius: 0 };
}

export const rectangleCorners = ({ x, y }: Point, width: number, height: number): Point[] => [
  { x: x - width / 2, y: y - height / 2 },
  { x: x + width / 2, y: y - height / 2 },
  { x: x + width / 2, y: y + height / 2 },
  { x: x - width / 2, y: y + height / 2 },
];

export function regularCorners(centre: Point, radius: number, sides: number, firstAngle = 0): Point[] {
  const count = Math.min(sides, MAX_POLYGON_SIDES);
  return Array.from({ length: count }, (_, corner) =>
    pointOnCircle(centre, radius, firstAngle + (corner * TAU) / count),
  );
}

const hasArea = ({ points, radius }: ShapePart): boolean => radius > 0 || points.length >= 3;

export function shapeOf(allParts: readonly ShapePart[]): Shape {
  const parts = allParts.filter(hasArea);
  const box = emptyBox();
  for (const { exposure, points, radius } of parts) {
    if (exposure) includeBox(box, padBox(boxOfPoints(points), radius));
  }
  return isEmptyBox(box) ? { parts: [], box: boxOfPoints([ORIGIN]) } : { parts, box };
}

/** `matrix` may turn, mirror, move and scale evenly. */
export function transformPart({ exposure, points, radius }: ShapePart, matrix: Matrix): ShapePart {
  const areaScale = determinant(matrix);
  const moved = points.map((point) => transformPoint(matrix, point));
  return { exposure, points: areaScale < 0 ? moved.reverse() : moved, radius: radius * Math.sqrt(Math.abs(areaScale)) };
}

export const transformShape = (shape: Shape, matrix: Matrix): Shape =>
  shapeOf(shape.parts.map((part) => transformPart(part, matrix)));

/** Positive when `c` lies to the left of the line from `a` to `b`. */
export const sideOfLine = (a: Point, b: Point, c: Point): number =>
  (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

/** Andrew's monotone chain, anticlockwise. */
export function convexHull(points: readonly Point[]): Point[] {
  const halfHull = (ordered: Point[]): Point[] => {
    const chain: Point[] = [];
    for (const point of ordered) {
      while (chain.length >= 2 && sideOfLine(chain[chain.length - 2], chain[chain.length - 1], point) <= 0) chain.pop();
      chain.push(point);
    }
    return chain.slice(0, -1);
  };
  const leftToRight = points.toSorted((a, b) => a.x - b.x || a.y - b.y);
  return [...halfHull(leftToRight), ...halfHull(leftToRight.toReversed())];
}

/** What a convex part covers on its way from one point to another. */
export function sweepPart(part: ShapePart, from: Point, to: Point): ShapePart {
  const corners = [from, to].flatMap((end) => part.points.map(({ x, y }) => ({ x: x + end.x, y: y + end.y })));
  return { ...part, points: convexHull(corners) };
}
