/** The limits of what a drag can do, in pixels. */
import { clamp, type Point, type Rect, type Size } from '#core/geometry';

const DETACHED_WIDTH = { least: 280, most: 440, unmeasured: 330 };
const DETACHED_HEIGHT = { least: 260, most: 520, unmeasured: 380 };

/** The pointer holds a pane this far below its top, and at least this far from its right edge. */
const GRIP = { belowTop: 14, fromRight: 40 };

/** How near a dragged pane's corner may come to each edge of the window. */
export const CORNER_MARGIN = { left: 6, right: 120, top: 36, bottom: 60 };

const FLOAT_WIDTH = { least: 250, windowMargin: 20 };
const FLOAT_HEIGHT = { least: 180, windowMargin: 50 };

const LEFT_WIDTH = { least: 220, windowShare: 0.42 };
const BOTTOM_HEIGHT = { least: 130, windowShare: 0.48 };
const SPLIT = { least: 0.18, most: 0.82, leastColumnHeight: 100 };

/** The size a docked pane floats off with. One that was behind a tab has no size of its own. */
export const detachedSize = ({ w, h }: Rect): Pick<Rect, 'w' | 'h'> => ({
  w: w > 0 ? clamp(w, DETACHED_WIDTH.least, DETACHED_WIDTH.most) : DETACHED_WIDTH.unmeasured,
  h: h > 0 ? clamp(h, DETACHED_HEIGHT.least, DETACHED_HEIGHT.most) : DETACHED_HEIGHT.unmeasured,
});

/** The top-left corner of a pane that was taken `gripX` from its left edge. */
export function draggedCorner(pointer: Point, gripX: number, paneWidth: number, window: Size): Point {
  const x = pointer.x - Math.min(gripX, paneWidth - GRIP.fromRight);
  return {
    x: clamp(x, CORNER_MARGIN.left, window.width - CORNER_MARGIN.right),
    y: clamp(pointer.y - GRIP.belowTop, CORNER_MARGIN.top, window.height - CORNER_MARGIN.bottom),
  };
}

export const limitFloatWidth = (width: number, window: Size): number =>
  clamp(width, FLOAT_WIDTH.least, window.width - FLOAT_WIDTH.windowMargin);

export const limitFloatHeight = (height: number, window: Size): number =>
  clamp(height, FLOAT_HEIGHT.least, window.height - FLOAT_HEIGHT.windowMargin);

export const limitLeftWidth = (width: number, window: Size): number =>
  clamp(width, LEFT_WIDTH.least, window.width * LEFT_WIDTH.windowShare);

export const limitBottomHeight = (height: number, window: Size): number =>
  clamp(height, BOTTOM_HEIGHT.least, window.height * BOTTOM_HEIGHT.windowShare);

/** The upper zone's share when a column, whose zones begin `inset` below its top, is split at `pointerY`. */
export const splitRatioAt = (pointerY: number, column: Rect, inset: number): number =>
  clamp((pointerY - column.y - inset) / Math.max(SPLIT.leastColumnHeight, column.h - inset), SPLIT.least, SPLIT.most);
