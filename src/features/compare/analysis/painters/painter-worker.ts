import type { PDFDocumentProxy, PDFWorker } from 'pdfjs-dist';
import { messageOf } from '#core/errors';
import { loadPdfRenderer, startPdfWorker } from '#platform/pdf-renderer';
import { openComparablePdf, pdfSlotPage } from '../../slots/pdf-page';
import { rasterisePage } from '../render-page';
import type { PaintedPage, PainterFile, PainterReply, PainterRequest, PaintJob } from './protocol';
import { installStandInPage } from './stand-in-page';
import { clipToWholePixels } from './whole-pixel-clips';

/** Reads one document after another. */
let parser: Promise<PDFWorker> | undefined;
let opened: Promise<PDFDocumentProxy | undefined> = Promise.resolve(undefined);
let stop = new AbortController();

const reply = (message: PainterReply, transfer: Transferable[] = []): void => self.postMessage(message, { transfer });

async function exchangeDocument(earlier: typeof opened, file: PainterFile | null): typeof opened {
  // A file that did not open has been reported by the job that waited for it.
  await earlier.then((pdf) => pdf?.loadingTask.destroy()).catch(() => undefined);
  return file ? openComparablePdf(file.bytes, { password: file.password, worker: await parser }) : undefined;
}

async function paint({ n, place, ground, raster, memory }: PaintJob, signal: AbortSignal): Promise<PaintedPage> {
  const pdf = await opened;
  if (!pdf) throw new Error('No document is open.');
  const page = pdfSlotPage(pdf, await pdf.getPage(n));
  try {
    const { image, imageAreas } = await rasterisePage({ ...place, page, document: ground }, raster, signal, memory);
    const omission = (await page.omission?.()) ?? null;
    return { image, imageAreas, omission, hiddenLayers: page.hiddenLayers?.() };
  } finally {
    page.cleanup();
  }
}

function answer(job: PaintJob): void {
  stop = new AbortController();
  paint(job, stop.signal).then(
    (page) => reply({ type: 'painted', page }, [page.image.data.buffer]),
    (error: unknown) => reply({ type: 'failed', message: messageOf(error) }),
  );
}

self.addEventListener('message', ({ data: request }: MessageEvent<PainterRequest>) => {
  switch (request.type) {
    case 'start':
      installStandInPage(request.baseURI);
      clipToWholePixels();
      parser = loadPdfRenderer().then(startPdfWorker);
      break;
    case 'hold':
      opened = exchangeDocument(opened, request.file);
      break;
    case 'paint':
      answer(request.job);
      break;
    case 'cancel':
      stop.abort();
  }
});
