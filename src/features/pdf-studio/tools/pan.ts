/*
 * Drags the page view along with the pointer.
 */
import { overlayCanvas, pageView } from '../view/page-layers';
import type { Gesture, PagePointer } from './handler';
import { routePointer } from './switching';

/**
 * Scrolling is computed from the press, not the last move, so rounding cannot add up: scrolled to
 * 100, a 40-pixel drag right gives 60.
 */
export function beginPan({ event: press }: PagePointer): Gesture {
  const { scrollLeft, scrollTop } = pageView();
  overlayCanvas().style.cursor = 'grabbing';
  return {
    move: ({ event }) =>
      pageView().scrollTo(scrollLeft - (event.clientX - press.clientX), scrollTop - (event.clientY - press.clientY)),
    release: routePointer,
    abort: routePointer,
  };
}
