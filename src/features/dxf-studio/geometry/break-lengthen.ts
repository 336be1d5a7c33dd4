/*
 * Splits a line, arc or circle in two at a picked point, and moves the end of a line, arc or open
 * polyline by a length. Both entry points change the given record in place and then refresh its
 * render geometry; breaking also puts the second piece into the drawing's list. Refusals come
 * before a field is written, so a failed call leaves the record as it was. Bounds and counts of
 * the drawing are left to the caller.
 */
import { clamp, distance, lerp, normalizeDegrees, type Point, toDegrees, toRadians } from '#core/geometry';
import { roundTo } from '#core/numbers';
import {
  type ArcEntity,
  arcSweep,
  type CircleEntity,
  type DXFEntity,
  type DXFParser,
  decimalsFor,
  fromMillimetres,
  isSplinePath,
  type LineEntity,
  type PolylineEntity,
  syncEntityRenderGeometry,
  UNITS,
  type UnitKey,
} from '#engines/dxf';
import { cautiousUnit } from './cautious-unit';
import { copyEntity } from './copy';
import { lineFieldsBetween } from './heights';
import { movePathVertex, setOwnVertices } from './path-vertices';
import { centreOf, endOf, heading, parameterOf, pointOf, polarPoint, startOf } from './points';
import { arcOf, drawnVertices } from './spans';

/**
 * `splitPoint` is set for a line, `splitAngle` in degrees for an arc or a circle. For a line and a
 * circle it is the value before rounding, so it can differ slightly from where the pieces meet.
 */
export type BreakResult =
  { ok: true; created: DXFEntity; splitPoint?: Point; splitAngle?: number } | { ok: false; reason?: string };

/** Of a millimetre. */
const COORDINATE_DECIMALS = 4;
/**
 * Half a step is 0.005 degrees, which moves the end of an arc of radius 1000 by at most 0.087.
 */
const ANGLE_DECIMALS = 2;
/**
 * Applies to the whole line before a break, while `MIN_LENGTH_MM` applies to each piece that would
 * be left.
 */
const MIN_BREAKABLE_MM = 1e-3;
const MIN_LENGTH_MM = 1e-4;
/** Degrees from either end of an arc within which a click splits it in the middle. */
const ARC_END_ZONE = 2;
/**
 * Degrees. The upper limit keeps the two end angles apart: at 360 they would normalise to the same
 * value.
 */
const SWEEP_LIMITS = { min: 1, max: 359.5 };

function rounded({ x, y }: Point, unit: UnitKey): Point {
  const decimals = decimalsFor(UNITS[unit].toMM, COORDINATE_DECIMALS);
  return { x: roundTo(x, decimals), y: roundTo(y, decimals) };
}

/**
 * The comparison is strict and also false for NaN, so a broken length counts as too short.
 */
const isLongEnough = (length: number, unit: UnitKey): boolean => length > fromMillimetres(MIN_LENGTH_MM, unit);

const roundedAngle = (degrees: number): number => roundTo(normalizeDegrees(degrees), ANGLE_DECIMALS);

function breakLine(line: LineEntity, pick: Point, unit: UnitKey): BreakResult {
  // The pick is projected onto the line and held between its ends. On a line from 0 to 1000, a
  // pick at 1001 gives parameter 1 and a second piece of length 0, which is refused below.
  const start = startOf(line);
  const end = endOf(line);
  if (distance(start, end) < fromMillimetres(MIN_BREAKABLE_MM, unit)) {
    return { ok: false, reason: 'Line too short to break' };
  }
  const splitPoint = lerp(start, end, clamp(parameterOf(pick, start, end), 0, 1));
  if (!isLongEnough(Math.min(distance(start, splitPoint), distance(splitPoint, end)), unit)) {
    return { ok: false, reason: 'Break point is at the end of the line' };
  }
  // The second piece must be made first: it is read from the line as it still is, and the next
  // statement cuts that line short.
  const created = { ...copyEntity(line), ...lineFieldsBetween(line, rounded(splitPoint, unit), end) };
  Object.assign(line, lineFieldsBetween(line, start, rounded(splitPoint, unit)));
  return { ok: true, created, splitPoint };
}

function breakArc(arc: ArcEntity, pick: Point): BreakResult {
  const sweep = arcSweep(arc.startAngle, arc.endAngle);
  // Measured from the start angle, so an arc across zero needs no case of its own. From 300 to 60
  // the sweep is 120; a pick at heading 0 becomes 60, lies between 2 and 118, and splits at 0. An
  // arc of 4 degrees or less is always split in its middle.
  const picked = normalizeDegrees(heading(centreOf(arc), pick) - arc.startAngle);
  const isInside = picked > ARC_END_ZONE && picked < sweep - ARC_END_ZONE;
  const splitAngle = roundedAngle(arc.startAngle + (isInside ? picked : sweep / 2));
  // Has to go before the copy is taken, or the second piece would carry the flag too.
  delete arc.isFullCircle;
  const created = { ...copyEntity(arc), startAngle: splitAngle, endAngle: normalizeDegrees(arc.endAngle) };
  Object.assign(arc, { startAngle: normalizeDegrees(arc.startAngle), endAngle: splitAngle });
  return { ok: true, created, splitAngle };
}

