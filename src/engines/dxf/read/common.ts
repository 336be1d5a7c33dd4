import { trueColorToHex } from '../model/colors';
import type { DXFEntity, Vertex } from '../model/entities';
import { COMMENT, STAND_IN } from '../model/format';
import type { RecordCursor } from './records';

/**
 * Gives a new record the groups that all entities share. The types that come by the hundred thousand list these fields,
 * their id and their box in their literals too: a field added later is stored apart, and keeps the garbage collector busy.
 */
export function styled<Entity extends DXFEntity>(record: RecordCursor, entity: Entity): Entity {
  entity.space = record.whole(67) ?? 0;
  entity.color = record.whole(62) ?? null;
  entity.trueColor = record.whole(420) ?? null;
  entity.linetype = record.name(6) || null;
  entity.lineweight = record.whole(370) ?? null;
  if (entity.trueColor !== null && entity.trueColor > 0) entity.customHex = trueColorToHex(entity.trueColor);
  return entity;
}

export const isStandIn = (record: RecordCursor): boolean => record.text(COMMENT) === STAND_IN;

export const layerOf = (record: RecordCursor): string => record.name(8) || '0';

/**
 * Planar entities are given in their own coordinate system. When its z axis points down, as it does after a mirror
 * in 3D, its x axis runs against the drawing's. Lines, ellipses, splines, leaders and MTEXT are never affected.
 */
export const isMirrored = (record: RecordCursor): boolean => record.number(230, 1) < -0.5;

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
