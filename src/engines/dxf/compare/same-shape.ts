/**
 * Equality within a distance. Angles, bulges and factors are judged by how far they move the outline: a tenth of a
 * degree is nothing on a fillet and centimetres on an arch.
 */
import { normalizeDegrees, toDegrees, toRadians } from '#core/geometry';
import { arcSweep } from '../geometry/arcs';
import { ellipseSweep, isFullEllipse } from '../geometry/ellipse';
import { gapBetween } from '../geometry/vertices';
import {
  type ArcEntity,
  bulgeAt,
  type CircleEntity,
  DEFAULT_TEXT_HEIGHT,
  DEFAULT_WIDTH_FACTOR,
  type DimensionEntity,
  type EllipseEntity,
  type HatchEntity,
  isSplinePath,
  type LineEntity,
  outlineOf,
  type PathEntity,
  type TextEntity,
  type Vertex,
} from '../model/entities';
import { dimensionKind } from '../model/format';
import { letteringWidth } from '../text/lettering';
import { hatchLoops } from './segments';
import { wordingOf } from './wording';

const WIDTH_FACTOR_SLACK = 0.02;
const BOX_WIDTH_SLACK = 0.1;
const CURVED_DIMENSIONS = ['radius', 'diameter', 'angular', 'angular3Point'];

export const isNear = (x1: number, y1: number, x2: number, y2: number, reach: number): boolean =>
  Math.hypot(x2 - x1, y2 - y1) <= reach;

/** How far the end of a lever moves between two directions, given in degrees. */
function swing(a: number, b: number, lever: number): number {
  const turn = normalizeDegrees(a - b);
  return toRadians(Math.min(turn, 360 - turn)) * lever;
}

const sameVertices = (a: readonly Vertex[], b: readonly Vertex[], reach: number): boolean =>
  a.length === b.length && a.every((vertex, i) => gapBetween(vertex, b[i]) <= reach);

export const sameEitherWay = (a: readonly Vertex[], b: readonly Vertex[], reach: number): boolean =>
  sameVertices(a, b, reach) || sameVertices(a, b.toReversed(), reach);

export const sameLine = (a: LineEntity, b: LineEntity, reach: number): boolean =>
  (isNear(a.x1, a.y1, b.x1, b.y1, reach) && isNear(a.x2, a.y2, b.x2, b.y2, reach)) ||
  (isNear(a.x1, a.y1, b.x2, b.y2, reach) && isNear(a.x2, a.y2, b.x1, b.y1, reach));

export const sameCircle = (a: CircleEntity | ArcEntity, b: CircleEntity | ArcEntity, reach: number): boolean =>
  isNear(a.cx, a.cy, b.cx, b.cy, reach) && Math.abs(a.r - b.r) <= reach;

export function sameArc(a: ArcEntity, b: ArcEntity, reach: number): boolean {
  // A sliver and an almost whole circle have their ends in the same places.
  const sweepChange = Math.abs(arcSweep(a.startAngle, a.endAngle) - arcSweep(b.startAngle, b.endAngle));
  return (
    sameCircle(a, b, reach) &&
    swing(a.startAngle, b.startAngle, a.r) <= reach &&
    swing(a.endAngle, b.endAngle, a.r) <= reach &&
    toRadians(sweepChange) * a.r <= 2 * reach
  );
}

export function sameEllipse(a: EllipseEntity, b: EllipseEntity, reach: number): boolean {
  if (!isNear(a.cx, a.cy, b.cx, b.cy, reach) || Math.abs(a.rx - b.rx) > reach || Math.abs(a.ry - b.ry) > reach) {
    return false;
  }
  const lever = Math.max(a.rx, a.ry);
  const areFull = isFullEllipse(a) && isFullEllipse(b);
  // With the major axis pointing the other way, the same part lies half a turn further on.
  return [0, 180].some((flip) => {
    const agree = (radiansA: number, radiansB: number) =>
      swing(toDegrees(radiansA) + flip, toDegrees(radiansB), lever) <= reach;
    if (!agree(a.rotation, b.rotation)) return false;
    const sweepsAgree = Math.abs(ellipseSweep(a) - ellipseSweep(b)) * lever <= 2 * reach;
    return areFull || (sweepsAgree && agree(a.startParam, b.startParam) && agree(a.endParam, b.endParam));
  });
}

/** `otherBulge` gives the bulge that the other path has on each edge of this one. */
function sameSagittas(path: PathEntity, otherBulge: (edge: number) => number, reach: number): boolean {
  const { points } = path;
  return points.every((vertex, i) => {
    const next = points[path.closed ? (i + 1) % points.length : i + 1];
    return !next || (Math.abs(bulgeAt(path, i) - otherBulge(i)) * gapBetween(vertex, next)) / 2 <= reach;
  });
}

