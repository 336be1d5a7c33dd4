import type { Point } from '#core/geometry';

interface DragHandlers {
  /** The pointer must travel this far, in pixels, before `move` is first called. */
  threshold?: number;
  move(delta: Point, event: PointerEvent): void;
  /** `moved` is false for a plain click. */
  end?(moved: boolean, event: PointerEvent): void;
}

/** Follows the pointer from a press until it is released, wherever in the window it goes. */
export function trackDrag(press: PointerEvent, { threshold = 0, move, end }: DragHandlers): void {
  const listening = new AbortController();
  const { signal } = listening;
  let moved = false;
  const onMove = (event: PointerEvent): void => {
    const delta = { x: event.clientX - press.clientX, y: event.clientY - press.clientY };
    moved ||= Math.hypot(delta.x, delta.y) >= threshold;
    if (moved) move(delta, event);
  };
  const onEnd = (event: PointerEvent): void => {
    listening.abort();
    end?.(moved, event);
  };
  window.addEventListener('pointermove', onMove, { signal });
  window.addEventListener('pointerup', onEnd, { signal });
  window.addEventListener('pointercancel', onEnd, { signal });
}
