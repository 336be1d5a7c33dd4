import {
  type PDFContext,
  PDFInvalidObject,
  PDFName,
  PDFNumber,
  type PDFObject,
  PDFObjectParser,
  PDFRawStream,
} from '@cantoo/pdf-lib';
import { valueAt } from './objects';
import { endOfString } from './page-content';

const TOKEN = /(?:[\0\t-\r ]|%[^\r\n]*)*(<<|>>|<[^<>]*>|\d+\s+\d+\s+R|\/?[^\0\t-\r /[\]()<>{}%]+|[\s\S])/y;
const SOUND_VALUE = /^(?:[/(]|<[^<]|(?:true|false|null|\d+\s+\d+\s+R|[+-]?(?:\d+\.?\d*|\.\d+))$)/;

/**
 * Reads one object as viewers do. What stands in place of a key, such as the second word of a font's name, is passed
 * over. A value that is none, such as 1e-05, stays as it is written: each viewer makes something else of it, and must
 * go on showing what it did.
 */
class LenientReader {
  private readonly text: string;
  private at = 0;

  constructor(
    private readonly bytes: Uint8Array,
    private readonly context: PDFContext,
  ) {
    this.text = new TextDecoder('latin1').decode(bytes);
  }

  object(): PDFObject {
    const first = this.token();
    if (first !== '<<') return this.value(first);
    const dict = this.dict();
    const keyword = /^\s*stream *\r?\n?/.exec(this.text.slice(this.at));
    return keyword ? PDFRawStream.of(dict, this.data(this.at + keyword[0].length, valueAt(dict, 'Length'))) : dict;
  }

  private token(): string {
    TOKEN.lastIndex = this.at;
    const [, token] = TOKEN.exec(this.text) ?? [];
    if (!token) throw new Error('The object has no end.');
    const start = TOKEN.lastIndex - token.length;
    this.at = token === '(' ? endOfString(this.text, TOKEN.lastIndex) : TOKEN.lastIndex;
    return this.text.slice(start, this.at);
  }

  /** `token` is the one just read. */
  private value(token: string): PDFObject {
    if (token === '<<') return this.dict();
    if (token === '[') return this.array();
    const written = this.bytes.slice(this.at - token.length, this.at);
    if (!SOUND_VALUE.test(token)) return PDFInvalidObject.of(written);
    return PDFObjectParser.forBytes(written, this.context).parseObject();
  }

  private array(): PDFObject {
    const array = this.context.obj([]);
    for (let token = this.token(); token !== ']'; token = this.token()) array.push(this.value(token));
    return array;
  }

  private dict() {
    const dict = this.context.obj({});
    let key: PDFName | undefined;
    for (let token = this.token(); token !== '>>'; token = this.token()) {
      const value = this.value(token);
      if (key) dict.set(key, value);
      key = !key && value instanceof PDFName ? value : undefined;
    }
    return dict;
  }

  private data(start: number, length: PDFObject | undefined): Uint8Array {
    const found = this.text.lastIndexOf('endstream');
    if (found < start) throw new Error('The stream has no end.');
    const stated = length instanceof PDFNumber ? start + length.asNumber() : Infinity;
    const holds = stated <= found && this.text.slice(stated, found).trim() === '';
    return this.bytes.slice(start, holds ? stated : found);
  }
}

/** Bytes that make no object at all stay as they are. */
export function readLeniently(bytes: Uint8Array, context: PDFContext): PDFObject {
  try {
    return new LenientReader(bytes, context).object();
  } catch {
    return PDFInvalidObject.of(bytes);
  }
}
