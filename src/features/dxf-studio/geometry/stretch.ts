/** Block contents under a matrix that does not keep shapes. */
import { distance, TAU, toRadians } from '#core/geometry';
import { determinant, type Matrix, multiply, rotation, transformPoint } from '#core/matrix';
import {
  type ArcEntity,
  arcSweep,
  type CircleEntity,
  type DXFEntity,
  type EllipseEntity,
  type InsertEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { ellipseSweep, isFullEllipse } from '#engines/dxf/geometry/ellipse';
import { propsLike } from './copy';
import { keepsRightAngle, transformVector, transformVertices } from './motion';
import { centreOf, dot, heading, ORIGIN } from './points';
import { transformEnds, transformPath } from './transform';
import { transformHatch } from './transform-hatch';
import { placeText } from './transform-text';

const RATIO_SLACK = 1e-9;

function asEllipse(round: CircleEntity | ArcEntity): EllipseEntity {
  const { cx, cy, r } = round;
  const [start, sweep] =
    round.type === 'ARC' ? [round.startAngle, arcSweep(round.startAngle, round.endAngle)] : [0, 360];
  const parameters = { startParam: toRadians(start), endParam: toRadians(start + sweep) };
  return syncEntityRenderGeometry({
    ...propsLike(round),
    type: 'ELLIPSE',
    cx,
    cy,
    mx: r,
    my: 0,
    ratio: 1,
    ...parameters,
  });
}

/** The two axes become conjugate diameters, from which the new axes follow. */
function stretchedEllipse(ellipse: EllipseEntity, matrix: Matrix): EllipseEntity | undefined {
  const { mx, my } = ellipse;
  const u = transformVector(matrix, { x: mx, y: my });
  const v = transformVector(matrix, { x: -my * ellipse.ratio, y: mx * ellipse.ratio });
  const apex = Math.atan2(2 * dot(u, v), dot(u, u) - dot(v, v)) / 2;
  const radiusAt = (parameter: number) => ({
    x: u.x * Math.cos(parameter) + v.x * Math.sin(parameter),
    y: u.y * Math.cos(parameter) + v.y * Math.sin(parameter),
  });
  const major = radiusAt(apex);
  const ratio = distance(ORIGIN, radiusAt(apex + Math.PI / 2)) / distance(ORIGIN, major);
  const start = determinant(matrix) > 0 ? ellipse.startParam - apex : apex - ellipse.endParam;
  const startParam = isFullEllipse(ellipse) ? 0 : ((start % TAU) + TAU) % TAU;
  const endParam = startParam + ellipseSweep(ellipse);
  const { x: cx, y: cy } = transformPoint(matrix, centreOf(ellipse));
  const stretched = syncEntityRenderGeometry({
    ...ellipse,
    cx,
    cy,
    mx: major.x,
    my: major.y,
    ratio,
    startParam,
    endParam,
  });
  // A record cannot hold an ellipse of any flatness.
  return Math.abs(stretched.ratio - ratio) <= RATIO_SLACK ? stretched : undefined;
}

function stretchedInsert(insert: InsertEntity, matrix: Matrix): InsertEntity | undefined {
  const axes = multiply(matrix, rotation(insert.rotation || 0));
  if (!keepsRightAngle(axes)) return undefined;
  const along = Math.hypot(axes[0], axes[1]);
  const across = determinant(axes) / along;
  const { array } = insert;
  return {
    ...insert,
    ...transformPoint(matrix, insert),
    rotation: heading(ORIGIN, { x: axes[0], y: axes[1] }),
    scaleX: (insert.scaleX || 1) * along,
    scaleY: (insert.scaleY || 1) * across,
    array: array && { ...array, columnSpacing: array.columnSpacing * along, rowSpacing: array.rowSpacing * across },
  };
}

/**
 * The record that draws what `matrix` makes of `copy`, which is used up; nothing where no record can.
 * A polyline must have no arcs.
 */
export function stretched(copy: DXFEntity, matrix: Matrix): DXFEntity | undefined {
  switch (copy.type) {
    case 'LINE':
      transformEnds(copy, matrix);
      return copy;
    case 'CIRCLE':
    case 'ARC':
      return stretchedEllipse(asEllipse(copy), matrix);
    case 'ELLIPSE':
      return stretchedEllipse(copy, matrix);
    case 'LWPOLYLINE':
    case 'SPLINE':
      transformPath(copy, matrix);
      return copy;
    case 'SOLID':
      return { ...copy, points: transformVertices(matrix, copy.points) };
    case 'HATCH':
      transformHatch(copy, matrix);
      return copy;
    case 'POINT':
      return { ...copy, ...transformPoint(matrix, copy) };
    case 'TEXT':
      if (!keepsRightAngle(multiply(matrix, rotation(copy.rotation ?? 0)))) return undefined;
      placeText(copy, matrix);
      return copy;
    case 'INSERT':
      return stretchedInsert(copy, matrix);
    case 'DIMENSION':
      return undefined;
  }
}
