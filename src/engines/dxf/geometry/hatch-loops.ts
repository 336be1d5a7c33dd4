import { clamp, toRadians } from '#core/geometry';
import type { HatchEntity, Vertex } from '../model/entities';
import type { ArcEdge, EllipseEdge, HatchBoundary, HatchEdge, HatchPath } from '../model/hatch-boundary';
import { arcPoints, arcSweep, expandBulges } from './arcs';
import { ellipsePoints } from './ellipse';
import { nurbsPoints } from './spline';
import { closedLoop, copyVertices, gapBetween, samePlaces } from './vertices';

const DEGREES_PER_STEP = 8;
const MIN_STEPS = 8;
const MAX_STEPS = 36;
const CLOSING_GAP = 0.00001;
/** Between the edges of one boundary, which some programs round. */
const MEETING_GAP = 0.001;

/** The same stretch of the curve, walked anticlockwise. */
function anticlockwiseSpan({ startAngle, endAngle, anticlockwise }: ArcEdge | EllipseEdge) {
  const [start, end] = anticlockwise ? [startAngle, endAngle] : [360 - endAngle, 360 - startAngle];
  const sweep = arcSweep(start, end);
  return {
    start: toRadians(start),
    sweep: toRadians(sweep),
    steps: clamp(Math.ceil(sweep / DEGREES_PER_STEP), MIN_STEPS, MAX_STEPS),
  };
}

function arcEdgePoints(edge: ArcEdge): Vertex[] {
  const { start, sweep, steps } = anticlockwiseSpan(edge);
  return arcPoints({ cx: edge.centre[0], cy: edge.centre[1], r: edge.radius, start, sweep }, steps);
}

function ellipseEdgePoints(edge: EllipseEdge): Vertex[] {
  const { start, sweep, steps } = anticlockwiseSpan(edge);
  const {
    centre: [cx, cy],
    majorAxis: [mx, my],
    ratio,
  } = edge;
  // Unlike an ELLIPSE, an edge gives true angles. A parameter lies within a quarter turn of its angle.
  const parameterAt = (angle: number): number => {
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    return angle + Math.atan2(sin * cos * (1 - ratio), ratio * cos * cos + sin * sin);
  };
  const rx = Math.hypot(mx, my);
  return ellipsePoints(
    {
      cx,
      cy,
      rx,
      ry: rx * ratio,
      rotation: Math.atan2(my, mx),
      startParam: parameterAt(start),
      endParam: parameterAt(start + sweep),
    },
    steps,
  );
}

/** In the direction of the path, so that each edge starts where the one before it ends. */
function edgePoints(edge: HatchEdge): Vertex[] {
  if (edge.kind === 'line') return copyVertices([edge.start, edge.end]);
  if (edge.kind === 'spline') return nurbsPoints(edge, edge.controlPoints);
  const points = edge.kind === 'arc' ? arcEdgePoints(edge) : ellipseEdgePoints(edge);
  return edge.anticlockwise ? points : points.reverse();
}

const pathLoops = (path: HatchPath): Vertex[][] =>
  'edges' in path ? path.edges.map(edgePoints) : [closedLoop(expandBulges(path.vertices, true), CLOSING_GAP)];

/** The `loops` of a hatch, in drawing coordinates. */
export function hatchLoops({ paths, mirrored }: HatchBoundary): Vertex[][] {
  const loops = paths.flatMap(pathLoops);
  return mirrored ? loops.map((loop) => loop.map(([x, y]) => [0 - x, y])) : loops;
}

/** The closed boundaries that are filled. One made of edges is held edge by edge, and closing each would draw its chord. */
export function hatchRings({ loops }: HatchEntity): Vertex[][] {
  const meets = (a: Vertex, b: Vertex): boolean => gapBetween(a, b) <= MEETING_GAP;
  const rings: Vertex[][] = [];
  for (const loop of loops) {
    if (loop.length < 2) continue;
    const last = rings.at(-1);
    const end = last?.at(-1);
    if (last && end && !meets(end, last[0]) && meets(end, loop[0]))
      for (const vertex of loop.slice(1)) last.push(vertex);
    else rings.push([...loop]);
  }
  return rings;
}

/** The boundary as it was read, with its true arcs and splines, unless the loops have been edited since. */
export function exactBoundary({ boundary, loops }: HatchEntity): HatchBoundary | undefined {
  const asRead = boundary ? hatchLoops(boundary) : [];
  return asRead.length === loops.length && asRead.every((loop, i) => samePlaces(loop, loops[i])) ? boundary : undefined;
}
