/** The vertices by which a shape is edited. An old-style polyline keeps its own apart from the chords that draw its arcs. */
import type { Point } from '#core/geometry';
import type { EntityOf, PathEntity, Vertex } from '#engines/dxf';
import { arcVerticesOf, expandBulges } from '#engines/dxf/geometry/arcs';

export type VertexEntity = EntityOf<'LWPOLYLINE' | 'SPLINE' | 'HATCH' | 'SOLID'>;

export const ownVertices = (entity: VertexEntity): Vertex[] =>
  (entity.type === 'LWPOLYLINE' && arcVerticesOf(entity)) || entity.points;

export function setOwnVertices(path: PathEntity, vertices: Vertex[]): void {
  if (path.type === 'LWPOLYLINE' && path.arcVertices) {
    path.arcVertices = vertices;
    path.points = expandBulges(vertices, path.closed === true).map(([x, y]) => [x, y, 0]);
  } else {
    path.points = vertices;
  }
}

export function withVertexAt(vertices: Vertex[], index: number, { x, y }: Point): Vertex[] {
  if (!(index in vertices)) return vertices;
  const [, , bulge] = vertices[index];
  return vertices.with(index, bulge === undefined ? [x, y] : [x, y, bulge]);
}

export function movePathVertex(path: PathEntity, index: number, to: Point): void {
  setOwnVertices(path, withVertexAt(ownVertices(path), index, to));
  if (path.type === 'LWPOLYLINE' && path.points3D?.[index]) {
    path.points3D = path.points3D.with(index, [to.x, to.y, path.points3D[index][2]]);
  }
}

export function setPathClosed(path: PathEntity, closed: boolean): void {
  const vertices = ownVertices(path);
  path.closed = closed;
  setOwnVertices(path, vertices);
}