function breakCircle(circle: CircleEntity, pick: Point): BreakResult {
  // A circle has no ends, so one pick needs a second cut opposite. A pick at 90 leaves 90 to 270
  // in the record and 270 to 90 in the new piece.
  const splitAngle = heading(centreOf(circle), pick);
  const [near, opposite] = [splitAngle, splitAngle + 180].map(roundedAngle);
  const created: ArcEntity = { ...copyEntity(circle), type: 'ARC', startAngle: opposite, endAngle: near };
  Object.assign(circle, { type: 'ARC', startAngle: near, endAngle: opposite });
  return { ok: true, created, splitAngle };
}

function split(entity: DXFEntity, pick: Point, unit: UnitKey): BreakResult {
  if (entity.type === 'LINE') return breakLine(entity, pick, unit);
  if (entity.type === 'ARC') return breakArc(entity, pick);
  if (entity.type === 'CIRCLE') return breakCircle(entity, pick);
  return { ok: false, reason: `BREAK is supported on LINE, ARC, and CIRCLE (got ${entity.type})` };
}

/** The record keeps its first piece; the second follows it in the drawing. */
export function breakEntity(
  entity: DXFEntity | null | undefined,
  x: number,
  y: number,
  drawing?: DXFParser | null,
): BreakResult {
  if (!entity || !drawing?.entities) return { ok: false, reason: 'No target entity' };
  // Found by identity, so an equal copy of a record is refused.
  const position = drawing.entities.indexOf(entity);
  if (position < 0) return { ok: false, reason: 'Entity not in drawing' };
  const result = split(entity, { x, y }, cautiousUnit(drawing));
  if (!result.ok) return result;
  syncEntityRenderGeometry(entity);
  // Later records move up by one, so an index held for one of them is stale after this.
  drawing.entities.splice(position + 1, 0, syncEntityRenderGeometry(result.created));
  return result;
}

/** Where `end` lies once the segment has grown by `delta`; nothing when no segment would be left. */
function grownEnd(start: Point, end: Point, delta: number, unit: UnitKey): Point | undefined {
  const length = distance(start, end);
  // Written as a negated test so that NaN is refused as well. A segment of length 0 has no
  // direction to grow in.
  if (!(length > 0 && isLongEnough(length + delta, unit))) return undefined;
  // A segment of length 10 grown by 5 gets factor 1.5, measured from the start, which stays put.
  return rounded(lerp(start, end, 1 + delta / length), unit);
}

/** Degrees. */
const grownSweep = (sweep: number, radius: number, delta: number): number =>
  clamp(sweep + toDegrees(delta / radius), SWEEP_LIMITS.min, SWEEP_LIMITS.max);

function lengthenLine(line: LineEntity, delta: number, unit: UnitKey): boolean {
  const end = grownEnd(startOf(line), endOf(line), delta, unit);
  if (end) Object.assign(line, lineFieldsBetween(line, startOf(line), end));
  return end !== undefined;
}

function lengthenArc(arc: ArcEntity, delta: number, unit: UnitKey): boolean {
  // The radius divides in `grownSweep`, so one near zero must not get there.
  if (!isLongEnough(arc.r, unit)) return false;
  // An arc of radius 10 from 0 to 90, grown by 10, gains 10 / 10 radians or 57.3 degrees and ends
  // at 147.3. The start angle stays.
  arc.endAngle = roundedAngle(arc.startAngle + grownSweep(arcSweep(arc.startAngle, arc.endAngle), arc.r, delta));
  return true;
}

/** A last segment that is an arc goes on round its own circle. */
function lengthenPolyline(polyline: PolylineEntity, delta: number, unit: UnitKey): boolean {
  const vertices = drawnVertices(polyline);
  if (polyline.closed || isSplinePath(polyline) || vertices.length < 2) return false;
  // A bulge is stored with the vertex where its segment starts, so the last segment is shaped by
  // the last vertex but one.
  const [[x, y, bulge = 0], last] = vertices.slice(-2);
  const arc = arcOf({ from: { x, y }, to: pointOf(last), bulge });
  if (!arc) {
    const end = grownEnd({ x, y }, pointOf(last), delta, unit);
    if (end) movePathVertex(polyline, vertices.length - 1, end);
    return end !== undefined;
  }
  // Only the size of the sweep grows; the sign is put back so that a clockwise arc goes on
  // clockwise.
  const sweep = Math.sign(arc.sweep) * grownSweep(toDegrees(Math.abs(arc.sweep)), arc.r, delta);
  const end = polarPoint(centreOf(arc), arc.r, toDegrees(arc.start) + sweep);
  // Both vertices are replaced, since a longer arc changes its bulge as well as its end. A half
  // circle of radius 10 grown by 5 sweeps 208.65 degrees, and its bulge goes from 1 to
  // tan(52.16°), about 1.29.
  setOwnVertices(polyline, vertices.toSpliced(-2, 2, [x, y, Math.tan(toRadians(sweep) / 4)], [end.x, end.y, 0]));
  return true;
}

/** Moves the end of a line, an arc or an open polyline; a negative `delta` shortens. False when nothing changed. */
export function lengthenEntity(entity: DXFEntity | null | undefined, delta = 5, unit: UnitKey = 'mm'): boolean {
  if (!entity || !Number.isFinite(delta)) return false;
  const changed =
    (entity.type === 'LINE' && lengthenLine(entity, delta, unit)) ||
    (entity.type === 'ARC' && lengthenArc(entity, delta, unit)) ||
    (entity.type === 'LWPOLYLINE' && lengthenPolyline(entity, delta, unit));
  if (changed) syncEntityRenderGeometry(entity);
  return changed;
}
