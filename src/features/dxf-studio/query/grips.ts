/*
 * Turns an entity into the points a user can drag, and writes a dropped point back into the same
 * record. Reading goes through gripPoints, which pairs a kind with a place; writing goes through
 * dragGrip, which picks a handler by entity type and interprets the kind again. Both switches
 * therefore have to agree on the kinds an entity type uses. Vertices are told apart by index,
 * other grips by kind alone.
 */
import { distance, midpoint, type Point } from '#core/geometry';
import {
  type ArcEntity,
  type CircleEntity,
  type DXFEntity,
  type DXFParser,
  type EllipseEntity,
  fromMillimetres,
  type HatchEntity,
  type LineEntity,
  syncEntityRenderGeometry,
  type Vertex,
} from '#engines/dxf';
import { samePlaces } from '#engines/dxf/geometry/vertices';
import { cautiousUnit } from '../geometry/cautious-unit';
import { moveDimensionPoint } from '../geometry/dimension-points';
import { movePathVertex, ownVertices, type VertexEntity, withVertexAt } from '../geometry/path-vertices';
import { between, centreOf, endOf, heading, pointOf, polarPoint, startOf, vectorTo } from '../geometry/points';
import { translateEntity } from '../geometry/transform';

type GripKind =
  'p1' | 'mid' | 'p2' | 'center' | 'rad_e' | 'rad_n' | 'start' | 'end' | 'vertex' | 'major' | 'pos' | 'text';

export interface EntityGrip extends Point {
  entId: string;
  kind: GripKind;
  vertexIndex?: number;
}

/** A larger selection shows no grips and offers none. */
export const MAX_ENTITIES_WITH_GRIPS = 40;
/** In millimetres: no grip makes a circle too small to be seen and picked again. */
const LEAST_RADIUS = 0.1;

/**
 * The vertex cases must give one pair per vertex, in order, because getEntityGrips takes the place
 * in this list as the vertexIndex that moveVertex later uses.
 */
function gripPoints(entity: DXFEntity): [GripKind, Point][] {
  switch (entity.type) {
    case 'LINE':
      return [
        ['p1', startOf(entity)],
        ['mid', midpoint(startOf(entity), endOf(entity))],
        ['p2', endOf(entity)],
      ];
    case 'CIRCLE':
      return [
        ['center', centreOf(entity)],
        ['rad_e', polarPoint(centreOf(entity), entity.r, 0)],
        ['rad_n', polarPoint(centreOf(entity), entity.r, 90)],
      ];
    case 'ARC':
      return [
        ['center', centreOf(entity)],
        ['start', polarPoint(centreOf(entity), entity.r, entity.startAngle)],
        ['end', polarPoint(centreOf(entity), entity.r, entity.endAngle)],
      ];
    case 'ELLIPSE':
      return [
        ['center', centreOf(entity)],
        ['major', { x: entity.cx + entity.mx, y: entity.cy + entity.my }],
      ];
    case 'LWPOLYLINE':
    case 'SPLINE':
    case 'SOLID':
    case 'HATCH':
      return ownVertices(entity).map((vertex) => ['vertex', pointOf(vertex)]);
    case 'TEXT':
    case 'INSERT':
    case 'POINT':
      return [['pos', entity]];
    case 'DIMENSION':
      return [
        ['p1', startOf(entity)],
        ['p2', endOf(entity)],
        ['text', entity],
      ];
  }
}

export function getEntityGrips(entity?: DXFEntity | null): EntityGrip[] {
  if (!entity) return [];
  const entId = entity._id ?? '';
  return gripPoints(entity).map(([kind, { x, y }], index) =>
    kind === 'vertex' ? { entId, kind, x, y, vertexIndex: index } : { entId, kind, x, y },
  );
}

function dragLine(line: LineEntity, kind: GripKind, to: Point): void {
  if (kind === 'mid') {
    // The whole line shifts by the path of its midpoint: with ends (0,0) and (10,0), a drop at
    // (5,3) moves both ends by (0,3).
    const { x, y } = vectorTo(midpoint(startOf(line), endOf(line)), to);
    translateEntity(line, x, y);
  } else {
    Object.assign(line, kind === 'p1' ? between(to, endOf(line)) : between(startOf(line), to));
  }
}

