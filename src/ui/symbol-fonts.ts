import { createEvent } from '#core/events';
import { SYMBOL_FONT } from '#core/symbol-font';
import './symbol-fonts.css';

const FONTS = [`1em ${SYMBOL_FONT}`, '1em "STIX Two Math"', 'italic 1em "STIX Two Math"'];
/** Has a character in the range of every face. */
const SAMPLE = 'xΩ⌀';

/** The page's text follows a late font by itself; what was measured or painted on a canvas has to be done again. */
export const fontsArrived = createEvent();

/** A canvas does not wait for a font, so this comes before any painting that is kept. It never holds up a save by failing. */
export async function loadSymbolFonts(): Promise<void> {
  if (FONTS.every((font) => document.fonts.check(font, SAMPLE))) return;
  await Promise.allSettled(FONTS.map((font) => document.fonts.load(font, SAMPLE)));
  fontsArrived.emit();
}

export function initSymbolFonts(): void {
  document.fonts.addEventListener('loadingdone', () => fontsArrived.emit());
}
