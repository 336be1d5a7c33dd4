/*
 * Reads sizes and positions in CSS pixels of the viewport, as the docking code's own shapes, and
 * can dispatch a resize event when no real resize occurred.
 */
import type { Point, Rect, Size } from '#core/geometry';

export const windowSize = (): Size => ({ width: innerWidth, height: innerHeight });

export const pointerAt = (event: MouseEvent): Point => ({ x: event.clientX, y: event.clientY });

export function drawnRect(element: Element): Rect {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, w: width, h: height };
}

/** Has everything that measures the window do so again. */
export function signalResize(): void {
  window.dispatchEvent(new Event('resize'));
}
