import type { PDFDocument, PDFImage } from '@cantoo/pdf-lib';
import { sameBytes } from '#core/bytes';
import { fnv1a } from '#core/hash';
import { isUprightJpeg } from '#core/jpeg';
import { blobOf } from './blob';
import { BoundedLruCache } from './memory';

export { IMAGE_EXTENSIONS, isImageName } from '#core/file-kinds';

const PDF_SIGNATURE = [0x25, 0x50, 0x44, 0x46];
const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47];
const JPEG_SIGNATURE = [0xff, 0xd8, 0xff];

const AS_PHOTOGRAPH = { type: 'image/jpeg', quality: 0.95 };

const beginsWith = (bytes: Uint8Array, signature: readonly number[]): boolean =>
  signature.every((byte, index) => bytes[index] === byte);

export const hasPdfSignature = (bytes: Uint8Array): boolean => beginsWith(bytes, PDF_SIGNATURE);

interface Conversion {
  image: Uint8Array;
  pdf: Uint8Array;
}

const recentConversions = new BoundedLruCache<Conversion>({
  maxEntries: 6,
  maxBytes: 64 * 1024 * 1024,
  sizeOf: ({ image, pdf }) => image.length + pdf.length,
});

async function decode(bytes: Uint8Array): Promise<ImageBitmap> {
  try {
    return await createImageBitmap(blobOf(bytes));
  } catch (cause) {
    throw new Error('Unsupported image format', { cause });
  }
}

async function encodeOnWhite(bitmap: ImageBitmap, options: ImageEncodeOptions): Promise<ArrayBuffer> {
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('The image is too large');
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(bitmap, 0, 0);
  return (await canvas.convertToBlob(options)).arrayBuffer();
}

/** Nothing for other formats, for a photograph tagged as turned, and for files that the browser reads but the PDF writer does not. */
async function embedAsItIs(document: PDFDocument, bytes: Uint8Array): Promise<PDFImage | undefined> {
  // The writer reads the whole underlying buffer, so it gets one that holds the image alone.
  if (beginsWith(bytes, PNG_SIGNATURE)) return document.embedPng(bytes.slice()).catch(() => undefined);
  if (isUprightJpeg(bytes)) return document.embedJpg(bytes.slice()).catch(() => undefined);
  return undefined;
}

/** Embeds a PNG, JPEG, WebP, BMP or GIF image, whatever its file was called. */
export async function embedImage(document: PDFDocument, bytes: Uint8Array): Promise<PDFImage> {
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

async function convert(bytes: Uint8Array): Promise<Uint8Array> {
  const writer = await import('@cantoo/pdf-lib').catch((cause: unknown) => {
    throw new Error('PDF engine not ready', { cause });
  });
  const document = await writer.PDFDocument.create();
  const image = await embedImage(document, bytes);
  document.addPage([image.width, image.height]).drawImage(image);
  return document.save();
}

/** A one-page PDF that holds the image at one point to the pixel. A PDF comes back as it is. */
export async function imageBytesToPDF(bytes: Uint8Array, name = ''): Promise<Uint8Array> {
  if (hasPdfSignature(bytes)) return bytes;
  const key = `${name}|${fnv1a(bytes)}`;
  const known = recentConversions.get(key);
  // Two revisions must never pass for each other, so a matching hash is not enough.
  if (known && sameBytes(known.image, bytes)) return known.pdf.slice();
  const pdf = await convert(bytes);
  recentConversions.set(key, { image: bytes.slice(), pdf });
  return pdf.slice();
}
