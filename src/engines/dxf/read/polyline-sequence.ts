/*
 * Joins a POLYLINE and the VERTEX records behind it into one polyline entity. The cursor holds a
 * single record, so whatever the POLYLINE itself says is read before the first step to the
 * vertices. These are gathered into parallel lists, from which either the outlines of the faces or
 * the path through the vertices is built. With too few points for either, the result is undefined,
 * though the cursor has still moved past the sequence.
 */
import { expandBulges, hasBulge } from '../geometry/arcs';
import type { PolylineEntity, Vertex } from '../model/entities';
import { PolylineFlag } from '../model/format';
import { isMirrored, layerOf, mirrorVertex, raised, styled } from './common';
import type { RecordCursor } from './records';
import { type EdgeWidths, edgeWidths, setWidths } from './widths';

const VertexKind = { splineFrame: 16, meshVertex: 64, polyface: 128 } as const;

/** These kinds are given in drawing coordinates, whatever their extrusion. */
const NOT_PLANAR = PolylineFlag.spatial | PolylineFlag.polygonMesh | PolylineFlag.polyfaceMesh;

interface VertexList {
  vertices: Vertex[];
  heights: number[];
  widths: EdgeWidths[];
  /** Positions in `vertices`, from 1. */
  faces: number[][];
  /** The first layer other than "0" that a vertex names. */
  layer: string;
}

/**
 * Flags of 128 mean a face, but 192 (128 + 64) is a corner point of the mesh and must go into the
 * vertex list.
 */
const isFaceRecord = (flags: number): boolean =>
  (flags & (VertexKind.polyface | VertexKind.meshVertex)) === VertexKind.polyface;

function readVertices(record: RecordCursor, isPolyface: boolean, defaultWidths: EdgeWidths): VertexList {
  const list: VertexList = { vertices: [], heights: [], widths: [], faces: [], layer: '0' };
  for (; record.type === 'VERTEX'; record.next()) {
    // This comes before the skip below, so even a frame vertex can supply the layer.
    if (list.layer === '0') list.layer = layerOf(record);
    const flags = record.flags();
    if (flags & VertexKind.splineFrame) continue;
    if (isPolyface && isFaceRecord(flags)) {
      // A negative index only marks its edge as hidden.
      const face = [71, 72, 73, 74].map((code) => Math.abs(record.whole(code) ?? 0)).filter((index) => index > 0);
      if (face.length >= 2) list.faces.push(face);
    } else {
      list.vertices.push([record.number(10), record.number(20), record.number(42)]);
      // Heights and widths are pushed along with each vertex, so one index fits all three lists.
      list.heights.push(record.number(30));
      list.widths.push(edgeWidths(record, defaultWidths));
    }
  }
  if (record.type === 'SEQEND') record.next();
  return list;
}

/**
 * Strings all faces into one path, each returning to its first corner: [1, 2, 3] becomes 1, 2, 3,
 * 1. Indices past the end of the vertex list are dropped.
 */
function faceOutlines({ vertices, faces }: VertexList): Vertex[] {
  return faces
    .flatMap((face) => [...face, face[0]])
    .filter((index) => index <= vertices.length)
    .map((index) => [vertices[index - 1][0], vertices[index - 1][1], 0]);
}

/** Reads a POLYLINE with its VERTEX records and leaves the cursor on the record after them. */
export function readPolylineSequence(record: RecordCursor): PolylineEntity | undefined {
  const flags = record.flags();
  const mirrored = isMirrored(record) && !(flags & NOT_PLANAR);
  const polyline = styled<PolylineEntity>(record, {
    type: 'LWPOLYLINE',
    layer: layerOf(record),
    closed: false,
    points: [],
  });
  if (!(flags & NOT_PLANAR)) raised(record, polyline);
  if (flags & PolylineFlag.unbrokenDashes) polyline.unbrokenDashes = true;
  const defaultWidths = edgeWidths(record);
  record.next();
  const list = readVertices(record, (flags & PolylineFlag.polyfaceMesh) !== 0, defaultWidths);
  if (polyline.layer === '0') polyline.layer = list.layer;

  // Without faces this is empty and the vertices are used below. With faces `closed` stays false,
  // as each outline already closes itself.
  polyline.points = faceOutlines(list);
  if (polyline.points.length >= 2) return polyline;
  if (list.vertices.length < 2) return undefined;

  polyline.closed = (flags & PolylineFlag.closed) !== 0;
  setWidths(polyline, list.widths);
  // Mirroring comes before the bulges are expanded, so that `points` and `arcVertices` agree.
  const vertices = mirrored ? list.vertices.map(mirrorVertex) : list.vertices;
  polyline.points = expandBulges(vertices, polyline.closed).map(([x, y]) => [x, y, 0]);
  if (vertices.some(hasBulge)) polyline.arcVertices = vertices;
  else if (flags & PolylineFlag.spatial) polyline.points3D = vertices.map(([x, y], i) => [x, y, list.heights[i]]);
  return polyline;
}
