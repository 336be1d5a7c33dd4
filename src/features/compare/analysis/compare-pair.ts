/*
 * Finds the differences between the two drawn pictures of a page. `comparePair` gathers the
 * options from the job and the layout, and `trustedThresholds` decides whether they are so coarse
 * that a closer comparison must run first. The regions of that closer run are handed on beside the
 * main result and do not replace it.
 */
import { SLOTS } from '#core/slots';
import { type DiffOptions, ignoredAreas, parseHexColor, strengthOfInk } from '#engines/raster';
import { runPixelDiff } from '#platform/pixel-diff';
import { SCAN_THRESHOLDS } from '../alignment/scan-settings';
import { isScan } from '../alignment/scanned-pages';
import type { Thresholds } from '../params';
import type { AnalysisJob } from './job';
import { noisyAreas } from './render-page';
import type { ComparedPair, DrawnPair } from './results';
import type { SheetLayout } from './sheet-layout';

/** For pages that are not softened. */
const MOST_TRUSTED: Thresholds = { tol: 80, minpx: 3, edge: 1 };

/** Of the ink of two scans: a tolerance above it passes over whole lines, for a scanner draws fine ones paler. */
const MOST_INK_SHARE = 0.5;

/** What to compare with as well, if the settings are too coarse to be trusted alone. */
function trustedThresholds(pair: DrawnPair, { tol, minpx, edge, softens }: DiffOptions): Thresholds | undefined {
  const most = softens ? SCAN_THRESHOLDS[SCAN_THRESHOLDS.length - 1] : MOST_TRUSTED;
  const areScans = SLOTS.every((slot) => isScan(pair, slot));
  // Zero unless both sides are scans, and then the ink sets no limit.
  const ink = areScans ? Math.max(strengthOfInk(pair.A), strengthOfInk(pair.B)) : 0;
  // With a limit of 80, ink of strength 100 lowers it to 50, while ink of 200 would allow 100 and
  // leaves it at 80.
  const mostTol = ink > 0 ? Math.min(most.tol, MOST_INK_SHARE * ink) : most.tol;
  if (tol <= mostTol && minpx <= most.minpx && edge <= most.edge) return undefined;
  // Only what exceeds its limit is tightened: tol 120, minpx 2 and edge 1 become 80, 2 and 1 under
  // `MOST_TRUSTED` without scans.
  return { tol: Math.min(tol, mostTol), minpx: Math.min(minpx, most.minpx), edge: Math.min(edge, most.edge) };
}

function inksOf(layout: SheetLayout): DiffOptions['inks'] {
  // A page's own inks go before its document's. Unless both sides have inks, none are passed on.
  const [A, B] = SLOTS.map((slot) => (layout[slot]?.page.inks ?? layout[slot]?.document.inks)?.map(parseHexColor));
  return A && B && { A: [A[0], A[1]], B: [B[0], B[1]] };
}

function optionsFor(pair: DrawnPair, job: AnalysisJob): DiffOptions {
  const { n, dpi, background, layout, imageAreas } = pair;
  return {
    dpi,
    background,
    inks: inksOf(layout),
    tol: job.tol,
    edge: job.edge,
    minpx: job.minpx,
    ignore: ignoredAreas(job.ignore, n, dpi),
    subBoxes: job.providers.length > 0 || SLOTS.some((slot) => job.documents[slot]?.isNativeDXF),
    images: noisyAreas(layout, imageAreas),
    softens: layout.B?.pose.onto !== undefined,
  };
}

export async function comparePair(pair: DrawnPair, job: AnalysisJob): Promise<ComparedPair> {
  const options = optionsFor(pair, job);
  const trusted = job.providers.length === 0 ? trustedThresholds(pair, options) : undefined;
  const closer = trusted && (await runPixelDiff(pair.A, pair.B, { ...options, ...trusted }));
  // Works on the pictures that the closer run gave back, so the two runs must follow one another.
  const diff = await runPixelDiff(closer?.A ?? pair.A, closer?.B ?? pair.B, options);
  return { ...pair, ...diff, options, foundCloser: closer?.regions };
}
