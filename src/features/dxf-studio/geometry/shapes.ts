/** The outlines of the shapes that are drawn as closed polylines. */
import { boxCorners, boxOfPoints, clamp, distance, lerp, type Point } from '#core/geometry';
import { positiveOr } from '#core/numbers';
import type { Vertex } from '#engines/dxf';
import { heading, polarPoint } from './points';

const POLYGON = { sides: 6, minSides: 3, maxSides: 36, radius: 0.2 };
const DONUT = { innerRadius: 2.5, outerRadius: 7.5, width: 0.5 };
/** The bulge makes each scallop a little less than a half circle. */
const CLOUD = { scallops: 24, bulge: 0.55 };

export const straightVertices = (points: readonly Point[]): Vertex[] => points.map(({ x, y }) => [x, y, 0]);

/** Anticlockwise from the lower left. */
const cornersBetween = (a: Point, b: Point): Point[] => boxCorners(boxOfPoints([a, b]));

export const rectangleVertices = (a: Point, b: Point): Vertex[] => straightVertices(cornersBetween(a, b));

/** Inscribed in the circle through `corner`, which is its first vertex. */
export function polygonVertices(centre: Point, corner: Point, sides: number): Vertex[] {
  const count = clamp(Math.trunc(sides) || POLYGON.sides, POLYGON.minSides, POLYGON.maxSides);
  const radius = positiveOr(distance(centre, corner), POLYGON.radius);
  const start = heading(centre, corner);
  return straightVertices(
    Array.from({ length: count }, (_, i) => polarPoint(centre, radius, start + (360 * i) / count)),
  );
}

/** Two half circles along the middle of the ring. */
export function donutVertices({ x, y }: Point, innerRadius: number, outerRadius: number): Vertex[] {
  const inner = Math.max(0, innerRadius || DONUT.innerRadius);
  const width = positiveOr((outerRadius || DONUT.outerRadius) - inner, DONUT.width);
  const middle = inner + width / 2;
  return [
    [x - middle, y, 1],
    [x + middle, y, 1],
  ];
}

/** Scallops of about one size, bowing outward from the rectangle. Their size follows the cloud's, whatever the unit. */
export function cloudVertices(a: Point, b: Point): Vertex[] {
  const corners = cornersBetween(a, b);
  const chord = (2 * (Math.abs(b.x - a.x) + Math.abs(b.y - a.y))) / CLOUD.scallops;
  return corners.flatMap((from, side) => {
    const to = corners[(side + 1) % corners.length];
    const count = Math.round(distance(from, to) / chord) || 1;
    return Array.from({ length: count }, (_, i): Vertex => {
      const { x, y } = lerp(from, to, i / count);
      return [x, y, CLOUD.bulge];
    });
  });
}
