import { PDFContext, type PDFDocument, PDFObjectCopier, type PDFRef } from '@cantoo/pdf-lib';
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import type { Rect, Size } from '#core/geometry';
import { scaleRect } from '#core/geometry';
import { readBadges, writeBadges } from '#engines/pdf/badges';
import { emptyPage } from '#engines/pdf/empty-page';
import { secureZeroSlice } from '#platform/memory/secure-zero';
import { undrawnOn } from '#platform/pdf-renderer';
import { unlessCancelled } from '#ui/progress';
import type { MeasureScale } from '../annotations/labels';
import type { Ann } from '../annotations/types';
import { openWithAllComments } from '../document/shown-comments';
import { paintShape } from '../paint/paint-shape';
import { decodePicture } from '../paint/pictures';
import { isRedacted } from './badges';
import { embedPixels, type Pixels, readPixels, tilesOf, withCanvas } from './pixels';
import { scrub } from './redaction';
import { Sheet } from './sheet';

/** A sheet up to A3 is one picture at 4 pixels per point, and no tile comes near what renderers refuse to decode. */
const TILE_EDGE = 5000;
/** Tiles that merely abut show a hairline in viewers that smooth their edges. */
const TILE_OVERLAP = 2;

/** What is drawn over the page's own content. */
export interface Marks {
  readonly list: readonly Ann[];
  readonly scale: MeasureScale;
}

function renderTile(page: PDFPageProxy, tile: Rect, density: number, marks: Marks | undefined): Promise<Pixels> {
  return withCanvas(tile, async (context) => {
    const viewport = page.getViewport({ scale: density, offsetX: -tile.x, offsetY: -tile.y });
    const drawing = page.render({ canvas: null, canvasContext: context, viewport, background: '#ffffff' });
    await unlessCancelled(drawing.promise, () => drawing.cancel(), `page ${page.pageNumber}`);
    const omission = await undrawnOn(page);
    if (omission) throw new Error(`Page ${page.pageNumber} ${omission}, and would lose it if flattened or redacted.`);
    context.setTransform(1, 0, 0, 1, -tile.x, -tile.y);
    if (marks) paintMarks(context, tile, density, marks, page.getViewport({ scale: 1 }));
    const pixels = readPixels(context);
    // A canvas that ran out of memory reads as transparent, and would replace the page by nothing.
    if (pixels.data[3] === 0) throw new Error('There is not enough memory to draw the page.');
    return pixels;
  });
}

function paintMarks(
  context: CanvasRenderingContext2D,
  tile: Rect,
  density: number,
  { list, scale }: Marks,
  page: Size,
): void {
  for (const ann of list) {
    if (ann.t === 'redact') {
      const area = scaleRect(ann, density);
      scrub(context.canvas, { ...area, x: area.x - tile.x, y: area.y - tile.y });
    }
    paintShape(context, ann, density, { scale, page });
  }
}

/** The renderer of the screen skips images over a limit, and a scan skipped here would be lost for good. */
export const openForRasterizing = (bytes: Uint8Array): Promise<PDFDocumentProxy> =>
  openWithAllComments(bytes, { maxImageSize: -1 });

/** Puts the picture of a page in that page's place. */
export type Replacement = (document: PDFDocument) => void;

/** Takes a picture of a page, `density` pixels per point, and changes nothing yet. `page` comes from `openForRasterizing`. */
export async function rasterize(page: PDFPageProxy, density: number, marks?: Marks): Promise<Replacement> {
  await Promise.all((marks?.list ?? []).filter((ann) => ann.t === 'image').map(decodePicture));
  const { width, height } = page.getViewport({ scale: density });
  const whole = { x: 0, y: 0, w: Math.ceil(width), h: Math.ceil(height) };
  const store = PDFContext.create();
  const pictures: [PDFRef, Rect][] = [];
  for (const { x, y, w, h } of tilesOf(whole, TILE_EDGE)) {
    const tile = { x, y, w: Math.min(w + TILE_OVERLAP, whole.w - x), h: Math.min(h + TILE_OVERLAP, whole.h - y) };
    const pixels = await renderTile(page, tile, density, marks);
    pictures.push([await embedPixels(store, pixels), scaleRect(tile, 1 / density)]);
    secureZeroSlice(pixels);
  }
  return (document) => {
    const index = page.pageNumber - 1;
    const badges = readBadges(document.getPage(index)).filter(({ reach }) => !isRedacted(reach, marks?.list ?? []));
    const sheet = new Sheet(emptyPage(document, index));
    writeBadges(sheet.page, badges);
    const copier = PDFObjectCopier.for(store, document.context);
    for (const [picture, place] of pictures) sheet.image(copier.copy(picture), place);
  };
}
