/** Lines, arcs, circles and polylines as the straight and circular stretches they are drawn with. */
import {
  type Box,
  boxOfPoints,
  distance,
  distanceToSegment,
  midpoint,
  normalizeDegrees,
  type Point,
  padBox,
  TAU,
  toDegrees,
  toRadians,
} from '#core/geometry';
import {
  type ArcEntity,
  arcSweep,
  bulgeArc,
  bulgeAt,
  type CircleEntity,
  type DXFEntity,
  isSplinePath,
  outlineOf,
  type PathEntity,
  type Vertex,
} from '#engines/dxf';
import { arcVerticesOf, type BulgeArc } from '#engines/dxf/geometry/arcs';
import { centreOf, cross, dot, endOf, parameterOf, pointOf, polarPoint, startOf, vectorTo } from './points';

export interface Span {
  from: Point;
  to: Point;
  bulge: number;
}

/** Points this close together are one point. */
export const COINCIDENT = 1e-6;
/** Radians by which a point may miss the end of an arc and still lie on it. */
const ARC_END_SLACK = 1e-6;

/** The vertices of the drawn curve, with true arcs where it has them. Those of a spline are not its control points. */
export function drawnVertices(path: PathEntity): Vertex[] {
  if (isSplinePath(path)) return outlineOf(path).map(([x, y]) => [x, y, 0]);
  return arcVerticesOf(path) ?? path.points.map(([x, y], i) => [x, y, bulgeAt(path, i)]);
}

export const hasLength = ({ from, to }: Span): boolean => distance(from, to) > COINCIDENT;

/** Stretches of no length are left out. */
export function spansThrough(vertices: readonly Vertex[], closed: boolean): Span[] {
  return (closed ? vertices : vertices.slice(0, -1))
    .map((vertex, i) => ({
      from: pointOf(vertex),
      to: pointOf(vertices[(i + 1) % vertices.length]),
      bulge: vertex[2] ?? 0,
    }))
    .filter(hasLength);
}

export const spansOf = (path: PathEntity): Span[] => spansThrough(drawnVertices(path), path.closed === true);

/** In degrees. A longer arc is held as two halves, as the ends of a whole turn would not tell where its centre is. */
const LONGEST_SPAN = 270;

function spansRound({ cx, cy, r }: CircleEntity | ArcEntity, startAngle: number, sweep: number): Span[] {
  const parts = sweep > LONGEST_SPAN ? 2 : 1;
  const stops = Array.from({ length: parts + 1 }, (_, i) =>
    polarPoint({ x: cx, y: cy }, r, startAngle + (sweep * i) / parts),
  );
  const bulge = Math.tan(toRadians(sweep / parts) / 4);
  return stops.slice(1).map((to, i) => ({ from: stops[i], to, bulge }));
}

/** What can be cut, joined and run into; none for any other record. */
export function courseOf(entity: DXFEntity): Span[] {
  switch (entity.type) {
    case 'LINE':
      return [{ from: startOf(entity), to: endOf(entity), bulge: 0 }].filter(hasLength);
    case 'CIRCLE':
      return spansRound(entity, 0, 360);
    case 'ARC':
      return spansRound(entity, entity.startAngle, arcSweep(entity.startAngle, entity.endAngle));
    case 'LWPOLYLINE':
    case 'SPLINE':
      return spansOf(entity);
    default:
      return [];
  }
}

/** The vertices of spans that follow one another without gaps. */
export function verticesOf(spans: readonly Span[], closed: boolean): Vertex[] {
  const vertices = spans.map(({ from, bulge }): Vertex => [from.x, from.y, bulge]);
  const { to } = spans[spans.length - 1];
  return closed ? vertices : [...vertices, [to.x, to.y, 0]];
}

export const reversedSpan = ({ from, to, bulge }: Span): Span => ({ from: to, to: from, bulge: 0 - bulge });

export const arcOf = ({ from, to, bulge }: Span): BulgeArc | null => bulgeArc([from.x, from.y], [to.x, to.y], bulge);

/** The angles of an ARC record, which always runs anticlockwise. */
export function anglesOf({ start, sweep }: BulgeArc): { startAngle: number; endAngle: number } {
  const [first, second] = sweep > 0 ? [start, start + sweep] : [start + sweep, start];
  return { startAngle: normalizeDegrees(toDegrees(first)), endAngle: normalizeDegrees(toDegrees(second)) };
}

/** Whether the direction from the centre to `point` lies within the arc's sweep. */
function arcCovers({ cx, cy, start, sweep }: BulgeArc, point: Point): boolean {
  const turned = (Math.atan2(point.y - cy, point.x - cx) - start) * Math.sign(sweep) + ARC_END_SLACK;
  return ((turned % TAU) + TAU) % TAU <= Math.abs(sweep) + 2 * ARC_END_SLACK;
}

export function spanLength(span: Span): number {
  const arc = arcOf(span);
  return arc ? arc.r * Math.abs(arc.sweep) : distance(span.from, span.to);
}

export function spanMiddle({ from, to, bulge }: Span): Point {
  const middle = midpoint(from, to);
  const chord = vectorTo(from, to);
  return { x: middle.x + (chord.y * bulge) / 2, y: middle.y - (chord.x * bulge) / 2 };
}

export function distanceToSpan(point: Point, span: Span): number {
  const arc = arcOf(span);
  if (!arc) return distanceToSegment(point, span.from, span.to);
  return arcCovers(arc, point)
    ? Math.abs(distance(point, centreOf(arc)) - arc.r)
    : Math.min(distance(point, span.from), distance(point, span.to));
}

/** Radians at `centre` from one point round to the other, the short way. */
export function angleAt(centre: Point, from: Point, to: Point): number {
  const [first, second] = [vectorTo(centre, from), vectorTo(centre, to)];
  return Math.atan2(cross(first, second), dot(first, second));
}

/** The span cut or lengthened a little, to ends on its own line or circle; nothing when these have passed each other. */
export function withEnds(span: Span, from: Point, to: Point): Span | undefined {
  if (distance(from, to) <= COINCIDENT) return undefined;
  const arc = arcOf(span);
  if (!arc) return dot(vectorTo(from, to), vectorTo(span.from, span.to)) > 0 ? { from, to, bulge: 0 } : undefined;
  const sweep = arc.sweep + angleAt(centreOf(arc), span.to, to) - angleAt(centreOf(arc), span.from, from);
  return sweep * arc.sweep > 0 && Math.abs(sweep) < TAU ? { from, to, bulge: Math.tan(sweep / 4) } : undefined;
}

/**
 * Where a point of the span's line or circle lies: 0 at the span's start, 1 at its end, and beyond these outside. An arc is
 * measured from its middle, so that a point just before its start is not a whole turn away.
 */
export function shareBefore(point: Point, span: Span): number {
  const arc = arcOf(span);
  if (!arc) return parameterOf(point, span.from, span.to);
  return 0.5 + angleAt(centreOf(arc), spanMiddle(span), point) / arc.sweep;
}

/** A box that is sure to hold the span. */
export const roomOf = ({ from, to, bulge }: Span): Box =>
  padBox(boxOfPoints([from, to]), (Math.abs(bulge) * distance(from, to)) / 2 + COINCIDENT);

/** Of a closed run of spans; positive when it runs anticlockwise. */
export function enclosedArea(spans: readonly Span[]): number {
  let twice = 0;
  for (const span of spans) {
    const arc = arcOf(span);
    twice += span.from.x * span.to.y - span.to.x * span.from.y;
    if (arc) twice += arc.r ** 2 * (arc.sweep - Math.sin(arc.sweep));
  }
  return twice / 2;
}
