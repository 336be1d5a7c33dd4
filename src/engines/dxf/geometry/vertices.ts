import { type Box, emptyBox, includePoint, toDegrees } from '#core/geometry';
import { rotation } from '#core/matrix';
import type { Vertex } from '../model/entities';

export const copyVertices = (vertices: readonly Vertex[]): Vertex[] => vertices.map((vertex) => [...vertex]);

export const gapBetween = (a: Vertex, b: Vertex): number => Math.hypot(b[0] - a[0], b[1] - a[1]);

/** Degrees in (-180, 180]. */
export const headingBetween = (from: Vertex, to: Vertex): number =>
  toDegrees(Math.atan2(to[1] - from[1], to[0] - from[0]));

export function polarVertex([x, y]: Vertex, reach: number, degrees: number): Vertex {
  const [cos, sin] = rotation(degrees);
  return [x + reach * cos, y + reach * sin];
}

/** How far `to` lies ahead of `from` in a direction. */
export function reachAlong(from: Vertex, to: Vertex, degrees: number): number {
  const [cos, sin] = rotation(degrees);
  return (to[0] - from[0]) * cos + (to[1] - from[1]) * sin;
}

/** The same places in the same order, whatever the bulges. */
export const samePlaces = (a: readonly Vertex[], b: readonly Vertex[]): boolean =>
  a.length === b.length && a.every(([x, y], i) => x === b[i][0] && y === b[i][1]);

/** Appends the first point to `loop` when its ends lie more than `gap` apart. */
export function closedLoop(loop: Vertex[], gap: number): Vertex[] {
  if (gapBetween(loop[0], loop[loop.length - 1]) > gap) loop.push([loop[0][0], loop[0][1]]);
  return loop;
}

export function boxOfVertices(vertices: readonly Vertex[], box: Box = emptyBox()): Box {
  for (let i = 0; i < vertices.length; i++) includePoint(box, vertices[i][0], vertices[i][1]);
  return box;
}
