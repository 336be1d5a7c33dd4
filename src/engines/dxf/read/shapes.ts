/*
 * Turns the records of simple shapes, tables and block insertions into entities of the drawing
 * model. Each reader takes one `RecordCursor`, picks its values out by group code and builds a
 * fresh object, so nothing is shared between calls. The recurring work is the record for which
 * `isMirrored` holds: its angles, x scales, heights and thicknesses change sign or sense here,
 * because the entities have no mirrored plane of their own. `readPoint` and `readInsert` can
 * return undefined, which a caller has to expect.
 */
import { normalizeDegrees, TAU } from '#core/geometry';
import { DEFAULT_MAJOR_RADIUS, ellipseAxes, withAxesSwapped } from '../geometry/ellipse';
import type {
  ArcEntity,
  CircleEntity,
  EllipseEntity,
  InsertEntity,
  LineEntity,
  PointEntity,
  SolidEntity,
} from '../model/entities';
import { isDefpointsLayer } from '../model/tables';
import {
  elevationOf,
  endAngleAfter,
  headingOf,
  isMirrored,
  isStandIn,
  layerOf,
  negatedIf,
  planarPoint,
  raised,
  styled,
  withOwnStyle,
} from './common';
import type { RecordCursor } from './records';

/** How much of an endless line is kept on each side of its base point, in drawing units. */
const CONSTRUCTION_LINE_REACH = 100;
/**
 * In turns, not degrees: 1e-4 of a turn is 0.036 degrees.
 */
const WHOLE_TURN_SLACK = 1e-4;

/**
 * Shared by plain and construction lines, which differ only in how they find their ends. The start
 * height comes from group 30, or from group 38 where 30 gives 0, and the end takes the start's
 * height unless group 31 states another.
 */
function lineBetween(record: RecordCursor, x1: number, y1: number, x2: number, y2: number): LineEntity {
  const z1 = record.number(30) || record.number(38);
  return withOwnStyle<LineEntity>(record, {
    type: 'LINE',
    layer: layerOf(record),
    x1,
    y1,
    z1,
    x2,
    y2,
    z2: record.number(31, z1),
    elevation: elevationOf(record),
    thickness: negatedIf(isMirrored(record), record.number(39)),
    space: 0,
    color: null,
    trueColor: null,
    linetype: null,
    lineweight: null,
    _id: undefined,
    _cachedBBox: undefined,
  });
}

export const readLine = (record: RecordCursor): LineEntity =>
  lineBetween(record, record.number(10), record.number(20), record.number(11), record.number(21));

/**
 * Cuts an endless line down to a finite one. Group 11 is a direction here and not a second point,
 * so it is first scaled to the fixed reach: a direction of 3, 4 has length 5 and gives a step of
 * 60, 80.
 */
export function readConstructionLine(record: RecordCursor): LineEntity {
  const [x, y] = record.point(10);
  const [towardsX, towardsY] = record.point(11);
  // A direction of 0, 0 would divide by zero. With a length of 1 the step becomes 0 and the line
  // shrinks to its base point.
  const length = Math.hypot(towardsX, towardsY) || 1;
  const dx = (towardsX * CONSTRUCTION_LINE_REACH) / length;
  const dy = (towardsY * CONSTRUCTION_LINE_REACH) / length;
  // An XLINE runs both ways from its base point, and any other type only forwards. From a base of
  // 0, 0 and a step of 60, 80, the first spans -60, -80 to 60, 80 and the second starts at 0, 0.
  return record.type === 'XLINE'
    ? lineBetween(record, x - dx, y - dy, x + dx, y + dy)
    : lineBetween(record, x, y, x + dx, y + dy);
}

/**
 * The sign of a radius is dropped, and a radius of 0 becomes 1, so circles and arcs never come out
 * with no size.
 */
const radiusOf = (record: RecordCursor): number => Math.abs(record.number(40)) || 1;

export function readCircle(record: RecordCursor): CircleEntity {
  const [cx, cy] = planarPoint(record, 10);
  const mirrored = isMirrored(record);
  // Seen from the other side, the z axis points the opposite way, so the height changes sign
  // together with the thickness below.
  const z = negatedIf(mirrored, elevationOf(record));
  return withOwnStyle<CircleEntity>(record, {
    type: 'CIRCLE',
    layer: layerOf(record),
    cx,
    cy,
    z,
    elevation: z,
    thickness: negatedIf(mirrored, record.number(39)),
    r: radiusOf(record),
    space: 0,
    color: null,
    trueColor: null,
    linetype: null,
    lineweight: null,
    _id: undefined,
    _cachedBBox: undefined,
  });
}

/** Angles are directions: -90 to 300 is an arc of 30 degrees. Only whole turns, give or take rounding, make a circle. */
function overshootsTurn(sweep: number): boolean {
  // From -90 to 300 the sweep is 390 degrees or 1.083 turns, which is 0.083 away from a whole
  // number, so it overshoots. A sweep of 720 is exactly 2 turns and passes as a circle, and one of
  // up to 360 is never touched.
  const turns = Math.abs(sweep) / 360;
  return turns > 1 && Math.abs(turns - Math.round(turns)) > WHOLE_TURN_SLACK;
}

