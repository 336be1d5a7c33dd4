import type { PDFFont } from '@cantoo/pdf-lib';
import { DEFAULT_FAMILY } from './catalog';

/** The only families that go into a PDF as real text. By weight and slant: plain, bold, italic, both. */
const FACES = {
  Helvetica: ['Helvetica', 'Helvetica-Bold', 'Helvetica-Oblique', 'Helvetica-BoldOblique'],
  Times: ['Times-Roman', 'Times-Bold', 'Times-Italic', 'Times-BoldItalic'],
  Courier: ['Courier', 'Courier-Bold', 'Courier-Oblique', 'Courier-BoldOblique'],
} as const;

type StandardFamily = keyof typeof FACES;

const isListed = (family: string): family is StandardFamily => Object.hasOwn(FACES, family);

export const isStandardFamily = (family: string | undefined): boolean => isListed(family || DEFAULT_FAMILY);

/** The PDF base-font name of a family's face; any other family takes Helvetica's. */
export function standardFace(family = DEFAULT_FAMILY, style: { bold?: boolean; italic?: boolean } = {}): string {
  const faces = FACES[isListed(family) ? family : DEFAULT_FAMILY];
  return faces[(style.bold ? 1 : 0) + (style.italic ? 2 : 0)];
}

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
