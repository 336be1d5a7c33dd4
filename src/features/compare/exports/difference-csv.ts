/*
 * Turns the results of all pages into a CSV file with one row per difference. saveDifferenceCsv
 * has the pages compared, rowsOf makes the rows of each page, and COLUMNS supplies both the
 * headings and the cell of each column.
 */
import { type CsvCell, type CsvColumns, csvBytes, csvFixed, csvRow, sparseCsvRow } from '#core/csv';
import type { Rect } from '#core/geometry';
import { MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { type DiffRegion, KIND_LABELS } from '#engines/raster';
import { whileBusy } from '#ui/progress';
import type { PageResult } from '../analysis/results';
import { regionInches } from '../sheet-scale';
import { hasPair, type RegionReview, reviewsByRegion } from '../state';
import { setCompareStatus } from '../status';
import { compareEveryPage, exportedNote, incompletePages } from './findings';
import { namedAfterRevA, saveExport } from './save-export';

interface Row {
  page: PageResult;
  region: DiffRegion;
  index: number;
  review?: RegionReview;
}

/**
 * Takes one side of the region's box in inches and converts it: 0.5 inch becomes 12.7 here and 500
 * in the mil columns.
 */
const mm =
  (side: keyof Rect) =>
  ({ region }: Row) =>
    csvFixed(regionInches(region, side) * MM_PER_INCH, 2);
const mils =
  (side: keyof Rect) =>
  ({ region }: Row) =>
    csvFixed(regionInches(region, side) * MILS_PER_INCH, 1);

/**
 * The keys are written out as the heading row, so renaming or reordering them changes the file's
 * format.
 */
const COLUMNS = {
  Page: ({ page }) => page.n,
  Number: ({ index }) => index + 1,
  Type: ({ region }) => KIND_LABELS[region.kind],
  'X (mm)': mm('x'),
  'Y (mm)': mm('y'),
  'Width (mm)': mm('w'),
  'Height (mm)': mm('h'),
  'X (mil)': mils('x'),
  'Y (mil)': mils('y'),
  'Width (mil)': mils('w'),
  'Height (mil)': mils('h'),
  // A region without a review record reads "No", as does one whose review is not cleared.
  Reviewed: ({ review }) => (review?.isCleared ? 'Yes' : 'No'),
  Layer: ({ region }) => region.dxfLayer,
  Note: ({ page, region, review }) => exportedNote(page, region, review),
} satisfies CsvColumns<Row>;

/**
 * Reviews are looked up by the region's index from 0, while the Number column shows it from 1.
 */
function rowsOf(page: PageResult): CsvCell[][] {
  const reviews = reviewsByRegion(page.n);
  const rows = page.regions.map((region, index) =>
    csvRow(COLUMNS, { page, region, index, review: reviews.get(index) }),
  );
  if (page.problem === null) return rows;
  // A page with a problem gets a row of its own ahead of whatever regions were found, so it cannot
  // pass for a page without differences.
  return [sparseCsvRow(COLUMNS, { Page: page.n, Type: 'Not compared', Note: page.problem }), ...rows];
}

/** Saves every difference of every page, one to a row. */
export async function saveDifferenceCsv(): Promise<void> {
  if (!hasPair()) {
    setCompareStatus('Compare two PDFs first.');
    return;
  }
  const pages = await whileBusy(compareEveryPage);
  const bytes = csvBytes([Object.keys(COLUMNS), ...pages.flatMap(rowsOf)], '\n');
  await saveExport(namedAfterRevA('differences.csv'), bytes, incompletePages(pages));
}
