/** Tells compressed streams that are cut short or corrupt. The renderer draws what it can of them and says nothing. */
import { inflateSync } from 'fflate';

const ZLIB_HEADER_BYTES = 2;
const CHECKSUM_BYTES = 4;
const ADLER_MODULUS = 65521;
/** What a writer leaves at the end when it flushes its compressor and never closes it. */
const FLUSH_MARK = 0x0000ffff;
/** A line end or some padding may be counted as part of a stream. */
const PADDING_BYTES = 4;
/** The dictionary of a page's content is short; that of a form may list many resources. */
const DICTIONARY_REACH = 8192;
const [CARRIAGE_RETURN, LINE_FEED] = [0x0d, 0x0a];

const DEFLATED = /\/Filter\s*\[?\s*\/Fl/;
/** Written as text, and compressed under that. Such a file has to be parsed. */
const ARMOURED = /\/Filter\s*\[\s*\/(?:ASCII85Decode|A85|ASCIIHexDecode|AHx)\s*\/Fl/;
const NOT_CONTENT = /\/Subtype\s*\/(?:Image|Type1C|CIDFontType0C)|\/Length1|\/Type\s*\/(?:ObjStm|XRef|EmbeddedFile)/;
const DIRECT_LENGTH = /\/Length\s+(\d+)\s*[/>]/;

const latin1 = (bytes: Uint8Array): string => new TextDecoder('latin1').decode(bytes);

function adler32(bytes: Uint8Array): number {
  let [low, high] = [1, 0];
  for (let i = 0; i < bytes.length; i++) {
    low = (low + bytes[i]) % ADLER_MODULUS;
    high = (high + low) % ADLER_MODULUS;
  }
  return high * 0x10000 + low;
}

function endsIn(stream: Uint8Array, word: number): boolean {
  const tail = new DataView(stream.slice(-CHECKSUM_BYTES - PADDING_BYTES).buffer);
  for (let at = 0; at + CHECKSUM_BYTES <= tail.byteLength; at++) if (tail.getUint32(at) === word) return true;
  return false;
}

function inflated(stream: Uint8Array): Uint8Array | undefined {
  try {
    return inflateSync(stream.subarray(ZLIB_HEADER_BYTES));
  } catch {
    return undefined;
  }
}

const hasZlibHeader = ([method, flags]: Uint8Array): boolean =>
  (method & 0x0f) === 8 && (method * 0x100 + flags) % 31 === 0;

/** Forgives the slips of writers that lose nothing: an empty stream, padding, a missing checksum or last block. */
function losesContent(stream: Uint8Array): boolean {
  if (stream.length <= ZLIB_HEADER_BYTES) return false;
  if (!hasZlibHeader(stream)) return true;
  const content = inflated(stream);
  if (!content) return !endsIn(stream, FLUSH_MARK);
  if (endsIn(stream, adler32(content))) return false;
  const hasChecksum = inflated(stream.subarray(0, -CHECKSUM_BYTES)) !== undefined;
  return hasChecksum;
}

/** The browser's own decoder is strict, and many times faster: what it accepts needs no closer look. */
export async function isDamagedStream(stream: Uint8Array): Promise<boolean> {
  try {
    const { readable, writable } = new DecompressionStream('deflate');
    const writer = writable.getWriter();
    await Promise.all([writer.write(stream.slice()), writer.close(), readable.pipeTo(new WritableStream())]);
    return false;
  } catch {
    return losesContent(stream);
  }
}

function indexOfWord(bytes: Uint8Array, word: string, from: number): number {
  const letters = [...word].map((letter) => letter.charCodeAt(0));
  for (let at = bytes.indexOf(letters[0], from); at >= 0; at = bytes.indexOf(letters[0], at + 1)) {
    if (bytes[at + 1] === letters[1] && letters.every((letter, i) => bytes[at + i] === letter)) return at;
  }
  return -1;
}

/** The compressed streams that may draw something, found without parsing the file; nothing for an armoured one. */
function* contentStreams(bytes: Uint8Array): Generator<Uint8Array | undefined> {
  let from = 0;
  for (let at = indexOfWord(bytes, 'stream', from); at >= 0; at = indexOfWord(bytes, 'stream', from)) {
    const before = latin1(bytes.subarray(Math.max(from, at - DICTIONARY_REACH), at));
    from = at + 'stream'.length;
    if (!before.trimEnd().endsWith('>>')) continue;
    if (bytes[from] === CARRIAGE_RETURN) from++;
    if (bytes[from] === LINE_FEED) from++;
    const dictionary = before.slice(before.lastIndexOf('obj') + 1);
    const length = Number(DIRECT_LENGTH.exec(dictionary)?.[1] ?? 0);
    const isLengthRight = latin1(bytes.subarray(from + length, from + length + 12)).includes('endstream');
    let end = isLengthRight ? from + length : indexOfWord(bytes, 'endstream', from);
    if (end < 0) end = bytes.length;
    if (!isLengthRight && bytes[end - 1] === LINE_FEED) end--;
    if (!isLengthRight && bytes[end - 1] === CARRIAGE_RETURN) end--;
    if (!NOT_CONTENT.test(dictionary)) {
      if (DEFLATED.test(dictionary)) yield bytes.subarray(from, end);
      else if (ARMOURED.test(dictionary)) yield undefined;
    }
    from = Math.max(from, end);
  }
}

/** Whether a PDF may have damaged page content. It errs towards yes, as it does for every encrypted or armoured file. */
export async function mayHoldDamagedContent(bytes: Uint8Array): Promise<boolean> {
  for (const stream of contentStreams(bytes)) if (!stream || (await isDamagedStream(stream))) return true;
  return false;
}
