import { zlibSync } from 'fflate';
import { joinBytes } from './collections';
import type { DotDensity } from './dot-density';
import type { Size } from './geometry';
import { crc32 } from './hash';
import { encodeUtf8 } from './text';

const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
/** Bit depth, colour type, compression, filter method, interlace. */
const EIGHT_BIT_RGBA = [8, 6, 0, 0, 0];
const BYTES_PER_PIXEL = 4;

const bigEndian = (value: number): number[] => [24, 16, 8, 0].map((shift) => (value >>> shift) & 0xff);

function chunk(type: string, data: ArrayLike<number>): Uint8Array {
  const body = joinBytes([encodeUtf8(type), data]);
  return joinBytes([bigEndian(data.length), body, bigEndian(crc32(body))]);
}

/** For callers that cannot wait: an offscreen canvas encodes only asynchronously. */
export function encodePNG({ width, height, data }: Size & { data: Uint8ClampedArray }): Uint8Array {
  const stride = width * BYTES_PER_PIXEL;
  // Every row begins with its filter type, 0 for none.
  const rows = new Uint8Array((stride + 1) * height);
  for (let y = 0; y < height; y++) rows.set(data.subarray(y * stride, (y + 1) * stride), y * (stride + 1) + 1);
  return joinBytes([
    SIGNATURE,
    chunk('IHDR', [...bigEndian(width), ...bigEndian(height), ...EIGHT_BIT_RGBA]),
    chunk('IDAT', zlibSync(rows)),
    chunk('IEND', []),
  ]);
}

const codeOf = (type: string): number => [...type].reduce((code, letter) => code * 256 + letter.charCodeAt(0), 0);
const PHYSICAL_SIZE = codeOf('pHYs');
const PICTURE_DATA = codeOf('IDAT');
const PER_METRE = 1;

/** What a PNG file says of its density. */
export function pngDensity({ buffer, byteOffset, byteLength }: Uint8Array): DotDensity | undefined {
  const view = new DataView(buffer, byteOffset, byteLength);
  for (let at = SIGNATURE.length; at + 21 <= byteLength; at += 12 + view.getUint32(at)) {
    const type = view.getUint32(at + 4);
    if (type === PICTURE_DATA) return undefined;
    if (type !== PHYSICAL_SIZE) continue;
    return view.getUint8(at + 16) === PER_METRE
      ? { unit: 'metre', x: view.getUint32(at + 8), y: view.getUint32(at + 12) }
      : undefined;
  }
  return undefined;
}
