/** The renderer draws what it can read of damaged content and says nothing, so the file itself is searched for it. */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { mayHoldDamagedContent } from '#engines/pdf/damaged-streams';

const DAMAGED = 'has damaged content, which is drawn only as far as it can be read';

/** Only a file that fails the quick search is parsed. One that cannot be parsed gives no ground to blame a page. */
async function findDamagedPages(pdf: PDFDocumentProxy, bytes: Uint8Array): Promise<Set<number>> {
  try {
    if (!(await mayHoldDamagedContent(bytes))) return new Set();
    // Every stream of an encrypted file fails the search, and the writer does not decrypt all of them faithfully.
    const { info } = await pdf.getMetadata();
    if ('EncryptFilterName' in info && info.EncryptFilterName) return new Set();
    const { pagesWithDamagedContent } = await import('#engines/pdf/damaged-pages');
    return await pagesWithDamagedContent(bytes);
  } catch {
    return new Set();
  }
}

const searches = new WeakMap<Uint8Array, Promise<Set<number>>>();

/** What to say of a page that has some, after its name. `pdf` was made from `bytes`, which are searched once. */
export async function damagedContentOn(
  pdf: PDFDocumentProxy,
  bytes: Uint8Array,
  pageNumber: number,
): Promise<string | null> {
  const search = searches.get(bytes) ?? findDamagedPages(pdf, bytes);
  searches.set(bytes, search);
  return (await search).has(pageNumber) ? DAMAGED : null;
}
