import { loadSymbolFonts } from '#ui/symbol-fonts';
import { services } from '../document/services';
import { hasDocument } from '../document/state';

/**
 * Loads the fonts that an insert is measured in, and opens a blank sheet when no document is open.
 * Answers false when that sheet could not be opened, which has been reported by then.
 */
export async function prepareToInsert(): Promise<boolean> {
  await loadSymbolFonts();
  if (!hasDocument()) await services.createBlankDocument?.();
  return hasDocument();
}
