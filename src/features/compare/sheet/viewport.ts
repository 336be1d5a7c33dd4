import { createRegistry } from '#core/events';
import { type Box, clamp, type Point, type Rect, type Size } from '#core/geometry';
import { sheetMoved } from '../events';
import { CMP } from '../state';
import { sheetElements } from './elements';

const MIN_ZOOM = 0.05;
const MAX_ZOOM = 64;
const MAX_PAN = 1_000_000;
export const ZOOM_STEP = 1.25;

/** The bottom margin keeps the sheet clear of the floating bar. */
const FIT = { side: 20, top: 10, bottom: 52, share: 0.98 };
const FOCUS = { maxZoom: 16, surroundings: 3, leastSide: 20 };

/** Smaller changes of the viewport's size, such as a scroll bar or a taller ribbon, leave the sheet where it is. */
const RECENTRE_ABOVE = { width: 4, height: 90 };

/** A fit asked for while the view was hidden, to be made once it has a size. */
let fitPending = false;

/** The size of the viewport that the present pan was worked out for. */
let sizeOfView: Size | null = null;

export function viewportSize(): Size {
  const { vp } = sheetElements();
  return { width: vp.clientWidth, height: vp.clientHeight };
}

/** Applies the pan and zoom of `CMP` to the sheet and everything on it. */
export function applyView(): void {
  const { view } = CMP;
  view.k = clamp(view.k || 1, MIN_ZOOM, MAX_ZOOM);
  view.x = clamp(view.x || 0, -MAX_PAN, MAX_PAN);
  view.y = clamp(view.y || 0, -MAX_PAN, MAX_PAN);
  sheetElements().stage.style.transform = `translate(${view.x}px, ${view.y}px) scale(${view.k})`;
  sheetMoved.emit();
}

/** Puts a sheet point in the middle of the viewport. */
export function centreOn(point: Point, zoom = CMP.view.k): void {
  const { width, height } = viewportSize();
  const k = clamp(zoom, MIN_ZOOM, MAX_ZOOM);
  sizeOfView = { width, height };
  Object.assign(CMP.view, { x: width / 2 - point.x * k, y: height / 2 - point.y * k, k });
  applyView();
}

/** What floats in the lower right corner of the viewport, where a drawing has its title block. */
export const cornerOverlays = createRegistry<() => Size>();

/** In the middle of the room for it, or beside or above what floats in the corner. */
function placeFitted({ width: w, height: h }: Size, { width, height }: Size): Point {
  const place = { x: (width - w) / 2, y: (FIT.top + height - FIT.bottom - h) / 2 };
  for (const corner of cornerOverlays.all().map((size) => size())) {
    const [beside, above] = [width - corner.width - w, height - corner.height - h];
    if (beside >= 0) place.x = Math.min(place.x, beside);
    else if (above >= 0) place.y = Math.min(place.y, above);
  }
  return place;
}

export function fit(): void {
  const { cv } = sheetElements();
  const { width, height } = viewportSize();
  if (cv.width === 0 || cv.height === 0) return;
  fitPending = width === 0 || height === 0;
  if (fitPending) return;
  sizeOfView = { width, height };
  const room = { width: width - 2 * FIT.side, height: height - FIT.top - FIT.bottom };
  const k = clamp(Math.min(room.width / cv.width, room.height / cv.height) * FIT.share, MIN_ZOOM, MAX_ZOOM);
  const size = { width: cv.width * k, height: cv.height * k };
  Object.assign(CMP.view, { ...placeFitted(size, { width, height }), k });
  applyView();
}

/** Zooms onto a box of the sheet, with some of its surroundings. */
export function zoomOnto({ x, y, w, h }: Rect): void {
  const { width, height } = viewportSize();
  const span = (side: number) => Math.max(side, FOCUS.leastSide) * FOCUS.surroundings;
  centreOn({ x: x + w / 2, y: y + h / 2 }, Math.min(width / span(w), height / span(h), FOCUS.maxZoom));
}

/** Zooms so that the sheet stays put under `anchor` (viewport pixels; the middle when not given). */
export function zoomBy(factor: number, anchor?: Point): void {
  const { width, height } = viewportSize();
  const { x, y } = anchor ?? { x: width / 2, y: height / 2 };
  const { view } = CMP;
  const k = clamp(view.k * factor, MIN_ZOOM, MAX_ZOOM);
  Object.assign(view, { x: x - ((x - view.x) * k) / view.k, y: y - ((y - view.y) * k) / view.k, k });
  applyView();
}

export function viewportPointOf(event: MouseEvent): Point {
  const { vp } = sheetElements();
  const bounds = vp.getBoundingClientRect();
  // The interface can be scaled as a whole, and then window pixels are not the viewport's own.
  const scale = vp.offsetWidth > 0 && Math.abs(bounds.width - vp.offsetWidth) > 1 ? bounds.width / vp.offsetWidth : 1;
  return { x: (event.clientX - bounds.left) / scale, y: (event.clientY - bounds.top) / scale };
}

export const viewportToSheet = ({ x, y }: Point): Point => ({
  x: (x - CMP.view.x) / CMP.view.k,
  y: (y - CMP.view.y) / CMP.view.k,
});

export const sheetPointOf = (event: MouseEvent): Point => viewportToSheet(viewportPointOf(event));

/** The part of the sheet's plane that the viewport shows. */
export function visibleSheetBox(): Box {
  const { width, height } = viewportSize();
  const first = viewportToSheet({ x: 0, y: 0 });
  const last = viewportToSheet({ x: width, y: height });
  return { minX: first.x, minY: first.y, maxX: last.x, maxY: last.y };
}

/** Keeps the zoom, and the sheet centred, when the viewport changes size. */
export function watchViewportSize(): void {
  new ResizeObserver(() => {
    const size = viewportSize();
    if (size.width === 0 || size.height === 0) return;
    const known = sizeOfView ?? size;
    const grown = { width: size.width - known.width, height: size.height - known.height };
    sizeOfView = size;
    if (Math.abs(grown.width) > RECENTRE_ABOVE.width || Math.abs(grown.height) > RECENTRE_ABOVE.height) {
      CMP.view.x += grown.width / 2;
      CMP.view.y += grown.height / 2;
    }
    if (fitPending) fit();
    else applyView();
  }).observe(sheetElements().vp);
}
