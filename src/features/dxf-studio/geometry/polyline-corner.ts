/** Fillet and chamfer between two neighbouring sides of one polyline. */
import type { Point } from '#core/geometry';
import { isSplinePath, type PolylineEntity, syncEntityRenderGeometry } from '#engines/dxf';
import { hasBulge } from '#engines/dxf/geometry/arcs';
import { spatialVertices } from '#engines/dxf/geometry/heights';
import type { Corner, Ends } from './corner';
import { setOwnVertices } from './path-vertices';
import { between, pointOf } from './points';
import { distanceToSpan, drawnVertices, reversedSpan } from './spans';

/** Cuts the corner between the sides under two clicks; nothing, with nothing changed, unless these are straight and meet. */
export function cutPolylineCorner<Cut extends Corner>(
  path: PolylineEntity,
  clicks: readonly [Point, Point],
  cornerOf: (first: Ends, second: Ends) => Cut | null,
): Cut | null {
  if (isSplinePath(path) || spatialVertices(path)) return null;
  const vertices = drawnVertices(path);
  const sides = (path.closed ? vertices : vertices.slice(0, -1)).map((vertex, i) => ({
    from: pointOf(vertex),
    to: pointOf(vertices[(i + 1) % vertices.length]),
    bulge: vertex[2] ?? 0,
  }));
  const [first, second] = clicks.map((click) => {
    const gaps = sides.map((side) => distanceToSpan(click, side));
    return gaps.indexOf(gaps.reduce((a, b) => Math.min(a, b), Infinity));
  });
  const follows = (side: number, other: number): boolean =>
    side === other + 1 || (path.closed === true && side === 0 && other === sides.length - 1);
  const isOnward = follows(second, first);
  const isCorner = first !== second && (isOnward || follows(first, second));
  if (!isCorner || [first, second].some((side) => hasBulge(vertices[side]))) return null;
  const [a, b] = [sides[first], sides[second]].map(({ from, to }) => between(from, to));
  const corner = cornerOf(a, b);
  if (!corner?.link) return corner;
  const { from, to, bulge } = isOnward ? corner.link : reversedSpan(corner.link);
  const at = isOnward ? second : first;
  setOwnVertices(path, vertices.toSpliced(at, 1, [from.x, from.y, bulge], [to.x, to.y, 0]));
  syncEntityRenderGeometry(path);
  return corner;
}
