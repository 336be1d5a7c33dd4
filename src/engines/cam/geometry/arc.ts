import { type Box, boxOfPoints, clamp, distance, includePoint, type Point, TAU } from '#core/geometry';

export interface Arc {
  centre: Point;
  radius: number;
  startAngle: number;
  /** Radians, positive anticlockwise. */
  sweep: number;
  /** The ends as the file gives them; rounding may leave `to` slightly off the circle. */
  from: Point;
  to: Point;
}

/** A Gerber move as written: `i` and `j` lead from the start to the centre. */
export interface Interpolation {
  mode: 'G01' | 'G02' | 'G03';
  quadrant: 'MULTI' | 'SINGLE';
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  i: number;
  j: number;
}

const QUARTER_TURN = Math.PI / 2;
/** A quarter turn, and room for rounded coordinates. */
const WIDEST_SINGLE_QUADRANT = 0.55 * Math.PI;
/** Finer than any coordinate format, coarser than the noise of adding up incremental moves. */
const SAME_POINT = 1e-9;
const SMALLEST_RADIUS = 1e-6;
const MIN_STEPS = 8;
const MAX_STEPS = 1024;

/** How far a flattened arc may stray from the true one. */
export const CHORD_ERROR_INCHES = 0.00005;

const withinTurn = (angle: number): number => ((angle % TAU) + TAU) % TAU;

export const pointOnCircle = (centre: Point, radius: number, angle: number): Point => ({
  x: centre.x + radius * Math.cos(angle),
  y: centre.y + radius * Math.sin(angle),
});

/** Ends that coincide make a full circle. */
export function arcAbout(centre: Point, from: Point, to: Point, clockwise: boolean): Arc {
  const startAngle = Math.atan2(from.y - centre.y, from.x - centre.x);
  const endAngle = Math.atan2(to.y - centre.y, to.x - centre.x);
  const direction = clockwise ? -1 : 1;
  const turn = distance(from, to) < SAME_POINT ? TAU : withinTurn(direction * (endAngle - startAngle));
  return { centre, radius: distance(centre, from), startAngle, sweep: direction * turn, from, to };
}

/** Single-quadrant offsets carry no sign: the centre is the one that fits both ends within a quarter turn. */
function singleQuadrantArc(from: Point, to: Point, { i, j, mode }: Interpolation): Arc | undefined {
  if (distance(from, to) < SAME_POINT) return undefined;
  const candidates = [j, -j].flatMap((dy) =>
    [i, -i].map((dx) => arcAbout({ x: from.x + dx, y: from.y + dy }, from, to, mode === 'G02')),
  );
  const misfit = (arc: Arc): number => Math.abs(distance(arc.centre, to) - arc.radius);
  const penalty = (arc: Arc): number => (Math.abs(arc.sweep) > WIDEST_SINGLE_QUADRANT ? distance(from, to) / 4 : 0);
  return candidates.reduce((best, arc) => (misfit(arc) + penalty(arc) < misfit(best) + penalty(best) ? arc : best));
}

/** Nothing for a move that is straight. */
export function arcOf(move: Interpolation): Arc | undefined {
  if (move.mode === 'G01' || Math.hypot(move.i, move.j) <= SMALLEST_RADIUS) return undefined;
  const from = { x: move.x1, y: move.y1 };
  const to = { x: move.x2, y: move.y2 };
  if (move.quadrant === 'SINGLE') return singleQuadrantArc(from, to, move);
  return arcAbout({ x: from.x + move.i, y: from.y + move.j }, from, to, move.mode === 'G02');
}

export function arcBox(arc: Arc): Box {
  const box = boxOfPoints([arc.from, arc.to]);
  for (let quarter = 0; quarter < 4; quarter++) {
    const angle = quarter * QUARTER_TURN;
    if (withinTurn(Math.sign(arc.sweep) * (angle - arc.startAngle)) > Math.abs(arc.sweep)) continue;
    const { x, y } = pointOnCircle(arc.centre, arc.radius, angle);
    includePoint(box, x, y);
  }
  return box;
}

/** The corners of a chain of chords along the arc, without its start. */
export function flattenArc(arc: Arc, chordError: number): Point[] {
  const widestStep = 2 * Math.acos(Math.max(0, 1 - chordError / arc.radius));
  const steps = clamp(Math.ceil(Math.abs(arc.sweep) / widestStep), MIN_STEPS, MAX_STEPS);
  const points: Point[] = [];
  for (let step = 1; step < steps; step++) {
    points.push(pointOnCircle(arc.centre, arc.radius, arc.startAngle + (arc.sweep * step) / steps));
  }
  points.push(arc.to);
  return points;
}
