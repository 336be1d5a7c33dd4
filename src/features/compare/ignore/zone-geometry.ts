/*
 * Works out what part of a zone the pointer holds, what rectangle a drag makes of it and which
 * cursor suits. The signs of a handle serve throughout: they place it, pick the edges that move
 * and choose the cursor.
 */
import { type Point, type Rect, rectBetween, rectContains } from '#core/geometry';

/** The edges that a drag takes along: -1 the left or top one, 1 the right or bottom one, 0 neither. */
export interface Handle {
  x: -1 | 0 | 1;
  y: -1 | 0 | 1;
}

export type Grip = Handle | 'body';

/**
 * Corners stand before edges because `gripAt` takes the first match, so on a small zone a corner
 * wins.
 */
export const HANDLES: readonly Handle[] = [
  { x: -1, y: -1 },
  { x: 1, y: -1 },
  { x: 1, y: 1 },
  { x: -1, y: 1 },
  { x: 0, y: -1 },
  { x: 1, y: 0 },
  { x: 0, y: 1 },
  { x: -1, y: 0 },
];

/**
 * Turns -1, 0 and 1 into start, middle and end: with x 100 and w 40 that is 100, 120 and 140.
 */
export const handlePosition = (rect: Rect, handle: Handle): Point => ({
  x: rect.x + (rect.w * (handle.x + 1)) / 2,
  y: rect.y + (rect.h * (handle.y + 1)) / 2,
});

export function gripAt(rect: Rect, point: Point, reach: number): Grip | null {
  const handle = HANDLES.find((candidate) => {
    const { x, y } = handlePosition(rect, candidate);
    return Math.abs(point.x - x) <= reach && Math.abs(point.y - y) <= reach;
  });
  // The body comes second, so a handle can also be caught from just outside the rectangle.
  return handle ?? (rectContains(rect, point) ? 'body' : null);
}

/** An edge dragged past its opposite turns the rectangle over. */
export function draggedRect(rect: Rect, grip: Grip, by: Point): Rect {
  if (grip === 'body') return { x: rect.x + by.x, y: rect.y + by.y, w: rect.w, h: rect.h };
  return rectBetween(
    { x: rect.x + (grip.x < 0 ? by.x : 0), y: rect.y + (grip.y < 0 ? by.y : 0) },
    { x: rect.x + rect.w + (grip.x > 0 ? by.x : 0), y: rect.y + rect.h + (grip.y > 0 ? by.y : 0) },
  );
}

export function cursorFor(grip: Grip): string {
  if (grip === 'body') return 'move';
  if (grip.x === 0) return 'ns-resize';
  if (grip.y === 0) return 'ew-resize';
  return grip.x === grip.y ? 'nwse-resize' : 'nesw-resize';
}
