import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { lazy } from '#core/lazy';
import { oversizedImageOn } from '#platform/oversized-images';
import { passwordOf } from '#platform/pdf-renderer';
import { mayHoldDamagedContent } from './damaged-streams';
import type { CompareSlotDocument } from './document';
import { openComparablePdf, pdfSlotPage } from './pdf-page';

const DAMAGED = 'has damaged content, which is drawn only as far as it can be read';

/** Only a file that fails the quick search is parsed. One that cannot be parsed gives no ground to blame a page. */
async function findDamagedPages(pdf: PDFDocumentProxy, bytes: Uint8Array): Promise<Set<number>> {
  try {
    if (!(await mayHoldDamagedContent(bytes))) return new Set();
    // Every stream of an encrypted file fails the search, and the writer does not decrypt all of them faithfully.
    const { info } = await pdf.getMetadata();
    if ('EncryptFilterName' in info && info.EncryptFilterName) return new Set();
    const { pagesWithDamagedContent } = await import('./damaged-pages');
    return await pagesWithDamagedContent(bytes);
  } catch {
    return new Set();
  }
}

/** Most pages have none, or links alone, and the file then need not be parsed. */
async function hasAnnotations(page: PDFPageProxy): Promise<boolean> {
  const annotations = await page.getAnnotations({ intent: 'any' });
  return annotations.some(({ subtype, borderStyle }) => subtype !== 'Link' || borderStyle.width > 0);
}

/** Asks for the password of a protected file. Rejects for a file that has no page to show. */
export async function openPdfDocument(bytes: Uint8Array, fileName?: string): Promise<CompareSlotDocument> {
  const pdf = await openComparablePdf(bytes, { opensInPairs: true, fileName });
  // Started at once, to run while the renderer's worker reads the first page.
  const damagedPages = findDamagedPages(pdf, bytes);
  const omissionOn = async (n: number): Promise<string | null> =>
    (await oversizedImageOn(bytes, n)) ?? ((await damagedPages).has(n) ? DAMAGED : null);
  const annotationReader = lazy(async () => {
    // A file that only restricts its use has the empty password.
    const password = passwordOf(bytes) ?? '';
    return (await import('./pdf-annotations')).annotationReader(bytes, password);
  });
  return {
    numPages: pdf.numPages,
    async getPage(n) {
      const page = await pdf.getPage(n);
      return {
        ...pdfSlotPage(pdf, page, () => omissionOn(n)),
        source: { n, read: async () => bytes, open: async () => pdf },
        annotations: async () => ((await hasAnnotations(page)) ? (await annotationReader())(n) : []),
      };
    },
    destroy: () => pdf.loadingTask.destroy(),
  };
}
