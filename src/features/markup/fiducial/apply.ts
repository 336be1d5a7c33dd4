import type { Point } from '#core/geometry';
import { fixed } from '#core/numbers';
import type { Slot } from '#core/slots';
import { fitRaster } from '#engines/raster';
import { CMP, CompareHistory, compareParams, rasterCeiling, refresh, shownPage } from '#features/compare';
import { showToast } from '#ui/toast';
import { shownSheet } from '../sheet';
import { solveFiducials } from './solve';

/** A slot that lacks the page has nothing but the raster's origin to turn about. */
const NO_PAGE = { width: 0, height: 0 };

export function alignByPicks(picks: Record<Slot, readonly Point[]>): void {
  const sheet = shownSheet();
  const layout = shownPage()?.layout;
  const page = (slot: Slot) => ({ size: layout?.[slot]?.size ?? NO_PAGE, pose: sheet.poses[slot], picks: picks[slot] });
  const { pose, dpi, turn } = solveFiducials(page('A'), page('B'), sheet, (pages) =>
    fitRaster(pages, compareParams.dpi, rasterCeiling()),
  );
  CompareHistory.push('3-Point Fiducial Snap');
  Object.assign(compareParams, { dx: pose.dx, dy: pose.dy, nudgeDpi: dpi });
  Object.assign(CMP, { degB: pose.deg, rotB: pose.rot });
  void refresh();
  showToast(`Fiducial Snap Applied: dx=${fixed(pose.dx, 1)}px, dy=${fixed(pose.dy, 1)}px, skew=${fixed(turn, 2)}°`);
}
