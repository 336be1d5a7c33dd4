import type { PDFDocument } from '@cantoo/pdf-lib';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { removeAllBesidePages } from '#engines/pdf/beside-pages';
import { loadSymbolFonts } from '#ui/symbol-fonts';
import { measureScale } from '../annotations/scale';
import type { PendingWork } from '../document/state';
import { keepWords } from './badges';
import { destroysContent, isRedaction, pendingPages } from './pending';
import { openForRasterizing, rasterize } from './rasterize';
import { SPRITE_DENSITY } from './sprites';
import { Embedder, vector } from './vector';

interface BurnInJob extends PendingWork {
  /** The same version, loaded into the writer and into the renderer. */
  writer: PDFDocument;
  renderer: PDFDocumentProxy;
}

/** Draws the pending records into the writer's pages. */
export async function drawRecords({ writer, renderer, ann, meas, calPtsPerInch }: BurnInJob): Promise<void> {
  await loadSymbolFonts();
  const scale = measureScale({ calPtsPerInch });
  const embedder = new Embedder(writer);
  const pages = pendingPages({ ann, meas });
  let source: PDFDocumentProxy | undefined;
  try {
    for (const [index, list] of pages) {
      const { width, height } = (await renderer.getPage(index + 1)).getViewport({ scale: 1 });
      if (list.some(destroysContent)) {
        source ??= await openForRasterizing(await renderer.getData());
        const page = await source.getPage(index + 1);
        const replace = await rasterize(page, SPRITE_DENSITY, { list, scale });
        replace(writer);
        page.cleanup();
      } else {
        await vector(writer.getPage(index), list, scale, embedder);
      }
      keepWords(writer, index, list, { scale, page: { width, height } });
    }
  } finally {
    await source?.loadingTask.destroy();
  }
  if ([...pages.values()].flat().some(isRedaction)) removeAllBesidePages(writer);
}
