import { type CsvCell, type CsvColumns, csvBytes, csvFixed, csvQuoted, csvRow, sparseCsvRow } from '#core/csv';
import type { Rect } from '#core/geometry';
import { MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { CMP, pageCount, regionInches } from '#features/compare';
import { saveFile } from '#ui/save-file';
import type { DefectRecord } from '../checklist/record';
import { DefectState } from '../checklist/state';
import { exportedDefects } from './review-snapshot';

const mils = (side: keyof Rect) => (record: DefectRecord) => csvFixed(regionInches(record, side) * MILS_PER_INCH, 1);
const mm = (side: keyof Rect) => (record: DefectRecord) => csvFixed(regionInches(record, side) * MM_PER_INCH, 3);

const COLUMNS = {
  Defect_ID: ({ id }) => id,
  Type: ({ type }) => type,
  X_mils: mils('x'),
  Y_mils: mils('y'),
  Width_mils: mils('w'),
  Height_mils: mils('h'),
  X_mm: mm('x'),
  Y_mm: mm('y'),
  Width_mm: mm('w'),
  Height_mm: mm('h'),
  Pixel_Area: ({ pixels }) => pixels,
  Status: ({ status }) => status,
  Reviewer_Notes: ({ note }) => csvQuoted(note),
} satisfies CsvColumns<DefectRecord>;

/** A table of one page needs no column for it. */
const columns = (): CsvColumns<DefectRecord> => (pageCount() > 1 ? { ...COLUMNS, Page: ({ page }) => page } : COLUMNS);

const listedPages = (): number[] =>
  pageCount() > 1 ? Array.from({ length: pageCount() }, (_, index) => index + 1) : [DefectState._activePage];

/** A scan may still be on its way to a page. */
function problemOn(page: number): string | null {
  const result = CMP.scans.get(page);
  return result || pageCount() < 2 ? (result?.problem ?? null) : 'The page has not been compared yet.';
}

/** Without the first row the table of a page that could not be compared would be that of a clean page. */
function rowsOf(page: number): CsvCell[][] {
  const problem = problemOn(page);
  const cells = { Type: 'Not compared', Reviewer_Notes: csvQuoted(problem ?? ''), Page: page };
  const rows = exportedDefects(page).map((record) => csvRow(columns(), record));
  return problem === null ? rows : [sparseCsvRow(columns(), cells), ...rows];
}

/** The checklist of every page. */
export const buildDefectsCSVBytes = (): Uint8Array =>
  csvBytes([Object.keys(columns()), ...listedPages().flatMap(rowsOf)]);

export function exportDefectsCSV(): Uint8Array {
  const bytes = buildDefectsCSVBytes();
  const incomplete = listedPages().filter((page) => problemOn(page) !== null);
  const caveat = incomplete.length > 0 ? ` Not compared whole: page ${incomplete.join(', ')}.` : '';
  void saveFile(
    { name: 'defect_checklist.csv', bytes, filters: [{ name: 'CSV File', extensions: ['csv'] }] },
    { saved: `Exported Defect Checklist to CSV (with IPC English mils & Metric mm).${caveat}` },
  );
  return bytes;
}
