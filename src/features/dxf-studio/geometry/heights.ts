/** Keeping records at their heights. */
import type { Point } from '#core/geometry';
import { parseDecimal } from '#core/numbers';
import type { DXFEntity, EntityOf, LineEntity } from '#engines/dxf';
import { isReference } from '#engines/dxf/compare/normalize';
import { endHeightsOf } from '#engines/dxf/geometry/heights';
import { between, endOf, parameterOf, startOf } from './points';

/** Where a 3D view draws the record. A reference lies at the heights of its parts. */
export function shownHeightOf(entity: DXFEntity): number {
  if (isReference(entity)) return 0;
  return entity.elevation || (entity.type === 'CIRCLE' ? entity.z : 0) || 0;
}

/** How high the line lies at a point of its own course. */
export function heightOn(line: LineEntity, point: Point): number {
  const [low, high] = endHeightsOf(line);
  return low === high ? low : low + (high - low) * parameterOf(point, startOf(line), endOf(line));
}

/** The line's fields between other points of its own course, at the heights that it has there. */
export function lineFieldsBetween(line: LineEntity, start: Point, end: Point): Partial<LineEntity> {
  const [low, high] = endHeightsOf(line);
  if (low === high) return between(start, end);
  const [z1, z2] = [start, end].map((point) => heightOn(line, point));
  return { ...between(start, end), z1, z2, elevation: z1 };
}

/** Group 43. */
const Z_SCALE = 43;

export const zScaleOf = ({ carried }: EntityOf<'INSERT'>): number =>
  parseDecimal(carried?.find(([code]) => code === Z_SCALE)?.[1] ?? '') || 1;

/** Stretches the record upward by `factor`, then lifts it. */
export function changeHeights(entity: DXFEntity, factor: number, lift = 0): void {
  if (factor === 1 && lift === 0) return;
  const moved = (height = 0): number => height * factor + lift;
  if (entity.type === 'LINE') {
    const [z1, z2] = endHeightsOf(entity).map(moved);
    Object.assign(entity, { z1, z2, elevation: z1 });
  } else if (entity.elevation || lift) {
    entity.elevation = moved(entity.elevation);
  }
  if (entity.type === 'CIRCLE' && entity.z !== undefined) entity.z = entity.elevation;
  if (entity.type === 'LWPOLYLINE' && entity.points3D) {
    entity.points3D = entity.points3D.map(([x, y, z]) => [x, y, moved(z)]);
  }
  if (entity.thickness) entity.thickness *= factor;
  if (entity.type === 'INSERT' && factor !== 1) {
    const others = entity.carried?.filter(([code]) => code !== Z_SCALE) ?? [];
    entity.carried = [[Z_SCALE, String(zScaleOf(entity) * factor)], ...others];
  }
}
