/** The SVG elements of one entity. `toSheet` takes the coordinates it stands in to those of the picture. */
import { type Point, toDegrees } from '#core/geometry';
import { determinant, type Matrix, transformPoint } from '#core/matrix';
import {
  type ArcEntity,
  arcSweep,
  type CircleEntity,
  type EllipseEntity,
  type HatchEntity,
  type LeafEntity,
  type LineEntity,
  type Vertex,
} from '#engines/dxf';
import { isFullEllipse } from '#engines/dxf/geometry/ellipse';
import { hatchRings } from '#engines/dxf/geometry/hatch-loops';
import { drawnLines } from '#engines/dxf/render/outlines';
import { standInPicture } from '#engines/dxf/write/dimension';
import { motionOf, transformVector } from '../geometry/motion';
import { centreOf, endOf, pointOf, polarPoint, startOf } from '../geometry/points';
import { type Attributes, decimal, pointList, tag } from './svg-markup';
import { textElement } from './svg-text';

/**
 * A string, because a number would be written as a length with three decimals.
 */
const SOLID_OPACITY = '0.35';

const placed = (points: readonly Vertex[], toSheet: Matrix): Point[] =>
  points.map((vertex) => transformPoint(toSheet, pointOf(vertex)));

/**
 * True if circles stay circles, as under a mirrored but even scale of -2 and 2. A scale of 3 and 1
 * distorts them, and the callers then fall back on outlines.
 */
const keepsShapes = (toSheet: Matrix): boolean => motionOf(toSheet) !== undefined;

/**
 * The length that a unit step along x gets. It holds for every direction only where keepsShapes
 * does, so check that before using it for a radius.
 */
const scaleOf = ([a, b]: Matrix): number => Math.hypot(a, b);

const outlines = (entity: LeafEntity, toSheet: Matrix, paint: Attributes): string[] =>
  drawnLines(entity).map(({ points, closed }) =>
    tag(closed ? 'polygon' : 'polyline', { points: pointList(placed(points, toSheet)), ...paint }),
  );

/**
 * Needs no check of the matrix, since a straight line stays straight under any of them.
 */
function line(entity: LineEntity, toSheet: Matrix, stroke: string): string {
  const [start, end] = [transformPoint(toSheet, startOf(entity)), transformPoint(toSheet, endOf(entity))];
  return tag('line', { x1: start.x, y1: start.y, x2: end.x, y2: end.y, stroke });
}

function circle(entity: CircleEntity | ArcEntity, toSheet: Matrix, stroke: string): string {
  const { x: cx, y: cy } = transformPoint(toSheet, centreOf(entity));
  return tag('circle', { cx, cy, r: entity.r * scaleOf(toSheet), stroke });
}

function arc(entity: ArcEntity, toSheet: Matrix, stroke: string): string {
  const pointAt = (angle: number): string => {
    const { x, y } = transformPoint(toSheet, polarPoint(centreOf(entity), entity.r, angle));
    return `${decimal(x)} ${decimal(y)}`;
  };
  const [start, end] = [pointAt(entity.startAngle), pointAt(entity.endAngle)];
  // The ends are compared as rounded text, just as the file will hold them. A tiny arc may also
  // have equal ends, but it is not large and must not grow into a full circle.
  const isLarge = arcSweep(entity.startAngle, entity.endAngle) > 180;
  // An arc command between two equal points draws nothing.
  if (isLarge && start === end) return circle(entity, toSheet, stroke);
  const radius = decimal(entity.r * scaleOf(toSheet));
  // Arcs run counterclockwise with y up. Turning y down makes the determinant negative, which
  // gives a sweep flag of 0; a mirrored block makes it positive again and gives 1. An arc from 0°
  // to 270° in a plain drawing therefore has the flags "1 0".
  const flags = `${Number(isLarge)} ${Number(determinant(toSheet) > 0)}`;
  return tag('path', { d: `M ${start} A ${radius} ${radius} 0 ${flags} ${end}`, stroke });
}

function ellipse(entity: EllipseEntity, toSheet: Matrix, stroke: string): string {
  const { x: cx, y: cy } = transformPoint(toSheet, centreOf(entity));
  // The angle is taken from the major axis after the matrix has turned it, so mirroring and y down
  // are already in it: an axis of (0, 4) becomes (0, -4) and gives -90°.
  const axis = transformVector(toSheet, { x: entity.mx, y: entity.my });
  const transform = `rotate(${decimal(toDegrees(Math.atan2(axis.y, axis.x)), 2)} ${decimal(cx)} ${decimal(cy)})`;
  const scale = scaleOf(toSheet);
  return tag('ellipse', { cx, cy, rx: entity.rx * scale, ry: entity.ry * scale, transform, stroke });
}

function solidHatch(hatch: HatchEntity, toSheet: Matrix, fill: string): string {
  // All rings share one path, since the even-odd rule can leave holes open only among rings of the
  // same path. Pairs after the first one of an M are read as lines.
  const rings = hatchRings(hatch).map((ring) => `M ${pointList(placed(ring, toSheet))} Z`);
  return tag('path', { d: rings.join(' '), fill, 'fill-rule': 'evenodd' });
}

/** `labelHeight` sizes the lettering and the arrows of a dimension without a block. */
export function elementsOf(entity: LeafEntity, toSheet: Matrix, color: string, labelHeight: number): string[] {
  const stroked = { stroke: color };
  switch (entity.type) {
    case 'LINE':
      return [line(entity, toSheet, color)];
    case 'CIRCLE':
      return keepsShapes(toSheet) ? [circle(entity, toSheet, color)] : outlines(entity, toSheet, stroked);
    case 'ARC':
      return keepsShapes(toSheet) ? [arc(entity, toSheet, color)] : outlines(entity, toSheet, stroked);
    case 'ELLIPSE':
      return keepsShapes(toSheet) && isFullEllipse(entity)
        ? [ellipse(entity, toSheet, color)]
        : outlines(entity, toSheet, stroked);
    case 'LWPOLYLINE':
    case 'SPLINE':
      return outlines(entity, toSheet, stroked);
    case 'SOLID':
      return outlines(entity, toSheet, { ...stroked, fill: color, 'fill-opacity': SOLID_OPACITY });
    case 'HATCH':
      return entity.solid ? [solidHatch(entity, toSheet, color)] : outlines(entity, toSheet, stroked);
    case 'TEXT':
      return entity.text ? [textElement(entity, toSheet, color)] : [];
    case 'DIMENSION':
      return standInPicture(entity, labelHeight).flatMap((part) => elementsOf(part, toSheet, color, labelHeight));
    case 'POINT':
      return [];
  }
}
