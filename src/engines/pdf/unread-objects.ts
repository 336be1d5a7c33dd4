/** The writer keeps an object with any slip in its syntax as raw bytes, and knows neither what it is nor what it needs. */
import {
  decodePDFRawStream,
  type PDFContext,
  PDFInvalidObject,
  type PDFObject,
  PDFObjectParser,
  PDFRawStream,
  PDFRef,
} from '@cantoo/pdf-lib';
import { readLeniently } from './lenient-syntax';
import { numberAt, textAt } from './objects';

/** Strings and streams, the parts of an object that are encrypted. */
const ENCRYPTED_PART = /\(|(?<!<)<(?!<)|stream/;

/** `consequence` goes on from "This PDF is damaged: ". */
export class DamagedPdf extends Error {
  constructor(consequence: string, options?: ErrorOptions) {
    super(`This PDF is damaged: ${consequence}.`, options);
  }
}

function bytesOf(object: PDFInvalidObject): Uint8Array {
  const bytes = new Uint8Array(object.sizeInBytes());
  object.copyBytesInto(bytes, 0);
  return bytes;
}

const latin1 = (bytes: Uint8Array): string => new TextDecoder('latin1').decode(bytes);

function isSound(bytes: Uint8Array, context: PDFContext): boolean {
  try {
    PDFObjectParser.forBytes(bytes, context).parseObject();
    return true;
  } catch {
    return false;
  }
}

/** None when the stream cannot be decoded: then no viewer has them either. */
function objectsPackedIn(stream: PDFRawStream): { ref: PDFRef; bytes: Uint8Array }[] {
  try {
    const data = decodePDFRawStream(stream).decode();
    const first = numberAt(stream.dict, 'First');
    const index = [...latin1(data.subarray(0, first)).matchAll(/(\d+)\s+(\d+)/g)];
    const startOf = (at: number): number => (at < index.length ? first + Number(index[at][2]) : data.length);
    return index.map(([, number], at) => ({
      ref: PDFRef.of(Number(number)),
      bytes: data.subarray(startOf(at), startOf(at + 1)),
    }));
  } catch {
    return [];
  }
}

/** The writer gives up on a stream of objects at the first that it cannot read. */
function unpackRest(stream: PDFRawStream, context: PDFContext): void {
  const packed = objectsPackedIn(stream);
  const firstUnread = packed.findIndex(({ bytes }) => !isSound(bytes, context));
  for (const { ref, bytes } of firstUnread < 0 ? [] : packed.slice(firstUnread)) {
    if (context.lookup(ref)) throw new DamagedPdf('its latest revision cannot be told from earlier ones');
    context.assign(ref, readLeniently(bytes, context));
  }
}

export function mendUnreadObjects(context: PDFContext): void {
  for (const [ref, unread] of context.enumerateIndirectObjects()) {
    if (!(unread instanceof PDFInvalidObject)) continue;
    const bytes = bytesOf(unread);
    const object = readLeniently(bytes, context);
    const type = object instanceof PDFRawStream && textAt(object.dict, 'Type');
    // A cross-reference stream is never encrypted.
    if (context.isDecrypted && type !== 'XRef' && ENCRYPTED_PART.test(latin1(bytes))) {
      throw new DamagedPdf('a part of it cannot be decrypted');
    }
    context.assign(ref, object);
    if (object instanceof PDFRawStream && type === 'ObjStm') unpackRest(object, context);
  }
}

/** Whatever looks like a reference in an object that is beyond mending. */
export function hiddenReferences(object: PDFObject): PDFRef[] {
  if (!(object instanceof PDFInvalidObject)) return [];
  const found = latin1(bytesOf(object)).matchAll(/(?<!\d)(\d+)\s+(\d+)\s+R/g);
  return [...found].map(([, number, generation]) => PDFRef.of(Number(number), Number(generation)));
}
