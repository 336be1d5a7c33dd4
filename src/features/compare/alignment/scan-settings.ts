/** How coarsely scans must be compared so that grain and soft edges are no differences, and changed values still are. */
import { diffPixels } from '#engines/raster';
import { noisyAreas } from '../analysis/render-page';
import type { PageAnalysis } from '../analysis/results';
import type { Thresholds } from '../params';

/**
 * From fine to coarse, for softened pages. The second one hides a digit that changed in type below 5 pt, so a scan gets it
 * only where it needs it.
 */
export const SCAN_THRESHOLDS: readonly Thresholds[] = [
  { tol: 50, minpx: 3, edge: 0 },
  { tol: 60, minpx: 3, edge: 0 },
];

/** A list that one reads to its end. */
const SHORT_LIST = 20;
/** Changes that are there stay in the list however coarse the settings, so a list that hardly shrinks is not of noise. */
const MOST_NOISE = 1.4;

/** The finest step that lists the changes of an aligned page, which was compared at the first one, and little else. */
export function stepForScan({ A, B, background, dpi, layout, imageAreas, regions }: PageAnalysis): number {
  if (regions.length <= SHORT_LIST) return 0;
  const images = noisyAreas(layout, imageAreas);
  // The page's rows are no measure for those of another step: some are of what lies beyond the sheet's edge.
  const lengthAt = (step: number): number =>
    diffPixels(A, B, { ...SCAN_THRESHOLDS[step], dpi, background, images, softens: true }).regions.length;
  const length = lengthAt(0);
  return length <= SHORT_LIST || length <= MOST_NOISE * lengthAt(1) ? 0 : 1;
}
