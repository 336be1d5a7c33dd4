import { toDegrees } from '#core/geometry';
import { trueColorToHex } from '../model/colors';
import type { DXFEntity, GroupPair, Vertex } from '../model/entities';
import { COMMENT, STAND_IN } from '../model/format';
import type { RecordCursor } from './records';

const BY_LAYER = { space: 0, color: null, trueColor: null, linetype: null, lineweight: null };

/**
 * For the types that come by the hundred thousand. Their literals list the fields of `BY_LAYER`, their id and their
 * box: a field added later is stored apart, and keeps the garbage collector busy.
 */
export function withOwnStyle<Entity extends DXFEntity>(record: RecordCursor, entity: Entity): Entity {
  if (record.has(67)) entity.space = record.whole(67) ?? 0;
  if (record.whole(60) === 1) entity.invisible = true;
  if (record.has(62)) entity.color = record.whole(62) ?? null;
  if (record.has(6)) entity.linetype = record.name(6) || null;
  if (record.has(370)) entity.lineweight = record.whole(370) ?? null;
  if (record.has(48) && record.number(48, 1) !== 1) entity.linetypeScale = record.number(48);
  if (record.has(440)) entity.transparency = record.whole(440);
  const trueColor = record.whole(420);
  if (trueColor === undefined) return entity;
  entity.trueColor = trueColor;
  if (trueColor > 0) entity.customHex = trueColorToHex(trueColor);
  return entity;
}

/** Gives a new record the groups that all entities share. */
export const styled = <Entity extends DXFEntity>(record: RecordCursor, entity: Entity): Entity =>
  withOwnStyle(record, Object.assign(entity, BY_LAYER));

/** A group without a default counts whenever it is there. */
export type Defaults = readonly [code: number, value?: number][];

/** The groups that the record states otherwise than by their defaults. */
export function groupsToCarry(record: RecordCursor, defaults: Defaults): GroupPair[] {
  const stated = defaults.filter(([code, value]) => record.has(code) && record.number(code) !== value);
  return stated.map(([code]) => [code, String(record.number(code))]);
}

export function carry(record: RecordCursor, entity: DXFEntity, defaults: Defaults): void {
  const carried = groupsToCarry(record, defaults);
  if (carried.length > 0) entity.carried = carried;
}

export const isStandIn = (record: RecordCursor): boolean => record.text(COMMENT) === STAND_IN;

export const layerOf = (record: RecordCursor): string => record.name(8) || '0';

/**
 * Planar entities are given in their own coordinate system. When its z axis points down, as it does after a mirror
 * in 3D, its x axis runs against the drawing's. The points of lines, ellipses, splines, leaders and MTEXT
 * are never affected.
 */
export const isMirrored = (record: RecordCursor): boolean => record.number(230, 1) < -0.5;

export const headingOf = ([dx, dy]: Vertex): number => toDegrees(Math.atan2(dy, dx));

/** Never answers a negative zero. */
export const negatedIf = (negate: boolean, value: number): number => (negate ? 0 - value : value);

export const mirrorVertex = ([x, y, bulge]: Vertex): Vertex =>
  bulge === undefined ? [0 - x, y] : [0 - x, y, 0 - bulge];

/** A point of a planar entity, in drawing coordinates. */
export function planarPoint(record: RecordCursor, xCode: number): Vertex {
  return [negatedIf(isMirrored(record), record.number(xCode)), record.number(xCode + 10)];
}

/** An end of 0 stands for 360, unless the arc comes up to it from a negative start: -90 to 0 is a quarter turn. */
export const endAngleAfter = (startAngle: number, written = 360): number => written || (startAngle < 0 ? 0 : 360);

export const elevationOf = (record: RecordCursor): number => record.number(38) || record.number(30);

/** Gives a record its heights. `isPlanar` says that its elevation, like its thickness, counts along its own z axis. */
export function raised<Entity extends DXFEntity>(record: RecordCursor, entity: Entity, isPlanar = true): Entity {
  const elevation = elevationOf(record);
  const thickness = record.number(39);
  if (elevation) entity.elevation = negatedIf(isPlanar && isMirrored(record), elevation);
  if (thickness) entity.thickness = negatedIf(isMirrored(record), thickness);
  return entity;
}
