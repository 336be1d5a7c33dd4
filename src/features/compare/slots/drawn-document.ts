import type { PDFDocumentProxy, PDFWorker } from 'pdfjs-dist';
import type { Size } from '#core/geometry';
import { lazy } from '#core/lazy';
import { loadPdfRenderer, startPdfWorker } from '#platform/pdf-renderer';
import type { CompareSlotDocument, PageGround, PdfPageSource, SlotPage } from './document';
import { openComparablePdf, pdfSlotPage } from './pdf-page';

/** All pages are of one size, and none has texts or annotations. */
interface Drawing {
  /** Equal for two drawings that look the same. */
  key: string;
  /** In points. */
  size: Size;
  /** For each page, how it is drawn as a PDF of its own. */
  pages: readonly (() => Promise<Uint8Array>)[];
}

/** For what is no longer wanted; whoever waits for the page itself hears of a failure. */
const unheard = (): void => undefined;

/** The painters draw from its file. The page itself is opened for a magnified crop, or where they cannot draw it. */
function drawnPage({ width, height }: Size, source: PdfPageSource): SlotPage {
  let opened: Promise<SlotPage> | undefined;
  const openPage = async (): Promise<SlotPage> => {
    const pdf = await source.open();
    return pdfSlotPage(pdf, await pdf.getPage(source.n));
  };
  return {
    rotate: 0,
    source,
    getViewport: ({ scale }) => ({
      width: width * scale,
      height: height * scale,
      scale,
      rotation: 0,
      transform: [scale, 0, 0, -scale, 0, height * scale],
    }),
    render(request) {
      opened ??= openPage();
      const task = opened.then((page) => page.render(request));
      return {
        promise: task.then(({ promise }) => promise),
        cancel: () => void task.then(({ cancel }) => cancel(), unheard),
      };
    },
    getTextContent: async () => ({ items: [] }),
    omission: async () => (await (await opened)?.omission?.()) ?? null,
    cleanup: () => void opened?.then((page) => page.cleanup(), unheard),
  };
}

/** A document of our own drawing, whose pages are drawn when their pictures are first asked for. */
export function drawnDocument({ key, size, pages }: Drawing, ground: PageGround): CompareSlotDocument {
  let reader: Promise<PDFWorker> | undefined;
  const open = async (bytes: Uint8Array): Promise<PDFDocumentProxy> => {
    reader ??= loadPdfRenderer().then(startPdfWorker);
    return openComparablePdf(bytes, { worker: await reader });
  };
  const drawn = pages.map((draw) => {
    const read = lazy(draw);
    return drawnPage(size, { n: 1, read, open: lazy(() => read().then(open)) });
  });
  return {
    ...ground,
    numPages: pages.length,
    drawingKey: key,
    getPage: async (n) => drawn[n - 1],
    destroy: async () => (await reader)?.destroy(),
  };
}
