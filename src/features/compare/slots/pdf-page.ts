import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { readableContent } from '#platform/page-text';
import { type LoadParameters, lackOn, openPdf, undrawnOn } from '#platform/pdf-renderer';
import { RepeatableCanvasFactory } from '#platform/repeatable-canvas';
import { noHiddenLayers, type SlotPage } from './document';
import { layerStates } from './pdf-layers';

/** Opens a PDF so that the same content always gives the same pixels. */
export const openComparablePdf = (bytes: Uint8Array, parameters: LoadParameters): Promise<PDFDocumentProxy> =>
  openPdf(bytes, { ...parameters, CanvasFactory: RepeatableCanvasFactory });

export function pdfSlotPage(
  pdf: PDFDocumentProxy,
  page: PDFPageProxy,
  omissionInFile?: () => Promise<string | null>,
): SlotPage {
  let lostImage: string | null = null;
  const hiddenLayers = noHiddenLayers();
  return {
    rotate: page.rotate,
    getViewport: (options) => page.getViewport(options),
    render({ canvasContext, viewport: { scale, rotation }, transform, background, layers }) {
      const task = page.render({
        canvas: canvasContext.canvas,
        viewport: page.getViewport({ scale, rotation }),
        transform: transform && [...transform],
        background,
        optionalContentConfigPromise: layerStates(pdf, layers, hiddenLayers),
      });
      const promise = task.promise.then(async () => {
        lostImage ??= (await undrawnOn(page)) ?? lackOn(page);
      });
      return { promise, cancel: () => task.cancel() };
    },
    getTextContent: () => readableContent(page),
    async omission() {
      return (await omissionInFile?.()) ?? lostImage;
    },
    hiddenLayers: () => hiddenLayers,
    cleanup: () => void page.cleanup(),
  };
}