function sameWidths({ widths: a = [0] }: PathEntity, { widths: b = [0] }: PathEntity, reach: number): boolean {
  const [longer, shorter] = a.length < b.length ? [b, a] : [a, b];
  if (shorter.length !== 1 && shorter.length !== longer.length) return false;
  return longer.every((width, i) => Math.abs(width - shorter[i % shorter.length]) <= reach);
}

export function samePath(a: PathEntity, b: PathEntity, reach: number): boolean {
  if (Boolean(a.closed) !== Boolean(b.closed) || !sameWidths(a, b, reach)) return false;
  if (isSplinePath(a) || isSplinePath(b)) {
    return sameEitherWay(a.points, b.points, reach) && sameEitherWay(outlineOf(a), outlineOf(b), reach);
  }
  const count = a.points.length;
  if (count !== b.points.length) return false;
  const agreeFrom = (start: number, step: 1 | -1): boolean => {
    const at = (index: number): number => (start + step * index + 2 * count) % count;
    const otherBulge = (edge: number): number => step * bulgeAt(b, at(step > 0 ? edge : edge + 1));
    return (
      a.points.every((vertex, i) => gapBetween(vertex, b.points[at(i)]) <= reach) && sameSagittas(a, otherBulge, reach)
    );
  };
  if (agreeFrom(0, 1)) return true;
  if ((a.widths?.length ?? 1) > 1) return false;
  // A closed outline may be drawn from any of its corners on.
  const starts = a.closed ? [...b.points.keys()] : [];
  return agreeFrom(count - 1, -1) || starts.some((start) => agreeFrom(start, 1) || agreeFrom(start, -1));
}

export function sameHatch(a: HatchEntity, b: HatchEntity, reach: number): boolean {
  const [loopsA, loopsB] = [hatchLoops(a), hatchLoops(b)];
  return (
    a.solid === b.solid &&
    (a.patternName ?? '') === (b.patternName ?? '') &&
    loopsA.length === loopsB.length &&
    loopsA.every((loop, i) => sameVertices(loop, loopsB[i], reach))
  );
}

/** What shapes a dimension besides its ends. One with a block shows all of that there. */
export function definingPoints({ blockName, definition }: DimensionEntity): Vertex[] {
  if (blockName || !definition) return [];
  const usesCurvePoint = CURVED_DIMENSIONS.includes(dimensionKind(definition.flags));
  return usesCurvePoint ? [definition.linePoint, definition.curvePoint] : [definition.linePoint];
}

export function sameDefinition(a: DimensionEntity, b: DimensionEntity, reach: number): boolean {
  const [pointsA, pointsB] = [definingPoints(a), definingPoints(b)];
  if (pointsA.length === 0 || pointsB.length === 0) return true;
  const span = Math.hypot(a.x2 - a.x1, a.y2 - a.y1);
  return sameVertices(pointsA, pointsB, reach) && swing(a.rotation ?? 0, b.rotation ?? 0, span) <= reach;
}

export function sameText(a: TextEntity, b: TextEntity, reach: number): boolean {
  if (wordingOf(a) !== wordingOf(b) || !isNear(a.x, a.y, b.x, b.y, reach)) return false;
  const height = a.height || DEFAULT_TEXT_HEIGHT;
  const naturalWidth = height * Math.max(1, ...a.text.split('\n').map(letteringWidth));
  const widthFactor = a.widthFactor || DEFAULT_WIDTH_FACTOR;
  const stretch = Math.abs(widthFactor - (b.widthFactor || DEFAULT_WIDTH_FACTOR));
  return (
    (a.hMode ?? 'left') === (b.hMode ?? 'left') &&
    (a.vMode ?? 'baseline') === (b.vMode ?? 'baseline') &&
    (a.mirrorFlags ?? 0) === (b.mirrorFlags ?? 0) &&
    Math.abs((a.fitWidth ?? 0) - (b.fitWidth ?? 0)) <= reach &&
    Math.abs(height - (b.height || DEFAULT_TEXT_HEIGHT)) <= reach &&
    swing(a.rotation ?? 0, b.rotation ?? 0, Math.max(height, naturalWidth * widthFactor)) <= reach &&
    (stretch <= WIDTH_FACTOR_SLACK || stretch * naturalWidth <= reach) &&
    Math.abs((a.boxWidth ?? 0) - (b.boxWidth ?? 0)) <= Math.max(reach, BOX_WIDTH_SLACK)
  );
}
