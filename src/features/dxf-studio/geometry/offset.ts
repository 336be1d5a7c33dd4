import { distance, type Point } from '#core/geometry';
import { positiveOr } from '#core/numbers';
import {
  type ArcEntity,
  type CircleEntity,
  type DXFEntity,
  type LineEntity,
  type PolylineEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { spatialVertices } from '#engines/dxf/geometry/heights';
import { copyEntity, heightsOf, propsLike } from './copy';
import { offsetSpans } from './offset-path';
import { between, centreOf, endOf, pointOf, startOf } from './points';
import { spansOf, spansThrough } from './spans';

/** What is left of a circle that is offset inward by its radius or more. */
const COLLAPSED_RADIUS = 0.2;

function offsetLine(line: LineEntity, sidePoint: Point, gap: number): LineEntity | null {
  const spans = spansThrough(
    [startOf(line), endOf(line)].map(({ x, y }) => [x, y]),
    false,
  );
  const ends = offsetSpans(spans, false, sidePoint, gap);
  return ends && { ...copyEntity(line), ...between(pointOf(ends[0]), pointOf(ends[1])) };
}

function offsetRound(round: CircleEntity | ArcEntity, sidePoint: Point, gap: number): DXFEntity | null {
  if (distance(sidePoint, centreOf(round)) >= round.r) return { ...copyEntity(round), r: round.r + gap };
  const r = positiveOr(round.r - gap, COLLAPSED_RADIUS);
  return r < round.r ? { ...copyEntity(round), r } : null;
}

/** The parallel of a spline is a plain polyline beside the drawn curve; that of a 3D polyline keeps to its heights. */
function offsetPolyline(polyline: PolylineEntity, sidePoint: Point, gap: number): PolylineEntity | null {
  const { closed = false } = polyline;
  const points = offsetSpans(spansOf(polyline), closed, sidePoint, gap);
  if (!points) return null;
  const heights = { ...heightsOf(polyline), points3D: polyline.points3D };
  const parallel: PolylineEntity = { ...propsLike(polyline), ...heights, type: 'LWPOLYLINE', closed, points };
  return { ...parallel, points3D: spatialVertices(parallel) };
}

function offsetOf(entity: DXFEntity, sidePoint: Point, gap: number): DXFEntity | null {
  switch (entity.type) {
    case 'LINE':
      return offsetLine(entity, sidePoint, gap);
    case 'CIRCLE':
    case 'ARC':
      return offsetRound(entity, sidePoint, gap);
    case 'LWPOLYLINE':
      return offsetPolyline(entity, sidePoint, gap);
    default:
      return null;
  }
}

/** A parallel copy `gap` away on the side of `sidePoint`; nothing for other types, or when nothing is left there. */
export function createOffsetEntity(entity: DXFEntity, sidePoint: Point, gap: number): DXFEntity | null {
  const offset = offsetOf(entity, sidePoint, Math.abs(gap));
  return offset && syncEntityRenderGeometry(offset);
}
