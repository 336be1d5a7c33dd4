import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { type LoadParameters, openPdf } from '#platform/pdf-renderer';
import { RepeatableCanvasFactory } from '#platform/repeatable-canvas';
import type { SlotPage } from './document';

const UNDECODABLE = 'has an image that cannot be decoded';

/** Opens a PDF so that the same content always gives the same pixels. */
export const openComparablePdf = (bytes: Uint8Array, parameters: LoadParameters): Promise<PDFDocumentProxy> =>
  openPdf(bytes, { ...parameters, CanvasFactory: RepeatableCanvasFactory });

export function pdfSlotPage(page: PDFPageProxy, omissionInFile?: () => Promise<string | null>): SlotPage {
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
      return (await omissionInFile?.()) ?? (lostImage ? UNDECODABLE : null);
    },
    cleanup: () => void page.cleanup(),
  };
}
