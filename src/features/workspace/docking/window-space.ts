/** The interface can be scaled as a whole; pointer positions and drawn boxes then differ from the pixels of styles. */
import type { Point, Rect, Size } from '#core/geometry';

const scale = (): number => document.body.currentCSSZoom;

export const windowSize = (): Size => ({ width: innerWidth / scale(), height: innerHeight / scale() });

export const pointerAt = (event: MouseEvent): Point => ({ x: event.clientX / scale(), y: event.clientY / scale() });

export function travelBetween(press: MouseEvent, event: MouseEvent): Point {
  const [from, to] = [pointerAt(press), pointerAt(event)];
  return { x: to.x - from.x, y: to.y - from.y };
}

export function drawnRect(element: Element): Rect {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: x / scale(), y: y / scale(), w: width / scale(), h: height / scale() };
}

/** Has everything that measures the window do so again. */
export function signalResize(): void {
  window.dispatchEvent(new Event('resize'));
}
