import { loadSymbolFonts } from '#ui/symbol-fonts';
import { hasDocument } from '../document/state';
import { createBlankDocument } from '../pages/arranging';

/**
 * Loads the fonts that an insert is measured in, and opens a blank sheet when no document is open.
 * Answers false when that sheet could not be opened, which has been reported by then.
 */
export async function prepareToInsert(): Promise<boolean> {
  await loadSymbolFonts();
  if (!hasDocument()) await createBlankDocument();
  return hasDocument();
}
