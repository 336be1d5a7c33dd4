/*
 * Works out the record that results from dragging a corner handle, and leaves the page, the
 * selection and the history to the caller. Boxes and paths share one box calculation, a segment
 * moves one end, and a text changes its font size instead.
 */
import { clamp, type Point, type Rect, rectBetween } from '#core/geometry';
import { atLeast, bbox, fontSizeOf } from './geometry';
import type { Handle } from './hit-test';
import type { Ann, TextAnn } from './types';

const MIN_SIDE = 12;

const isLeft = (handle: Handle): boolean => handle === 'nw' || handle === 'sw';
const isTop = (handle: Handle): boolean => handle === 'nw' || handle === 'ne';

function resizedBox({ x, y, w, h }: Rect, handle: Handle, by: Point): Rect {
  // The opposite corner is the anchor: with "se", a box at 10, 10 of 40 by 20 dragged by 5, 5
  // spans 10, 10 to 55, 35.
  const fixed = { x: isLeft(handle) ? x + w : x, y: isTop(handle) ? y + h : y };
  const dragged = { x: (isLeft(handle) ? x : x + w) + by.x, y: (isTop(handle) ? y : y + h) + by.y };
  return atLeast(rectBetween(fixed, dragged), MIN_SIDE);
}

function resizedText(text: TextAnn, handle: Handle, by: Point): TextAnn {
  const height = bbox(text).h;
  // Pulling a top handle up makes by.y negative, yet the text grows: height 20 and -10 give 1.5,
  // so size 14 becomes 21.
  const scale = Math.max(0.3, (height + (isTop(handle) ? -by.y : by.y)) / Math.max(10, height));
  const size = clamp(Math.round(fontSizeOf(text) * scale), 6, 200);
  return { ...text, size, room: text.room && (text.room * size) / fontSizeOf(text) };
}

/** A copy of `ann` with one of its handles dragged from one point to another. */
export function resizeAnn(ann: Ann, handle: Handle, from: Point, to: Point): Ann {
  const by = { x: to.x - from.x, y: to.y - from.y };
  if (ann.t === 'text') return resizedText(ann, handle, by);
  if ('x1' in ann) return isLeft(handle) ? { ...ann, x1: to.x, y1: to.y } : { ...ann, x2: to.x, y2: to.y };
  if ('pts' in ann) {
    const before = bbox(ann);
    const after = resizedBox(before, handle, by);
    return {
      ...ann,
      pts: ann.pts.map(([x, y]) => [
        after.x + ((x - before.x) * after.w) / before.w,
        after.y + ((y - before.y) * after.h) / before.h,
      ]),
    };
  }
  const box = resizedBox(ann, handle, by);
  if (ann.t !== 'stamp' || !ann.fs) return { ...ann, ...box };
  // The letters follow the height: 18 at height 40 becomes 27 at 60.
  return { ...ann, ...box, fs: Math.max(8, Math.round((ann.fs * box.h) / Math.max(MIN_SIDE, ann.h))) };
}
