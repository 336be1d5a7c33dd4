/*
 * Checks the fiducial solver by going backwards: the same page features are laid out under a
 * present and a wanted pose, and the solver has to find the wanted one from the two sets of
 * points. The landed points are then compared as well.
 */
import { expect, test } from 'vitest';
import { distance, type Size } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { fitRaster, pageToSheet, RASTER_CEILINGS, type SlotPose, turnedSize, UPRIGHT } from '#engines/raster';
import { solveFiducials } from './solve';

const LANDSCAPE = { width: 792, height: 612 };
const PORTRAIT = { width: 612, height: 792 };
/**
 * These lie within both page sizes, and not on one line.
 */
const FEATURES = [
  { x: 60, y: 80 },
  { x: 560, y: 120 },
  { x: 300, y: 540 },
];

const rasterFor = (pages: Size[]) => fitRaster(pages, 300, RASTER_CEILINGS.detail);

/** Where the features of B's page lie on the raster that it shares with an upright landscape page. */
function layOut(size: Size, pose: SlotPose) {
  // A quarter turn swaps the sides of B's page and so can change the raster that both share.
  const raster = rasterFor([LANDSCAPE, turnedSize(size, pose.deg)]);
  return { raster, picks: FEATURES.map((feature) => transformPoint(pageToSheet(size, pose, raster), feature)) };
}

// Name, size of B's page, its pose when picked, and the pose to be found.
test.each<[string, Size, Partial<SlotPose>, Partial<SlotPose>]>([
  ['a shift', LANDSCAPE, {}, { dx: -10, dy: 5 }],
  ['the last pixels after an earlier alignment', LANDSCAPE, { dx: 40, rot: 1 }, { dx: 42, rot: 1.5 }],
  ['a portrait scan of a landscape sheet', PORTRAIT, {}, { deg: 90, rot: 3, dx: 12, dy: -7 }],
  ['a quarter turn under a mirror', PORTRAIT, { mirrorX: true }, { mirrorX: true, deg: 90, dx: 5 }],
  ['an upside-down scan that was already turned', LANDSCAPE, { deg: 90, dy: 9 }, { deg: 180, rot: -2 }],
])('finds %s', (_, size, present, wanted) => {
  const pose = { ...UPRIGHT, ...present };
  const aligned = { ...UPRIGHT, ...wanted };
  const { raster, picks } = layOut(size, pose);
  const picksA = layOut(size, aligned).picks;

  const solution = solveFiducials(
    { size: LANDSCAPE, pose: UPRIGHT, picks: picksA },
    { size, pose, picks },
    raster,
    rasterFor,
  );

  // Exact equality holds because the solver rounds shifts to one decimal and skew to two.
  expect(solution.pose).toEqual(aligned);
  for (const [index, landed] of layOut(size, solution.pose).picks.entries()) {
    expect(distance(landed, picksA[index])).toBeLessThan(0.1);
  }
});
