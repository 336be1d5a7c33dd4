import { clamp, distance, lerp, normalizeDegrees, type Point, toDegrees } from '#core/geometry';
import { roundTo } from '#core/numbers';
import {
  type ArcEntity,
  arcSweep,
  type CircleEntity,
  type DXFEntity,
  type DXFParser,
  type LineEntity,
  type PolylineEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { copyEntity } from './copy';
import { between, centreOf, endOf, heading, parameterOf, pointOf, startOf } from './points';

export type BreakResult =
  { ok: true; created: DXFEntity; splitPoint?: Point; splitAngle?: number } | { ok: false; reason?: string };

const COORDINATE_DECIMALS = 4;
const ANGLE_DECIMALS = 2;
const MIN_BREAKABLE_LENGTH = 1e-3;
const MIN_LENGTH = 1e-4;
/** Degrees from either end of an arc within which a click splits it in the middle. */
const ARC_END_ZONE = 2;
const SWEEP_LIMITS = { min: 1, max: 359.5 };

const rounded = ({ x, y }: Point): Point => ({
  x: roundTo(x, COORDINATE_DECIMALS),
  y: roundTo(y, COORDINATE_DECIMALS),
});

const roundedAngle = (degrees: number): number => roundTo(normalizeDegrees(degrees), ANGLE_DECIMALS);

function breakLine(line: LineEntity, pick: Point): BreakResult {
  const start = startOf(line);
  const end = endOf(line);
  if (distance(start, end) < MIN_BREAKABLE_LENGTH) return { ok: false, reason: 'Line too short to break' };
  const splitPoint = lerp(start, end, clamp(parameterOf(pick, start, end), 0, 1));
  if (Math.min(distance(start, splitPoint), distance(splitPoint, end)) < MIN_LENGTH) {
    return { ok: false, reason: 'Break point is at the end of the line' };
  }
  const created = { ...copyEntity(line), ...between(rounded(splitPoint), end) };
  Object.assign(line, between(start, rounded(splitPoint)));
  return { ok: true, created, splitPoint };
}

function breakArc(arc: ArcEntity, pick: Point): BreakResult {
  const sweep = arcSweep(arc.startAngle, arc.endAngle);
  const picked = normalizeDegrees(heading(centreOf(arc), pick) - arc.startAngle);
  const isInside = picked > ARC_END_ZONE && picked < sweep - ARC_END_ZONE;
  const splitAngle = roundedAngle(arc.startAngle + (isInside ? picked : sweep / 2));
  delete arc.isFullCircle;
  const created = { ...copyEntity(arc), startAngle: splitAngle, endAngle: normalizeDegrees(arc.endAngle) };
  Object.assign(arc, { startAngle: normalizeDegrees(arc.startAngle), endAngle: splitAngle });
  return { ok: true, created, splitAngle };
}

function breakCircle(circle: CircleEntity, pick: Point): BreakResult {
  const splitAngle = heading(centreOf(circle), pick);
  const [near, opposite] = [splitAngle, splitAngle + 180].map(roundedAngle);
  const created: ArcEntity = { ...copyEntity(circle), type: 'ARC', startAngle: opposite, endAngle: near };
  Object.assign(circle, { type: 'ARC', startAngle: near, endAngle: opposite });
  return { ok: true, created, splitAngle };
}

function split(entity: DXFEntity, pick: Point): BreakResult {
  if (entity.type === 'LINE') return breakLine(entity, pick);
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
  const position = drawing.entities.indexOf(entity);
  if (position < 0) return { ok: false, reason: 'Entity not in drawing' };
  const result = split(entity, { x, y });
  if (!result.ok) return result;
  syncEntityRenderGeometry(entity);
  drawing.entities.splice(position + 1, 0, syncEntityRenderGeometry(result.created));
  return result;
}

/** Where `end` lies once the segment has grown by `delta`; nothing when no segment would be left. */
function grownEnd(start: Point, end: Point, delta: number): Point | undefined {
  const length = distance(start, end);
  return length > 0 && length + delta > MIN_LENGTH ? rounded(lerp(start, end, 1 + delta / length)) : undefined;
}

function lengthenLine(line: LineEntity, delta: number): boolean {
  const end = grownEnd(startOf(line), endOf(line), delta);
  if (end) Object.assign(line, between(startOf(line), end));
  return end !== undefined;
}

function lengthenArc(arc: ArcEntity, delta: number): boolean {
  if (!(arc.r > MIN_LENGTH)) return false;
  const sweep = arcSweep(arc.startAngle, arc.endAngle) + toDegrees(delta / arc.r);
  arc.endAngle = roundedAngle(arc.startAngle + clamp(sweep, SWEEP_LIMITS.min, SWEEP_LIMITS.max));
  return true;
}

function lengthenPolyline(polyline: PolylineEntity, delta: number): boolean {
  const { points, closed } = polyline;
  if (closed || points.length < 2) return false;
  const [previous, last] = points.slice(-2);
  const end = grownEnd(pointOf(previous), pointOf(last), delta);
  if (end) polyline.points = points.with(-1, [end.x, end.y, last[2] ?? 0]);
  return end !== undefined;
}

/** Moves the end of a line, an arc or an open polyline; a negative `delta` shortens. False when nothing changed. */
export function lengthenEntity(entity: DXFEntity | null | undefined, delta = 5): boolean {
  if (!entity || !Number.isFinite(delta)) return false;
  const changed =
    (entity.type === 'LINE' && lengthenLine(entity, delta)) ||
    (entity.type === 'ARC' && lengthenArc(entity, delta)) ||
    (entity.type === 'LWPOLYLINE' && lengthenPolyline(entity, delta));
  if (changed) syncEntityRenderGeometry(entity);
  return changed;
}
