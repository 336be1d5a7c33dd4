/** Which entity comparison holds for the way that the two sides lie on the sheet. */

import type { Box, Point } from '#core/geometry';
import { invert, multiply, transformPoint } from '#core/matrix';
import { fitRaster, pageToSheet } from '#engines/raster';
import { compareParams, rasterCeiling, slotPose } from '#features/compare';
import { fitToSheet, SHEET_SIZE } from './page-geometry';
import type { SheetComparison } from './sheet-comparison';

export interface Registration {
  comparison: SheetComparison;
  /** The sides lie on each other as they were compared, so the entities account for every pixel that differs. */
  isExact: boolean;
  /** What the nudge lacks of the shift that was compared, in points of the page. Rev B is drawn that much further. */
  remainder?: Point;
}

export function slotsAreTurnedAlike(): boolean {
  const [a, b] = [slotPose('A'), slotPose('B')];
  return a.deg === b.deg && a.mirrorX === b.mirrorX && a.mirrorY === b.mirrorY;
}

const slotsAreParallel = (): boolean => slotsAreTurnedAlike() && slotPose('A').rot === slotPose('B').rot;

/** Entities can be compared under a shift, but not under a turn that only the sheet makes good. */
export const holdsOnSheet = (comparison: SheetComparison): boolean => slotsAreParallel() || !comparison.isMisplaced;

/**
 * The comparison of the files holds under any alignment as long as most entities found their partners in it. Where
 * they did not, the nudge says where to look for them. `frame` is the sheet's, in Rev A's coordinates.
 */
export function presentRegistration(comparison: SheetComparison, frame: Box): Registration | null {
  if (!holdsOnSheet(comparison)) return null;
  const raster = fitRaster([SHEET_SIZE], compareParams.dpi, rasterCeiling());
  const { dx, dy } = slotPose('B', { dpi: raster.dpi });
  const isNudged = Math.hypot(dx, dy) >= 1;
  if (!isNudged || !comparison.isMisplaced) return { comparison, isExact: slotsAreParallel() && !isNudged };

  const fit = fitToSheet(frame);
  const [a, b, c, d] = invert(multiply(pageToSheet(SHEET_SIZE, slotPose('A'), raster), fit.matrix));
  const nudge = transformPoint([a, b, c, d, 0, 0], { x: dx, y: dy });
  const shifted = comparison.shiftedBy(nudge, Math.hypot(a, b));
  const remainder = { x: (shifted.shift.x - nudge.x) * fit.scale, y: (nudge.y - shifted.shift.y) * fit.scale };
  return { comparison: shifted.comparison, isExact: true, remainder };
}
