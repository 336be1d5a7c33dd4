import type { PDFPageProxy } from 'pdfjs-dist';
import { lazy } from '#core/lazy';
import { damagedContentOn } from '#platform/damaged-content';
import { oversizedImageOn } from '#platform/oversized-images';
import { passwordOf } from '#platform/pdf-renderer';
import type { CompareSlotDocument } from './document';
import { openComparablePdf, pdfSlotPage } from './pdf-page';

/** Most pages have none, or links alone, and the file then need not be parsed. */
async function hasAnnotations(page: PDFPageProxy): Promise<boolean> {
  const annotations = await page.getAnnotations({ intent: 'any' });
  return annotations.some(({ subtype, borderStyle }) => subtype !== 'Link' || borderStyle.width > 0);
}

/** Asks for the password of a protected file. Rejects for a file that has no page to show. */
export async function openPdfDocument(bytes: Uint8Array, fileName?: string): Promise<CompareSlotDocument> {
  const pdf = await openComparablePdf(bytes, { opensInPairs: true, fileName });
  // Started at once, to run while the renderer's worker reads the first page.
  void damagedContentOn(pdf, bytes, 1);
  const omissionOn = async (n: number): Promise<string | null> =>
    (await oversizedImageOn(bytes, n)) ?? damagedContentOn(pdf, bytes, n);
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
