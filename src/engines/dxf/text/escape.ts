const TRANSLITERATIONS = new Map([
  ['\u03a9', 'Ohm'],
  ['\u2126', 'Ohm'],
  ['\u00b5', 'u'],
  ['\u03bc', 'u'],
  ['Δ', 'Delta '],
  ['⌀', '%%c'],
  ['°', '%%d'],
  ['±', '%%p'],
  ['×', 'x'],
  ['÷', '/'],
  ['≤', '<='],
  ['≥', '>='],
  ['✓', 'OK'],
  ['✗', 'X'],
  ['→', '->'],
  ['↔', '<->'],
  ['·', '-'],
]);

const isControl = (character: string): boolean => character < ' ' || character === '\x7f';

/** One line, with the engineering symbols that plain fonts lack spelled out. Letters of any script stay. */
export function sanitizeAsciiDXFText(text?: string | number | null): string {
  return String(text ?? '')
    .replace(/[\r\n]+/g, ' ')
    .replace(/[^ -~]/g, (character) => TRANSLITERATIONS.get(character) ?? (isControl(character) ? '' : character));
}

/** One line as it was typed. Only the signs that every CAD font has under a code are written as such. */
export const singleLine = (text?: string | null): string =>
  String(text ?? '')
    .replace(/[\r\n]+/g, ' ')
    .replace(/[⌀°±\p{Cc}]/gu, (character) => TRANSLITERATIONS.get(character) ?? '');

export const decodeUnicodeEscapes = (text: string): string =>
  text.replace(/\\U\+([\da-f]{4})/gi, (_sequence, digits: string) => String.fromCharCode(Number.parseInt(digits, 16)));

/** For DXF versions that are not UTF-8. A character beyond U+FFFF becomes its two surrogates. */
export const encodeUnicodeEscapes = (text: string): string =>
  text.replace(/[\u0080-\uffff]/g, (unit) => `\\U+${unit.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`);

/** Keeps backslashes, braces and carets from being taken for formatting. */
export const escapeFormatting = (text: string): string => text.replace(/[\\{}]/g, '\\$&').replaceAll('^', '^ ');
