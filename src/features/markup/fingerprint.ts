import { computeDocumentSHA256 } from '#engines/measure';
import type { RasterImage } from '#engines/raster';
import { shownPage } from '#features/compare';
import { QV_MEASURE } from './state';

/** A raster can run to 180 MB, so each is hashed once. */
const fingerprints = new WeakMap<RasterImage, Promise<string>>();

/** The fingerprint of Rev A's pixels on the page on screen (of the only slot, in a preview); empty without a page. */
export async function pageFingerprint(): Promise<string> {
  const page = shownPage();
  if (!page) return '';
  const image = 'image' in page ? page.image : page.A;
  const pending = fingerprints.get(image) ?? computeDocumentSHA256(image.data);
  fingerprints.set(image, pending);
  const fingerprint = await pending;
  QV_MEASURE.docHash = fingerprint;
  return fingerprint;
}
