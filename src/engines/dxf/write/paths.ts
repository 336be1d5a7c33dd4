import { arcVerticesOf, hasBulge, MIN_BULGE } from '../geometry/arcs';
import { spatialVertices } from '../geometry/heights';
import { type Curve, exactCurve, FIT_DEGREE, smoothedCurve } from '../geometry/spline';
import {
  type ArrowHead,
  bulgeAt,
  type PathEntity,
  type PolylineEntity,
  type Vertex,
  type Vertex3D,
} from '../model/entities';
import { COMMENT, DimensionVariable, DRAWN_DIMENSION_STYLE, PolylineFlag, STAND_IN } from '../model/format';
import { type Destination, startEntity, startShape } from './entity-start';

/**
 * Bits of group 70: a closed curve with weights is written as 1 + 4 + 8 = 13.
 */
const SplineFlag = { closed: 1, rational: 4, planar: 8 } as const;

/**
 * Marks each vertex of a 3D polyline, in its group 70.
 */
const SPATIAL_VERTEX = 32;
/** Group 73 of a leader: it is tied to no note. */
const NO_ANNOTATION = 3;

const flagsOf = ({ closed, unbrokenDashes }: PolylineEntity): number =>
  (closed ? PolylineFlag.closed : 0) | (unbrokenDashes ? PolylineFlag.unbrokenDashes : 0);

/** Uneven widths belong to the edges that were read, and are dropped once an edit has changed their number. */
function writeEdgeWidths(
  { out }: Destination,
  { widths, closed }: PathEntity,
  edge: number,
  vertexCount: number,
): void {
  // Each edge has a start and an end width. Four vertices need 8 widths when closed and 6 when
  // open, where the last vertex starts no edge and gets none. A list of one is a uniform width,
  // which the callers write themselves.
  const edgeCount = closed ? vertexCount : vertexCount - 1;
  if (widths?.length === 2 * edgeCount && edge < edgeCount)
    out.real(40, widths[2 * edge]).real(41, widths[2 * edge + 1]);
}

/** The old form, so that the arcs are saved as arcs and read back as the same expanded outline. */
function writeSequence(to: Destination, path: PolylineEntity, vertices: readonly Vertex[]): void {
  const { out } = to;
  // Taken here because the vertices must name it as their owner, and `startEntity` would not hand
  // back one it made itself.
  const handle = out.newHandle();
  startEntity(to, 'POLYLINE', path, handle).subclass('AcDb2dPolyline').whole(66, 1).point(10, [0, 0], path.elevation);
  if (path.thickness) out.real(39, path.thickness);
  out.whole(70, flagsOf(path));
  if (path.widths?.length === 1) out.real(40, path.widths[0]).real(41, path.widths[0]);
  const inside = { ...to, owner: handle };
  for (const [i, vertex] of vertices.entries()) {
    startEntity(inside, 'VERTEX', { layer: path.layer })
      .subclass('AcDbVertex')
      .subclass('AcDb2dVertex')
      .point(10, vertex);
    writeEdgeWidths(to, path, i, vertices.length);
    if (vertex[2]) out.real(42, vertex[2]);
  }
  // Ends the run of vertices that group 66 announced.
  startEntity(inside, 'SEQEND', { layer: path.layer });
}

function writeSpatial(to: Destination, path: PolylineEntity, vertices: readonly Vertex3D[]): void {
  const { out } = to;
  const { layer } = path;
  // Only a closed face of exactly four vertices fits a 3DFACE; after an edit that changes their
  // number it is saved as a 3D polyline.
  if (path.is3DFace && path.closed && vertices.length === 4) {
    startEntity(to, '3DFACE', path).subclass('AcDbFace');
    for (const [i, [x, y, z]] of vertices.entries()) out.point(10 + i, [x, y], z);
    out.groups(path.carried);
    return;
  }
  const handle = out.newHandle();
  // The point here stays at zero, since each vertex states its own height.
  startEntity(to, 'POLYLINE', path, handle).subclass('AcDb3dPolyline').whole(66, 1).point(10, [0, 0]);
  out.whole(70, flagsOf(path) | PolylineFlag.spatial);
  const inside = { ...to, owner: handle };
  for (const [x, y, z] of vertices) {
    startEntity(inside, 'VERTEX', { layer }).subclass('AcDbVertex').subclass('AcDb3dPolylineVertex');
    out.point(10, [x, y], z).whole(70, SPATIAL_VERTEX);
  }
  startEntity(inside, 'SEQEND', { layer });
}

