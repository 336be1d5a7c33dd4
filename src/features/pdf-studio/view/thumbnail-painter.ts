import type { PDFDocumentProxy } from 'pdfjs-dist';
import { contextOf, releaseCanvas } from '#platform/canvas';
import { pause } from '#platform/scheduling';
import { whileAlive } from '../document/renderer-life';
import { currentDocument, type StudioDocument } from '../document/state';
import { DPR, thumbnailStrip } from './page-layers';
import { isRendering } from './page-renderer';
import { downsamplePreservingTrueColor, showPicture, whiteCanvas } from './pictures';
import { isZooming } from './zoom';

export const THUMBNAIL_WIDTH = 104;
/** No line is drawn thinner than a pixel, so a drawing rendered straight at this size clots into blots. */
const OVERSAMPLING = 4;
const LOOK_AHEAD = '200px';
const BUSY_WAIT_MS = 45;
const BREATH_MS = 10;

let observer: IntersectionObserver | undefined;
let watched: HTMLCanvasElement[] = [];
const inSight = new Set<Element>();
/** A stale picture stays on its card until the new one is ready. */
const upToDate = new Set<HTMLCanvasElement>();
let painting = false;

function noteSightings(entries: IntersectionObserverEntry[]): void {
  for (const { target, isIntersecting } of entries) {
    if (isIntersecting) inSight.add(target);
    else inSight.delete(target);
  }
  void paintCardsInSight();
}

/** Call after the cards have been rendered: all pictures count as stale, or only that of page `only`. */
export function repaintThumbnails(only?: number): void {
  const strip = thumbnailStrip();
  const canvases = [...strip.querySelectorAll('canvas')];
  for (const gone of watched.filter((canvas) => !canvas.isConnected)) releaseCanvas(gone);
  watched = canvases;
  if (only === undefined) upToDate.clear();
  else upToDate.delete(canvases[only]);

  inSight.clear();
  observer ??= new IntersectionObserver(noteSightings, { root: strip, rootMargin: LOOK_AHEAD });
  observer.disconnect();
  for (const canvas of canvases) observer.observe(canvas);
}

/**
 * A card whose page has left its place is blank until it is drawn anew: who picks a page by its picture gets that page.
 * Without `newIndexes` any page may have moved.
 */
export function blankMovedCards(document: StudioDocument, newIndexes: readonly (number | undefined)[] = []): void {
  if (document !== currentDocument()) return;
  for (const [index, canvas] of watched.entries()) {
    if (newIndexes[index] !== index) contextOf(canvas).clearRect(0, 0, canvas.width, canvas.height);
  }
}

async function paintCardsInSight(): Promise<void> {
  if (painting) return;
  painting = true;
  for (;;) {
    while (isZooming() || isRendering()) await pause(BUSY_WAIT_MS);
    const renderer = currentDocument().doc;
    const index = watched.findIndex((canvas) => inSight.has(canvas) && !upToDate.has(canvas));
    if (!renderer || index < 0) break;
    upToDate.add(watched[index]);
    // A page that cannot be drawn keeps its blank card; showing it reports the reason.
    await whileAlive(renderer, paintCard(renderer, index, watched[index])).catch(() => undefined);
    await pause(BREATH_MS);
  }
  painting = false;
}

async function paintCard(renderer: PDFDocumentProxy, index: number, canvas: HTMLCanvasElement): Promise<void> {
  const page = await renderer.getPage(index + 1);
  const scale = (THUMBNAIL_WIDTH / page.getViewport({ scale: 1 }).width) * DPR();
  const viewport = page.getViewport({ scale: scale * OVERSAMPLING });
  const large = whiteCanvas(viewport);
  const picture = whiteCanvas(page.getViewport({ scale }));
  try {
    await page.render({ canvas: large, viewport }).promise;
    downsamplePreservingTrueColor(large, picture);
    if (canvas.isConnected) showPicture(picture, canvas);
  } finally {
    releaseCanvas(large);
    releaseCanvas(picture);
    if (index !== currentDocument().cur) page.cleanup();
  }
}
