/**
 * Outlines of entities that are large on the canvas. With a fixed number of steps a curve would stray visibly from the
 * points that snap to it, and a canvas spends its time on the dashes of a line that runs a million pixels out of sight.
 */
import { type Box, boxesOverlap, boxOfPoints, lerp, type Point, padBox, TAU, toRadians } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import {
  arcSweep,
  bulgeArc,
  bulgeAt,
  type EntityOf,
  isSplinePath,
  type LeafEntity,
  outlineOf,
  type PathEntity,
  type Vertex,
} from '#engines/dxf';
import type { BulgeArc } from '#engines/dxf/geometry/arcs';
import { ellipseSweep } from '#engines/dxf/geometry/ellipse';

export type OutlinedEntity = EntityOf<'LINE' | 'CIRCLE' | 'ARC' | 'ELLIPSE' | 'LWPOLYLINE' | 'SPLINE'>;

/** Pixels between a curve and the chords that stand for it. */
const MAX_SAG = 0.2;
const QUARTER_TURN = TAU / 4;

/** A leader has its arrowhead too. */
export const isPlainOutline = (entity: LeafEntity): entity is OutlinedEntity =>
  entity.type === 'LWPOLYLINE'
    ? !entity.isLeader
    : ['LINE', 'CIRCLE', 'ARC', 'ELLIPSE', 'SPLINE'].includes(entity.type);

/** Points along the image of an arc of the unit circle. Only the stretches that may be in `view` are refined. */
function flatten(toCanvas: Matrix, start: number, sweep: number, view: Box): Point[] {
  const [a, b, c, d] = toCanvas;
  const radius = Math.hypot(a, b, c, d);
  const at = (angle: number): Point => transformPoint(toCanvas, { x: Math.cos(angle), y: Math.sin(angle) });
  const points = [at(start)];
  const refine = (from: number, step: number): void => {
    const end = at(from + step);
    const sag = radius * (1 - Math.cos(step / 2));
    const mayShow = boxesOverlap(view, padBox(boxOfPoints([at(from), end]), sag));
    if (Math.abs(step) > QUARTER_TURN || (sag > MAX_SAG && mayShow)) {
      refine(from, step / 2);
      refine(from + step / 2, step / 2);
    } else points.push(end);
  };
  if (Number.isFinite(radius + sweep)) refine(start, sweep);
  return points;
}

const arcOn = (toCanvas: Matrix, { cx, cy, r, start, sweep }: BulgeArc, view: Box): Point[] =>
  flatten(multiply(toCanvas, [r, 0, 0, r, cx, cy]), start, sweep, view);

function pathOn(toCanvas: Matrix, path: PathEntity, view: Box): Point[] {
  const isSpline = isSplinePath(path);
  const vertices = isSpline ? outlineOf(path) : path.points;
  const points = vertices.flatMap((vertex, i) => {
    const next = vertices[i + 1] ?? (path.closed ? vertices[0] : vertex);
    const arc = isSpline ? null : bulgeArc(vertex, next, bulgeAt(path, i));
    return arc ? arcOn(toCanvas, arc, view).slice(0, -1) : transformPoint(toCanvas, { x: vertex[0], y: vertex[1] });
  });
  return path.closed ? points.concat(points.slice(0, 1)) : points;
}

function pointsOn(toCanvas: Matrix, entity: OutlinedEntity, view: Box): Point[] {
  switch (entity.type) {
    case 'LINE':
      return [
        transformPoint(toCanvas, { x: entity.x1, y: entity.y1 }),
        transformPoint(toCanvas, { x: entity.x2, y: entity.y2 }),
      ];
    case 'CIRCLE':
      return arcOn(toCanvas, { ...entity, start: 0, sweep: TAU }, view);
    case 'ARC': {
      const sweep = toRadians(arcSweep(entity.startAngle, entity.endAngle));
      return arcOn(toCanvas, { ...entity, start: toRadians(entity.startAngle), sweep }, view);
    }
    case 'ELLIPSE': {
      const { cx, cy, rx, ry, rotation, startParam } = entity;
      const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)];
      const axes: Matrix = [rx * cos, rx * sin, -ry * sin, ry * cos, cx, cy];
      return flatten(multiply(toCanvas, axes), startParam, ellipseSweep(entity), view);
    }
    default:
      return pathOn(toCanvas, entity, view);
  }
}

/** The shares of a segment's length at which it enters and leaves the slab between two values of one coordinate. */
function crossingOf(from: number, to: number, min: number, max: number): [number, number] {
  if (from === to) return from < min || from > max ? [1, 0] : [0, 1];
  const [atMin, atMax] = [(min - from) / (to - from), (max - from) / (to - from)];
  return [Math.min(atMin, atMax), Math.max(atMin, atMax)];
}

function runsWithin(points: readonly Point[], view: Box): Vertex[][] {
  const runs: Vertex[][] = [];
  let run: Vertex[] | undefined;
  for (let i = 1; i < points.length; i++) {
    const [from, to] = [points[i - 1], points[i]];
    const [enterX, leaveX] = crossingOf(from.x, to.x, view.minX, view.maxX);
    const [enterY, leaveY] = crossingOf(from.y, to.y, view.minY, view.maxY);
    const [enter, leave] = [Math.max(0, enterX, enterY), Math.min(1, leaveX, leaveY)];
    if (!(enter <= leave)) continue;
    const [first, last] = [lerp(from, to, enter), lerp(from, to, leave)];
    if (!run) {
      run = [[first.x, first.y]];
      runs.push(run);
    }
    run.push([last.x, last.y]);
    if (leave < 1) run = undefined;
  }
  return runs;
}

/** The stretches of an entity's outline that lie in `view`, in canvas pixels. */
export const closeUpOutlines = (entity: OutlinedEntity, toCanvas: Matrix, view: Box): Vertex[][] =>
  runsWithin(pointsOn(toCanvas, entity, view), view);
