/*
 * Writes one entity as its DXF record, choosing the writer by the entity's type. Simple shapes are
 * written here, while paths, hatches, dimensions and texts are passed on to their own modules. The
 * writers here open a record through `startEntity` or `startShape`, which put the shared groups
 * first, and then add the groups of the type. What is too incomplete has to be turned away before
 * that, because the writer can only append and an opened record cannot be taken back.
 */
import { withAxesSwapped } from '../geometry/ellipse';
import { endHeightsOf } from '../geometry/heights';
import type {
  ArcEntity,
  CircleEntity,
  DXFEntity,
  EllipseEntity,
  InsertEntity,
  LineEntity,
  SolidEntity,
  Vertex,
} from '../model/entities';
import { COMMENT, STAND_IN } from '../model/format';
import { writeDimension } from './dimension';
import { type Destination, startEntity, startShape } from './entity-start';
import { writeHatch } from './hatch';
import { writePolyline, writeSpline } from './paths';
import { writeText } from './texts';

function writeLine(to: Destination, line: LineEntity): void {
  const [z1, z2] = endHeightsOf(line);
  startShape(to, 'LINE', 'AcDbLine', line).point(10, [line.x1, line.y1], z1).point(11, [line.x2, line.y2], z2);
}

function writeCircular(to: Destination, curve: CircleEntity | ArcEntity): void {
  const out = startShape(to, curve.type, 'AcDbCircle', curve);
  // The sign of a radius is dropped, and 0 becomes 1: -2.5 is written as 2.5.
  out.point(10, [curve.cx, curve.cy], curve.elevation).real(40, Math.abs(curve.r) || 1);
  if (curve.type === 'ARC') out.subclass('AcDbArc').angle(50, curve.startAngle).angle(51, curve.endAngle);
}

function writeEllipse(to: Destination, given: EllipseEntity): void {
  // CAD programs refuse a minor axis that is the longer one.
  const ellipse = given.ratio > 1 ? withAxesSwapped(given, 1) : given;
  // An axis of no length is shown at the fallback radius, and would be deleted elsewhere.
  const axis: Vertex = ellipse.mx || ellipse.my ? [ellipse.mx, ellipse.my] : [ellipse.rx, 0];
  const out = startEntity(to, 'ELLIPSE', ellipse).subclass('AcDbEllipse');
  // A different object here means that the axes were swapped, so the record is marked as differing
  // from the entity it was made from.
  if (ellipse !== given) out.text(COMMENT, STAND_IN);
  out
    .point(10, [ellipse.cx, ellipse.cy], ellipse.elevation)
    .point(11, axis)
    .real(40, ellipse.ratio)
    .real(41, ellipse.startParam)
    .real(42, ellipse.endParam);
}

function writeSolid(to: Destination, solid: SolidEntity): void {
  if (solid.points.length < 3) return;
  // A triangle repeats its third corner as the fourth. Corners A, B, C, D go out as A, B, D, C in
  // groups 10 to 13; a triangle goes out as A, B, C, C.
  const [first, second, third, fourth = third] = solid.points;
  const out = startShape(to, 'SOLID', 'AcDbTrace', solid);
  // The file's order crosses over.
  for (const [i, corner] of [first, second, fourth, third].entries()) out.point(10 + i, corner, solid.elevation);
}

function writeInsert(to: Destination, insert: InsertEntity): void {
  if (!insert.blockName) return;
  const { array } = insert;
  // Only a scale of 0 is replaced by 1; a negative one is kept, as it mirrors the block. The array
  // decides both the subclass and whether the grid groups at the end are written.
  const out = startEntity(to, 'INSERT', insert)
    .subclass(array ? 'AcDbMInsertBlock' : 'AcDbBlockReference')
    .text(2, insert.blockName)
    .point(10, [insert.x, insert.y], insert.elevation)
    .real(41, insert.scaleX || 1)
    .real(42, insert.scaleY || 1)
    .groups(insert.carried)
    .angle(50, insert.rotation);
  if (array)
    out.whole(70, array.columns).whole(71, array.rows).real(44, array.columnSpacing).real(45, array.rowSpacing);
}

/** A record that lacks what its type needs writes nothing. */
export function writeEntity(to: Destination, entity: DXFEntity): void {
  switch (entity.type) {
    case 'LINE':
      writeLine(to, entity);
      break;
    case 'CIRCLE':
    case 'ARC':
      writeCircular(to, entity);
      break;
    case 'ELLIPSE':
      writeEllipse(to, entity);
      break;
    case 'LWPOLYLINE':
    case 'SPLINE':
      if (entity.points.length < 2) break;
      // A polyline marked as a spline is saved as a SPLINE record, not as a polyline.
      if (entity.type === 'SPLINE' || entity.isSpline) writeSpline(to, entity);
      else writePolyline(to, entity);
      break;
    case 'SOLID':
      writeSolid(to, entity);
      break;
    case 'HATCH':
      writeHatch(to, entity);
      break;
    case 'POINT':
      startShape(to, 'POINT', 'AcDbPoint', entity).point(10, [entity.x, entity.y], entity.elevation);
      break;
    case 'INSERT':
      writeInsert(to, entity);
      break;
    case 'DIMENSION':
      writeDimension(to, entity);
      break;
    case 'TEXT':
      writeText(to, entity);
      break;
    default:
      // Fails to compile when a type is added to DXFEntity without a case above.
      entity satisfies never;
  }
}
