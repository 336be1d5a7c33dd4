import { SYMBOL_FONT } from '#core/symbol-font';

/** Each list ends in its generic family. Metric-compatible free faces stand in where the named one is not installed. */
const FACES: Readonly<Record<string, string>> = {
  Helvetica: 'Helvetica, Arial, Segoe UI, sans-serif',
  Arial: 'Arial, Helvetica, Liberation Sans, sans-serif',
  'Arial Narrow': 'Arial Narrow, Liberation Sans Narrow, Arial, sans-serif',
  'Arial Black': 'Arial Black, Archivo Black, Arial, sans-serif',
  Calibri: 'Calibri, Carlito, Segoe UI, Arial, sans-serif',
  'Calibri Light': 'Calibri Light, Calibri, Carlito, Segoe UI, sans-serif',
  Aptos: 'Aptos, Segoe UI, Calibri, Arial, sans-serif',
  'Segoe UI': 'Segoe UI, Selawik, Tahoma, Arial, sans-serif',
  'Segoe UI Semibold': 'Segoe UI Semibold, Segoe UI, Selawik, Arial, sans-serif',
  Verdana: 'Verdana, DejaVu Sans, Tahoma, sans-serif',
  Tahoma: 'Tahoma, Verdana, DejaVu Sans Condensed, sans-serif',
  'Trebuchet MS': 'Trebuchet MS, Fira Sans, Tahoma, sans-serif',
  'Century Gothic': 'Century Gothic, URW Gothic, Futura, sans-serif',
  Candara: 'Candara, Optima, Calibri, sans-serif',
  Corbel: 'Corbel, Calibri, Carlito, sans-serif',
  'Franklin Gothic Medium': 'Franklin Gothic Medium, Libre Franklin, Arial, sans-serif',
  'Gill Sans MT': 'Gill Sans MT, Gill Sans, Calibri, sans-serif',
  Bahnschrift: 'Bahnschrift, DIN Alternate, D-DIN, Segoe UI, sans-serif',
  Impact: 'Impact, Haettenschweiler, Anton, Arial Black, sans-serif',
  Times: 'Times New Roman, Times, Georgia, serif',
  Cambria: 'Cambria, Caladea, Georgia, serif',
  'Cambria Math': 'Cambria Math, Cambria, Latin Modern Math, STIX Two Math, Times New Roman, serif',
  Georgia: 'Georgia, Gelasio, Times New Roman, serif',
  Garamond: 'Garamond, EB Garamond, Georgia, serif',
  Palatino: 'Palatino Linotype, Palatino, Book Antiqua, P052, serif',
  'Book Antiqua': 'Book Antiqua, Palatino Linotype, Palatino, P052, serif',
  'Bookman Old Style': 'Bookman Old Style, URW Bookman, Georgia, serif',
  Constantia: 'Constantia, Cambria, Georgia, serif',
  Baskerville: 'Baskerville, Baskerville Old Face, Libre Baskerville, serif',
  Didot: 'Didot, Bodoni MT, GFS Didot, serif',
  'Bodoni MT': 'Bodoni MT, Bodoni 72, Didot, serif',
  Rockwell: 'Rockwell, Roboto Slab, Georgia, serif',
  Courier: 'Courier New, Courier, monospace',
  Consolas: 'Consolas, Menlo, DejaVu Sans Mono, monospace',
  'Cascadia Code': 'Cascadia Code, Cascadia Mono, Consolas, monospace',
  'Cascadia Mono': 'Cascadia Mono, Cascadia Code, Consolas, monospace',
  'Lucida Console': 'Lucida Console, Monaco, DejaVu Sans Mono, monospace',
  Monaco: 'Monaco, Menlo, Consolas, monospace',
  'OCR A Extended': 'OCR A Extended, OCR A Std, OCRA, Consolas, monospace',
  ISOCPEUR: 'ISOCPEUR, ISOCTEUR, Consolas, Segoe UI, monospace',
  'Brush Script MT': 'Brush Script MT, Brush Script Std, Segoe Script, cursive',
  'Segoe Script': 'Segoe Script, Bradley Hand, Lucida Handwriting, cursive',
  'Segoe Print': 'Segoe Print, Bradley Hand, Comic Sans MS, cursive',
  'Lucida Handwriting': 'Lucida Handwriting, Segoe Script, Z003, cursive',
  'Comic Sans MS': 'Comic Sans MS, Comic Neue, Chalkboard SE, cursive',
  'Copperplate Gothic': 'Copperplate Gothic Light, Copperplate, Georgia, serif',
  Papyrus: 'Papyrus, fantasy, serif',
  'Noto Sans JP': 'Noto Sans JP, Hiragino Sans, Yu Gothic, Meiryo, MS PGothic, sans-serif',
  Meiryo: 'Meiryo, Yu Gothic, Noto Sans JP, Noto Sans CJK JP, sans-serif',
  'Yu Gothic': 'Yu Gothic, Meiryo, Noto Sans JP, Noto Sans CJK JP, sans-serif',
  'Noto Sans SC': 'Noto Sans SC, Noto Sans CJK SC, Microsoft YaHei, PingFang SC, sans-serif',
  'Microsoft YaHei': 'Microsoft YaHei, PingFang SC, Noto Sans SC, Noto Sans CJK SC, sans-serif',
  'Noto Sans TC': 'Noto Sans TC, Noto Sans CJK TC, Microsoft JhengHei, PingFang TC, sans-serif',
  'Noto Sans KR': 'Noto Sans KR, Noto Sans CJK KR, Malgun Gothic, Apple SD Gothic Neo, sans-serif',
  'Malgun Gothic': 'Malgun Gothic, Noto Sans KR, Noto Sans CJK KR, sans-serif',
  'Noto Sans Tamil': 'Noto Sans Tamil, Nirmala UI, Latha, sans-serif',
  'Noto Sans Devanagari': 'Noto Sans Devanagari, Nirmala UI, Mangal, Kohinoor Devanagari, sans-serif',
  'Noto Sans Bengali': 'Noto Sans Bengali, Nirmala UI, Vrinda, sans-serif',
  'Noto Sans Gujarati': 'Noto Sans Gujarati, Nirmala UI, Shruti, sans-serif',
  'Noto Sans Gurmukhi': 'Noto Sans Gurmukhi, Nirmala UI, Raavi, sans-serif',
  'Noto Sans Kannada': 'Noto Sans Kannada, Nirmala UI, Tunga, sans-serif',
  'Noto Sans Malayalam': 'Noto Sans Malayalam, Nirmala UI, Kartika, sans-serif',
  'Noto Sans Oriya': 'Noto Sans Oriya, Nirmala UI, Kalinga, sans-serif',
  'Noto Sans Telugu': 'Noto Sans Telugu, Nirmala UI, Gautami, sans-serif',
  'Noto Sans Thai': 'Noto Sans Thai, Leelawadee UI, Thonburi, Tahoma, sans-serif',
  'Noto Sans Hebrew': 'Noto Sans Hebrew, Arial Hebrew, Segoe UI, Arial, sans-serif',
  'Noto Sans Arabic': 'Noto Sans Arabic, Geeza Pro, Segoe UI, Tahoma, sans-serif',
};

