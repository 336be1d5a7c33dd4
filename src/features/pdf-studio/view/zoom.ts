import { clamp, type Point } from '#core/geometry';
import { pageStretched } from '../document/events';
import { clampEdZoom, currentDocument, type FitMode, K } from '../document/state';
import { pagePointOf, pageView, pageWrap } from './page-layers';
import { cancelRender, renderPage, sizePageArea } from './page-renderer';

const MIN_STEP_ZOOM = 0.05;
const MAX_STEP_ZOOM = 6;
const SAME_ZOOM = 0.0001;
const BUTTON_FACTOR = 1.25;
const WHEEL_FACTOR = 1.12;
/** One CSS pixel per point. */
const ACTUAL_SIZE = 0.75;

/** How long each kind of step waits for the next before the page is drawn sharp again. */
const PAUSE_MS = { default: 115, wheel: 110, button: 70, preset: 50 };

/** The page point that has to stay under a point of the window. */
let anchor: { page: Point; window: Point } | null = null;
let pause: ReturnType<typeof setTimeout> | undefined;

export const isZooming = (): boolean => pause !== undefined;

/** Stretches the picture on screen at once, around the given window position or the view's centre. */
export function applySmoothZoomStep(
  zoom: number,
  clientX?: number | null,
  clientY?: number | null,
  pauseMs = PAUSE_MS.default,
): void {
  const document = currentDocument();
  const next = clampEdZoom(clamp(zoom, MIN_STEP_ZOOM, MAX_STEP_ZOOM));
  if (!document.doc || (!document.fitMode && Math.abs(next - clampEdZoom(document.zoom)) < SAME_ZOOM)) return;

  const view = pageView().getBoundingClientRect();
  const at = { x: clientX ?? view.left + view.width / 2, y: clientY ?? view.top + view.height / 2 };
  if (!anchor) requestAnimationFrame(stretchAroundAnchor);
  anchor = { page: anchor?.page ?? pagePointOf({ clientX: at.x, clientY: at.y }), window: at };
  document.fitMode = null;
  document.zoom = next;

  cancelRender();
  clearTimeout(pause);
  pause = setTimeout(() => {
    pause = undefined;
    void renderPage();
  }, pauseMs);
}

function stretchAroundAnchor(): void {
  const { vp } = currentDocument();
  if (anchor && vp) {
    sizePageArea(vp);
    const { left, top } = pageWrap().getBoundingClientRect();
    pageView().scrollBy(left + anchor.page.x * K() - anchor.window.x, top + anchor.page.y * K() - anchor.window.y);
    pageStretched.emit();
  }
  anchor = null;
}

const scaled = (factor: number): number => clampEdZoom(currentDocument().zoom) * factor;

export const zoomIn = (): void => applySmoothZoomStep(scaled(BUTTON_FACTOR), null, null, PAUSE_MS.button);
export const zoomOut = (): void => applySmoothZoomStep(scaled(1 / BUTTON_FACTOR), null, null, PAUSE_MS.button);
export const zoomTo = (zoom: number): void => applySmoothZoomStep(zoom, null, null, PAUSE_MS.preset);

export function zoomByWheel(event: WheelEvent): void {
  if (!event.ctrlKey && !event.metaKey) return;
  event.preventDefault();
  const factor = event.deltaY < 0 ? WHEEL_FACTOR : 1 / WHEEL_FACTOR;
  applySmoothZoomStep(scaled(factor), event.clientX, event.clientY, PAUSE_MS.wheel);
}

export function fit(mode: FitMode): Promise<void> {
  const document = currentDocument();
  if (!document.doc) return Promise.resolve();
  document.fitMode = mode;
  pageView().scrollTo({ left: 0, top: mode === 'page' ? 0 : undefined });
  return renderPage();
}

export const refit = (): Promise<void> => (currentDocument().fitMode ? renderPage() : Promise.resolve());

export function showActualSize(): Promise<void> {
  Object.assign(currentDocument(), { fitMode: null, zoom: ACTUAL_SIZE });
  return renderPage();
}

export const zoomPercent = (zoom: number): string => `${Math.round(zoom * 100)}%`;
