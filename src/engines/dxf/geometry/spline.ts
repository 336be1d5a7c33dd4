import { clamp } from '#core/geometry';
import { type Matrix, rotation, scaling, sequence, transformPoint, translation } from '#core/matrix';
import type { Nurbs, PathEntity, Vertex } from '../model/entities';
import { copyVertices, gapBetween, headingBetween, samePlaces } from './vertices';

export const FIT_DEGREE = 3;
const STEPS_PER_FIT_SPAN = 6;
const CORNER_CUTTING_PASSES = 3;
/** The highest degree CAD programs write. Evaluating costs its square, so a damaged value must not pass. */
const MAX_DEGREE = 25;
/** A curve of few spans gets this many steps in all, a long one at least the minimum per span. */
const STEPS_PER_CURVE = 64;
const MIN_STEPS_PER_SPAN = 8;
const MAX_STEPS_PER_SPAN = 32;
/** As a share of the spline's size. */
const RIGID_MOVE_SLACK = 1e-6;

export interface Curve {
  nurbs: Nurbs;
  controlPoints: Vertex[];
}

const quarterWay = ([ax, ay]: Vertex, [bx, by]: Vertex): Vertex => [0.75 * ax + 0.25 * bx, 0.75 * ay + 0.25 * by];

/** Uniform Catmull-Rom: a cubic that passes through every point. */
function curveThrough(points: readonly Vertex[], closed = false): Curve {
  const ring = closed && gapBetween(points[0], points[points.length - 1]) === 0 ? points.slice(0, -1) : points;
  const spans = closed ? ring.length : ring.length - 1;
  const at = (i: number): Vertex => ring[closed ? (i + spans) % spans : clamp(i, 0, spans)];
  const handle = (i: number, side: number): Vertex => [
    at(i)[0] + (side * (at(i + 1)[0] - at(i - 1)[0])) / 6,
    at(i)[1] + (side * (at(i + 1)[1] - at(i - 1)[1])) / 6,
  ];
  const handles = Array.from({ length: spans }, (_, i) => [handle(i, 1), handle(i + 1, -1)]).flat();
  // Each inner point lies midway between its two handles, which is where a double knot puts the curve.
  const knots = Array.from({ length: 2 * spans + 6 }, (_, i) => clamp(Math.floor(i / 2) - 1, 0, spans));
  return { nurbs: { degree: FIT_DEGREE, knots }, controlPoints: [handle(0, 0), ...handles, handle(spans, 0)] };
}

/** What cutting corners tends to: straight to the middle of the first and last legs, and quadratic between them. */
export function smoothedCurve(points: readonly Vertex[]): Curve {
  const legs = points.length - 1;
  const [first, last] = [points[0], points[legs]];
  // The straight ends are half as long as the other spans.
  const knots = Array.from({ length: legs + 6 }, (_, i) => clamp(i - 2.5, 0, legs));
  const inner = [quarterWay(first, points[1]), ...points.slice(1, -1), quarterWay(last, points[legs - 1])];
  return { nurbs: { degree: 2, knots }, controlPoints: [first, ...inner, last] };
}

/** The points that `smoothedCurve` made these control points of, if it did. */
export function pointsSmoothedInto(controlPoints: readonly Vertex[]): Vertex[] | undefined {
  const points = controlPoints.filter((_, i) => i !== 1 && i !== controlPoints.length - 2);
  return points.length >= 2 && samePlaces(smoothedCurve(points).controlPoints, controlPoints) ? points : undefined;
}

/** One pass of Chaikin's corner cutting that keeps both ends. */
function cutCorners(points: readonly Vertex[]): Vertex[] {
  const cut: Vertex[] = [[points[0][0], points[0][1]]];
  for (let i = 1; i < points.length; i++)
    cut.push(quarterWay(points[i - 1], points[i]), quarterWay(points[i], points[i - 1]));
  const [x, y] = points[points.length - 1];
  cut.push([x, y]);
  return cut;
}

/** A smooth run through fit points, or shaped by control points, for a spline that has no knots. */
export function computeSplinePoints(points: Vertex[] = [], isFit = false): Vertex[] {
  if (points.length < 2) return points;
  if (points.length === 2) return points.map(([x, y]) => [x, y]);
  if (isFit) {
    const { nurbs, controlPoints } = curveThrough(points);
    return nurbsPoints(nurbs, controlPoints, STEPS_PER_FIT_SPAN);
  }
  let curve = points;
  for (let pass = 0; pass < CORNER_CUTTING_PASSES; pass++) curve = cutCorners(curve);
  return curve;
}

/** Whether degree, knots and weights describe a curve over this many control points. */
export function isValidNurbs({ degree, knots, weights }: Nurbs, controlCount: number): boolean {
  return (
    degree >= 1 &&
    degree <= MAX_DEGREE &&
    controlCount > degree &&
    knots.length === controlCount + degree + 1 &&
    knots[controlCount] > knots[degree] &&
    knots.every((knot, i) => i === 0 || knot >= knots[i - 1]) &&
    (!weights || (weights.length === controlCount && weights.every((weight) => weight > 0)))
  );
}

/** Evenly spaced knots that pin the curve to its first and last control points. */
const clampedKnots = (controlCount: number, degree: number): number[] =>
  Array.from({ length: controlCount + degree + 1 }, (_, i) => clamp(i - degree, 0, controlCount - degree));

