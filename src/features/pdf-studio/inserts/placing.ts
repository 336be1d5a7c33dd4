import { whileBusy } from '#ui/progress';
import { loadSymbolFonts } from '#ui/symbol-fonts';
import { hasDocument } from '../document/state';
import { createBlankDocument } from '../pages/arranging';

/**
 * Loads the fonts that an insert is measured in, and opens a blank sheet when no document is open. Behind the veil, so
 * that the insert lands on the page it was meant for.
 * Answers false when that sheet could not be opened, which has been reported by then.
 */
export async function prepareToInsert(): Promise<boolean> {
  await whileBusy(loadSymbolFonts);
  if (!hasDocument()) await createBlankDocument();
  return hasDocument();
}
