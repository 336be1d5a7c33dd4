import { clamp, distance, lerp, midpoint, normalizeDegrees, type Point } from '#core/geometry';
import {
  type ArcEntity,
  arcSweep,
  type CircleEntity,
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
import { crossingsAhead } from './intersect';
import { centreOf, endOf, heading, parameterOf, startOf } from './points';
import { courseOf, distanceToSpan, type Span, spanLength } from './spans';

export interface Reshaped {
  /** What stands in the place of the record. */
  pieces: DXFEntity[];
  /** The far part of a record that lost its middle. */
  remainder?: DXFEntity;
}

type Stroke = LineEntity | ArcEntity | CircleEntity;

/** The share of a record's length within which an edge runs along it rather than across. */
const ALONGSIDE = 1e-5;
/** The share of its length by which two cuts of a record are one. */
const SAME_CUT = 1e-6;

/** The angles of an arc or a circle, in degrees. */
const turnOf = (round: ArcEntity | CircleEntity) =>
  round.type === 'CIRCLE'
    ? { start: 0, sweep: 360 }
    : { start: round.startAngle, sweep: arcSweep(round.startAngle, round.endAngle) };

/** Where a point of the record's line or circle lies: 0 at the record's start, 1 at its end. */
function shareAt(stroke: Stroke, point: Point): number {
  if (stroke.type === 'LINE') return parameterOf(point, startOf(stroke), endOf(stroke));
  const { start, sweep } = turnOf(stroke);
  const pastMiddle = normalizeDegrees(heading(centreOf(stroke), point) - start - sweep / 2 + 180) - 180;
  return 0.5 + pastMiddle / sweep;
}

/** The same record, by its id, between two shares of its length. */
function stretchOf(stroke: Stroke, from: number, to: number): LineEntity | ArcEntity {
  if (stroke.type === 'LINE') {
    const [start, end] = [startOf(stroke), endOf(stroke)];
    const at = (share: number): Point => (share === 0 ? start : share === 1 ? end : lerp(start, end, share));
    return syncEntityRenderGeometry({ ...cloneEntity(stroke), ...lineFieldsBetween(stroke, at(from), at(to)) });
  }
  const { start, sweep } = turnOf(stroke);
  const [startAngle, endAngle] = [from, to].map((share) => normalizeDegrees(start + sweep * share));
  const arc: ArcEntity = { ...cloneEntity(stroke), type: 'ARC', startAngle, endAngle };
  delete arc.isFullCircle;
  return syncEntityRenderGeometry(arc);
}

/**
 * Where the edges cross the record's line or circle, as shares of its length. An edge that the record already ends on, or
 * leaves in a tangent, does not cut it there.
 */
function crossingsOf(stroke: Stroke, edges: readonly Span[]): number[] {
  const course = courseOf(stroke);
  if (course.length === 0) return [];
  const ends = stroke.type === 'CIRCLE' ? [] : [course[0].from, course[course.length - 1].to];
  const slack = ALONGSIDE * course.reduce((sum, span) => sum + spanLength(span), 0);
  return edges
    .flatMap((edge) => {
      const isAlongside = (point: Point): boolean => distanceToSpan(point, edge) <= slack;
      const touched = ends.filter(isAlongside);
      return crossingsAhead(course[0], edge).filter(
        (point) => !touched.some((end) => isAlongside(midpoint(point, end))),
      );
    })
    .map((point) => shareAt(stroke, point))
    .sort((a, b) => a - b)
    .filter((share, i, shares) => i === 0 || share - shares[i - 1] > SAME_CUT);
}

/** Round a circle there is always a cut before and after, but it takes two to part it. */
function trimCircle(circle: CircleEntity, pick: Point, cuts: readonly number[]): Reshaped | null {
  if (cuts.length < 2 || cuts[cuts.length - 1] - cuts[0] >= 1 - SAME_CUT) return null;
  const picked = shareAt(circle, pick);
  const before = cuts.findLast((share) => share < picked) ?? cuts[cuts.length - 1];
  const after = cuts.find((share) => share >= picked) ?? cuts[0];
  return { pieces: [stretchOf(circle, after, before)] };
}

function trimStroke(stroke: Stroke, pick: Point, edges: readonly Span[]): Reshaped | null {
  const crossings = crossingsOf(stroke, edges);
  if (stroke.type === 'CIRCLE') return trimCircle(stroke, pick, crossings);
  const cuts = crossings.filter((share) => share > 0 && share < 1);
  if (cuts.length === 0) return null;
  const picked = clamp(shareAt(stroke, pick), 0, 1);
  const before = cuts.findLast((share) => share < picked);
  const after = cuts.find((share) => share >= picked);
  const head = before === undefined ? undefined : stretchOf(stroke, 0, before);
  const tail = after === undefined ? undefined : stretchOf(stroke, after, 1);
  if (head && tail) return { pieces: [head], remainder: { ...tail, _id: newEntityId() } };
  return { pieces: [head, tail].filter((piece) => piece !== undefined) };
}

const isStroke = (entity: DXFEntity): entity is Stroke =>
  entity.type === 'LINE' || entity.type === 'ARC' || entity.type === 'CIRCLE';

/** Only the picked side is cut, by the other sides too, and what is left of the polyline are lines and arcs. */
function trimPolyline(polyline: PolylineEntity, pick: Point, edges: readonly Span[]): Reshaped | null {
  const pieces = piecesOfPath(polyline).filter(isStroke);
  // A 3D polyline may have upright legs, which no click in the plan can mean.
  const gapTo = (piece: Stroke): number =>
    courseOf(piece).reduce((least, span) => Math.min(least, distanceToSpan(pick, span)), Infinity);
  const gaps = pieces.map(gapTo);
  const nearest = gaps.indexOf(gaps.reduce((a, b) => Math.min(a, b), Infinity));
  if (nearest < 0) return null;
  const [before, after] = [pieces.slice(0, nearest), pieces.slice(nearest + 1)];
  const trimmed = trimStroke(pieces[nearest], pick, edges.concat([...before, ...after].flatMap(courseOf)));
  return trimmed && { ...trimmed, pieces: [...before, ...trimmed.pieces, ...after] };
}

/** What is left once the picked stretch between two cutting edges is gone; nothing when no edge cuts it. */
export function trimEntityAtPoint(entity: DXFEntity, pick: Point, others: readonly DXFEntity[]): Reshaped | null {
  if (isStroke(entity)) return trimStroke(entity, pick, others.flatMap(courseOf));
  if (entity.type !== 'LWPOLYLINE' || isSplinePath(entity)) return null;
  return trimPolyline(entity, pick, others.flatMap(courseOf));
}

/** The line with its picked end on the nearest boundary ahead; nothing when none lies there. */
export function extendEntityAtPoint(entity: DXFEntity, pick: Point, others: readonly DXFEntity[]): Reshaped | null {
  if (entity.type !== 'LINE') return null;
  const crossings = crossingsOf(entity, others.flatMap(courseOf));
  const movesStart = distance(pick, startOf(entity)) < distance(pick, endOf(entity));
  const reach = movesStart ? crossings.findLast((share) => share < 0) : crossings.find((share) => share > 1);
  if (reach === undefined) return null;
  return { pieces: [movesStart ? stretchOf(entity, reach, 1) : stretchOf(entity, 0, reach)] };
}
