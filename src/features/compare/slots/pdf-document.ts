import type { PDFDocumentProxy } from 'pdfjs-dist';
import { MAX_IMAGE_PIXELS, passwordOf } from '#platform/pdf-renderer';
import { lazy } from '#ui/mount';
import { mayHoldDamagedContent } from './damaged-streams';
import type { CompareSlotDocument } from './document';
import { mentionsOversizedImage } from './oversized-images';
import { openComparablePdf, pdfSlotPage } from './pdf-page';

const TOO_LARGE = `has an image of more than ${MAX_IMAGE_PIXELS / 1e6} megapixels, which cannot be drawn`;
const DAMAGED = 'has damaged content, which is drawn only as far as it can be read';

/** The renderer leaves out an image above its cap without a word, so the file itself is searched for them. */
async function findOversizedPages(bytes: Uint8Array): Promise<(pageNumber: number) => boolean> {
  if (!mentionsOversizedImage(bytes, MAX_IMAGE_PIXELS)) return () => false;
  try {
    const { pagesWithOversizedImages } = await import('./oversized-pages');
    const pages = await pagesWithOversizedImages(bytes, passwordOf(bytes), MAX_IMAGE_PIXELS);
    return (pageNumber) => pages.has(pageNumber);
  } catch {
    return () => true;
  }
}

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

/** Asks for the password of a protected file. Rejects for a file that has no page to show. */
export async function openPdfDocument(bytes: Uint8Array): Promise<CompareSlotDocument> {
  const pdf = await openComparablePdf(bytes, { opensInPairs: true });
  const oversizedPages = lazy(() => findOversizedPages(bytes));
  // Started at once, to run while the renderer's worker reads the first page.
  const damagedPages = findDamagedPages(pdf, bytes);
  const omissionOn = async (n: number): Promise<string | null> => {
    if ((await oversizedPages())(n)) return TOO_LARGE;
    return (await damagedPages).has(n) ? DAMAGED : null;
  };
  return {
    numPages: pdf.numPages,
    pdf,
    pdfBytes: bytes,
    getPage: async (n) => pdfSlotPage(await pdf.getPage(n), () => omissionOn(n)),
    destroy: () => pdf.destroy(),
  };
}
