import type { PageViewport, PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist';
import { isCancellation, messageOf } from '#core/errors';
import type { Size } from '#core/geometry';
import { releaseCanvas } from '#platform/canvas';
import { isBusy, qvProgress, unlessCancelled } from '#ui/progress';
import { pageRendered, studioChanged } from '../document/events';
import { inlineEditor } from '../document/inline-editor';
import { whileAlive } from '../document/renderer-life';
import { currentDocument, K, type StudioDocument } from '../document/state';
import { reportFailure } from '../document/status';
import { DPR, pageCanvas, pageView, pageWrap, screenCanvas } from './page-layers';
import { cachedPicture, cachePicture, clearPictures } from './picture-cache';
import { downsamplePreservingTrueColor, showPicture, whiteCanvas } from './pictures';
import { fitZoom, planRender, type RenderPlan } from './render-plan';

/** The browser shrinks a canvas by looking at this many of its pixels across for each one of the screen. */
const SAMPLES_PER_SCREEN_PIXEL = 2;
/** So long the page before stays in sight, so that turning pages does not flicker. */
const STALE_PAGE_MS = 400;

let loop: Promise<void> | null = null;
let queued = false;
let task: RenderTask | null = null;
/** What the page canvas holds. */
let shownPicture: { renderer: PDFDocumentProxy; key: string } | null = null;
let shownPage: { document: StudioDocument; page: PDFPageProxy } | null = null;
let failure: { renderer: PDFDocumentProxy; index: number; reason: string } | null = null;

export const isRendering = (): boolean => loop !== null;

/** Settles once no page is being drawn. */
export const pageDrawn = (): Promise<void> => loop ?? Promise.resolve();

export function cancelRender(): void {
  task?.cancel();
}

/** Shows the current page at the current zoom. Any number of requests during a pass cost one further pass. */
export function renderPage(): Promise<void> {
  if (!currentDocument().doc) return Promise.resolve();
  queued = true;
  cancelRender();
  loop ??= renderWhileAsked();
  return loop;
}

async function renderWhileAsked(): Promise<void> {
  while (queued) {
    queued = false;
    const late = setTimeout(hideStalePage, STALE_PAGE_MS);
    await renderPass(currentDocument());
    clearTimeout(late);
  }
  loop = null;
}

const isShown = (document: StudioDocument, pageNumber: number): boolean =>
  shownPage?.document === document && shownPage.page.pageNumber === pageNumber;

/** Whether the page on screen is the current one, though it may be about to be drawn anew. */
export const isPageInSight = (): boolean => isShown(currentDocument(), currentDocument().cur + 1);

/** What is drawn on a page that is still in sight would land on the one that was turned to. */
function hideStalePage(): void {
  const document = currentDocument();
  if (isShown(document, document.cur + 1)) return;
  pageWrap().style.visibility = 'hidden';
  if (!isBusy()) qvProgress('Rendering page...', 0.65);
}

function endHiding(): void {
  const { style } = pageWrap();
  if (style.visibility === '') return;
  style.visibility = '';
  if (!isBusy()) qvProgress();
}

/** Why the page shown could not be drawn, for one that could not. */
export const drawingFailure = ({ doc, cur }: StudioDocument): string | undefined =>
  failure?.renderer === doc && failure.index === cur ? failure.reason : undefined;

async function renderPass(document: StudioDocument): Promise<void> {
  const renderer = document.doc;
  if (!renderer) return;
  const isCurrent = (): boolean => !queued && currentDocument().doc === renderer;
  try {
    const page = await whileAlive(renderer, renderer.getPage(document.cur + 1));
    if (!isCurrent()) return;
    const viewport = page.getViewport({ scale: 1 });
    autoZoom(document, viewport);
    const plan = planRender(viewport, K(), DPR());
    const key = `${document.cur}|${plan.target.width}x${plan.target.height}|${viewport.rotation}`;
    if (shownPicture?.renderer !== renderer || shownPicture.key !== key) {
      const picture = cachedPicture(key) ?? (await drawPage(page, plan));
      if (!isCurrent()) {
        releaseCanvas(picture);
        return;
      }
      showPicture(picture, pageCanvas());
      copyForScreen(picture, plan.density);
      cachePicture(key, picture);
      shownPicture = { renderer, key };
    }
    failure = null;
    document.vp = viewport;
    document.d = plan.density;
    present(document, page, viewport);
    pageRendered.emit({ page, viewport });
  } catch (error) {
    if (!isCurrent() || isCancellation(error)) return;
    // The picture of another page must not stand in for this one.
    shownPicture = null;
    blankPage();
    endHiding();
    failure = { renderer, index: document.cur, reason: messageOf(error) };
    reportFailure(`Could not draw the page: ${failure.reason}`);
    studioChanged.emit();
  }
}

function autoZoom(document: StudioDocument, page: Size): void {
  if (!document.fitMode) return;
  const { clientWidth, clientHeight } = pageView();
  document.zoom = fitZoom(page, { width: clientWidth, height: clientHeight }, document.fitMode) ?? document.zoom;
}

async function drawPage(page: PDFPageProxy, { target, scale, supersampled }: RenderPlan): Promise<HTMLCanvasElement> {
  const viewport = page.getViewport({ scale });
  const canvas = whiteCanvas(supersampled ? viewport : target);
  try {
    const drawing = page.render({ canvas, viewport });
    task = drawing;
    await unlessCancelled(drawing.promise, () => drawing.cancel());
  } catch (error) {
    releaseCanvas(canvas);
    throw error;
  } finally {
    task = null;
  }
  if (!supersampled) return canvas;
  const picture = whiteCanvas(target);
  downsamplePreservingTrueColor(canvas, picture);
  releaseCanvas(canvas);
  return picture;
}

/** In a denser picture some pixels are never looked at, and a hairline that falls on them would not be seen. */
function copyForScreen(picture: HTMLCanvasElement, density: number): void {
  const shrink = (SAMPLES_PER_SCREEN_PIXEL * DPR()) / density;
  const copy = screenCanvas();
  releaseCanvas(copy);
  if (shrink >= 1) return;
  copy.width = Math.ceil(picture.width * shrink);
  copy.height = Math.ceil(picture.height * shrink);
  downsamplePreservingTrueColor(picture, copy);
}

function blankPage(): void {
  releaseCanvas(pageCanvas());
  releaseCanvas(screenCanvas());
}

/** Gives the page area its size at the present zoom; the layers in it follow by style. */
export function sizePageArea({ width, height }: Size): void {
  const { style } = pageWrap();
  style.width = `${width * K()}px`;
  style.height = `${height * K()}px`;
  style.setProperty('--scale-factor', String(K()));
  inlineEditor()?.place();
  studioChanged.emit();
}

function present(document: StudioDocument, page: PDFPageProxy, viewport: PageViewport): void {
  sizePageArea(viewport);
  if (!isShown(document, page.pageNumber)) {
    pageView().scrollTo(0, 0);
    shownPage?.page.cleanup();
  }
  shownPage = { document, page };
  endHiding();
}

export function clearEditorPageCache(): void {
  shownPicture = null;
  clearPictures();
}

/** With the last tab gone there is nothing to hold on to. */
export function releasePageView(): void {
  cancelRender();
  clearEditorPageCache();
  shownPage = null;
  blankPage();
  endHiding();
}
