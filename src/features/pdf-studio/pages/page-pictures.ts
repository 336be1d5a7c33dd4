import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { POINTS_PER_INCH } from '#core/numbers';
import { contextOf, createCanvas, encodeCanvas, releaseCanvas } from '#platform/canvas';
import { undrawnOn } from '#platform/pdf-renderer';
import { isBusy, qvProgress, unlessCancelled } from '#ui/progress';
import { showToastWithCaveat } from '#ui/toast';

export const DEFAULT_DPI = 300;

/** The browser's limits. It makes a larger canvas without complaint, and leaves it empty. */
const MAX_CANVAS_PIXELS = 2 ** 28;
const MAX_CANVAS_SIDE = 65_500;

/**
 * The pages of a renderer of their own, which leaves out no image however large. Each is freed once the next is asked for.
 * Between two pages, too, the user can end it all.
 */
export async function* renderablePages(
  bytes: Uint8Array,
  indexes: readonly number[],
): AsyncGenerator<{ page: PDFPageProxy; renderer: PDFDocumentProxy }, void> {
  const { openForRasterizing } = await import('../commit/rasterize');
  const renderer = await openForRasterizing(bytes);
  const incomplete: number[] = [];
  const stop = new AbortController();
  let end = (): void => undefined;
  const work = new Promise<void>((resolve) => {
    end = resolve;
  });
  unlessCancelled(work, () => undefined, 'the pages').catch((reason) => stop.abort(reason));
  try {
    for (const [done, index] of indexes.entries()) {
      if (isBusy()) qvProgress(`Rendering page ${index + 1}`, done / indexes.length);
      const page = await renderer.getPage(index + 1);
      yield { page, renderer };
      stop.signal.throwIfAborted();
      if (await undrawnOn(page)) incomplete.push(index + 1);
      page.cleanup();
    }
    if (incomplete.length > 0) {
      showToastWithCaveat('Some content cannot be drawn', `It is missing from page(s) ${incomplete.join(', ')}.`);
    }
  } finally {
    end();
    await renderer.loadingTask.destroy();
  }
}

/** The page as shown, on white, as an image file. */
export async function pictureOf(
  page: PDFPageProxy,
  dpi: number,
  type: 'image/png' | 'image/jpeg',
  quality?: number,
): Promise<Uint8Array> {
  const viewport = page.getViewport({ scale: dpi / POINTS_PER_INCH });
  const [width, height] = [viewport.width, viewport.height].map((side) => Math.max(1, Math.round(side)));
  const tooLarge = new Error(
    `Page ${page.pageNumber} is too large at ${dpi} dpi (${width} × ${height} pixels). Choose a lower resolution.`,
  );
  if (width * height > MAX_CANVAS_PIXELS || Math.max(width, height) > MAX_CANVAS_SIDE) throw tooLarge;
  const canvas = createCanvas(width, height);
  try {
    const context = contextOf(canvas, { willReadFrequently: true });
    const drawing = page.render({ canvas: null, canvasContext: context, viewport, background: '#ffffff' });
    await unlessCancelled(drawing.promise, () => drawing.cancel(), `page ${page.pageNumber}`);
    // A canvas that ran out of memory reads as transparent.
    if (context.getImageData(0, 0, 1, 1).data[3] === 0) throw tooLarge;
    return await encodeCanvas(canvas, type, quality);
  } finally {
    releaseCanvas(canvas);
  }
}
