import { clamp, type Point, type Rect, type Size } from '#core/geometry';

export const MAP_SIZE: Size = { width: 168, height: 116 };

const MAP_MARGIN = 6;

/** Where the thumbnail of a drawing lies on the map, and the map pixels to one pixel of the drawing. */
export interface Projection extends Rect {
  scale: number;
}

export function projectOntoMap({ width, height }: Size): Projection {
  const scale = Math.min((MAP_SIZE.width - 2 * MAP_MARGIN) / width, (MAP_SIZE.height - 2 * MAP_MARGIN) / height);
  const [w, h] = [width * scale, height * scale];
  return { x: (MAP_SIZE.width - w) / 2, y: (MAP_SIZE.height - h) / 2, w, h, scale };
}

export const toMap = ({ x, y, scale }: Projection, rect: Rect): Rect => ({
  x: x + rect.x * scale,
  y: y + rect.y * scale,
  w: rect.w * scale,
  h: rect.h * scale,
});

/** Both in map pixels; less than one of them out of sight does not count. */
export const showsWholeSheet = (viewport: Rect, sheet: Rect): boolean =>
  viewport.x < sheet.x + 1 &&
  viewport.y < sheet.y + 1 &&
  viewport.x + viewport.w > sheet.x + sheet.w - 1 &&
  viewport.y + viewport.h > sheet.y + sheet.h - 1;

/** A point in the map's margin stands for the nearest edge of the drawing. */
export const toDrawing = ({ x, y, w, h, scale }: Projection, point: Point): Point => ({
  x: clamp(point.x - x, 0, w) / scale,
  y: clamp(point.y - y, 0, h) / scale,
});
