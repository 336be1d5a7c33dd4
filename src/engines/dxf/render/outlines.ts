import { clamp, toRadians } from '#core/geometry';
import { arcPoints, arcSweep } from '../geometry/arcs';
import { dimensionPicture } from '../geometry/dimension-picture';
import { ellipsePoints, isFullEllipse } from '../geometry/ellipse';
import { patternLines } from '../geometry/hatch-pattern';
import { type CircleEntity, outlineOf } from '../model/entities';
import type { Outline } from './surface';
import type { LeafEntity } from './walk';

const DEGREES_PER_STEP = 4;
const ARC_STEPS = { min: 12, max: 72 };

export const segmentOutline = (x1: number, y1: number, x2: number, y2: number): Outline => ({
  points: [
    [x1, y1],
    [x2, y2],
  ],
  closed: false,
});

function arcOutline({ cx, cy, r }: Pick<CircleEntity, 'cx' | 'cy' | 'r'>, start: number, sweep: number): Outline {
  const steps = clamp(Math.ceil(sweep / DEGREES_PER_STEP), ARC_STEPS.min, ARC_STEPS.max);
  return { points: arcPoints({ cx, cy, r, start: toRadians(start), sweep: toRadians(sweep) }, steps), closed: false };
}

/** The lines that bound an entity, in its own coordinates. Texts and points have none. */
export function entityOutlines(entity: LeafEntity): Outline[] {
  switch (entity.type) {
    case 'LINE':
      return [segmentOutline(entity.x1, entity.y1, entity.x2, entity.y2)];
    case 'DIMENSION':
      return dimensionPicture(entity).strokes.flatMap(entityOutlines);
    case 'CIRCLE':
      return [arcOutline(entity, 0, 360)];
    case 'ARC':
      return [arcOutline(entity, entity.startAngle, arcSweep(entity.startAngle, entity.endAngle))];
    case 'ELLIPSE':
      return [{ points: ellipsePoints(entity), closed: isFullEllipse(entity) }];
    case 'LWPOLYLINE':
    case 'SPLINE':
      return entity.points.length < 2 ? [] : [{ points: outlineOf(entity), closed: entity.closed === true }];
    case 'SOLID':
      return entity.points.length < 3 ? [] : [{ points: entity.points, closed: true }];
    case 'HATCH':
      return entity.loops.filter((loop) => loop.length >= 2).map((points) => ({ points, closed: false }));
    case 'POINT':
    case 'TEXT':
      return [];
  }
}

/** The lines an entity is drawn with: for a hatch, those of its pattern. */
export function drawnLines(entity: LeafEntity): Outline[] {
  const pattern = entity.type === 'HATCH' ? patternLines(entity) : [];
  return pattern.length > 0 ? pattern.map((points) => ({ points, closed: false })) : entityOutlines(entity);
}
