import { type PDFDict, type PDFObject, type PDFPageLeaf, PDFStream } from '@cantoo/pdf-lib';
import { loadPdf } from './load-save';
import { listAt, numberAt } from './objects';
import { usedResources } from './pages/used-resources';
import { contentOffered } from './shared-resources';

const pixelsOf = (image: PDFObject): number =>
  image instanceof PDFStream ? numberAt(image.dict, 'Width') * numberAt(image.dict, 'Height') : 0;

function drawsOversizedImage(page: PDFPageLeaf, cap: number): boolean {
  const holdsOne = (resources: PDFDict): boolean =>
    [...contentOffered(resources)].some((entry) => pixelsOf(entry) > cap);
  const offered = page.Resources();
  // The content is read last: only pages that share their resources are cleared by it.
  return offered !== undefined && holdsOne(offered) && holdsOne(usedResources(offered, listAt(page, 'Contents')));
}

/** The numbers of the pages that draw an image of more than `cap` pixels. */
export async function pagesWithOversizedImages(bytes: Uint8Array, password: string, cap: number): Promise<Set<number>> {
  const pages = (await loadPdf(bytes, password)).getPages();
  return new Set(pages.flatMap(({ node }, index) => (drawsOversizedImage(node, cap) ? [index + 1] : [])));
}
