import { type Box, boxContains, boxCorners, boxesOverlap, type Point } from '#core/geometry';
import { type Matrix, transformBox } from '#core/matrix';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { distanceToEntity } from './distance';
import { entitiesWithin, windowAround } from './nearby';

/** Whether a record takes part in a query. */
export type EntityFilter = (entity: DXFEntity) => boolean;

/** The nearest record within `tolerance`; of equally near ones, the oldest. */
export function nearestEntity(
  drawing: DXFParser,
  point: Point,
  tolerance: number,
  counts: EntityFilter,
): DXFEntity | null {
  let nearest: DXFEntity | null = null;
  let least = tolerance;
  for (const entity of entitiesWithin(drawing, windowAround(point, tolerance)).reverse()) {
    if (!counts(entity) || !boxesOverlap(drawing.getEntityBBox(entity), windowAround(point, least))) continue;
    const gap = distanceToEntity(entity, point, drawing, least);
    if (gap <= least) [nearest, least] = [entity, gap];
  }
  return nearest;
}

/** The records whose boxes, each seen through its own matrix, lie wholly inside `box`, or with `crossing` so much as touch it. */
export function entitiesInBox(
  drawing: DXFParser,
  viewOf: (entity: DXFEntity) => Matrix,
  box: Box,
  crossing: boolean,
): DXFEntity[] {
  return drawing.entities.filter((entity) => {
    const seen = transformBox(viewOf(entity), drawing.getEntityBBox(entity));
    return boxesOverlap(box, seen) && (crossing || boxCorners(seen).every((corner) => boxContains(box, corner)));
  });
}
