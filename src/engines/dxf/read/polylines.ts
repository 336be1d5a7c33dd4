import { boxCorners } from '#core/geometry';
import { expandBulges, hasBulge } from '../geometry/arcs';
import { FIT_DEGREE, isValidNurbs, pointsSmoothedInto, splineOutline } from '../geometry/spline';
import { boxOfVertices, copyVertices, gapBetween } from '../geometry/vertices';
import type { Nurbs, PolylineEntity, Vertex, Vertex3D } from '../model/entities';
import { PolylineFlag } from '../model/format';
import {
  carry,
  type Defaults,
  elevationOf,
  isMirrored,
  isStandIn,
  layerOf,
  mirrorVertex,
  raised,
  styled,
  withOwnStyle,
} from './common';
import type { RecordCursor } from './records';
import { fourthCornerCode } from './shapes';
import { readLwWidths } from './widths';

const CLOSED = 1;
const MLINE_CLOSED = 2;
const SUBCLASS = 100;
/** Whether it has an arrow head, and whether it is smoothed. */
const LEADER_GROUPS: Defaults = [
  [71, 1],
  [72, 0],
];
/** The edges that are hidden. */
const FACE_GROUPS: Defaults = [[70, 0]];

const withoutBulge = ([x, y]: Vertex): Vertex => [x, y, 0];

/**
 * Works the outline out whenever it is asked for, as the renderers do for arcs. Kept, the outlines of curved polylines
 * would take up to a third of a drawing's memory, and keep the garbage collector busy.
 */
const OUTLINE: PropertyDescriptor & ThisType<PolylineEntity> = {
  enumerable: true,
  configurable: true,
  get() {
    const { points, closed = false } = this;
    // The last vertex of an open polyline starts no segment.
    const isCurved = points.some((vertex, i) => hasBulge(vertex) && (closed || i < points.length - 1));
    return isCurved ? expandBulges(points, closed) : points;
  },
  set(outline) {
    delete this.renderPoints;
    this.renderPoints = outline;
  },
};

function plainPolyline(
  record: RecordCursor,
  points: Vertex[],
  closed: boolean,
  isLeader = false,
): PolylineEntity | undefined {
  if (points.length < 2) return undefined;
  const polyline = withOwnStyle<PolylineEntity>(record, {
    type: 'LWPOLYLINE',
    isLeader,
    layer: layerOf(record),
    closed,
    elevation: elevationOf(record),
    thickness: record.number(39),
    points,
    ctrlPoints: points,
    space: 0,
    color: null,
    trueColor: null,
    linetype: null,
    lineweight: null,
    _id: undefined,
    _cachedBBox: undefined,
  });
  return Object.defineProperty(polyline, 'renderPoints', OUTLINE);
}

export function readLwPolyline(record: RecordCursor): PolylineEntity | undefined {
  const vertices = record.vertices();
  const polyline = plainPolyline(
    record,
    isMirrored(record) ? vertices.map(mirrorVertex) : vertices,
    (record.flags() & CLOSED) !== 0,
  );
  if (!polyline) return undefined;
  readLwWidths(record, polyline);
  if (record.flags() & PolylineFlag.unbrokenDashes) polyline.unbrokenDashes = true;
  return isMirrored(record) ? raised(record, polyline) : polyline;
}

/** The arrow head is at the first point. */
export const leaderThrough = (record: RecordCursor, points: readonly Vertex[]): PolylineEntity | undefined =>
  plainPolyline(record, points.map(withoutBulge), false, true);

export function readLeader(record: RecordCursor): PolylineEntity | undefined {
  const leader = leaderThrough(record, record.points(10));
  if (leader) carry(record, leader, LEADER_GROUPS);
  return leader;
}

export const readMultiline = (record: RecordCursor): PolylineEntity | undefined =>
  plainPolyline(record, record.points(11).map(withoutBulge), (record.flags() & MLINE_CLOSED) !== 0);

export function readFace(record: RecordCursor): PolylineEntity {
  const corners = [10, 11, 12, fourthCornerCode(record)];
  const face = styled<PolylineEntity>(record, {
    type: 'LWPOLYLINE',
    is3DFace: true,
    layer: layerOf(record),
    closed: true,
    elevation: record.number(30),
    thickness: record.number(39),
    points: corners.map((code) => record.point(code)),
    points3D: corners.map(
      (code): Vertex3D => [record.number(code), record.number(code + 10), record.number(code + 20)],
    ),
  });
  carry(record, face, FACE_GROUPS);
  return face;
}

/** The clipping path of a wipeout, in pixels from the centre of the top left one, y down. */
function clipPath(record: RecordCursor, width: number, height: number): Vertex[] {
  const path = record.points(14);
  if (path.length > 2) return gapBetween(path[0], path[path.length - 1]) === 0 ? path.slice(0, -1) : path;
  const diagonal: Vertex[] =
    path.length === 2
      ? path
      : [
          [-0.5, -0.5],
          [width - 0.5, height - 0.5],
        ];
  return boxCorners(boxOfVertices(diagonal))
    .reverse()
    .map(({ x, y }) => [x, y]);
}

/** A mask is laid out like an image: an origin and one pixel's step along and up. It holds no ink, so only its frame is kept. */
export function readWipeout(record: RecordCursor): PolylineEntity | undefined {
  const [originX, originY] = record.point(10);
  const [alongX, alongY] = record.point(11);
  const [upX, upY] = record.point(12);
  const height = record.number(23) || 1;
  const frame = clipPath(record, record.number(13) || 1, height).map(([column, row]): Vertex => {
    const along = column + 0.5;
    const up = height - 0.5 - row;
    return [originX + along * alongX + up * upX, originY + along * alongY + up * upY, 0];
  });
  return plainPolyline(record, frame, true);
}

function readNurbs(record: RecordCursor, end: number, controlCount: number): Nurbs | undefined {
  const knots = record.numbers(40, 0, end);
  const weights = record.numbers(41, 0, end);
  const nurbs: Nurbs = { degree: record.whole(71) ?? knots.length - controlCount - 1, knots };
  if (weights.length === controlCount && weights.some((weight) => weight !== 1)) nurbs.weights = weights;
  return isValidNurbs(nurbs, controlCount) ? nurbs : undefined;
}

export function readSpline(record: RecordCursor): PolylineEntity | undefined {
  // A helix is a spline followed by its own axis and radius, in the codes of points and knots.
  const end = record.seekText(SUBCLASS, 'AcDbHelix');
  const controlPoints = record.points(10, 0, end);
  const fitPoints = record.points(11, 0, end);
  const isFit = fitPoints.length >= 2;
  if (!isFit && controlPoints.length < 2) return undefined;
  const smoothed = isStandIn(record) ? pointsSmoothedInto(controlPoints) : undefined;
  const spline = styled<PolylineEntity>(record, {
    type: 'LWPOLYLINE',
    isSpline: true,
    _isFitSpline: isFit,
    layer: layerOf(record),
    closed: (record.flags() & CLOSED) !== 0,
    points: isFit ? fitPoints : (smoothed ?? controlPoints),
  });
  const nurbs = readNurbs(record, end, controlPoints.length);
  if (isFit) {
    const solution = nurbs ? { ...nurbs, controlPoints } : { degree: FIT_DEGREE, knots: [], controlPoints: [] };
    spline.nurbs = { ...solution, solvedFor: copyVertices(fitPoints) };
  } else if (nurbs && !smoothed) {
    spline.nurbs = nurbs;
  }
  spline.renderPoints = splineOutline(spline);
  return raised(record, spline, false);
}
