/** Whether some patches together cover another. */
import {
  type Box,
  boxCentre,
  boxOfPoints,
  boxSpan,
  centroid,
  distance,
  distanceToSegment,
  lerp,
  type Point,
  padBox,
  polygonContains,
} from '#core/geometry';
import { indexBoxes } from './box-index';
import { segmentsCross } from './distance';
import { insideTest } from './outline-test';
import type { Patch } from './overlap';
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

const patchOf = (points: Point[], radius = 0): Patch => ({
  exposure: true,
  points,
  radius,
  box: padBox(boxOfPoints(points), radius),
});

const edgesOf = (points: readonly Point[]): [Point, Point][] =>
  points.map((corner, index) => [corner, points[(index + 1) % points.length]]);

/** The edges of a polygon without the slits through which its outline reaches its holes, running to and fro. */
function rimOf(points: readonly Point[]): [Point, Point][] {
  const rim = new Map<string, [Point, Point]>();
  for (const edge of edgesOf(points)) {
    const key = edge
      .map(({ x, y }) => `${x} ${y}`)
      .sort()
      .join();
    if (!rim.delete(key)) rim.set(key, edge);
  }
  return [...rim.values()];
}

function meets([a, b]: [Point, Point], { points, radius }: Patch): boolean {
  for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
    const [c, d] = [points[j], points[i]];
    if (segmentsCross(a, b, c, d)) return true;
    if (distanceToSegment(a, c, d) <= radius || distanceToSegment(b, c, d) <= radius) return true;
    if (distanceToSegment(c, a, b) <= radius) return true;
  }
  return polygonContains(points, a);
}

function polygonCover({ points, box }: Patch): Cover {
  const rim = rimOf(points);
  const search = indexBoxes(rim, boxOfPoints);
  const contains = insideTest(points);
  return {
    box,
    contains,
    holds: (piece) => contains(piece.points[0]) && !search(piece.box).some((index) => meets(rim[index], piece)),
  };
}

/** A rounded patch is convex, so it holds what lies between the corners that it holds. */
function roundedCover({ points, radius, box }: Patch): Cover {
  const isWithin = (reach: number, corner: Point): boolean =>
    reach >= 0 &&
    (points.some((from, index) => distanceToSegment(corner, from, points[(index + 1) % points.length]) <= reach) ||
      polygonContains(points, corner));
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
  const middle = boxCentre(box);
  const isWide = box.maxX - box.minX > box.maxY - box.minY;
  const beyond = ({ x, y }: Point): number => (isWide ? x - middle.x : y - middle.y);
  return [1, -1].map((side) =>
    patchOf(
      edgesOf(points).flatMap(([corner, next]) => {
        const [from, to] = [side * beyond(corner), side * beyond(next)];
        const kept = from >= 0 ? [corner] : [];
        return from * to < 0 ? [...kept, lerp(corner, next, from / (from - to))] : kept;
      }),
    ),
  );
}

/** Drawn in a little all round, so that edges which lie on each other do not meet. */
function drawnIn({ points }: Patch, by: number): Patch {
  const middle = centroid(points);
  return patchOf(points.map((corner) => lerp(corner, middle, Math.min(1, by / distance(corner, middle)))));
}

const shrunk = ({ points, radius }: Patch, by: number): Patch => patchOf(points, Math.max(0, radius - by));

/** Answers false when any point of the patch lies further than the tolerance from all covers. */
export function isCovered(patch: Patch, covers: readonly Cover[], tolerance: number): boolean {
  const isBare = (corner: Point): boolean => !covers.some((cover) => cover.contains(corner));
  if (patch.radius > 0) {
    const core = shrunk(patch, tolerance);
    if (core.points.some((centre) => regularCorners(centre, core.radius, 4).some(isBare))) return false;
    if (covers.some((cover) => cover.holds(core))) return true;
  }
  if (patch.points.length > MOST_CORNERS) return false;

  // The rim, its chords, the edges of the pieces and the size of the least ones each take their share.
  const allowance = tolerance / 4;
  const pieces = patch.radius > 0 ? [flattened(shrunk(patch, allowance), allowance)] : bandsOf(patch.points);
  if (pieces.length === 0) return false;
  for (let count = 0; count < MOST_PIECES; count++) {
    const piece = pieces.pop();
    if (!piece) return true;
    const inner = drawnIn(piece, allowance);
    if (inner.points.some(isBare)) return false;
    const isWhole = boxSpan(piece.box) <= allowance || covers.some((cover) => cover.holds(inner));
    if (!isWhole) pieces.push(...halvesOf(piece));
  }
  return false;
}
