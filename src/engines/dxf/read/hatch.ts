/*
 * Turns a HATCH record into an entity with outlines to fill. The boundary is found by position:
 * the groups after each edge count form one path, either a list of vertices or a run of edges, and
 * each edge is read from its own range of positions, end excluded. The paths then go to
 * `hatchLoops`, and the hatch is dropped when no loop comes out. Paths and pattern groups are kept
 * on the entity beside the loops.
 */
import { hatchLoops } from '../geometry/hatch-loops';
import { computeSplinePoints, isValidNurbs, straightNurbs } from '../geometry/spline';
import { copyVertices } from '../geometry/vertices';
import type { GroupPair, HatchEntity } from '../model/entities';
import { EdgeType, SOLID_PATTERN } from '../model/format';
import { type HatchEdge, type HatchPath, POLYLINE_PATH, type SplineEdge } from '../model/hatch-boundary';
import { endAngleAfter, isMirrored, layerOf, raised, styled } from './common';
import type { RecordCursor } from './records';

const PATH_FLAGS = 92;
const EDGE_COUNT = 93;
const EDGE_TYPE = 72;
const HATCH_STYLE = 75;
const SEED_COUNT = 98;
const SOLID_FILL = 1;

/** Group 97 does not end a path: a spline edge has one of its own. */
const PATH_ENDS = [PATH_FLAGS, EDGE_COUNT, HATCH_STYLE, SEED_COUNT];
const PATTERN_CODES = new Set([75, 76, 52, 41, 77, 78, 53, 43, 44, 45, 46, 79, 49]);

/**
 * Tries three sources in turn: the knots and control points as given, a curve through two or more
 * fit points, and a curve over the control points. Smoothed points are wrapped as a straight
 * NURBS, so callers meet a single kind of spline edge.
 */
function readSplineEdge(record: RecordCursor, from: number, to: number): SplineEdge | undefined {
  const controlPoints = record.points(10, from, to);
  const weights = record.numbers(42, from, to);
  const edge: SplineEdge = {
    kind: 'spline',
    degree: Math.trunc(record.numbers(94, from, to).at(0) ?? 0),
    periodic: record.numbers(74, from, to).at(0) === 1,
    knots: record.numbers(40, from, to),
    controlPoints,
    weights: weights.length === controlPoints.length ? weights : undefined,
  };
  if (isValidNurbs(edge, controlPoints.length)) return edge;
  const fitPoints = record.points(11, from, to);
  const smoothed = fitPoints.length >= 2 ? computeSplinePoints(fitPoints, true) : computeSplinePoints(controlPoints);
  return smoothed.length >= 2
    ? { kind: 'spline', periodic: false, ...straightNurbs(smoothed.length), controlPoints: smoothed }
    : undefined;
}

function readEdge(record: RecordCursor, type: number | undefined, from: number, to: number): HatchEdge | undefined {
  // Splines go first because one given by fit points alone has no group 10 and would be dropped
  // below.
  if (type === EdgeType.spline) return readSplineEdge(record, from, to);
  const first = record.points(10, from, to).at(0);
  const second = record.points(11, from, to).at(0);
  if (!first) return undefined;
  if (type === EdgeType.line) return second && { kind: 'line', start: first, end: second };
  const number = (code: number): number | undefined => record.numbers(code, from, to).at(0);
  // Group 40 is the radius of an arc but the axis ratio of an ellipse. If it is missing, zero or
  // negative, the edge is dropped.
  const size = number(40) ?? 0;
  if (size <= 0) return undefined;
  const startAngle = number(50) ?? 0;
  const sweep = { startAngle, endAngle: endAngleAfter(startAngle, number(51)), anticlockwise: number(73) !== 0 };
  if (type === EdgeType.arc) return { kind: 'arc', centre: first, radius: size, ...sweep };
  return type === EdgeType.ellipse && second
    ? { kind: 'ellipse', centre: first, majorAxis: second, ratio: size, ...sweep }
    : undefined;
}

/**
 * For the codes 72, 10, 11, 10, 11 with type line, the second 10 closes the first edge and starts
 * another of the same type, which the end of the path closes.
 */
function readEdges(record: RecordCursor, from: number, to: number): HatchEdge[] {
  const edges: HatchEdge[] = [];
  let type: number | undefined;
  let start = from;
  let hasPoint = false;
  const finishEdge = (end: number): void => {
    const edge = readEdge(record, type, start, end);
    if (edge) edges.push(edge);
    start = end;
    hasPoint = false;
  };
  for (let position = from; position < to; position++) {
    const code = record.codeAt(position);
    if (code === EDGE_TYPE) {
      // Must run before `type` changes, since the groups gathered so far belong to the previous
      // edge.
      finishEdge(position);
      type = record.wholeAt(position);
    } else if (code === 10) {
      // Edges of one type may follow each other without repeating it.
      if (hasPoint && type !== EdgeType.spline) finishEdge(position);
      hasPoint = true;
    }
  }
  finishEdge(to);
  return edges;
}

function readPath(record: RecordCursor, flags: number, from: number, to: number): HatchPath | undefined {
  // A path without any edge type is taken as a polyline even if its flags say otherwise; the flag
  // is then added so that flags and content agree.
  if (flags & POLYLINE_PATH || record.numbers(EDGE_TYPE, from, to).length === 0) {
    const vertices = record.vertices(from, to);
    return vertices.length >= 2 ? { flags: flags | POLYLINE_PATH, vertices } : undefined;
  }
  const edges = readEdges(record, from, to);
  return edges.length > 0 ? { flags, edges } : undefined;
}

function readPaths(record: RecordCursor): HatchPath[] {
  const paths: HatchPath[] = [];
  let flags = 0;
  for (let position = 0; position < record.length; position++) {
    const code = record.codeAt(position);
    if (code === PATH_FLAGS) flags = record.wholeAt(position) ?? 0;
    // The declared count is not used, so a wrong one does no harm: the path runs on to the next
    // group that can end it.
    const path = code === EDGE_COUNT && readPath(record, flags, position + 1, record.seek(PATH_ENDS, position + 1));
    if (path) paths.push(path);
  }
  return paths;
}

function readPatternGroups(record: RecordCursor): GroupPair[] {
  const groups: GroupPair[] = [];
  // File order is kept, because the codes repeat for each line of the pattern. The run stops at
  // the first code outside the set, such as the seed count.
  for (let position = record.seek([HATCH_STYLE]); position < record.length; position++) {
    const code = record.codeAt(position);
    if (!PATTERN_CODES.has(code)) break;
    groups.push([code, String(record.numberAt(position) ?? 0)]);
  }
  return groups;
}

export function readHatch(record: RecordCursor): HatchEntity | undefined {
  const boundary = { paths: readPaths(record), mirrored: isMirrored(record) };
  const loops = hatchLoops(boundary);
  if (loops.length === 0) return undefined;
  const solid = (record.flags() & SOLID_FILL) !== 0;
  const hatch = styled<HatchEntity>(record, {
    type: 'HATCH',
    layer: layerOf(record),
    solid,
    patternName: record.name(2) || (solid ? SOLID_PATTERN : ''),
    loops,
    points: copyVertices(loops[0]),
    boundary,
    patternGroups: readPatternGroups(record),
  });
  return raised(record, hatch);
}