/** As what sets this leader apart from its dimension style. */
function writeArrowHead({ out, blockHandles }: Destination, { size, blockName }: ArrowHead): void {
  // Extended data has to follow all ordinary groups of the entity, so this is called last. Inside
  // the braces each 1070 names a variable and the next pair gives its value.
  out.verbatim(1001, 'ACAD').verbatim(1000, 'DSTYLE').verbatim(1002, '{');
  out.whole(1070, DimensionVariable.arrowSize).real(1040, size);
  // The arrow is referred to by handle, so for a block that is not in the file only the size is
  // written.
  const block = blockHandles.get(blockName.toUpperCase());
  if (block) out.whole(1070, DimensionVariable.leaderArrow).verbatim(1005, block);
  out.verbatim(1002, '}');
}

function writeLeader(to: Destination, leader: PolylineEntity): void {
  const out = startEntity(to, 'LEADER', leader).subclass('AcDbLeader').text(3, DRAWN_DIMENSION_STYLE);
  out.groups(leader.carried).whole(73, NO_ANNOTATION).whole(75, false).whole(76, leader.points.length);
  for (const vertex of leader.points) out.point(10, vertex, leader.elevation);
  if (leader.arrowHead) writeArrowHead(to, leader.arrowHead);
}

function writeLightweight(to: Destination, path: PolylineEntity): void {
  const { points } = path;
  const out = startShape(to, 'LWPOLYLINE', 'AcDbPolyline', path).whole(90, points.length).whole(70, flagsOf(path));
  if (path.widths?.length === 1) out.real(43, path.widths[0]);
  if (path.elevation) out.real(38, path.elevation);
  points.forEach((vertex, i) => {
    out.planePoint(10, vertex);
    writeEdgeWidths(to, path, i, points.length);
    // A bulge too slight to matter is left out, and the edge reads back as straight.
    if (Math.abs(bulgeAt(path, i)) > MIN_BULGE) out.real(42, bulgeAt(path, i));
  });
}

/** Only the plain forms can hold an arc or a thickness that an edit has given to one of the others. */
export function writePolyline(to: Destination, path: PolylineEntity): void {
  const arcVertices = arcVerticesOf(path);
  const isBare = !path.thickness && !path.points.some(hasBulge);
  const spatial = spatialVertices(path);
  // The order decides when several forms apply: arcs come before heights, and heights before the
  // leader. A leader with a thickness, a bulge or a closed outline goes out as a lightweight
  // polyline.
  if (arcVertices) writeSequence(to, path, arcVertices);
  else if (spatial) writeSpatial(to, path, spatial);
  else if (isBare && path.isLeader && !path.closed) writeLeader(to, path);
  else writeLightweight(to, path);
}

/** Fit points may stand alone, but control points are only accepted with knots. */
function curveToWrite(spline: PathEntity): Curve & { isStandIn?: boolean } {
  const exact = exactCurve(spline);
  if (exact) return exact;
  // With no knots and no control points, both counts are written as 0 and the fit points alone
  // define the curve.
  if (spline._isFitSpline) return { nurbs: { degree: FIT_DEGREE, knots: [] }, controlPoints: [] };
  return { ...smoothedCurve(spline.points), isStandIn: true };
}

export function writeSpline(to: Destination, spline: PathEntity): void {
  const { nurbs, controlPoints, isStandIn } = curveToWrite(spline);
  const { degree, knots, weights } = nurbs;
  const fitPoints = spline._isFitSpline ? spline.points : [];
  const flags = SplineFlag.planar | (spline.closed ? SplineFlag.closed : 0) | (weights ? SplineFlag.rational : 0);
  const out = startEntity(to, 'SPLINE', spline).subclass('AcDbSpline');
  if (isStandIn) out.text(COMMENT, STAND_IN);
  out.point(210, [0, 0], 1).whole(70, flags).whole(71, degree);
  // The counts come before the lists and must match them, as knots, weights and points follow
  // without any other separator.
  out.whole(72, knots.length).whole(73, controlPoints.length).whole(74, fitPoints.length);
  for (const knot of knots) out.real(40, knot);
  for (const weight of weights ?? []) out.real(41, weight);
  for (const point of controlPoints) out.point(10, point, spline.elevation);
  for (const point of fitPoints) out.point(11, point, spline.elevation);
}
