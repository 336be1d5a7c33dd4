import type { PDFFont } from '@cantoo/pdf-lib';

type EncodingFont = Pick<PDFFont, 'getCharacterSet'>;

const characterSets = new WeakMap<EncodingFont, ReadonlySet<number | undefined>>();

function canEncode(font: EncodingFont, character: string): boolean {
  const known = characterSets.get(font) ?? new Set(font.getCharacterSet());
  characterSets.set(font, known);
  return known.has(character.codePointAt(0));
}

/** Line breaks are not tested. */
export const canEncodeAll = (font: EncodingFont, text: string): boolean =>
  [...text.replace(/[\r\n]/g, '')].every((character) => canEncode(font, character));

/** Every character the font lacks becomes "?"; line feeds stay. */
export const safeText = (font: EncodingFont, text: string): string =>
  [...text].map((character) => (character === '\n' || canEncode(font, character) ? character : '?')).join('');
