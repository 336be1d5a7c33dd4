import { centroid, normalizeDegrees, type Point, type Size, toDegrees } from '#core/geometry';
import { type Matrix, rotation, scaling, sequence, transformPoint, translation } from '#core/matrix';
import { roundTo } from '#core/numbers';
import { pageToSheet, type SheetRaster, type SlotPose, sheetToPage, turnedSize } from '#engines/raster';

/** One revision as it lay on the raster when its points were picked. */
export interface PickedPage {
  size: Size;
  pose: SlotPose;
  picks: readonly Point[];
}

export interface FiducialSolution {
  pose: SlotPose;
  /** Of the raster that the pose is for. */
  dpi: number;
  /** How far B turns from where it was, in degrees clockwise. */
  turn: number;
}

/** The least-squares rotation of one set of points onto another, about their centroids. */
function turnBetween(from: readonly Point[], to: readonly Point[]): number {
  const [fromCentre, toCentre] = [centroid(from), centroid(to)];
  let cosine = 0;
  let sine = 0;
  for (const [index, point] of from.entries()) {
    const b = { x: point.x - fromCentre.x, y: point.y - fromCentre.y };
    const a = { x: to[index].x - toCentre.x, y: to[index].y - toCentre.y };
    cosine += b.x * a.x + b.y * a.y;
    sine += b.x * a.y - b.y * a.x;
  }
  return toDegrees(Math.atan2(sine, cosine));
}

/** The least-squares shift, turn and scale of one set of points onto another. */
export function similarityBetween(from: readonly Point[], to: readonly Point[]): Matrix {
  const [start, end] = [centroid(from), centroid(to)];
  const size = Math.sqrt(spread(to, end) / spread(from, start));
  return sequence(
    translation(-start.x, -start.y),
    rotation(turnBetween(from, to)),
    scaling(size),
    translation(end.x, end.y),
  );
}

const spread = (points: readonly Point[], { x, y }: Point): number =>
  points.reduce((sum, point) => sum + (point.x - x) ** 2 + (point.y - y) ** 2, 0);

/** Splits the turn into quarter turns and a skew. The mirror comes between the two, and so reverses the first. */
function turned(pose: SlotPose, turn: number): SlotPose {
  const total = roundTo(pose.rot + turn, 2);
  const quarters = Math.round(total / 90) * 90;
  const deg = normalizeDegrees(pose.deg + (pose.mirrorX === pose.mirrorY ? quarters : -quarters));
  return { ...pose, deg, rot: roundTo(total - quarters, 2) || 0, dx: 0, dy: 0 };
}

/**
 * The pose of Rev B that lays its picks on those of Rev A. A quarter turn can change the raster, so the shift is
 * solved on the one that `rasterFor` gives for the turned pages.
 */
export function solveFiducials(
  A: PickedPage,
  B: PickedPage,
  raster: SheetRaster,
  rasterFor: (pages: Size[]) => SheetRaster,
): FiducialSolution {
  const turn = turnBetween(B.picks, A.picks);
  const pose = turned(B.pose, turn);
  const next = rasterFor([turnedSize(A.size, A.pose.deg), turnedSize(B.size, pose.deg)]);
  const centreOn = (page: PickedPage, newPose: SlotPose): Point => {
    const onPage = transformPoint(sheetToPage(page.size, page.pose, raster), centroid(page.picks));
    return transformPoint(pageToSheet(page.size, newPose, next), onPage);
  };
  const [target, unshifted] = [centreOn(A, A.pose), centreOn(B, pose)];
  const [dx, dy] = [target.x - unshifted.x, target.y - unshifted.y].map((shift) => roundTo(shift, 1) || 0);
  return { pose: { ...pose, dx, dy }, dpi: next.dpi, turn: roundTo(turn, 2) || 0 };
}