const quoted = (name: string): string => `"${name.replace(/["\\]/g, '')}"`;

const toStack = (faces: string): string =>
  faces
    .split(', ')
    .map((face) => (face.includes(' ') ? quoted(face) : face))
    .join(', ');

export const DEFAULT_FAMILY = 'Helvetica';

export const FONT_STACKS: ReadonlyMap<string, string> = new Map(
  Object.entries(FACES).map(([family, faces]) => [family, toStack(faces)]),
);

/** Follows every stack, so that text in any script shows. */
export const MULTILINGUAL_FALLBACK_FONTS = toStack(
  'Noto Sans, Noto Sans JP, Noto Sans SC, Noto Sans TC, Noto Sans KR, Noto Sans Arabic, Noto Sans Hebrew, ' +
    'Noto Sans Thai, Noto Sans Bengali, Noto Sans Devanagari, Noto Sans Gujarati, Noto Sans Gurmukhi, ' +
    'Noto Sans Kannada, Noto Sans Malayalam, Noto Sans Oriya, Noto Sans Tamil, Noto Sans Telugu, Hiragino Sans, ' +
    'Yu Gothic, Meiryo, Microsoft YaHei, PingFang SC, Microsoft JhengHei, Malgun Gothic, Nirmala UI, Segoe UI, ' +
    'Arial, sans-serif',
);

/** The CSS font-family list of a catalogue family or of a font the user loaded. */
export function cssFam(family?: string): string {
  const name = family || DEFAULT_FAMILY;
  const stack = FONT_STACKS.get(name) ?? `${quoted(name)}, Helvetica, Arial, sans-serif`;
  return `${stack}, ${MULTILINGUAL_FALLBACK_FONTS}, ${SYMBOL_FONT}`;
}
