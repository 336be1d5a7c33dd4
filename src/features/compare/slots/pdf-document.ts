import type { PDFDocumentProxy } from 'pdfjs-dist';
import { oversizedImageOn } from '#platform/oversized-images';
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

/** Asks for the password of a protected file. Rejects for a file that has no page to show. */
export async function openPdfDocument(bytes: Uint8Array): Promise<CompareSlotDocument> {
  const pdf = await openComparablePdf(bytes, { opensInPairs: true });
  // Started at once, to run while the renderer's worker reads the first page.
  const damagedPages = findDamagedPages(pdf, bytes);
  const omissionOn = async (n: number): Promise<string | null> =>
    (await oversizedImageOn(bytes, n)) ?? ((await damagedPages).has(n) ? DAMAGED : null);
  return {
    numPages: pdf.numPages,
    pdf,
    pdfBytes: bytes,
    getPage: async (n) => pdfSlotPage(await pdf.getPage(n), () => omissionOn(n)),
    destroy: () => pdf.destroy(),
  };
}