/** The curve that runs straight from one control point to the next. */
export const straightNurbs = (controlCount: number): Nurbs => ({ degree: 1, knots: clampedKnots(controlCount, 1) });

/** De Boor's algorithm in homogeneous coordinates. The answer takes a knot span and a parameter inside it. */
function nurbsEvaluator({ degree, knots, weights }: Nurbs, controlPoints: readonly Vertex[]) {
  const xs = new Array<number>(degree + 1).fill(0);
  const ys = xs.slice();
  const ws = xs.slice();
  return (span: number, t: number): Vertex => {
    const first = span - degree;
    for (let i = 0; i <= degree; i++) {
      ws[i] = weights ? weights[first + i] : 1;
      xs[i] = controlPoints[first + i][0] * ws[i];
      ys[i] = controlPoints[first + i][1] * ws[i];
    }
    for (let level = 1; level <= degree; level++) {
      for (let i = degree; i >= level; i--) {
        const share = (t - knots[first + i]) / (knots[span + i + 1 - level] - knots[first + i]);
        xs[i] = (1 - share) * xs[i - 1] + share * xs[i];
        ys[i] = (1 - share) * ys[i - 1] + share * ys[i];
        ws[i] = (1 - share) * ws[i - 1] + share * ws[i];
      }
    }
    return [xs[degree] / ws[degree], ys[degree] / ws[degree]];
  };
}

/** Points along a curve that `isValidNurbs` accepts. */
export function nurbsPoints(nurbs: Nurbs, controlPoints: readonly Vertex[], stepsPerSpan?: number): Vertex[] {
  const { degree, knots } = nurbs;
  const spans: number[] = [];
  for (let span = degree; span < controlPoints.length; span++) if (knots[span + 1] > knots[span]) spans.push(span);
  const steps =
    stepsPerSpan ??
    (degree === 1 ? 1 : clamp(Math.ceil(STEPS_PER_CURVE / spans.length), MIN_STEPS_PER_SPAN, MAX_STEPS_PER_SPAN));
  const pointAt = nurbsEvaluator(nurbs, controlPoints);
  const curve = [pointAt(spans[0], knots[spans[0]])];
  for (const span of spans) {
    const length = knots[span + 1] - knots[span];
    for (let step = 1; step <= steps; step++) curve.push(pointAt(span, knots[span] + (length * step) / steps));
  }
  return curve;
}

type Spline = Pick<PathEntity, 'points' | 'nurbs' | '_isFitSpline'>;

/** The exact curve of a spline, unless it has none or an edit has left its points at odds with its knots. */
export function exactCurve({ points, nurbs }: Spline): Curve | null {
  const controlPoints = nurbs?.controlPoints ?? points;
  return nurbs && isValidNurbs(nurbs, controlPoints.length) ? { nurbs, controlPoints } : null;
}

export function splineOutline(spline: Spline): Vertex[] {
  const { points, _isFitSpline } = spline;
  const exact = exactCurve(spline);
  if (exact) return nurbsPoints(exact.nurbs, exact.controlPoints);
  if (_isFitSpline) return computeSplinePoints(points, true);
  // Points that are placed by hand lie far apart, and the curve turns sharply between them.
  const { nurbs, controlPoints } = smoothedCurve(points);
  return nurbsPoints(nurbs, controlPoints, MAX_STEPS_PER_SPAN);
}

function mapVertex(matrix: Matrix, [x, y]: Vertex): Vertex {
  const mapped = transformPoint(matrix, { x, y });
  return [mapped.x, mapped.y];
}

/** The move, turn, scale or mirror that takes `before` to `after`, if there is one. */
function similarityBetween(before: readonly Vertex[], after: readonly Vertex[]): Matrix | undefined {
  if (before.length !== after.length) return undefined;
  const reaches = before.map((point) => gapBetween(before[0], point));
  const far = reaches.indexOf(reaches.reduce((a, b) => Math.max(a, b)));
  const size = gapBetween(after[0], after[far]);
  const scale = size / reaches[far];
  const heading = (list: readonly Vertex[]): number => headingBetween(list[0], list[far]);
  return [scaling(scale), scaling(scale, -scale)]
    .map((resize) =>
      sequence(
        translation(-before[0][0], -before[0][1]),
        rotation(-heading(before)),
        resize,
        rotation(heading(after)),
        translation(after[0][0], after[0][1]),
      ),
    )
    .find((matrix) =>
      before.every((point, i) => gapBetween(mapVertex(matrix, point), after[i]) <= size * RIGID_MOVE_SLACK),
    );
}

/**
 * Carries the exact curve along when its fit points were moved as one, and lays a new one when they were reshaped:
 * given the points alone, every program would draw a curve of its own through them.
 */
export function followFitPoints(nurbs: Nurbs, fitPoints: readonly Vertex[], closed?: boolean): Nurbs {
  const { controlPoints, solvedFor } = nurbs;
  if (!controlPoints || !solvedFor || samePlaces(solvedFor, fitPoints)) return nurbs;
  const matrix = similarityBetween(solvedFor, fitPoints);
  const curve = matrix
    ? { nurbs, controlPoints: controlPoints.map((point) => mapVertex(matrix, point)) }
    : curveThrough(fitPoints, closed);
  return { ...curve.nurbs, controlPoints: curve.controlPoints, solvedFor: copyVertices(fitPoints) };
}
