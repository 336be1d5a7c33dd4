import type { Point } from '#core/geometry';
import { lazy } from '#core/lazy';
import { element } from '#ui/mount';
import { K } from '../document/state';

export const pageCanvas = lazy(() => element('canvas', { id: 'ecv' }));
/** Lies over the page canvas and holds the same picture, at a density that the browser shrinks without loss. */
export const screenCanvas = lazy(() => element('canvas', { className: 'studio-screen-copy' }));
export const textLayer = lazy(() => element('div', { id: 'etl' }));
export const overlayCanvas = lazy(() => element('canvas', { id: 'eov' }));

/**
 * As large as the page on screen. The layers fill it, and on-page editors are appended to it. Selected text shows in the
 * text layer, so that lies over the markups: an edited text is one.
 */
export const pageWrap = lazy(() => {
  const wrap = element('div', { id: 'ewrap' });
  wrap.append(pageCanvas(), screenCanvas(), overlayCanvas(), textLayer());
  return wrap;
});

export function givePointerTo(layer: HTMLElement): void {
  for (const each of [overlayCanvas(), textLayer()]) each.style.pointerEvents = each === layer ? 'auto' : 'none';
}

/** The scrolling view. */
export const pageView = lazy(() => element('div', { id: 'eview' }));

/** Holds the scrolling view; bars that float over the page without scrolling are appended to it. */
export const pageStage = lazy(() => element('div', { className: 'studio-stage' }));

export const thumbnailStrip = lazy(() => element('nav', { id: 'thumbs', ariaLabel: 'Pages' }));

export const DPR = (): number => Math.max(1, window.devicePixelRatio || 1);

/** A position in the window, in points of the page as shown. */
export function pagePointOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
  const { left, top } = pageCanvas().getBoundingClientRect();
  return { x: (clientX - left) / K(), y: (clientY - top) / K() };
}
