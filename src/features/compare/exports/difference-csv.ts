import { type CsvCell, csvBytes, csvFixed } from '#core/csv';
import { MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { KIND_LABELS } from '#engines/raster';
import { whileBusy } from '#ui/progress';
import type { PageResult } from '../analysis/results';
import { getEffectiveDpi } from '../sheet-scale';
import { hasPair, reviewedOn } from '../state';
import { setCompareStatus } from '../status';
import { compareEveryPage, exportedNote, incompletePages } from './findings';
import { namedAfterRevA, saveExport } from './save-export';

const boxColumns = (unit: string): string[] => ['X', 'Y', 'Width', 'Height'].map((side) => `${side} (${unit})`);

const HEADER = ['Page', 'Number', 'Type', ...boxColumns('mm'), ...boxColumns('mil'), 'Reviewed', 'Layer', 'Note'];

function rowsOf(page: PageResult): CsvCell[][] {
  const cleared = reviewedOn(page.n);
  const rows = page.regions.map((region, index): CsvCell[] => {
    const inches = [region.x, region.y, region.w, region.h].map((pixels) => pixels / getEffectiveDpi(region.dpi));
    return [
      page.n,
      index + 1,
      KIND_LABELS[region.kind],
      ...inches.map((length) => csvFixed(length * MM_PER_INCH, 2)),
      ...inches.map((length) => csvFixed(length * MILS_PER_INCH, 1)),
      cleared.has(index) ? 'Yes' : 'No',
      region.dxfLayer,
      exportedNote(page, region),
    ];
  });
  if (page.problem === null) return rows;
  const warning: Record<string, CsvCell> = { Page: page.n, Type: 'Not compared', Note: page.problem };
  return [HEADER.map((column) => warning[column]), ...rows];
}

/** Saves every difference of every page, one to a row; positions count from the sheet's top left corner. */
export async function saveDifferenceCsv(): Promise<void> {
  if (!hasPair()) {
    setCompareStatus('Compare two PDFs first.');
    return;
  }
  const pages = await whileBusy(compareEveryPage);
  const bytes = csvBytes([HEADER, ...pages.flatMap(rowsOf)], '\n');
  await saveExport(namedAfterRevA('differences.csv'), bytes, incompletePages(pages));
}
