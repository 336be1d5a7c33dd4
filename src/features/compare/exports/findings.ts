import { isCancellation } from '#core/errors';
import { createRegistry } from '#core/events';
import { type Box, boxesOverlap, type Rect, rectToBox } from '#core/geometry';
import { counted } from '#core/text';
import type { DiffRegion, SheetRaster } from '#engines/raster';
import { yieldToEventLoop } from '#platform/scheduling';
import { qvProgress } from '#ui/progress';
import { comparisonSettled } from '../analysis/activity';
import { withPageAnalysis } from '../analysis/cache';
import type { PageAnalysis, PageResult } from '../analysis/results';
import { recordFailure, recordResult, scanAllPages, unlessCalledOff } from '../analysis/scan';
import { bringUpToDate, requireUpToDate } from '../analysis/up-to-date';
import { compareParams } from '../params';
import { noteOfRegion } from '../sheet-scale';
import { checkSourceFiles } from '../slots/unsaved-sources';
import { CMP, pageCount, type RegionReview } from '../state';

const CHANGED = 'The comparison changed during the export.';

type NumberedRaster = SheetRaster & { n: number };

/** The blacked-out areas of a page, in pixels of its raster. What lies there must not be quoted in an export. */
export const redactedAreaProviders = createRegistry<(page: NumberedRaster) => readonly Rect[]>();

export const REDACTED = '[redacted]';

export const redactedBoxesOn = (page: NumberedRaster): Box[] =>
  redactedAreaProviders.all().flatMap((provider) => provider(page).map(rectToBox));

export const touchesAny = (areas: readonly Box[], rect: Rect): boolean =>
  areas.some((area) => boxesOverlap(area, rectToBox(rect)));

const noteOf = (region: DiffRegion): string => noteOfRegion(region) ?? region.dxfSummary ?? '';

/** Whether what the comparison says of a difference tells of something that is blacked out. */
export function quotesRedacted(page: PageResult, region: DiffRegion): boolean {
  if (noteOf(region) === '') return false;
  const areas = redactedBoxesOn(page);
  return (region.quoted ?? [region]).some((rect) => touchesAny(areas, rect));
}

/** What an export may say about a difference: the reviewer's note, if there is one, else what the comparison says. */
export const exportedNote = (page: PageResult, region: DiffRegion, review?: RegionReview): string =>
  quotesRedacted(page, region) ? REDACTED : review?.note || noteOf(region);

/** Each tells whether something was placed on a page that its report has to show. */
export const markedPageTests = createRegistry<(page: number) => boolean>();

const isPictured = ({ n, regions }: PageResult): boolean =>
  regions.length > 0 || markedPageTests.all().some((isMarked) => isMarked(n));

async function comparePage(n: number, withPicture?: (page: PageAnalysis) => Promise<void>): Promise<void> {
  try {
    await withPageAnalysis(n, async (page) => {
      recordResult(page);
      if (isPictured(page)) await withPicture?.(page);
    });
  } catch (error) {
    if (isCancellation(error)) throw new Error(CHANGED, { cause: error });
    recordFailure(n, error);
  }
}

async function compareEach(
  signal: AbortSignal,
  withPicture?: (page: PageAnalysis) => Promise<void>,
): Promise<PageResult[]> {
  await comparisonSettled();
  signal.throwIfAborted();
  await bringUpToDate();
  await checkSourceFiles();
  const count = pageCount();
  // Without pictures, no page has to wait for the one before it.
  if (!withPicture && CMP.scans.size < count) await scanAllPages();
  signal.throwIfAborted();
  const results: PageResult[] = [];
  for (let n = 1; n <= count; n++) {
    const known = CMP.scans.get(n);
    if (known?.problem !== null || (withPicture && isPictured(known))) {
      qvProgress(`Comparing page ${n} of ${count}`, (n - 1) / count);
      await yieldToEventLoop();
      signal.throwIfAborted();
      await comparePage(n, withPicture);
    }
    const result = CMP.scans.get(n);
    if (!result) throw new Error(CHANGED);
    results.push(result);
  }
  requireUpToDate(results);
  return results;
}

/**
 * The result of every page, comparing those that have none yet: an export never speaks for a page nobody looked at.
 * `withPicture` is lent the pixels of each page that differs or is marked up.
 */
export const compareEveryPage = (withPicture?: (page: PageAnalysis) => Promise<void>): Promise<PageResult[]> =>
  unlessCalledOff((signal) => compareEach(signal, withPicture));

/** For the notice that ends an export; empty when every page was compared. */
export function incompletePages(pages: readonly PageResult[]): string {
  const count = pages.filter(({ problem }) => problem !== null).length;
  return count > 0 ? `${counted(count, 'page')} could not be compared whole` : '';
}

/** A large sheet is compared below the chosen resolution. */
export const lowestDpi = (): number =>
  Math.min(compareParams.dpi, ...[...CMP.scans.values()].map(({ dpi }) => dpi || compareParams.dpi));
