import { type Box, emptyBox, includeBox } from '#core/geometry';
import { type Matrix, multiply, transformPoint, translation } from '#core/matrix';
import { arcPoints, bulgeArc, computeExactArcBBox, tessellateBulgeArc } from '../geometry/arcs';
import { ellipsePoints } from '../geometry/ellipse';
import {
  bulgeAt,
  type DXFEntity,
  type HatchEntity,
  isSplinePath,
  outlineOf,
  type PathEntity,
  type PrimitiveSegment,
  type Vertex,
} from '../model/entities';

/** The placement of a block's entities: base point, insertion point, scales and rotation. */
export interface BlockTransform {
  bx: number;
  by: number;
  ix: number;
  iy: number;
  sx: number;
  sy: number;
  cosR: number;
  sinR: number;
  rotDeg: number;
}

/** Answers the points of a bulged edge after its start, up to and including its end. */
type BulgeTessellation = typeof tessellateBulgeArc;

/** No piece is this short. */
export const MIN_LENGTH = 1e-6;
const MIN_BULGE = 1e-5;
const BULGE_STEPS = 16;
const ELLIPSE_STEPS = 32;
const MAX_DEPTH = 6;

/** The same number of steps whatever the angle. */
export const tessellateEvenly: BulgeTessellation = (x1, y1, x2, y2, bulge = 0, steps = BULGE_STEPS) => {
  const arc = bulgeArc([x1, y1], [x2, y2], bulge);
  return arc ? arcPoints(arc, steps).slice(1) : [[x2, y2]];
};

export const hatchLoops = ({ loops, points }: HatchEntity): Vertex[][] =>
  loops.length > 0 || points.length === 0 ? loops : [points];

function linesThrough(points: readonly Vertex[], closed: boolean, layer: string): PrimitiveSegment[] {
  const lines: PrimitiveSegment[] = [];
  const edges = closed ? points.length : points.length - 1;
  for (let i = 0; i < edges; i++) {
    const [x1, y1] = points[i];
    const [x2, y2] = points[(i + 1) % points.length];
    if (Math.hypot(x2 - x1, y2 - y1) > MIN_LENGTH) lines.push({ type: 'LINE', layer, x1, y1, x2, y2 });
  }
  return lines;
}

function straightened(path: PathEntity, tessellate: BulgeTessellation): Vertex[] {
  if (isSplinePath(path)) return outlineOf(path);
  return path.points.flatMap((vertex, i): Vertex[] => {
    const next = path.points[path.closed ? (i + 1) % path.points.length : i + 1];
    const bulge = bulgeAt(path, i);
    if (!next || Math.abs(bulge) <= MIN_BULGE) return [vertex];
    return [vertex, ...tessellate(vertex[0], vertex[1], next[0], next[1], bulge, BULGE_STEPS).slice(0, -1)];
  });
}

/** An entity's outline as lines and arcs. Texts, points and references to blocks have none. */
export function segmentsOf(entity: DXFEntity, tessellate: BulgeTessellation = tessellateBulgeArc): PrimitiveSegment[] {
  const layer = entity.layer || '0';
  switch (entity.type) {
    case 'LINE': {
      const { x1, y1, x2, y2 } = entity;
      return Math.hypot(x2 - x1, y2 - y1) > MIN_LENGTH ? [{ type: 'LINE', layer, x1, y1, x2, y2 }] : [];
    }
    case 'CIRCLE': {
      const { cx, cy, r } = entity;
      return r > MIN_LENGTH
        ? [{ type: 'ARC', layer, cx, cy, r, startAngle: 0, endAngle: 360, isFullCircle: true }]
        : [];
    }
    case 'ARC': {
      const { cx, cy, r, startAngle, endAngle } = entity;
      return r > MIN_LENGTH ? [{ type: 'ARC', layer, cx, cy, r, startAngle, endAngle }] : [];
    }
    case 'ELLIPSE':
      return linesThrough(ellipsePoints(entity, ELLIPSE_STEPS), false, layer);
    case 'LWPOLYLINE':
    case 'SPLINE':
      return linesThrough(straightened(entity, tessellate), entity.closed === true, layer);
    case 'SOLID':
      return linesThrough(entity.points, true, layer);
    case 'HATCH':
      // The loops of a hatch that was read are closed already, or are single edges, which no chord must close.
      return hatchLoops(entity).flatMap((loop) => linesThrough(loop, !entity.boundary, layer));
    default:
      return [];
  }
}

export const blockTransformMatrix = ({ bx, by, ix, iy, sx, sy, cosR, sinR }: BlockTransform): Matrix =>
  multiply([cosR * sx, sinR * sx, -sinR * sy, cosR * sy, ix, iy], translation(-bx, -by));

function placeSegment(segment: PrimitiveSegment, transform: BlockTransform): PrimitiveSegment {
  const { sx, rotDeg } = transform;
  const matrix = blockTransformMatrix(transform);
  const place = (x: number, y: number) => transformPoint(matrix, { x, y });
  if (segment.type === 'LINE') {
    const [start, end] = [place(segment.x1, segment.y1), place(segment.x2, segment.y2)];
    return { ...segment, x1: start.x, y1: start.y, x2: end.x, y2: end.y };
  }
  const centre = place(segment.cx, segment.cy);
  const turn = segment.isFullCircle ? 0 : rotDeg;
  const [startAngle, endAngle] = [segment.startAngle + turn, segment.endAngle + turn];
  return { ...segment, cx: centre.x, cy: centre.y, r: segment.r * Math.abs(sx || 1), startAngle, endAngle };
}

/** The published form of `segmentsOf`. The drawing is not consulted: blocks are not expanded here. */
export const segmentExtractor =
  (defaultTessellation: BulgeTessellation) =>
  (
    entity: DXFEntity | null | undefined,
    _drawing?: unknown,
    transform?: BlockTransform | null,
    depth = 0,
    tessellate = defaultTessellation,
  ): PrimitiveSegment[] => {
    const segments = entity && depth <= MAX_DEPTH ? segmentsOf(entity, tessellate) : [];
    return transform ? segments.map((segment) => placeSegment(segment, transform)) : segments;
  };

export function segmentBox(segment: PrimitiveSegment): Box {
  if (segment.type === 'ARC') {
    return computeExactArcBBox(segment.cx, segment.cy, segment.r, segment.startAngle, segment.endAngle);
  }
  const { x1, y1, x2, y2 } = segment;
  return { minX: Math.min(x1, x2), minY: Math.min(y1, y2), maxX: Math.max(x1, x2), maxY: Math.max(y1, y2) };
}

export function computeSegmentsBBox(segments?: readonly PrimitiveSegment[] | null): Box | null {
  const box = emptyBox();
  for (const segment of segments ?? []) includeBox(box, segmentBox(segment));
  return Number.isFinite(box.minX) ? box : null;
}
