/**
 * JSON that can carry byte arrays as they are. A message is the length of its JSON text (4 bytes, big-endian), that
 * text, and then the bytes of every array; in the text an array stands as `{ "$bytes": [offset, length] }`.
 */
import { decodeUtf8, encodeUtf8 } from './text';

const PREFIX_BYTES = 4;

/** The pieces of the message, in order. The byte arrays are not copied. */
export function packMessage(value: unknown): Uint8Array[] {
  const payloads: Uint8Array[] = [];
  let offset = 0;
  // The holder is consulted because a Node buffer has turned itself into JSON before the replacer sees it.
  function replace(this: Record<string, unknown>, key: string, converted: unknown): unknown {
    const original = this[key];
    if (!(original instanceof Uint8Array)) return converted;
    const reference = { $bytes: [offset, original.length] };
    payloads.push(original);
    offset += original.length;
    return reference;
  }
  const text = encodeUtf8(JSON.stringify(value ?? null, replace));
  const prefix = new Uint8Array(PREFIX_BYTES);
  new DataView(prefix.buffer).setUint32(0, text.length);
  return [prefix, text, ...payloads];
}

function byteRangeOf(value: unknown): { offset: number; length: number } | null {
  if (typeof value !== 'object' || value === null || !('$bytes' in value) || !Array.isArray(value.$bytes)) return null;
  const [offset, length] = value.$bytes;
  return Number.isInteger(offset) && Number.isInteger(length) && offset >= 0 && length >= 0 ? { offset, length } : null;
}

/** Every byte array of the result owns its buffer. Throws on a message that was cut short. */
export function unpackMessage(message: Uint8Array): unknown {
  const payloadStart = PREFIX_BYTES + new DataView(message.buffer, message.byteOffset, message.length).getUint32(0);
  return JSON.parse(decodeUtf8(message.subarray(PREFIX_BYTES, payloadStart)), (_key, value: unknown) => {
    const range = byteRangeOf(value);
    if (!range) return value;
    const start = payloadStart + range.offset;
    if (start + range.length > message.length) throw new Error('The message is incomplete.');
    return new Uint8Array(message.subarray(start, start + range.length));
  });
}
