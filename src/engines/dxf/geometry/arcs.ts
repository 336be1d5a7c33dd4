import { type Box, clamp, emptyBox, includePoint, normalizeDegrees, toRadians } from '#core/geometry';
import type { PathEntity, Vertex } from '../model/entities';
import { samePlaces } from './vertices';

/** A smaller bulge is a straight segment. */
export const MIN_BULGE = 1e-6;
const MIN_CHORD = 1e-9;
const FULL_CIRCLE_SWEEP = 359.999;
const QUARTER_TURN_STEPS = 12;

export interface BulgeArc {
  cx: number;
  cy: number;
  r: number;
  /** Radians from the centre to the segment's start. */
  start: number;
  /** Radians, anticlockwise positive. */
  sweep: number;
}

export const hasBulge = (vertex: Vertex): boolean => Math.abs(vertex[2] ?? 0) > MIN_BULGE;

/** The arc that a bulge makes of a segment; nothing for a straight one. */
export function bulgeArc([x1, y1]: Vertex, [x2, y2]: Vertex, bulge: number): BulgeArc | null {
  const dx = x2 - x1;
  const dy = y2 - y1;
  const chord = Math.hypot(dx, dy);
  if (!(Math.abs(bulge) >= MIN_BULGE) || chord < MIN_CHORD) return null;
  // From the middle of the chord to the centre, in chords along its left normal.
  const offset = (1 / bulge - bulge) / 4;
  const cx = (x1 + x2) / 2 - offset * dy;
  const cy = (y1 + y2) / 2 + offset * dx;
  return { cx, cy, r: Math.hypot(x1 - cx, y1 - cy), start: Math.atan2(y1 - cy, x1 - cx), sweep: 4 * Math.atan(bulge) };
}

function pointOnArc({ cx, cy, r, start, sweep }: BulgeArc, step: number, steps: number): Vertex {
  const angle = start + (sweep * step) / steps;
  return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)];
}

/** `steps + 1` points of an arc, both ends included. Angles in radians. */
export function arcPoints(arc: BulgeArc, steps: number): Vertex[] {
  const points: Vertex[] = [];
  for (let step = 0; step <= steps; step++) points.push(pointOnArc(arc, step, steps));
  return points;
}

const stepsAlong = ({ sweep }: BulgeArc, quarterTurnSteps: number): number =>
  clamp(Math.ceil(Math.abs(sweep) / (Math.PI / (2 * quarterTurnSteps))), 8, 64);

/** The points after `p1`, up to and including the end. `segments` is the number of steps in a quarter turn. */
export function tessellateBulgeSegment(p1: Vertex, p2: Vertex, bulge = 0, segments = QUARTER_TURN_STEPS): Vertex[] {
  const arc = bulgeArc(p1, p2, bulge);
  return arc ? arcPoints(arc, stepsAlong(arc, segments)).slice(1) : [[p2[0], p2[1]]];
}

export const tessellateBulgeArc = (
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  bulge = 0,
  segments = 16,
): Vertex[] => tessellateBulgeSegment([x1, y1], [x2, y2], bulge, segments);

/** A polyline as straight segments only. A closed one does not repeat its first point. */
export function expandBulges(vertices: readonly Vertex[], closed: boolean): Vertex[] {
  const outline: Vertex[] = [];
  for (let i = 0; i < vertices.length; i++) {
    const vertex = vertices[i];
    outline.push([vertex[0], vertex[1]]);
    if (!hasBulge(vertex) || (i === vertices.length - 1 && !closed)) continue;
    const arc = bulgeArc(vertex, vertices[(i + 1) % vertices.length], vertex[2] ?? 0);
    if (!arc) continue;
    const steps = stepsAlong(arc, QUARTER_TURN_STEPS);
    for (let step = 1; step < steps; step++) outline.push(pointOnArc(arc, step, steps));
  }
  // Outlines are kept, and the copy is without the spare room of a list that grew.
  return outline.slice();
}

/** Degrees from start to end, anticlockwise, in (0, 360]. Equal angles make a whole turn. */
export const arcSweep = (startAngle: number, endAngle: number): number =>
  Math.abs(endAngle - startAngle) >= 360 ? 360 : normalizeDegrees(endAngle - startAngle) || 360;

/** Whether the anticlockwise sweep between two angles in [0, 360) passes a third. */
const sweepPasses = (start: number, end: number, angle: number): boolean =>
  start <= end ? angle >= start && angle <= end : angle >= start || angle <= end;

export function computeExactArcBBox(cx: number, cy: number, r: number, startAngle = 0, endAngle = 360): Box {
  if (!Number.isFinite(cx) || !Number.isFinite(cy)) return { minX: 0, minY: 0, maxX: 1, maxY: 1 };
  const radius = Math.abs(r) || 1;
  // Equal angles are drawn as a whole turn.
  if (startAngle === endAngle || Math.abs(endAngle - startAngle) >= FULL_CIRCLE_SWEEP) {
    return { minX: cx - radius, minY: cy - radius, maxX: cx + radius, maxY: cy + radius };
  }
  const start = normalizeDegrees(startAngle);
  const end = normalizeDegrees(endAngle);
  const from = toRadians(start);
  const to = from + toRadians(end - start);
  const box = emptyBox();
  includePoint(box, cx + radius * Math.cos(from), cy + radius * Math.sin(from));
  includePoint(box, cx + radius * Math.cos(to), cy + radius * Math.sin(to));
  if (sweepPasses(start, end, 0)) box.maxX = cx + radius;
  if (sweepPasses(start, end, 90)) box.maxY = cy + radius;
  if (sweepPasses(start, end, 180)) box.minX = cx - radius;
  if (sweepPasses(start, end, 270)) box.minY = cy - radius;
  return box;
}

/** The arcs of an old-style polyline, unless its expanded points have been edited since it was read. */
export function arcVerticesOf(path: PathEntity): Vertex[] | undefined {
  const vertices = path.type === 'LWPOLYLINE' ? path.arcVertices : undefined;
  return vertices && samePlaces(expandBulges(vertices, path.closed === true), path.points) ? vertices : undefined;
}
