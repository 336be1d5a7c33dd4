import { clamp, distance, lerp, midpoint, type Point } from '#core/geometry';
import {
  cloneEntity,
  type DXFEntity,
  isSplinePath,
  type LineEntity,
  type PolylineEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { newEntityId } from './copy';
import { piecesOfPath } from './explode';
import { lineFieldsBetween } from './heights';
import { lineSpanParameters } from './intersect';
import { endOf, parameterOf, startOf } from './points';
import { distanceToSpan, type Span, spansOf } from './spans';

export interface Reshaped {
  /** What stands in the place of the record. */
  pieces: DXFEntity[];
  /** The far part of a line that lost its middle. */
  remainder?: LineEntity;
}

/** The share of a line's length within which a crossing lies at its very end. */
const AT_THE_END = 1e-5;
/** The share by which a line grows when there is no boundary ahead. */
const FREE_EXTENSION = 0.25;

/** Lines and polylines cut and bound; nothing else does. */
function edgesOf(entity: DXFEntity): Span[] {
  if (entity.type === 'LINE') return [{ from: startOf(entity), to: endOf(entity), bulge: 0 }];
  return entity.type === 'LWPOLYLINE' ? spansOf(entity) : [];
}

const crossingsOf = (from: Point, to: Point, edges: readonly Span[]): number[] =>
  edges.flatMap((edge) => lineSpanParameters(from, to, edge)).sort((a, b) => a - b);

/** The same line, by its id, between other ends. */
const lineBetween = (line: LineEntity, start: Point, end: Point): LineEntity =>
  syncEntityRenderGeometry({ ...cloneEntity(line), ...lineFieldsBetween(line, start, end) });

function trimLine(line: LineEntity, pick: Point, edges: readonly Span[]): Reshaped {
  const start = startOf(line);
  const end = endOf(line);
  const cuts = crossingsOf(start, end, edges).filter((t) => t > AT_THE_END && t < 1 - AT_THE_END);
  if (cuts.length === 0) {
    const middle = midpoint(start, end);
    const isNearStart = distance(pick, start) < distance(pick, end);
    return { pieces: [isNearStart ? lineBetween(line, middle, end) : lineBetween(line, start, middle)] };
  }
  const picked = clamp(parameterOf(pick, start, end), 0, 1);
  const before = cuts.findLast((t) => t < picked);
  const after = cuts.find((t) => t >= picked);
  const head = before === undefined ? undefined : lineBetween(line, start, lerp(start, end, before));
  const tail = after === undefined ? undefined : lineBetween(line, lerp(start, end, after), end);
  if (head && tail) return { pieces: [head], remainder: { ...tail, _id: newEntityId() } };
  return { pieces: [head, tail].filter((piece) => piece !== undefined) };
}

function trimPolyline(polyline: PolylineEntity, pick: Point, edges: readonly Span[]): Reshaped | null {
  const pieces = piecesOfPath(polyline);
  // A 3D polyline may have upright legs, which no click in the plan can mean.
  const spans = pieces.every(({ type }) => type === 'LINE') ? pieces.flatMap(edgesOf) : spansOf(polyline);
  const gaps = spans.map((span) => (distance(span.from, span.to) > 0 ? distanceToSpan(pick, span) : Infinity));
  const nearest = gaps.indexOf(gaps.reduce((a, b) => Math.min(a, b), Infinity));
  const picked = pieces.at(nearest);
  if (picked?.type !== 'LINE') return null;
  const trimmed = trimLine(picked, pick, edges.concat(spans.toSpliced(nearest, 1)));
  return { ...trimmed, pieces: pieces.toSpliced(nearest, 1, ...trimmed.pieces) };
}

/** What is left once the picked stretch between two cutting edges is gone. Arcs and splines are not trimmed. */
export function trimEntityAtPoint(entity: DXFEntity, pick: Point, others: readonly DXFEntity[]): Reshaped | null {
  if (entity.type === 'LINE') return trimLine(entity, pick, others.flatMap(edgesOf));
  if (entity.type !== 'LWPOLYLINE' || isSplinePath(entity)) return null;
  return trimPolyline(entity, pick, others.flatMap(edgesOf));
}

/** The line with its picked end on the nearest boundary ahead. */
export function extendEntityAtPoint(entity: DXFEntity, pick: Point, others: readonly DXFEntity[]): Reshaped | null {
  if (entity.type !== 'LINE') return null;
  const start = startOf(entity);
  const end = endOf(entity);
  const movesStart = distance(pick, start) < distance(pick, end);
  const [fixed, moving] = movesStart ? [end, start] : [start, end];
  const reach = crossingsOf(fixed, moving, others.flatMap(edgesOf)).find((t) => t > 1 + AT_THE_END);
  const reached = lerp(fixed, moving, reach ?? 1 + FREE_EXTENSION);
  return { pieces: [movesStart ? lineBetween(entity, reached, end) : lineBetween(entity, start, reached)] };
}
