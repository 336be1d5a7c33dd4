import type { PDFDocument, PDFImage } from '@cantoo/pdf-lib';
import { sameBytes } from '#core/bytes';
import { dotsPerInch } from '#core/dot-density';
import type { Size } from '#core/geometry';
import { endsWithPicture, isUprightJpeg, jpegDensities, lacksTables, readUprightJpeg } from '#core/jpeg';
import { POINTS_PER_INCH } from '#core/numbers';
import { type OpaquePng, pngDensity, readOpaquePng } from '#core/png';
import { type PackedPicture, pdfOfPicture } from '#engines/pdf/picture-page';
import { blobOf } from './blob';
import { BoundedLruCache } from './memory';

export { IMAGE_EXTENSIONS, isImageName } from '#core/file-kinds';

const PDF_SIGNATURE = [0x25, 0x50, 0x44, 0x46];
const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47];
const JPEG_SIGNATURE = [0xff, 0xd8, 0xff];

const PLAIN = { bitsPerSample: 8, samplesPerPixel: 3 };
const AS_PHOTOGRAPH = { type: 'image/jpeg', quality: 0.95 };

const beginsWith = (bytes: Uint8Array, signature: readonly number[]): boolean =>
  signature.every((byte, index) => bytes[index] === byte);

export const hasPdfSignature = (bytes: Uint8Array): boolean => beginsWith(bytes, PDF_SIGNATURE);

/** Editors write 72 or 96 where they know nothing better. */
const LEAST_SCANNED_DPI = 100;
const MOST_DPI = 4800;
/** An A3 sheet is the largest of which a lower resolution is believed. */
const LONGEST_UNSCANNED_INCHES = 17;

const WHITE = '#ffffff';
/** No grey line comes close to it, neither a black nor a white one. */
const BLUEPRINT = '#183080';
/** Levels of 255. */
const [LEAST_OPAQUE, DARK_INK, WHITE_INK] = [64, 96, 215];

/** A picture as the page of a PDF holds it. */
export interface PagePicture {
  /** In pixels. */
  pixels: Size;
  /** As its file states it, when that can be true. */
  dpi?: number;
}

export interface PicturePdf extends PagePicture {
  pdf: Uint8Array;
}

interface Conversion {
  image: Uint8Array;
  picture: PicturePdf;
}

const recentConversions = new BoundedLruCache<Conversion>({
  maxEntries: 6,
  maxBytes: 64 * 1024 * 1024,
  sizeOf: ({ image, picture }) => image.length + picture.pdf.length,
});

async function decode(bytes: Uint8Array, options?: ImageBitmapOptions): Promise<ImageBitmap> {
  try {
    if (beginsWith(bytes, JPEG_SIGNATURE) && lacksTables(bytes)) throw new Error('The tables are missing');
    return await createImageBitmap(blobOf(bytes), options);
  } catch (cause) {
    throw new Error('Unsupported image format', { cause });
  }
}

function drawOn(bitmap: ImageBitmap, ground = 'transparent'): OffscreenCanvasRenderingContext2D {
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('The image is too large');
  context.fillStyle = ground;
  context.fillRect(0, 0, bitmap.width, bitmap.height);
  context.drawImage(bitmap, 0, 0);
  return context;
}

const encodeOnWhite = async (bitmap: ImageBitmap, options: ImageEncodeOptions): Promise<ArrayBuffer> =>
  (await drawOn(bitmap, WHITE).canvas.convertToBlob(options)).arrayBuffer();

/** Nothing for other formats, for a photograph tagged as turned, and for files that the browser reads but the PDF writer does not. */
async function embedAsItIs(document: PDFDocument, bytes: Uint8Array): Promise<PDFImage | undefined> {
  // The writer reads the whole underlying buffer, so it gets one that holds the image alone.
  if (beginsWith(bytes, PNG_SIGNATURE)) return document.embedPng(bytes.slice()).catch(() => undefined);
  if (isUprightJpeg(bytes)) return document.embedJpg(bytes.slice()).catch(() => undefined);
  return undefined;
}

/** Embeds a PNG, JPEG, WebP, BMP or GIF image, whatever its file was called. */
async function embedImage(document: PDFDocument, bytes: Uint8Array): Promise<PDFImage> {
  const bitmap = await decode(bytes);
  try {
    const image = await embedAsItIs(document, bytes);
    if (image?.width === bitmap.width && image.height === bitmap.height) return image;
    if (beginsWith(bytes, JPEG_SIGNATURE)) return await document.embedJpg(await encodeOnWhite(bitmap, AS_PHOTOGRAPH));
    return await document.embedPng(await encodeOnWhite(bitmap, { type: 'image/png' }));
  } finally {
    bitmap.close();
  }
}

function statedDpi(bytes: Uint8Array, { width, height }: Size): number | undefined {
  const isPlausible = (dpi: number): boolean =>
    dpi < LEAST_SCANNED_DPI ? Math.max(width, height) <= LONGEST_UNSCANNED_INCHES * dpi : dpi <= MOST_DPI;
  const stated = beginsWith(bytes, PNG_SIGNATURE) ? [pngDensity(bytes) ?? []].flat() : jpegDensities(bytes);
  return stated.flatMap((density) => dotsPerInch(density) ?? []).find(isPlausible);
}

