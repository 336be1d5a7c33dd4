import { TAU } from '#core/geometry';
import { expandBulges, hasBulge } from '../geometry/arcs';
import { ellipseAxes, majorAxisOf } from '../geometry/ellipse';
import { entityBox } from '../geometry/entity-box';
import { followFitPoints, splineOutline } from '../geometry/spline';
import { closedLoop, copyVertices } from '../geometry/vertices';
import {
  bulgeAt,
  type DimensionEntity,
  type DXFEntity,
  type EllipseEntity,
  type HatchEntity,
  isSplinePath,
  type PathEntity,
  type Vertex,
} from './entities';
import { SOLID_PATTERN } from './format';
import { NO_BLOCKS } from './tables';

type Without<Entity, Derived extends keyof Entity> = Omit<Entity, Derived> & Partial<Pick<Entity, Derived>>;

type EllipseDraft = Without<
  EllipseEntity,
  'mx' | 'my' | 'ratio' | 'rx' | 'ry' | 'rotation' | 'startParam' | 'endParam'
>;
type HatchDraft = Without<HatchEntity, 'loops' | 'points'>;
type DimensionDraft = Without<DimensionEntity, 'textX' | 'textY'>;

/** A record whose derived fields may still be missing. */
export type EntityDraft = DXFEntity | EllipseDraft | HatchDraft | DimensionDraft;

const LOOP_CLOSING_GAP = 1e-4;

function syncEllipse(ellipse: EllipseDraft): EllipseEntity {
  const [mx, my] = majorAxisOf(ellipse);
  const ratio = ellipse.ratio || (ellipse.ry ?? 0) / (Math.hypot(mx, my) || Infinity);
  return Object.assign(ellipse, ellipseAxes(mx, my, ratio, ellipse.rx), {
    startParam: ellipse.startParam ?? 0,
    endParam: ellipse.endParam ?? TAU,
  });
}

function syncPath(path: PathEntity): PathEntity {
  if (path.points.length < 2) return path;
  if (isSplinePath(path)) {
    if (path.nurbs) path.nurbs = followFitPoints(path.nurbs, path.points, path.closed);
    path.renderPoints = splineOutline(path);
    return path;
  }
  const vertices = path.points.map(([x, y], i): Vertex => [x, y, bulgeAt(path, i)]);
  const bulged = vertices.some(hasBulge);
  path.renderPoints = bulged ? expandBulges(vertices, path.closed === true) : path.points;
  if (bulged || path.ctrlPoints) path.ctrlPoints = path.points;
  return path;
}

function syncHatch(hatch: HatchDraft): HatchEntity {
  const { loops = [], points = [] } = hatch;
  if (hatch.solid) hatch.patternName ||= SOLID_PATTERN;
  return Object.assign(hatch, {
    loops: loops.length === 0 && points.length >= 2 ? [closedLoop(copyVertices(points), LOOP_CLOSING_GAP)] : loops,
    points: points.length === 0 && loops.length > 0 ? copyVertices(loops[0]) : points,
  });
}

function syncDerivedFields(draft: EntityDraft): DXFEntity {
  switch (draft.type) {
    case 'ELLIPSE':
      return syncEllipse(draft);
    case 'LWPOLYLINE':
    case 'SPLINE':
      return syncPath(draft);
    case 'HATCH':
      return syncHatch(draft);
    case 'DIMENSION':
      return Object.assign(draft, { textX: draft.textX ?? draft.x, textY: draft.textY ?? draft.y });
    default:
      return draft;
  }
}

/**
 * Rebuilds, in place, what follows from a new or edited record's geometry. The box it leaves knows nothing of blocks;
 * the drawing's next bounds pass replaces it.
 */
export function syncEntityRenderGeometry<Entity extends DXFEntity>(entity: Entity): Entity;
export function syncEntityRenderGeometry(draft: EllipseDraft): EllipseEntity;
export function syncEntityRenderGeometry(draft: HatchDraft): HatchEntity;
export function syncEntityRenderGeometry(draft: DimensionDraft): DimensionEntity;
export function syncEntityRenderGeometry(draft: EntityDraft): DXFEntity;
export function syncEntityRenderGeometry(draft: EntityDraft): DXFEntity {
  const entity = syncDerivedFields(draft);
  entity._summary = undefined;
  entity._cachedBBox = entityBox(entity, NO_BLOCKS);
  entity._bbox = entity._cachedBBox;
  return entity;
}