export function readArc(record: RecordCursor): ArcEntity {
  const [cx, cy] = planarPoint(record, 10);
  let startAngle = record.number(50);
  // Without group 51 the arc ends at 360.
  let endAngle = endAngleAfter(startAngle, record.number(51, 360));
  if (overshootsTurn(endAngle - startAngle)) [startAngle, endAngle] = [startAngle, endAngle].map(normalizeDegrees);
  if (isMirrored(record)) {
    // Has to be found out before the angles are normalised, since afterwards both ends of a full
    // circle are the same angle.
    const isWholeTurn = Math.abs(endAngle - startAngle) >= 360;
    // Mirroring turns an angle a into 180 - a and reverses the sense, so start and end also trade
    // places: 0 to 90 becomes 90 to 180. An end of 0 is written as 360 to stay behind its start:
    // 180 to 270 becomes 270 to 360.
    [startAngle, endAngle] = [normalizeDegrees(180 - endAngle), normalizeDegrees(180 - startAngle) || 360];
    // A circle from 0 to 360 has just become 180 to 180, which is empty. This makes it 180 to 540.
    if (isWholeTurn) endAngle = startAngle + 360;
  }
  const arc = withOwnStyle<ArcEntity>(record, {
    type: 'ARC',
    layer: layerOf(record),
    cx,
    cy,
    r: radiusOf(record),
    startAngle,
    endAngle,
    space: 0,
    color: null,
    trueColor: null,
    linetype: null,
    lineweight: null,
    _id: undefined,
    _cachedBBox: undefined,
  });
  return raised(record, arc);
}

export function readEllipse(record: RecordCursor): EllipseEntity {
  const [cx, cy] = record.point(10);
  const [mx, my] = record.hasPoint(11) ? record.point(11) : [DEFAULT_MAJOR_RADIUS, 0];
  const start = record.number(41);
  // Parameters are in radians, and a missing end closes the ellipse. When mirrored, 0 to 1.5
  // becomes -1.5 to 0; subtracting from 0 keeps a start of 0 from turning into negative zero.
  const end = record.number(42, TAU);
  // Centre and axis are in drawing coordinates either way; only the sense of the parameter turns round.
  const [startParam, endParam] = isMirrored(record) ? [0 - end, 0 - start] : [start, end];
  const ellipse = styled<EllipseEntity>(record, {
    type: 'ELLIPSE',
    layer: layerOf(record),
    cx,
    cy,
    ...ellipseAxes(mx, my, record.number(40)),
    startParam,
    endParam,
  });
  raised(record, ellipse, false);
  return isStandIn(record) ? withAxesSwapped(ellipse, -1) : ellipse;
}

/** A three-cornered face repeats its third corner. */
export const fourthCornerCode = (record: RecordCursor): number => (record.hasPoint(13) ? 13 : 12);

/**
 * Gives four points in every case. Corners 0,0 then 1,0 then 0,1 then 1,1 come out as 0,0 then 1,0
 * then 1,1 then 0,1. Taken in file order they would draw a bow tie.
 */
export function readSolid(record: RecordCursor): SolidEntity {
  // The file's order crosses over; this one walks the outline.
  const points = [10, 11, fourthCornerCode(record), 12].map((code) => planarPoint(record, code));
  return raised(record, styled(record, { type: 'SOLID', layer: layerOf(record), points }));
}

export function readPoint(record: RecordCursor): PointEntity | undefined {
  const layer = layerOf(record);
  // Points on this layer are left out of the drawing altogether.
  if (isDefpointsLayer(layer)) return undefined;
  return raised(record, styled(record, { type: 'POINT', layer, x: record.number(10), y: record.number(20) }), false);
}

/** The block that a table names holds its picture. Its own groups 41 and 70 are no scale and no columns. */
export function readTable(record: RecordCursor): InsertEntity {
  const [x, y] = record.point(10);
  // The direction of the table's x axis is stated as a vector, which is turned into an angle.
  const rotation = headingOf(record.point(11));
  const blockName = record.name(2);
  const table = styled<InsertEntity>(record, {
    type: 'INSERT',
    layer: layerOf(record),
    ...{ blockName, x, y, scaleX: 1, scaleY: 1, rotation },
  });
  return raised(record, table);
}

export function readInsert(record: RecordCursor): InsertEntity | undefined {
  const blockName = record.name(2);
  // Without a name there is no block to place.
  if (!blockName) return undefined;
  const mirrored = isMirrored(record);
  const [x, y] = planarPoint(record, 10);
  // Mirroring after a rotation equals rotating the other way after mirroring, so both the x scale
  // and the angle change sign while the y scale stays: scale 2 at 30 degrees becomes scale -2 at
  // -30. A scale of 0 or none counts as 1.
  const insert = withOwnStyle<InsertEntity>(record, {
    type: 'INSERT',
    layer: layerOf(record),
    blockName,
    x,
    y,
    scaleX: negatedIf(mirrored, record.number(41) || 1),
    scaleY: record.number(42) || 1,
    rotation: negatedIf(mirrored, record.number(50)),
    space: 0,
    color: null,
    trueColor: null,
    linetype: null,
    lineweight: null,
    _id: undefined,
    _cachedBBox: undefined,
  });
  // Missing, zero and negative counts all mean a single column or row.
  const columns = Math.max(1, record.whole(70) ?? 1);
  const rows = Math.max(1, record.whole(71) ?? 1);
  // A single copy gets no `array`. Columns are spaced along x, so only their spacing follows the
  // mirroring.
  if (columns * rows > 1) {
    insert.array = {
      columns,
      rows,
      columnSpacing: negatedIf(mirrored, record.number(44)),
      rowSpacing: record.number(45),
    };
  }
  // The entity has no field for the z scale, so it travels as a raw group, and only when it is not
  // 1. A mirrored insertion without group 43 therefore carries -1.
  const scaleZ = negatedIf(mirrored, record.number(43) || 1);
  if (scaleZ !== 1) insert.carried = [[43, String(scaleZ)]];
  return raised(record, insert);
}
