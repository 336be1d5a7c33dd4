/** How coarsely scans must be compared so that grain and soft edges are no differences, and changed values still are. */
import { diffPixels } from '#engines/raster';
import { noisyAreas } from '../analysis/render-page';
import type { PageAnalysis } from '../analysis/results';
import type { Thresholds } from '../params';

/**
 * From fine to coarse. An edge radius of 1 hides a digit that changed in type of 5 pt, and a tolerance of 80 one in faint
 * lettering, so a scan gets them only where it needs them.
 */
export const SCAN_THRESHOLDS: readonly Thresholds[] = [
  { tol: 40, minpx: 2, edge: 0 },
  { tol: 50, minpx: 2, edge: 0 },
  { tol: 60, minpx: 3, edge: 0 },
  { tol: 70, minpx: 3, edge: 0 },
  { tol: 80, minpx: 3, edge: 0 },
  { tol: 80, minpx: 3, edge: 1 },
];

/** A list that one reads to its end. */
const SHORT_LIST = 20;
/** Changes that are there stay in the list however coarse the settings, so a list that hardly shrinks is not of noise. */
const MOST_NOISE = 1.5;

/** The finest step that lists the changes of an aligned page and little else. */
export function stepForScan({ A, B, background, dpi, layout, imageAreas }: PageAnalysis): number {
  const lengths = new Map<number, number>();
  const lengthAt = (step: number): number => {
    const known = lengths.get(step);
    if (known !== undefined) return known;
    const options = { ...SCAN_THRESHOLDS[step], dpi, background, images: noisyAreas(layout, imageAreas) };
    const { length } = diffPixels(A, B, options).regions;
    lengths.set(step, length);
    return length;
  };
  const last = SCAN_THRESHOLDS.length - 1;
  const isShort = (step: number): boolean =>
    lengthAt(step) <= SHORT_LIST || lengthAt(step) <= MOST_NOISE * lengthAt(last);
  return SCAN_THRESHOLDS.findIndex((_, step) => isShort(step));
}