function dragRound(
  entity: CircleEntity | ArcEntity | EllipseEntity,
  kind: GripKind,
  to: Point,
  drawing: DXFParser,
): void {
  const centre = centreOf(entity);
  // The lower limit is converted to drawing units, so it is 0.1 in a millimetre drawing but about
  // 0.0039 in one in inches.
  const radius = Math.max(distance(centre, to), fromMillimetres(LEAST_RADIUS, cautiousUnit(drawing)));
  if (kind === 'center') {
    Object.assign(entity, { cx: to.x, cy: to.y });
  } else if (entity.type === 'CIRCLE') {
    entity.r = radius;
  } else if (entity.type === 'ARC') {
    // The radius stays as it was, so the arc's end lands on the ray from the centre through `to`,
    // not necessarily at `to` itself.
    entity[kind === 'start' ? 'startAngle' : 'endAngle'] = heading(centre, to);
  } else {
    // The raw distance is below `radius` just when the lower limit took effect. A drop on the
    // centre gives no direction, so a horizontal axis of the least length stands in.
    const axis = distance(centre, to) < radius ? { x: radius, y: 0 } : vectorTo(centre, to);
    Object.assign(entity, { mx: axis.x, my: axis.y });
  }
}

/** Whatever else ends at the dragged corner goes with it, or the boundary would tear open. */
function dragHatchVertex(hatch: HatchEntity, index: number, to: Point): void {
  // An absent vertexIndex arrives from dragGrip as -1, which is not in the array, so the hatch
  // stays unchanged.
  if (!(index in hatch.points)) return;
  const corner = hatch.points[index];
  // Compares the first and last vertex with the corner's old place and moves those that match. A
  // loop stored as (0,0) … (0,0) thus has both ends moved when its first corner is dragged.
  const moved = (vertices: Vertex[]): Vertex[] =>
    [0, vertices.length - 1].reduce(
      (list, end) => (samePlaces([vertices[end]], [corner]) ? withVertexAt(list, end, to) : list),
      vertices,
    );
  const [outer, ...others] = hatch.loops;
  hatch.points = withVertexAt(moved(hatch.points), index, to);
  if (!outer) return;
  // If the first loop does not return to its start, it is one edge of a boundary, and the other
  // loops may meet it at the corner. If it does, the others are boundaries of their own and stay
  // put.
  const isSingleEdge = !samePlaces(outer.slice(0, 1), outer.slice(-1));
  hatch.loops = [withVertexAt(moved(outer), index, to), ...(isSingleEdge ? others.map(moved) : others)];
}

export function moveVertex(entity: VertexEntity, index: number, to: Point): void {
  if (entity.type === 'HATCH') dragHatchVertex(entity, index, to);
  else if (entity.type === 'SOLID') entity.points = withVertexAt(entity.points, index, to);
  else movePathVertex(entity, index, to);
}

/** Changes the record in place as dropping its grip at `to` does. */
export function dragGrip(
  entity: DXFEntity,
  { kind, vertexIndex = -1 }: EntityGrip,
  to: Point,
  drawing: DXFParser,
): void {
  switch (entity.type) {
    case 'LINE':
      dragLine(entity, kind, to);
      break;
    case 'CIRCLE':
    case 'ARC':
    case 'ELLIPSE':
      dragRound(entity, kind, to, drawing);
      break;
    case 'LWPOLYLINE':
    case 'SPLINE':
    case 'SOLID':
    case 'HATCH':
      moveVertex(entity, vertexIndex, to);
      break;
    case 'TEXT':
    case 'INSERT':
    case 'POINT':
      Object.assign(entity, { x: to.x, y: to.y });
      break;
    case 'DIMENSION':
      moveDimensionPoint(entity, kind === 'p1' || kind === 'p2' ? kind : 'text', to, drawing);
      break;
  }
  // Has to follow the switch, so that the derived geometry is built from the new coordinates.
  syncEntityRenderGeometry(entity);
}
