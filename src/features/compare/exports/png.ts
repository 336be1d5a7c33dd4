import { whileBusy } from '#ui/progress';
import { bringUpToDate } from '../analysis/up-to-date';
import { CMP } from '../state';
import { setCompareStatus } from '../status';
import { saveExport } from './save-export';
import { sheetImage } from './sheet-image';

/** Saves the page on screen at its full resolution, with its markers and markups. */
export async function savePng(): Promise<void> {
  await whileBusy(bringUpToDate);
  const page = CMP.cur;
  if (!page) {
    setCompareStatus('Compare two PDFs first.');
    return;
  }
  const { bytes } = await whileBusy(() => sheetImage(page, { markers: true }));
  await saveExport(`tavrick_page${page.n}.png`, bytes, page.problem ? 'the page could not be compared whole' : '');
}
