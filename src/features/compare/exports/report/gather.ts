/*
 * Collects what the comparison report says into one data structure. `compareEveryPage` has to
 * finish first: it settles the results and lends the pixels from which pictures are made on the
 * way, kept by page number. Settings, files, exclusions and reviews are read after that, without
 * another await, so they belong to the same moment. The results go back to the caller beside the
 * content.
 */
import { localDateTime } from '#core/dates';
import { createRegistry } from '#core/events';
import { SLOTS, type Slot } from '#core/slots';
import { counted } from '#core/text';
import { DEFAULT_INK_STYLE, ignoredAreas, placesOf } from '#engines/raster';
import { safeGet } from '#platform/storage';
import { pageTitle } from '../../analysis/providers';
import type { PageAnalysis, PageResult } from '../../analysis/results';
import { compareParams } from '../../params';
import { kindColor } from '../../sheet/markers';
import { describeCalibration, formatRegionBox } from '../../sheet-scale';
import { describeUnsavedSources } from '../../slots/unsaved-sources';
import { CMP, ignoredAreaCount, reviewsByRegion } from '../../state';
import {
  describeAlignment,
  describeCoarseness,
  describeComparedFiles,
  describePageCounts,
  describeSessionSettings,
} from '../conditions';
import { providedExclusions } from '../exclusions';
import { compareEveryPage, exportedNote, lowestDpi } from '../findings';
import { sheetImage } from '../sheet-image';
import type { ReportContent, ReportedPage } from './content';

/** Each answers what a review comes to, in one line. */
export const verdictSources = createRegistry<(pages: readonly PageResult[]) => string>();

/** Enough to read 6-point text of an A3 sheet when the report is zoomed. */
const PICTURE_LIMIT = { width: 3600, height: 3600 };
const PICTURE_QUALITY = 0.85;
const FILES_PER_ROW = 12;

/** Whatever the screen shows, the report shows both revisions, and none of their ink is switched off. */
async function pictureOf(page: PageAnalysis): Promise<Uint8Array> {
  const { tintA, tintB } = CMP;
  const { bytes } = await sheetImage(page, {
    mode: 'paper',
    style: { ...DEFAULT_INK_STYLE, tintA, tintB },
    target: 'report',
    within: PICTURE_LIMIT,
    jpegQuality: PICTURE_QUALITY,
  });
  return bytes;
}

/**
 * Reviews are looked up by a region's index in `page.regions`, so the differences must keep that
 * order. A region without a review is 'Open' and not reviewed. `picture` stays undefined for a
 * page with neither differences nor marks.
 */
function reportedPage(page: PageResult, picture?: Uint8Array): ReportedPage {
  const { n, W, H, dpi, onlyIn, problem } = page;
  const reviews = reviewsByRegion(n);
  const differences = page.regions.map((region, index) => ({
    kind: region.kind,
    boxes: placesOf(region),
    place: formatRegionBox(region),
    note: exportedNote(page, region, reviews.get(index)),
    reviewed: reviews.get(index)?.isCleared ?? false,
    status: reviews.get(index)?.status ?? 'Open',
  }));
  const title = pageTitle(n);
  return { title, W, H, onlyIn, problem, differences, ignored: ignoredAreas(CMP.ignore, n, dpi), picture };
}

/** A few to a row, for a long cell is cut. */
function fileRows(slot: Slot): [string, string][] {
  const files = describeComparedFiles(slot);
  // 30 files make three rows, of 12, 12 and 6 names; no files make no row. Only the first row is
  // labelled, so the others read as its continuation.
  const rows = Array.from({ length: Math.ceil(files.length / FILES_PER_ROW) }, (_, row) =>
    files.slice(row * FILES_PER_ROW, (row + 1) * FILES_PER_ROW).join(', '),
  );
  return rows.map((names, row) => [row === 0 ? `Rev ${slot} files` : '', names]);
}

function describeSettings(): string {
  const { dpi, tol, minpx, edge } = compareParams;
  // `lowestDpi` never exceeds the chosen value. At 300 dpi with one sheet compared at 200, this
  // reads "300 dpi (large sheets down to 200)"; when they are equal, the bracket is dropped.
  const lowest = lowestDpi();
  const resolution = lowest < dpi ? `${dpi} dpi (large sheets down to ${lowest})` : `${dpi} dpi`;
  return `${resolution}, colour tolerance ${tol}, at least ${minpx} px a cell, edge radius ${edge} px`;
}

export async function gatherReport(): Promise<{ content: ReportContent; results: PageResult[] }> {
  const pictures = new Map<number, Uint8Array>();
  // The picture has to be encoded before this callback ends, as the pixels are only lent. An error
  // here that is not a cancellation is recorded by `comparePage` as that page's failure, and the
  // loop goes on to the next page.
  const results = await compareEveryPage(async (page) => {
    pictures.set(page.n, await pictureOf(page));
  });
  const exclusions = providedExclusions();
  const areas = ignoredAreaCount() > 0 ? [`${counted(ignoredAreaCount(), 'area')} left out of the comparison`] : [];
  const unsaved = describeUnsavedSources();
  // The row's own label says 'Passed over', so the prefix would appear twice. If nothing remains,
  // the row is left out.
  const coarseness = describeCoarseness().replace('Passed over: ', '');
  const content: ReportContent = {
    names: { ...CMP.names },
    particulars: [
      ...SLOTS.flatMap(fileRows),
      ...(unsaved.length > 0 ? [['Not saved', unsaved.join(' ')] satisfies [string, string]] : []),
      ['Date', localDateTime(new Date())],
      ['Reviewer', safeGet('author') || 'Lead Review Engineer'],
      ...verdictSources.all().map((describe): [string, string] => ['Disposition', describe(results)]),
      ['Settings', [describeSettings(), ...describePageCounts(), ...describeSessionSettings()].join('; ')],
      ...(coarseness ? [['Passed over', coarseness] satisfies [string, string]] : []),
      ['Alignment', describeAlignment().join('; ') || 'None'],
      ...describeCalibration().map((scale): [string, string] => ['Scale', scale]),
      ['Ignored', [...areas, ...exclusions].join('; ') || 'Nothing'],
    ],
    exclusions,
    kindColors: { r: kindColor('r'), a: kindColor('a'), c: kindColor('c') },
    pages: results.map((page) => reportedPage(page, pictures.get(page.n))),
  };
  return { content, results };
}
