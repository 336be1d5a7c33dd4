/*
 * Writes a hatch as one HATCH record whose boundary is a list of paths, each either a closed
 * polyline or a chain of edges. The boundary is the exact one where `exactBoundary` gives it, and
 * is otherwise built from the point loops. The order of the calls is part of the format: codes
 * such as 72 and 73 recur with other meanings, so a reader tells them apart by position, and each
 * count must match the list after it.
 */
import { exactBoundary } from '../geometry/hatch-loops';
import { straightNurbs } from '../geometry/spline';
import { gapBetween } from '../geometry/vertices';
import type { GroupPair, HatchEntity, Vertex } from '../model/entities';
import { EdgeType, SOLID_PATTERN } from '../model/format';
import {
  type HatchBoundary,
  type HatchEdge,
  type HatchPath,
  POLYLINE_PATH,
  type SplineEdge,
} from '../model/hatch-boundary';
import { type Destination, startEntity } from './entity-start';
import type { PairWriter } from './pair-writer';

/**
 * The widest gap, in the units of the points, at which two ends still count as touching.
 */
const JOINING_GAP = 0.00001;
/** R2010: from here on a spline edge ends with the count of its fit points. */
const FIRST_VERSION_WITH_FIT_DATA = 'AC1024';

/** Islands alternate, and the pattern is a predefined one. */
const PLAIN_FILL: GroupPair[] = [
  [75, '0'],
  [76, '1'],
];
/** Unturned, unscaled, single, and without pattern lines of its own. */
const PLAIN_PATTERN: GroupPair[] = [...PLAIN_FILL, [52, '0'], [41, '1'], [77, '0'], [78, '0']];

const meets = (a: Vertex, b: Vertex): boolean => gapBetween(a, b) <= JOINING_GAP;

/** One edge for one list, so that it reads back as that list. */
function edgeThrough(points: Vertex[]): HatchEdge {
  // Callers pass at least two points. Three or more become the control points of a single spline,
  // not a row of lines.
  if (points.length === 2) return { kind: 'line', start: points[0], end: points[1] };
  return { kind: 'spline', periodic: false, ...straightNurbs(points.length), controlPoints: points };
}

/** A closed loop is a path; open ones are the edges of a path that ends where they come full circle. */
function pathsThrough(loops: readonly Vertex[][]): HatchPath[] {
  // Three loops A to B, B to C and C to A give one path with three edges: the first opens it, and
  // the third ends at A and so completes it.
  const paths: HatchPath[] = [];
  let open: { start: Vertex; edges: HatchEdge[] } | undefined;
  for (const loop of loops.filter((points) => points.length >= 2)) {
    const end = loop[loop.length - 1];
    // The last vertex repeats the first and is cut off, as `writePath` marks the polyline closed.
    // While a path is open, even a closed loop is added to it as an edge.
    if (!open && loop.length > 2 && meets(loop[0], end)) {
      paths.push({ flags: POLYLINE_PATH, vertices: loop.slice(0, -1) });
      continue;
    }
    if (!open) {
      open = { start: loop[0], edges: [] };
      // The path shares its array with `open`, so edges pushed later still reach it. A path that
      // never comes full circle is therefore returned too.
      paths.push({ flags: 0, edges: open.edges });
    }
    open.edges.push(edgeThrough(loop));
    if (meets(open.start, end)) open = undefined;
  }
  return paths;
}

function boundaryOf(hatch: HatchEntity): HatchBoundary {
  const { loops, points } = hatch;
  return exactBoundary(hatch) ?? { paths: pathsThrough(loops.length > 0 ? loops : [points]), mirrored: false };
}

function writeSplineEdge(out: PairWriter, { degree, periodic, knots, controlPoints, weights }: SplineEdge): void {
  out
    .whole(94, degree)
    .whole(73, weights !== undefined)
    .whole(74, periodic)
    .whole(95, knots.length)
    .whole(96, controlPoints.length);
  for (const knot of knots) out.real(40, knot);
  // Each weight directly follows its own control point, unlike in a SPLINE entity, where the
  // weights form a list of their own.
  controlPoints.forEach((point, i) => {
    out.planePoint(10, point);
    if (weights) out.real(42, weights[i]);
  });
  if (out.version >= FIRST_VERSION_WITH_FIT_DATA) out.whole(97, 0);
}

function writeEdge(out: PairWriter, edge: HatchEdge): void {
  out.whole(72, EdgeType[edge.kind]);
  if (edge.kind === 'line') {
    out.planePoint(10, edge.start).planePoint(11, edge.end);
  } else if (edge.kind === 'spline') {
    writeSplineEdge(out, edge);
  } else {
    out.planePoint(10, edge.centre);
    if (edge.kind === 'arc') out.real(40, edge.radius);
    else out.planePoint(11, edge.majorAxis).real(40, edge.ratio);
    out.angle(50, edge.startAngle).angle(51, edge.endAngle).whole(73, edge.anticlockwise);
  }
}

function writePath(out: PairWriter, path: HatchPath): void {
  out.whole(92, path.flags);
  if ('edges' in path) {
    out.whole(93, path.edges.length);
    for (const edge of path.edges) writeEdge(out, edge);
  } else {
    // One bulge is enough to give every vertex a group 42, with 0 for the straight ones, since
    // group 72 announces them for the whole path.
    const hasBulges = path.vertices.some((vertex) => vertex[2]);
    out.whole(72, hasBulges).whole(73, true).whole(93, path.vertices.length);
    for (const vertex of path.vertices) {
      out.planePoint(10, vertex);
      if (hasBulges) out.real(42, vertex[2] ?? 0);
    }
  }
  // No path is tied to the objects it was picked from.
  out.whole(97, 0);
}

export function writeHatch(to: Destination, hatch: HatchEntity): void {
  // Mirroring turns the normal to -1, so the height changes sign as well: 5 is written as -5, and
  // -5 along -1 is 5 again.
  const { paths, mirrored } = boundaryOf(hatch);
  if (paths.length === 0) return;
  const { solid, patternGroups = [] } = hatch;
  const out = startEntity(to, 'HATCH', hatch)
    .subclass('AcDbHatch')
    .point(10, [0, 0], (hatch.elevation ?? 0) * (mirrored ? -1 : 1))
    .point(210, [0, 0], mirrored ? -1 : 1)
    .text(2, hatch.patternName || (solid ? SOLID_PATTERN : ''))
    .whole(70, solid)
    .whole(71, false)
    .whole(91, paths.length);
  for (const path of paths) writePath(out, path);
  // Pattern groups carried by the hatch replace the plain ones altogether; the two lists are not
  // merged.
  const plain = solid ? PLAIN_FILL : PLAIN_PATTERN;
  out.groups(patternGroups.length > 0 ? patternGroups : plain).whole(98, 0);
}