/** In points: the size on paper, or one point to the pixel where the file does not state its resolution. */
export function paperSize({ pixels: { width, height }, dpi = POINTS_PER_INCH }: PagePicture): Size {
  const points = POINTS_PER_INCH / dpi;
  return { width: width * points, height: height * points };
}

export async function embedPicture(
  document: PDFDocument,
  bytes: Uint8Array,
): Promise<PagePicture & { image: PDFImage }> {
  const image = await embedImage(document, bytes);
  const pixels = { width: image.width, height: image.height };
  return { image, pixels, dpi: statedDpi(bytes, pixels) };
}

/**
 * Programs with a dark screen export light lines on nothing, and white paper would swallow those. White fills inside
 * black outlines, and labels on a white patch, are made for paper: there dark ink begins more often than white does on
 * nothing. White that touches other ink is the rim of a smoothed line whose paper was made transparent.
 */
function groundOf({ data, width }: ImageData): string {
  const inkAt = (i: number): 'nothing' | 'dark' | 'white' | 'other' => {
    const [red, green, blue, opacity = 0] = [data[i], data[i + 1], data[i + 2], data[i + 3]];
    if (opacity < LEAST_OPAQUE) return 'nothing';
    if (Math.max(red, green, blue) < DARK_INK) return 'dark';
    return Math.min(red, green, blue) > WHITE_INK ? 'white' : 'other';
  };
  const isFree = (i: number): boolean => ['nothing', 'white'].includes(inkAt(i));
  const begun = { dark: 0, whiteOnNothing: 0 };
  let before = 'nothing';
  for (let i = 0; i < data.length; i += 4) {
    const ink = inkAt(i);
    if (ink === 'dark' && before !== 'dark') begun.dark++;
    if (ink === 'white' && before === 'nothing' && [i + 4, i - 4 * width, i + 4 * width].every(isFree)) {
      begun.whiteOnNothing++;
    }
    before = ink;
  }
  return begun.whiteOnNothing > begun.dark ? BLUEPRINT : WHITE;
}

/** As `readOpaquePng` answers it, with a plain ground where the picture is transparent. */
async function packOnGround(bitmap: ImageBitmap): Promise<OpaquePng> {
  const { width, height } = bitmap;
  const context = drawOn(bitmap);
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = groundOf(context.getImageData(0, 0, width, height));
  context.fillRect(0, 0, width, height);
  const { data } = context.getImageData(0, 0, width, height);
  // Every row begins with its filter type, 0 for none.
  const rows = new Uint8Array((3 * width + 1) * height);
  for (let from = 0, to = 0; from < data.length; from += 4) {
    if (from % (4 * width) === 0) to++;
    rows[to++] = data[from];
    rows[to++] = data[from + 1];
    rows[to++] = data[from + 2];
  }
  const packed = new Response(blobOf(rows).stream().pipeThrough(new CompressionStream('deflate')));
  return { width, height, ...PLAIN, rows: [new Uint8Array(await packed.arrayBuffer())] };
}

async function packJpeg(bytes: Uint8Array): Promise<PackedPicture> {
  const asItIs = readUprightJpeg(bytes);
  if (asItIs && endsWithPicture(bytes)) return asItIs;
  const bitmap = await decode(bytes);
  try {
    const { width, height } = bitmap;
    if (asItIs?.width === width && asItIs.height === height) return asItIs;
    return { width, height, ...PLAIN, file: new Uint8Array(await encodeOnWhite(bitmap, AS_PHOTOGRAPH)) };
  } finally {
    bitmap.close();
  }
}

async function pack(bytes: Uint8Array): Promise<PackedPicture> {
  if (beginsWith(bytes, JPEG_SIGNATURE)) return packJpeg(bytes);
  const asItIs = beginsWith(bytes, PNG_SIGNATURE) ? readOpaquePng(bytes) : undefined;
  if (asItIs) return asItIs;
  // The colours of an interlaced PNG must stay as they are, as those of any other do.
  const bitmap = await decode(bytes, { colorSpaceConversion: 'none' });
  try {
    return await packOnGround(bitmap);
  } finally {
    bitmap.close();
  }
}

async function convert(bytes: Uint8Array, givenDpi?: number): Promise<PicturePdf> {
  const packed = await pack(bytes);
  const pixels = { width: packed.width, height: packed.height };
  const dpi = givenDpi ?? statedDpi(bytes, pixels);
  return { pixels, dpi, pdf: pdfOfPicture(paperSize({ pixels, dpi }), packed) };
}

/** A one-page PDF that holds the picture at its size on paper. `givenDpi` holds over what the file states. */
export async function pictureToPdf(bytes: Uint8Array, name = '', givenDpi?: number): Promise<PicturePdf> {
  const key = `${name}|${givenDpi ?? ''}|${bytes.length}`;
  const known = recentConversions.get(key);
  // Two revisions must never pass for each other, so a matching name and length are not enough.
  if (known && sameBytes(known.image, bytes)) return known.picture;
  const picture = await convert(bytes, givenDpi);
  recentConversions.set(key, { image: bytes, picture });
  return picture;
}

/** A PDF comes back as it is. */
export async function imageBytesToPDF(bytes: Uint8Array, name = ''): Promise<Uint8Array> {
  if (hasPdfSignature(bytes)) return bytes;
  // A comparison says what it could not draw. Elsewhere a damaged photograph would be a white sheet.
  if (beginsWith(bytes, JPEG_SIGNATURE)) (await decode(bytes)).close();
  return (await pictureToPdf(bytes, name)).pdf;
}
