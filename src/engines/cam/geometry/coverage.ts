/** Whether some patches together cover another. */
import {
  type Box,
  boxCentre,
  boxesOverlap,
  boxOfPoints,
  boxSpan,
  centroid,
  distance,
  lerp,
  type Point,
  polygonContains,
} from '#core/geometry';
import { isNearSegment, segmentsCross } from './distance';
import { type Edge, outlineOf } from './outline-test';
import { type Patch, patchOf } from './overlap';
import { convexHull, regularCorners } from './shape';

export interface Cover {
  box: Box;
  contains(point: Point): boolean;
  /** Whether a piece lies wholly on it. */
  holds(piece: Patch): boolean;
}

/** Of a contour that is to be cut into pieces; a pour can have 100,000. */
const MOST_CORNERS = 500;
const MOST_PIECES = 2000;

const edgesOf = (points: readonly Point[]): Edge[] =>
  points.map((corner, index) => [corner, points[(index + 1) % points.length]]);

const isSamePoint = (a: Point, b: Point): boolean => a.x === b.x && a.y === b.y;

function meets([a, b]: Edge, { points, radius }: Patch): boolean {
  for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
    const [c, d] = [points[j], points[i]];
    if (segmentsCross(a, b, c, d)) return true;
    if (isNearSegment(a, c, d, radius) || isNearSegment(b, c, d, radius) || isNearSegment(c, a, b, radius)) return true;
  }
  return polygonContains(points, a);
}

function polygonCover({ points, box }: Patch): Cover {
  const { contains, hasEdge } = outlineOf(points);
  /** An outline reaches its holes through slits, whose edges run to and fro. */
  const isSlit = (edge: Edge): boolean =>
    hasEdge(boxOfPoints(edge), (other) => isSamePoint(other[0], edge[1]) && isSamePoint(other[1], edge[0]));
  return {
    box,
    contains,
    holds: (piece) => contains(piece.points[0]) && !hasEdge(piece.box, (edge) => meets(edge, piece) && !isSlit(edge)),
  };
}

/** A rounded patch is convex, so it holds what lies between the corners that it holds. */
function roundedCover({ points, radius, box }: Patch): Cover {
  const isWithin = (reach: number, corner: Point): boolean => {
    if (reach < 0) return false;
    for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
      if (isNearSegment(corner, points[j], points[i], reach)) return true;
    }
    return polygonContains(points, corner);
  };
  return {
    box,
    contains: (point) => isWithin(radius, point),
    holds: (piece) => piece.points.every((corner) => isWithin(radius - piece.radius, corner)),
  };
}

export const coverOf = (patch: Patch): Cover => (patch.radius > 0 ? roundedCover(patch) : polygonCover(patch));

/** The outline of a rounded patch, as a polygon within it. */
function flattened({ points, radius }: Patch, chordError: number): Patch {
  const corners = Math.ceil(Math.PI / Math.acos(Math.max(0, 1 - chordError / radius)));
  return patchOf(convexHull(points.flatMap((centre) => regularCorners(centre, radius, corners))));
}

/** A polygon in bands from corner to corner, each of which has straight sides. */
function bandsOf(points: readonly Point[]): Patch[] {
  const edges = edgesOf(points);
  const heights = [...new Set(points.map(({ y }) => y))].sort((a, b) => a - b);
  return heights.slice(1).flatMap((top, index) => {
    const bottom = heights[index];
    const sides = edges
      .filter(([a, b]) => Math.min(a.y, b.y) <= bottom && Math.max(a.y, b.y) >= top)
      .map(([a, b]) => [bottom, top].map((y) => ({ x: a.x + ((b.x - a.x) * (y - a.y)) / (b.y - a.y), y })))
      .sort((a, b) => a[0].x + a[1].x - b[0].x - b[1].x);
    return sides.flatMap((right, at) => (at % 2 ? patchOf([...sides[at - 1], right[1], right[0]]) : []));
  });
}

/** Cuts a convex piece across its longer side. */
function halvesOf({ points, box }: Patch): Patch[] {
  const axis = box.maxX - box.minX > box.maxY - box.minY ? 'x' : 'y';
  const middle = boxCentre(box)[axis];
  const [below, above]: [Point[], Point[]] = [[], []];
  for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
    const [from, to] = [points[j][axis] - middle, points[i][axis] - middle];
    if (from * to < 0) {
      const cut = lerp(points[j], points[i], from / (from - to));
      below.push(cut);
      above.push(cut);
    }
    if (to <= 0) below.push(points[i]);
    if (to >= 0) above.push(points[i]);
  }
  return [patchOf(below), patchOf(above)];
}

/** Drawn in a little all round, so that edges which lie on each other do not meet. */
function drawnIn({ points }: Patch, by: number): Patch {
  const middle = centroid(points);
  return patchOf(points.map((corner) => lerp(corner, middle, Math.min(1, by / distance(corner, middle)))));
}

const shrunk = ({ points, radius }: Patch, by: number): Patch => patchOf(points, Math.max(0, radius - by));

/** Answers false when any point of the patch lies further than the tolerance from all covers. */
export function isCovered(patch: Patch, covers: readonly Cover[], tolerance: number): boolean {
  const core = shrunk(patch, tolerance);
  if (covers.some((cover) => cover.holds(core))) return true;
  const isBare = (corner: Point): boolean => !covers.some((cover) => cover.contains(corner));
  const tips = core.radius > 0 ? core.points.flatMap((centre) => regularCorners(centre, core.radius, 4)) : [];
  if (tips.some(isBare) || patch.points.length > MOST_CORNERS) return false;

  // The rim, its chords, the edges of the pieces and the size of the least ones each take their share.
  const allowance = tolerance / 4;
  let piecesLeft = MOST_PIECES;
  const isPieceCovered = (piece: Patch, around: readonly Cover[]): boolean => {
    if (--piecesLeft < 0) return false;
    const near = around.filter(({ box }) => boxesOverlap(box, piece.box));
    const inner = drawnIn(piece, allowance);
    if (near.some((cover) => cover.holds(inner))) return true;
    if (!inner.points.every((corner) => near.some((cover) => cover.contains(corner)))) return false;
    return boxSpan(piece.box) <= allowance || halvesOf(piece).every((half) => isPieceCovered(half, near));
  };
  const pieces = patch.radius > 0 ? [flattened(shrunk(patch, allowance), allowance)] : bandsOf(patch.points);
  return pieces.length > 0 && pieces.every((piece) => isPieceCovered(piece, covers));
}
