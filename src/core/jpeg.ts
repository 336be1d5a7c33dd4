import type { DotDensity } from './dot-density';
import type { Size } from './geometry';

const START_OF_IMAGE = 0xffd8;
const JFIF_SEGMENT = 0xffe0;
const EXIF_SEGMENT = 0xffe1;
const START_OF_SCAN = 0xffda;
const END_OF_IMAGE = 0xffd9;
/** Baseline, extended and progressive: the kinds that browsers and PDFs know. */
const FRAMES = [0xffc0, 0xffc1, 0xffc2];
const HUFFMAN_TABLES = 0xffc4;
const JFIF_MARK = 0x4a464946;
const EXIF_MARK = 0x45786966;
const LITTLE_ENDIAN_MARK = 0x4949;
const UPRIGHT = 1;

const EXIF_TAGS = { xResolution: 0x011a, yResolution: 0x011b, orientation: 0x0112, resolutionUnit: 0x0128 };
const SHORT = 3;

/** The segments before the picture, each at its marker. Throws for a file that ends among them. */
function* segmentsOf(view: DataView): Generator<{ marker: number; at: number }> {
  for (let at = 2; ; at += 2 + view.getUint16(at + 2)) {
    const marker = view.getUint16(at);
    if (marker === START_OF_SCAN) return;
    yield { marker, at };
  }
}

function exifReader(view: DataView, tiff: number): (tag: keyof typeof EXIF_TAGS) => number | undefined {
  const little = view.getUint16(tiff) === LITTLE_ENDIAN_MARK;
  const directory = tiff + view.getUint32(tiff + 4, little);
  return (tag) => {
    for (let i = 0; i < view.getUint16(directory, little); i++) {
      const entry = directory + 2 + 12 * i;
      if (view.getUint16(entry, little) !== EXIF_TAGS[tag]) continue;
      if (view.getUint16(entry + 2, little) === SHORT) return view.getUint16(entry + 8, little);
      const fraction = tiff + view.getUint32(entry + 8, little);
      return view.getUint32(fraction, little) / view.getUint32(fraction + 4, little);
    }
    return undefined;
  };
}

const isExif = (view: DataView, marker: number, at: number): boolean =>
  marker === EXIF_SEGMENT && view.getUint32(at + 4) === EXIF_MARK;

const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array): DataView =>
  new DataView(buffer, byteOffset, byteLength);

export interface UprightJpeg extends Size {
  bitsPerSample: number;
  samplesPerPixel: number;
  file: Uint8Array;
}

/** A single frame of a video leaves out what all frames share. The browser shows it as a grey sheet. */
export function lacksTables(bytes: Uint8Array): boolean {
  try {
    return [...segmentsOf(viewOf(bytes))].every(({ marker }) => marker !== HUFFMAN_TABLES);
  } catch {
    return false;
  }
}

/**
 * Nothing for a photograph tagged as turned, and for what the browser refuses but a PDF's reader shows as a blank or
 * bleached sheet: a scan that states its height only at its end, and one of more than 8 bits.
 */
export function readUprightJpeg(file: Uint8Array): UprightJpeg | undefined {
  const view = viewOf(file);
  try {
    if (view.getUint16(0) !== START_OF_IMAGE) return undefined;
    const segments = [...segmentsOf(view)];
    const isTurned = segments.some(
      ({ marker, at }) => isExif(view, marker, at) && (exifReader(view, at + 10)('orientation') ?? UPRIGHT) > UPRIGHT,
    );
    const frame = segments.find(({ marker }) => FRAMES.includes(marker));
    if (isTurned || !frame || lacksTables(file)) return undefined;
    const [bitsPerSample, samplesPerPixel] = [view.getUint8(frame.at + 4), view.getUint8(frame.at + 9)];
    const [height, width] = [view.getUint16(frame.at + 5), view.getUint16(frame.at + 7)];
    if (bitsPerSample !== 8 || height === 0) return undefined;
    return { width, height, bitsPerSample, samplesPerPixel, file };
  } catch {
    // The segments run past the end: leave such a file to the browser's decoder.
    return undefined;
  }
}

/** Whether the bytes can go into a PDF as they are. */
export const isUprightJpeg = (bytes: Uint8Array): boolean => readUprightJpeg(bytes) !== undefined;

/** The mark never occurs among the picture's own data. Some cameras add more after it. */
export const endsWithPicture = (file: Uint8Array): boolean =>
  file.length > 2 && viewOf(file).getUint16(file.length - 2) === END_OF_IMAGE;

function jfifDensity(view: DataView, at: number): DotDensity | undefined {
  const unit = ([undefined, 'inch', 'centimetre'] as const)[view.getUint8(at + 11)];
  return unit && { unit, x: view.getUint16(at + 12), y: view.getUint16(at + 14) };
}

function exifDensity(view: DataView, at: number): DotDensity | undefined {
  const read = exifReader(view, at + 10);
  const [x, y] = [read('xResolution'), read('yResolution')];
  return x && y ? { unit: read('resolutionUnit') === 3 ? 'centimetre' : 'inch', x, y } : undefined;
}

/** What a JPEG file says of its density, in each place where it can. */
export function jpegDensities(bytes: Uint8Array): DotDensity[] {
  const view = viewOf(bytes);
  const found: DotDensity[] = [];
  try {
    if (view.getUint16(0) !== START_OF_IMAGE) return found;
    for (const { marker, at } of segmentsOf(view)) {
      const isJfif = marker === JFIF_SEGMENT && view.getUint32(at + 4) === JFIF_MARK;
      const density = isJfif ? jfifDensity(view, at) : isExif(view, marker, at) && exifDensity(view, at);
      if (density) found.push(density);
    }
  } catch {
    // What a damaged file said before its damage still holds.
  }
  return found;
}
