import type { PDFPageProxy } from 'pdfjs-dist';
import { MAX_IMAGE_PIXELS, openPdf, passwordOf } from '#platform/pdf-renderer';
import { lazy } from '#ui/mount';
import type { CompareSlotDocument, SlotPage } from './document';
import { mentionsOversizedImage } from './oversized-images';

const TOO_LARGE = `has an image of more than ${MAX_IMAGE_PIXELS / 1e6} megapixels, which cannot be drawn`;
const UNDECODABLE = 'has an image that cannot be decoded';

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

function slotPage(page: PDFPageProxy, hasOversizedImage: () => Promise<boolean>): SlotPage {
  let lostImage = false;
  return {
    rotate: page.rotate,
    getViewport: (options) => page.getViewport(options),
    render({ canvasContext, viewport: { scale, rotation }, transform, background }) {
      const task = page.render({
        canvas: canvasContext.canvas,
        viewport: page.getViewport({ scale, rotation }),
        transform: transform && [...transform],
        background,
      });
      // The renderer files an image that it failed to decode as null, and draws on.
      const promise = task.promise.then(() => {
        lostImage ||= [...page.objs].some(([, image]) => image === null);
      });
      return { promise, cancel: () => task.cancel() };
    },
    async getTextContent() {
      const { items } = await page.getTextContent();
      return { items: items.filter((item) => 'str' in item) };
    },
    async omission() {
      if (await hasOversizedImage()) return TOO_LARGE;
      return lostImage ? UNDECODABLE : null;
    },
    cleanup: () => void page.cleanup(),
  };
}

/** Asks for the password of a protected file. Rejects for a file that has no page to show. */
export async function openPdfDocument(bytes: Uint8Array): Promise<CompareSlotDocument> {
  const pdf = await openPdf(bytes);
  const oversizedPages = lazy(() => findOversizedPages(bytes));
  return {
    numPages: pdf.numPages,
    pdf,
    getPage: async (n) => slotPage(await pdf.getPage(n), async () => (await oversizedPages())(n)),
    destroy: () => pdf.destroy(),
  };
}
