import { zlibSync } from 'fflate';
import { joinBytes } from './collections';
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
