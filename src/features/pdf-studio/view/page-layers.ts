import type { Point } from '#core/geometry';
import { K } from '../document/state';

function element<T extends HTMLElement>(id: string, kind: new () => T): T {
  const found = document.getElementById(id);
  if (!(found instanceof kind)) throw new Error(`PDF Studio has no element "${id}".`);
  return found;
}

/** The scrolling view. */
export const pageView = (): HTMLElement => element('eview', HTMLElement);

/** As large as the page on screen; the three layers fill it, and on-page editors are appended to it. */
export const pageWrap = (): HTMLElement => element('ewrap', HTMLElement);

export const pageCanvas = (): HTMLCanvasElement => element('ecv', HTMLCanvasElement);
export const textLayer = (): HTMLElement => element('etl', HTMLElement);
export const overlayCanvas = (): HTMLCanvasElement => element('eov', HTMLCanvasElement);

export const thumbnailStrip = (): HTMLElement => element('thumbs', HTMLElement);

export const DPR = (): number => Math.max(1, window.devicePixelRatio || 1);

/** A position in the window, in points of the page as shown. */
export function pagePointOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
  const { left, top } = pageCanvas().getBoundingClientRect();
  return { x: (clientX - left) / K(), y: (clientY - top) / K() };
}
