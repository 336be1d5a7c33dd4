import { distance, nearestOnSegment } from '#core/geometry';
import type { LineEntity, PathEntity, Vertex, Vertex3D } from '../model/entities';
import { hasBulge } from './arcs';

/** Of a line's two ends, which may have heights of their own. */
export const endHeightsOf = ({ z1 = 0, z2 = 0, elevation = 0 }: LineEntity): [number, number] =>
  z1 || z2 ? [z1, z2] : [elevation, elevation];

/** A vertex that an edit has added takes the height of the nearest place on the path as it was. */
function heightAt([x, y]: Vertex, index: number, spatial: readonly Vertex3D[]): number {
  if (spatial[index]?.[0] === x && spatial[index][1] === y) return spatial[index][2];
  let nearest = { gap: Infinity, height: 0 };
  for (let i = 1; i < spatial.length; i++) {
    const [from, to] = [spatial[i - 1], spatial[i]].map(([x, y, z]) => ({ x, y, z }));
    const foot = nearestOnSegment({ x, y }, from, to);
    const gap = distance({ x, y }, foot);
    const share = distance(from, foot) / distance(from, to) || 0;
    if (gap < nearest.gap) nearest = { gap, height: from.z + share * (to.z - from.z) };
  }
  return nearest.height;
}

/** The vertices of a 3D polyline or a face. An arc or a thickness, which an edit may have given it, lays it flat. */
export function spatialVertices(path: PathEntity): Vertex3D[] | undefined {
  const spatial = path.type === 'LWPOLYLINE' ? path.points3D : undefined;
  if (!spatial || path.thickness || path.points.some(hasBulge)) return undefined;
  return path.points.map((vertex, i) => [vertex[0], vertex[1], heightAt(vertex, i, spatial)]);
}
