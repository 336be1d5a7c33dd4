/*
 * Turns the picked pairs into an alignment of Rev B. A scanned page is tried first and is moved by
 * a matrix of its own; otherwise a pose is solved and written to the compare settings. Both ways
 * push a history entry before the change and refresh afterwards.
 */
import type { Point } from '#core/geometry';
import { fixed } from '#core/numbers';
import type { Slot } from '#core/slots';
import { fitRaster } from '#engines/raster';
import {
  CMP,
  CompareHistory,
  compareParams,
  describeScannedPage,
  isScannedPage,
  moveScannedPage,
  rasterCeiling,
  refresh,
  shownPage,
} from '#features/compare';
import { showToast } from '#ui/toast';
import { shownSheet } from '../sheet';
import { similarityBetween, solveFiducials } from './solve';

/** A slot that lacks the page has nothing but the raster's origin to turn about. */
const NO_PAGE = { width: 0, height: 0 };

/** A scan may also be stretched, and each of its pages lies where its own marks have it. */
function alignScan(picks: Record<Slot, readonly Point[]>): boolean {
  // From B to A, because Rev B is the one that moves.
  const move = similarityBetween(picks.B, picks.A);
  // Three picks on one spot of B have no spread, so the scale is divided by zero; the pose below,
  // which needs no scale, is used instead.
  if (!move.every(Number.isFinite) || !isScannedPage(CMP.cur)) return false;
  CompareHistory.push('3-Point Fiducial Snap');
  moveScannedPage(CMP.cur, move);
  void refresh();
  showToast(`Fiducial Snap Applied: ${describeScannedPage(CMP.n)}. Auto-Align finds the rest, and settings for scans.`);
  return true;
}

export function alignByPicks(picks: Record<Slot, readonly Point[]>): void {
  if (alignScan(picks)) return;
  const sheet = shownSheet();
  const layout = shownPage()?.layout;
  const page = (slot: Slot) => ({ size: layout?.[slot]?.size ?? NO_PAGE, pose: sheet.poses[slot], picks: picks[slot] });
  const { pose, dpi, turn } = solveFiducials(page('A'), page('B'), sheet, (pages) =>
    fitRaster(pages, compareParams.dpi, rasterCeiling()),
  );
  CompareHistory.push('3-Point Fiducial Snap');
  // The shift is in pixels of the solved raster, so its dpi is stored with it.
  Object.assign(compareParams, { dx: pose.dx, dy: pose.dy, nudgeDpi: dpi });
  Object.assign(CMP, { degB: pose.deg, rotB: pose.rot });
  void refresh();
  showToast(`Fiducial Snap Applied: dx=${fixed(pose.dx, 1)}px, dy=${fixed(pose.dy, 1)}px, skew=${fixed(turn, 2)}°`);
}
