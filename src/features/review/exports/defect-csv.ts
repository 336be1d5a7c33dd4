import { type CsvCell, type CsvColumns, csvBytes, csvFixed, csvQuoted, csvRow, sparseCsvRow } from '#core/csv';
import type { Rect } from '#core/geometry';
import { MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { CMP, namedAfterRevA, pageCount, regionInches } from '#features/compare';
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

const activeProblem = (): string | null => CMP.scans.get(DefectState._activePage)?.problem ?? null;

/** Without it the table of a page that could not be compared would be that of a clean page. */
function problemRows(): CsvCell[][] {
  const problem = activeProblem();
  if (problem === null) return [];
  return [sparseCsvRow(COLUMNS, { Type: 'Not compared', Reviewer_Notes: csvQuoted(problem) })];
}

/** The checklist of the page on screen, measured from the sheet's top left corner. */
export const buildDefectsCSVBytes = (): Uint8Array =>
  csvBytes([
    Object.keys(COLUMNS),
    ...problemRows(),
    ...exportedDefects(DefectState._activePage).map((record) => csvRow(COLUMNS, record)),
  ]);

export function exportDefectsCSV(): Uint8Array {
  const bytes = buildDefectsCSVBytes();
  const { _activePage: page } = DefectState;
  const pages = pageCount();
  const caveats = [
    pages > 1 ? ` It holds page ${page} of ${pages} only.` : '',
    activeProblem() === null ? '' : ' The page could not be compared whole.',
  ];
  void saveFile(
    { name: namedAfterRevA('defect_checklist.csv'), bytes, filters: [{ name: 'CSV File', extensions: ['csv'] }] },
    { saved: `Exported Defect Checklist to CSV (with IPC English mils & Metric mm).${caveats.join('')}` },
  );
  return bytes;
}
