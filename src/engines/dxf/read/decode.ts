import { decodeUtf8 } from '#core/text';
import { decodeAs } from '../text/encodings';

export type DXFSource = string | Uint8Array | ArrayBuffer | null;

const HEADER_BYTES = 16_384;

const CODE_PAGES = new Map([
  ['ANSI_932', 'shift_jis'],
  ['DOS932', 'shift_jis'],
  ['SJIS', 'shift_jis'],
  ['ANSI_936', 'gb18030'],
  ['GB2312', 'gb18030'],
  ['GBK', 'gb18030'],
  ['ANSI_950', 'big5'],
  ['BIG5', 'big5'],
  ['ANSI_949', 'euc-kr'],
  ['KSC5601', 'euc-kr'],
  ['DOS866', 'ibm866'],
  ['ISO8859-1', 'windows-1252'],
  ['ISO8859-2', 'iso-8859-2'],
  ['ISO8859-5', 'iso-8859-5'],
  ['ANSI_874', 'windows-874'],
  ['ANSI_1250', 'windows-1250'],
  ['ANSI_1251', 'windows-1251'],
  ['ANSI_1252', 'windows-1252'],
  ['ANSI_1253', 'windows-1253'],
  ['ANSI_1254', 'windows-1254'],
  ['ANSI_1255', 'windows-1255'],
  ['ANSI_1256', 'windows-1256'],
  ['ANSI_1257', 'windows-1257'],
  ['ANSI_1258', 'windows-1258'],
]);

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

function decodeByCodePage(bytes: Uint8Array): string | undefined {
  const header = decodeAs('ascii', bytes.subarray(0, HEADER_BYTES)) ?? '';
  const codePage = /\$DWGCODEPAGE\s+\d+\s+([\w-]+)/i.exec(header)?.[1] ?? '';
  const encoding = CODE_PAGES.get(codePage.toUpperCase());
  return encoding ? decodeAs(encoding, bytes) : undefined;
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

/** Valid UTF-8 wins over the header: newer files keep naming a code page they no longer use. Never fails. */
export function decodeDXFBytes(source?: DXFSource): string {
  if (!source) return '';
  if (typeof source === 'string') return source;
  const bytes = source instanceof Uint8Array ? source : new Uint8Array(source);
  return (
    decodeUtf16(bytes) ?? decodeValidUtf8(bytes) ?? decodeByCodePage(bytes) ?? decodeByTrial(bytes) ?? decodeUtf8(bytes)
  );
}
