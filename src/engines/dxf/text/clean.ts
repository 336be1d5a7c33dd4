import { decodeAs } from '#core/encodings';
import type { TextEntity } from '../model/entities';
import { decodeUnicodeEscapes } from './escape';
import { spellOutSigns } from './gdt-font';

/** By the digit of a `\M+` escape, from 1. */
const MULTIBYTE_ENCODINGS = ['shift_jis', 'big5', 'euc-kr', 'euc-kr', 'gb18030'];

/** Tab, line feed, carriage return, and the caret itself. Other programs write any other caret as it stands. */
const CARET_CODES: Record<string, string> = { I: ' ', J: '\n', M: '', ' ': '^' };

// Unicode non-characters hold the place of what the formatting rules must not touch.
const LITERALS = '\\{}';
const PLACEHOLDERS = '\ufdd0\ufdd1\ufdd2';
const STACK_START = '\ufdd3';

/** A fraction or a pair of deviations. One that never ends must not be looked for beyond the next. */
export const STACK = String.raw`\\S((?:(?!\\S)[^;^#/])*)[#/^]((?:(?!\\S)[^;])*);`;
const STACKS = new RegExp(STACK, 'gi');

function decodeMultibyteEscapes(text: string): string {
  return text.replace(/\\M\+([1-5])([\da-f]{4})/gi, (sequence, encoding: string, digits: string) => {
    const code = Number.parseInt(digits, 16);
    return decodeAs(MULTIBYTE_ENCODINGS[Number(encoding) - 1], Uint8Array.of(code >> 8, code & 0xff)) ?? sequence;
  });
}

function flattenStack(_code: string, top: string, bottom: string): string {
  const flat = [top.trim(), bottom.trim()].filter(Boolean).join('/');
  return flat && STACK_START + flat;
}

function stripFormatting(text: string): string {
  return (
    text
      .replace(/\\([\\{}])/g, (_code, literal: string) => PLACEHOLDERS[LITERALS.indexOf(literal)])
      .replaceAll('\\P', '\n')
      .replaceAll('\\~', ' ')
      .replace(STACKS, flattenStack)
      .replace(/\\[fFHWTQACcp][^;\\]*;/g, '')
      .replace(/\\[LOK]|[{}]/gi, '')
      // Without the blank, one and a half would read as eleven halves.
      .replace(/(\d?)\ufdd3/g, (_mark, digit: string) => digit && `${digit} `)
      .replace(/[\ufdd0-\ufdd2]/g, (placeholder) => LITERALS[PLACEHOLDERS.indexOf(placeholder)])
  );
}

/** The signs that people type as codes. */
export const resolvePercentCodes = (text: string): string =>
  text
    .replace(/%%c/gi, '⌀')
    .replace(/%%d/gi, '°')
    .replace(/%%p/gi, '±')
    .replace(/%%[uok]/gi, '')
    .replaceAll('%%%', '%');

/** Stacks go first: their caret is a separator, also before a fit such as J6. */
const resolveControlCodes = (text: string): string =>
  resolvePercentCodes(text.replace(/\^([IJM ])/g, (_code, letter: string) => CARET_CODES[letter]));

/** The plain text that a raw text value shows: escapes decoded, formatting dropped, lines separated by line feeds. */
export function cleanDXFText(raw?: string | null): string {
  if (!raw) return '';
  if (!/[\\{}%^]/.test(raw)) return raw.trim();
  return resolveControlCodes(stripFormatting(spellOutSigns(decodeMultibyteEscapes(decodeUnicodeEscapes(raw))))).trim();
}

/** The same for multi-line text, whose column break starts a new line here. In a single line `\N` is no code. */
export const cleanParagraph = (raw?: string): string =>
  cleanDXFText(raw?.replace(/\\./g, (code) => (code === '\\N' ? '\\P' : code)));

/** A single line has no formatting: its backslashes and braces stand for themselves. */
const cleanLine = (raw: string): string =>
  (/[\\%^]/.test(raw) ? resolveControlCodes(decodeMultibyteEscapes(decodeUnicodeEscapes(raw))) : raw).trim();

/** What a text shows before anybody edits it. */
export function textAsRead({ rawText = '', isMText, usesGdtFont }: Partial<TextEntity>): string {
  const value = usesGdtFont ? spellOutSigns(rawText, true) : rawText;
  return isMText ? cleanParagraph(value) : cleanLine(value);
}

/** The value as it was read, with its symbols and formatting, unless the wording has been edited since. */
export const uneditedValue = (text: TextEntity): string | undefined =>
  textAsRead(text) === text.text ? text.rawText : undefined;
