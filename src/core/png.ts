import { zlibSync } from 'fflate';
import { groupBy, joinBytes } from './collections';
import type { DotDensity } from './dot-density';
import type { Size } from './geometry';
import { crc32 } from './hash';
import { decodeUtf8, encodeUtf8 } from './text';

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

interface Chunk {
  type: string;
  /** Throws where the file is damaged or cut off. Checking takes time, which only what is read is worth. */
  read(): Uint8Array;
}

function* chunksOf(png: Uint8Array): Generator<Chunk> {
  const view = new DataView(png.buffer, png.byteOffset, png.byteLength);
  for (let at = SIGNATURE.length; at < png.length; at += 12 + view.getUint32(at)) {
    const end = at + 8 + view.getUint32(at);
    const read = (): Uint8Array => {
      if (crc32(png.subarray(at + 4, end)) !== view.getUint32(end)) throw new Error('The picture is damaged');
      return png.subarray(at + 8, end);
    };
    yield { type: decodeUtf8(png.subarray(at + 4, at + 8)), read };
  }
}

const PER_METRE = 1;

/** What a PNG file says of its density. */
export function pngDensity(png: Uint8Array): DotDensity | undefined {
  try {
    for (const { type, read } of chunksOf(png)) {
      if (type === 'IDAT') return undefined;
      if (type !== 'pHYs') continue;
      const data = read();
      if (data[8] !== PER_METRE) return undefined;
      const view = new DataView(data.buffer, data.byteOffset);
      return { unit: 'metre', x: view.getUint32(0), y: view.getUint32(4) };
    }
  } catch {
    // A damaged file says nothing that could be relied on.
  }
  return undefined;
}

const WITH_PALETTE = 3;
/** By colour type. The others hold transparency. */
const SAMPLES_PER_PIXEL: Record<number, number | undefined> = { 0: 1, 2: 3, [WITH_PALETTE]: 1 };

export interface OpaquePng extends Size {
  bitsPerSample: number;
  samplesPerPixel: number;
  /** The red, green and blue of each colour, where the samples are numbers of colours. */
  palette?: Uint8Array;
  /** The compressed rows, each after its filter type, in pieces. */
  rows: Uint8Array[];
}

/** A picture whose rows a PDF can hold as they are: nothing for one with transparency, interlacing or damage. */
export function readOpaquePng(png: Uint8Array): OpaquePng | undefined {
  try {
    const parts = groupBy(chunksOf(png), ({ type }) => type);
    const header = parts.get('IHDR')?.[0].read();
    if (!header || !parts.has('IEND') || parts.has('tRNS')) return undefined;
    const view = new DataView(header.buffer, header.byteOffset);
    const [bitsPerSample, colourType, , , interlaced] = header.subarray(8);
    const samplesPerPixel = SAMPLES_PER_PIXEL[colourType];
    const palette = colourType === WITH_PALETTE ? parts.get('PLTE')?.[0].read() : undefined;
    if (!samplesPerPixel || interlaced) return undefined;
    const rows = (parts.get('IDAT') ?? []).map(({ read }) => read());
    return { width: view.getUint32(0), height: view.getUint32(4), bitsPerSample, samplesPerPixel, palette, rows };
  } catch {
    return undefined;
  }
}
