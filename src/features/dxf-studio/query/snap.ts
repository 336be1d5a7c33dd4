/*
 * Finds the point a cursor should snap to. nearestSnapPoint passes a callback down through
 * offerPoints to the helpers for each shape; they propose candidates and return nothing, while the
 * callback keeps the best one in variables it closes over. Each accepted candidate shrinks the
 * search distance, so later entities are skipped sooner. Crossings of lines are tried last, when
 * nothing else was found.
 */
import { boxesOverlap, distance, distanceToSegment, lerp, midpoint, type Point, toDegrees } from '#core/geometry';
import type { CircleEntity, DXFEntity, DXFParser, LineEntity, Vertex } from '#engines/dxf';
import { lineLineIntersection } from '../geometry/intersect';
import { centreOf, endOf, heading, ORIGIN, parameterOf, pointOf, polarPoint, startOf } from '../geometry/points';
import type { EntityFilter } from './hit-test';
import { entitiesWithin, windowAround } from './nearby';

type SnapType =
  'ENDPOINT' | 'MIDPOINT' | 'CENTER' | 'QUADRANT' | 'NODE' | 'PERPENDICULAR' | 'TANGENT' | 'ORIGIN' | 'INTERSECTION';

export interface SnapPoint extends Point {
  type: SnapType;
}

export interface SnapOptions {
  /** In drawing units. */
  aperture: number;
  counts: EntityFilter;
  /** The point that the command in progress comes from; perpendiculars and tangents start there. */
  from?: Point;
}

type Offer = (type: SnapType, point: Point) => void;

/** Pairing lines is quadratic, so it is kept to small drawings and to lines this many apertures from the cursor. */
const INTERSECTIONS = { maxEntities: 400, apertures: 1.6 };
/** In radii from the centre: a point any nearer has no useful tangent. */
const MIN_TANGENT_DISTANCE = 1.02;
const QUADRANTS = [0, 180, 90, 270];

function offerLine(line: LineEntity, offer: Offer, from?: Point): void {
  const start = startOf(line);
  const end = endOf(line);
  offer('ENDPOINT', start);
  offer('ENDPOINT', end);
  offer('MIDPOINT', midpoint(start, end));
  // NaN fails both comparisons, so no perpendicular is offered without a starting point. Otherwise
  // 0 is the start and 1 the end: from (80,50) to the line (10,10)–(110,10) the foot is 0.7, which
  // gives (80,10). A foot beyond either end is dropped.
  const foot = from ? parameterOf(from, start, end) : Number.NaN;
  if (foot >= 0 && foot <= 1) offer('PERPENDICULAR', lerp(start, end, foot));
}

function offerCircle(circle: CircleEntity, offer: Offer, from?: Point): void {
  const centre = centreOf(circle);
  offer('CENTER', centre);
  for (const angle of QUADRANTS) offer('QUADRANT', polarPoint(centre, circle.r, angle));
  // Also keeps the arccosine below in its domain: inside the circle the ratio would exceed 1 and
  // yield NaN.
  if (!from || distance(centre, from) <= MIN_TANGENT_DISTANCE * circle.r) return;
  // The angle at the centre between the direction to `from` and either tangent point. With radius
  // 30 and distance 50 it is acos(0.6), about 53.13°, to be added on both sides.
  const spread = toDegrees(Math.acos(circle.r / distance(centre, from)));
  for (const side of [spread, -spread]) offer('TANGENT', polarPoint(centre, circle.r, heading(centre, from) + side));
}

function offerVertices(vertices: readonly Vertex[], closed: boolean, offer: Offer): void {
  vertices.forEach((vertex, i) => {
    // The last vertex pairs with the first when the outline is closed; in an open one it has no
    // midpoint after it.
    const next = vertices[i + 1] ?? (closed ? vertices[0] : undefined);
    offer('ENDPOINT', pointOf(vertex));
    if (next) offer('MIDPOINT', midpoint(pointOf(vertex), pointOf(next)));
  });
}

function offerPoints(entity: DXFEntity, offer: Offer, from?: Point): void {
  switch (entity.type) {
    case 'LINE':
      offerLine(entity, offer, from);
      break;
    case 'CIRCLE':
      offerCircle(entity, offer, from);
      break;
    case 'ARC':
      offer('CENTER', centreOf(entity));
      offer('ENDPOINT', polarPoint(centreOf(entity), entity.r, entity.startAngle));
      offer('ENDPOINT', polarPoint(centreOf(entity), entity.r, entity.endAngle));
      break;
    case 'ELLIPSE':
      offer('CENTER', centreOf(entity));
      offer('QUADRANT', { x: entity.cx + entity.mx, y: entity.cy + entity.my });
      break;
    case 'LWPOLYLINE':
    case 'SPLINE':
    case 'SOLID':
      // A solid counts as closed whatever its record says; the other two need their flag set.
      offerVertices(entity.points, entity.type === 'SOLID' || entity.closed === true, offer);
      break;
    case 'DIMENSION':
      offer('ENDPOINT', startOf(entity));
      offer('ENDPOINT', endOf(entity));
      break;
    case 'TEXT':
    case 'INSERT':
    case 'POINT':
      offer('NODE', entity);
      break;
  }
}

function offerIntersections(drawing: DXFParser, cursor: Point, { aperture, counts }: SnapOptions, offer: Offer): void {
  const reach = INTERSECTIONS.apertures * aperture;
  // The window tests boxes, and the box of a long diagonal can hold the cursor while the line
  // itself is far away. Measuring the distance to the segment drops such lines before the pairing.
  const lines = entitiesWithin(drawing, windowAround(cursor, reach))
    .filter((entity) => entity.type === 'LINE')
    .filter((line) => counts(line) && distanceToSegment(cursor, startOf(line), endOf(line)) <= reach);
  lines.forEach((first, i) => {
    // Starting after `first` takes each pair once and no line with itself, so 5 lines give 10
    // pairs.
    for (const second of lines.slice(i + 1)) {
      const crossing = lineLineIntersection(startOf(first), endOf(first), startOf(second), endOf(second));
      if (crossing) offer('INTERSECTION', crossing);
    }
  });
}

/** The characteristic point nearest to the cursor within the aperture; of equally near ones, the first offered. */
export function nearestSnapPoint(drawing: DXFParser, cursor: Point, options: SnapOptions): SnapPoint | null {
  let best: SnapPoint | null = null;
  let least = options.aperture;
  const offer: Offer = (type, { x, y }) => {
    // A difference of `least` on one axis already means a gap at least as large, so this skips the
    // square root without changing the result.
    if (Math.abs(x - cursor.x) >= least || Math.abs(y - cursor.y) >= least) return;
    const gap = Math.hypot(x - cursor.x, y - cursor.y);
    // The strict comparison leaves a tie with the earlier offer and shuts out points exactly one
    // aperture away.
    if (gap < least) [best, least] = [{ x, y, type }, gap];
  };
  for (const entity of entitiesWithin(drawing, windowAround(cursor, least))) {
    // The list was gathered with the full aperture, whereas `least` may have shrunk since, so the
    // box is tested again.
    const isNear = boxesOverlap(drawing.getEntityBBox(entity), windowAround(cursor, least));
    if (isNear && options.counts(entity)) offerPoints(entity, offer, options.from);
  }
  offer('ORIGIN', ORIGIN);
  // Because crossings wait until everything else has failed, an endpoint within the aperture wins
  // even over a nearer crossing.
  if (!best && drawing.entities.length <= INTERSECTIONS.maxEntities)
    offerIntersections(drawing, cursor, options, offer);
  return best;
}
