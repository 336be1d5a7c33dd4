/** Settings that are coarser than scans need can let a change through that is plain to see. */
import { boxesOverlap, rectToBox } from '#core/geometry';
import { fixed, MM_PER_INCH } from '#core/numbers';
import { counted } from '#core/text';
import type { DiffRegion } from '#engines/raster';
import { SCAN_THRESHOLDS } from '../alignment/scan-settings';
import type { Thresholds } from '../params';

/** For pages that are not softened. */
const MOST_TRUSTED: Thresholds = { tol: 80, minpx: 3, edge: 1 };

/** What to compare with as well, if the settings are too coarse to be trusted alone. */
export function trustedThresholds({ tol, minpx, edge }: Thresholds, softens: boolean): Thresholds | undefined {
  const most = softens ? SCAN_THRESHOLDS[SCAN_THRESHOLDS.length - 1] : MOST_TRUSTED;
  if (tol <= most.tol && minpx <= most.minpx && edge <= most.edge) return undefined;
  return { tol: Math.min(tol, most.tol), minpx: Math.min(minpx, most.minpx), edge: Math.min(edge, most.edge) };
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
