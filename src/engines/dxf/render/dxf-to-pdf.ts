/*
 * Converts DXF input to PDF bytes and keeps up to six results in memory, so that the same text
 * with the same options isn't converted again while its result is held.
 */
import { fnv1a } from '#core/hash';
import { decodeUtf8 } from '#core/text';
import { DXFParser } from '../model/drawing';
import { type DXFSource, decodeDXFBytes } from '../read/decode';
import type { VectorPDFOptions } from './vector-pdf';

const PDF_SIGNATURE = '%PDF';
const MAX_CACHED = 6;

/** Oldest first. */
const conversions = new Map<string, Uint8Array>();

export function clearConversionCache(): void {
  conversions.clear();
}

/** Reads a drawing and makes a one-page PDF of it. Bytes that already are a PDF come back untouched. */
export async function dxfBytesToPDF(
  source: DXFSource,
  { background, lineWidth, showGrid }: Pick<VectorPDFOptions, 'background' | 'lineWidth' | 'showGrid'> = {},
): Promise<Uint8Array> {
  const bytes = source instanceof ArrayBuffer ? new Uint8Array(source) : source;
  if (bytes instanceof Uint8Array && decodeUtf8(bytes.subarray(0, PDF_SIGNATURE.length)) === PDF_SIGNATURE)
    return bytes;

  const text = decodeDXFBytes(source);
  // Defaults are filled in first, so leaving out `lineWidth` and passing 1 share one entry.
  const key = [text.length, fnv1a(text), background || '#ffffff', lineWidth ?? 1, Boolean(showGrid)].join('|');
  const cached = conversions.get(key);
  if (cached) return cached;

  const pdf = await new DXFParser(text).parse().toVectorPDFBytes({ background, lineWidth, showGrid });
  conversions.set(key, pdf);
  // A Map lists its keys in order of insertion, and a hit doesn't move its entry, so the seventh
  // conversion drops the first.
  const [oldest] = conversions.keys();
  if (conversions.size > MAX_CACHED) conversions.delete(oldest);
  return pdf;
}
