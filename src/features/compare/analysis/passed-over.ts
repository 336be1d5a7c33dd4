/** Settings that are coarser than scans need can let a change through that is plain to see. */
import { boxesOverlap, rectToBox } from '#core/geometry';
import { fixed, MM_PER_INCH } from '#core/numbers';
import { counted } from '#core/text';
import type { DiffRegion } from '#engines/raster';
import { SCAN_THRESHOLDS } from '../alignment/scan-settings';
import type { Thresholds } from '../params';

/** For pages that are not softened. */
const MOST_TRUSTED: Thresholds = { tol: 80, minpx: 3, edge: 1 };

/** Of the ink of two scans: a tolerance above it passes over whole lines, for a scanner draws fine ones paler. */
const MOST_INK_SHARE = 0.5;

/**
 * What to compare with as well, if the settings are too coarse to be trusted alone. `ink` is how much darker than their
 * paper that of two scans is, or 0 for other pages and blank ones.
 */
export function trustedThresholds(
  { tol, minpx, edge }: Thresholds,
  softens: boolean,
  ink: number,
): Thresholds | undefined {
  const most = softens ? SCAN_THRESHOLDS[SCAN_THRESHOLDS.length - 1] : MOST_TRUSTED;
  const mostTol = ink > 0 ? Math.min(most.tol, MOST_INK_SHARE * ink) : most.tol;
  if (tol <= mostTol && minpx <= most.minpx && edge <= most.edge) return undefined;
  return { tol: Math.min(tol, mostTol), minpx: Math.min(minpx, most.minpx), edge: Math.min(edge, most.edge) };
}

export function describePassedOver(found: readonly DiffRegion[], listed: readonly DiffRegion[]): string | undefined {
  const boxes = listed.map(rectToBox);
  const missing = found.filter((region) => !boxes.some((box) => boxesOverlap(box, rectToBox(region))));
  if (missing.length === 0) return undefined;
  const largest = missing.reduce((p, q) => (q.w * q.h > p.w * p.h ? q : p));
  const [width, height] = [largest.w, largest.h].map((side) => fixed((side / largest.dpi) * MM_PER_INCH, 1));
  const places = counted(missing.length, 'difference');
  return `Tol, Noise or Edge is so coarse that ${places} were passed over, the largest of ${width} × ${height} mm.`;
}
