import { decodeUtf8 } from './text';

/** Nothing when the platform lacks the encoding or, with `fatal`, the bytes are not valid in it. */
export function decodeAs(encoding: string, bytes: Uint8Array, options?: { fatal: boolean }): string | undefined {
  try {
    return new TextDecoder(encoding, options).decode(bytes);
  } catch {
    return undefined;
  }
}

const WESTERN = 'windows-1252';
const FIRST_NON_ASCII = 0x80;
/** Most Shift-JIS characters start with a lower byte. */
const FIRST_LATIN = { sign: 0xa0, letter: 0xc0 };
/** As in "4×Ø5" and "90°±1°". */
const SIGN_PAIRS = ['×Ø', '°±'];

/** The last one accepts any byte, so the order decides. */
const TRIAL_ENCODINGS = ['shift_jis', 'gb18030', 'big5', 'euc-kr', WESTERN];

function decodeUtf16(bytes: Uint8Array): string | undefined {
  if (bytes.length < 4) return undefined;
  const [first, second, third, fourth] = bytes;
  if (first === 0xfe && second === 0xff) return decodeAs('utf-16be', bytes);
  const isUnmarkedAscii = first !== 0 && second === 0 && third !== 0 && fourth === 0;
  return (first === 0xff && second === 0xfe) || isUnmarkedAscii ? decodeAs('utf-16le', bytes) : undefined;
}

/** Strict decoding is the slower, and only needed to tell a replacement character in the file from a bad byte. */
function decodeValidUtf8(bytes: Uint8Array): string | undefined {
  const text = decodeUtf8(bytes);
  return text.includes('\ufffd') ? decodeAs('utf-8', bytes, { fatal: true }) : text;
}

const isLike = (pattern: RegExp, byte = 0): boolean => pattern.test(String.fromCharCode(byte));

/**
 * Accents and signs such as ° and Ø stand alone among ASCII, or in twos and threes within a word, and would pass for
 * characters of most Asian encodings. True Asian text comes in longer runs.
 */
function isWesternRun(bytes: Uint8Array, start: number, end: number): boolean {
  const length = end - start;
  if (length === 1) return bytes[start] >= FIRST_LATIN.sign;
  if (length === 2 && SIGN_PAIRS.includes(String.fromCharCode(bytes[start], bytes[start + 1]))) return true;
  // Two bytes that end a word are more likely one character, as in "A向".
  const isShort = length === 3 || (length === 2 && isLike(/[a-z]/i, bytes[end]));
  return (
    isShort && isLike(/\w/, bytes[start - 1]) && bytes.subarray(start, end).every((byte) => byte >= FIRST_LATIN.letter)
  );
}

/** By the majority of the bytes that are not ASCII. */
function looksWestern(bytes: Uint8Array): boolean {
  let evidence = 0;
  for (let start = 0; start < bytes.length; start++) {
    if (bytes[start] < FIRST_NON_ASCII) continue;
    let end = start;
    while (bytes[end] >= FIRST_NON_ASCII) end++;
    evidence += isWesternRun(bytes, start, end) ? end - start : start - end;
    start = end;
  }
  return evidence >= 0;
}

function decodeByTrial(bytes: Uint8Array): string | undefined {
  if (looksWestern(bytes)) return decodeAs(WESTERN, bytes);
  for (const encoding of TRIAL_ENCODINGS) {
    const text = decodeAs(encoding, bytes, { fatal: true });
    if (text !== undefined) return text;
  }
  return undefined;
}

/**
 * The text of a file in whatever encoding it was written. Valid UTF-8 wins over the encoding that the file states: newer
 * ones keep naming a code page they no longer use. Never fails.
 */
export const decodeText = (bytes: Uint8Array, stated = ''): string =>
  decodeUtf16(bytes) ?? decodeValidUtf8(bytes) ?? decodeAs(stated, bytes) ?? decodeByTrial(bytes) ?? decodeUtf8(bytes);
