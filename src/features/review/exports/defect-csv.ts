import { type CsvCell, csvBytes, csvFixed, csvQuoted } from '#core/csv';
import { MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { CMP, getEffectiveDpi, pageCount } from '#features/compare';
import { saveFile } from '#ui/save-file';
import type { DefectRecord } from '../checklist/record';
import { DefectState } from '../checklist/state';
import { exportedDefects } from './review-snapshot';

const boxColumns = (unit: string): string[] => ['X', 'Y', 'Width', 'Height'].map((side) => `${side}_${unit}`);

const HEADER = [
  'Defect_ID',
  'Type',
  ...boxColumns('mils'),
  ...boxColumns('mm'),
  'Pixel_Area',
  'Status',
  'Reviewer_Notes',
];

function rowOf({ id, type, x, y, w, h, dpi, pixels, status, note }: DefectRecord): CsvCell[] {
  const inches = [x, y, w, h].map((length) => length / getEffectiveDpi(dpi));
  return [
    id,
    type,
    ...inches.map((length) => csvFixed(length * MILS_PER_INCH, 1)),
    ...inches.map((length) => csvFixed(length * MM_PER_INCH, 3)),
    pixels,
    status,
    csvQuoted(note),
  ];
}

const activeProblem = (): string | null => CMP.scans.get(DefectState._activePage)?.problem ?? null;

/** Without it the table of a page that could not be compared would be that of a clean page. */
function problemRows(): CsvCell[][] {
  const problem = activeProblem();
  if (problem === null) return [];
  const warning: Record<string, CsvCell> = { Type: 'Not compared', Reviewer_Notes: csvQuoted(problem) };
  return [HEADER.map((column) => warning[column])];
}

/** The checklist of the page on screen, measured from the sheet's top left corner. */
export const buildDefectsCSVBytes = (): Uint8Array =>
  csvBytes([HEADER, ...problemRows(), ...exportedDefects(DefectState._activePage).map(rowOf)]);

export function exportDefectsCSV(): Uint8Array {
  const bytes = buildDefectsCSVBytes();
  const { _activePage: page } = DefectState;
  const pages = pageCount();
  const caveats = [
    pages > 1 ? ` It holds page ${page} of ${pages} only.` : '',
    activeProblem() === null ? '' : ' The page could not be compared whole.',
  ];
  void saveFile(
    { name: 'defect_checklist.csv', bytes, filters: [{ name: 'CSV File', extensions: ['csv'] }] },
    { saved: `Exported Defect Checklist to CSV (with IPC English mils & Metric mm).${caveats.join('')}` },
  );
  return bytes;
}
