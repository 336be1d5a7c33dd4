export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** A rectangle by its corner of least coordinates and its size. */
export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A rectangle by its extremes. */
export interface Box {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

export const TAU = Math.PI * 2;

export const toRadians = (degrees: number): number => (degrees * Math.PI) / 180;
export const toDegrees = (radians: number): number => (radians * 180) / Math.PI;

/** The same direction, in [0, 360). */
export const normalizeDegrees = (degrees: number): number => ((degrees % 360) + 360) % 360;

export const clamp = (value: number, min: number, max: number): number => Math.max(min, Math.min(max, value));

/** Where a stretch begins that is to lie between two ends, as near as can be to `start`. One that is too long begins at `min`. */
export const startWithin = (min: number, max: number, start: number, length: number): number =>
  Math.max(min, Math.min(start, max - length));

export const distance = (a: Point, b: Point): number => Math.hypot(b.x - a.x, b.y - a.y);

export const lerp = (a: Point, b: Point, t: number): Point => ({ x: a.x + (b.x - a.x) * t, y: a.y + (b.y - a.y) * t });

export const midpoint = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

/** The mean of the points. */
export const centroid = (points: readonly Point[]): Point => ({
  x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
  y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
});

export function nearestOnSegment(point: Point, a: Point, b: Point): Point {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const lengthSquared = dx * dx + dy * dy;
  if (lengthSquared === 0) return { x: a.x, y: a.y };
  return lerp(a, b, clamp(((point.x - a.x) * dx + (point.y - a.y) * dy) / lengthSquared, 0, 1));
}

export const distanceToSegment = (point: Point, a: Point, b: Point): number =>
  distance(point, nearestOnSegment(point, a, b));

export function pathLength(points: readonly Point[], closed = false): number {
  let length = 0;
  for (let i = 1; i < points.length; i++) length += distance(points[i - 1], points[i]);
  return closed && points.length > 2 ? length + distance(points[points.length - 1], points[0]) : length;
}

/** Positive when the points run anticlockwise with y up. */
export function signedArea(points: readonly Point[]): number {
  let twice = 0;
  for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
    twice += points[j].x * points[i].y - points[i].x * points[j].y;
  }
  return twice / 2;
}

/** Even-odd rule. */
export function polygonContains(polygon: readonly Point[], { x, y }: Point): boolean {
  let inside = false;
  for (let i = 0, j = polygon.length - 1; i < polygon.length; j = i++) {
    const a = polygon[i];
    const b = polygon[j];
    if (a.y > y !== b.y > y && x < ((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x) inside = !inside;
  }
  return inside;
}

/** A box that holds nothing yet; grow it with `includePoint` or `includeBox`. */
export const emptyBox = (): Box => ({ minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity });

export const isEmptyBox = (box: Box): boolean => !(box.minX <= box.maxX && box.minY <= box.maxY);

export function includePoint(box: Box, x: number, y: number): void {
  if (x < box.minX) box.minX = x;
  if (x > box.maxX) box.maxX = x;
  if (y < box.minY) box.minY = y;
  if (y > box.maxY) box.maxY = y;
}

export function includeBox(box: Box, other: Box): void {
  if (isEmptyBox(other)) return;
  includePoint(box, other.minX, other.minY);
  includePoint(box, other.maxX, other.maxY);
}

export function boxOfPoints(points: Iterable<Point>): Box {
  const box = emptyBox();
  for (const { x, y } of points) includePoint(box, x, y);
  return box;
}

export function boxAround(rects: Iterable<Rect>): Box {
  const box = emptyBox();
  for (const rect of rects) includeBox(box, rectToBox(rect));
  return box;
}

export const padBox = (box: Box, margin: number): Box => ({
  minX: box.minX - margin,
  minY: box.minY - margin,
  maxX: box.maxX + margin,
  maxY: box.maxY + margin,
});

/** All points within `reach` of a place on both axes. */
export const squareAround = (x: number, y: number, reach = 0): Box => ({
  minX: x - reach,
  minY: y - reach,
  maxX: x + reach,
  maxY: y + reach,
});

/** Its longer side. */
export const boxSpan = (box: Box): number => Math.max(box.maxX - box.minX, box.maxY - box.minY);

export const boxCentre = (box: Box): Point => ({ x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 });

export const boxCorners = ({ minX, minY, maxX, maxY }: Box): Point[] => [
  { x: minX, y: minY },
  { x: maxX, y: minY },
  { x: maxX, y: maxY },
  { x: minX, y: maxY },
];

export const boxContains = (box: Box, { x, y }: Point): boolean =>
  x >= box.minX && x <= box.maxX && y >= box.minY && y <= box.maxY;

export const boxEncloses = (outer: Box, inner: Box): boolean =>
  inner.minX >= outer.minX && inner.maxX <= outer.maxX && inner.minY >= outer.minY && inner.maxY <= outer.maxY;

/** 0 for an empty box. */
export const boxArea = ({ minX, minY, maxX, maxY }: Box): number => Math.max(0, maxX - minX) * Math.max(0, maxY - minY);

/** Touching counts. */
export const boxesOverlap = (a: Box, b: Box): boolean =>
  a.minX <= b.maxX && b.minX <= a.maxX && a.minY <= b.maxY && b.minY <= a.maxY;

/** In heights of the text. The gap leaves room for the number on a difference; beyond the reach a text stands alone. */
const TEXT = { gap: 0.6, reach: 3 };
/** Of its area. A text may lie over the rim of something large. */
const MOST_HIDDEN = 0.1;

/** Where a text is to stand: on the sheet, and moved up or down to hide nothing of `keepClear`, unless that is far. */
export function placeText({ x, y, w, h }: Rect, sheet: Box, keepClear: readonly Box[] = []): Rect {
  const text = { x: startWithin(sheet.minX, sheet.maxX, x, w), y: startWithin(sheet.minY, sheet.maxY, y, h), w, h };
  const reach = TEXT.reach * h;
  const near = keepClear.filter((box) =>
    boxesOverlap(box, rectToBox({ ...text, y: text.y - reach, h: h + 2 * reach })),
  );
  const gap = TEXT.gap * h;
  const places = [text.y, ...near.flatMap(({ minY, maxY }) => [minY - h - gap, maxY + gap])]
    .filter((top) => Math.abs(top - text.y) <= reach && top >= sheet.minY && top + h <= sheet.maxY)
    .sort((a, b) => Math.abs(a - text.y) - Math.abs(b - text.y));
  const isClear = (top: number) =>
    near.every((box) => boxArea(boxIntersection(box, rectToBox({ ...text, y: top }))) <= MOST_HIDDEN * boxArea(box));
  return { ...text, y: places.find(isClear) ?? text.y };
}

export const boxToRect = (box: Box): Rect => ({
  x: box.minX,
  y: box.minY,
  w: box.maxX - box.minX,
  h: box.maxY - box.minY,
});

/** The least rectangle of whole pixels that holds the box. */
export const wholePixels = ({ minX, minY, maxX, maxY }: Box): Rect =>
  boxToRect({ minX: Math.floor(minX), minY: Math.floor(minY), maxX: Math.ceil(maxX), maxY: Math.ceil(maxY) });

export const rectToBox = ({ x, y, w, h }: Rect): Box => ({ minX: x, minY: y, maxX: x + w, maxY: y + h });

/** The rectangle that two opposite corners span. */
export const rectBetween = (a: Point, b: Point): Rect => boxToRect(boxOfPoints([a, b]));

export const scaleRect = ({ x, y, w, h }: Rect, factor: number): Rect => ({
  x: x * factor,
  y: y * factor,
  w: w * factor,
  h: h * factor,
});

export const rectContains = (rect: Rect, point: Point): boolean => boxContains(rectToBox(rect), point);

/** Empty when the two do not meet. */
export const boxIntersection = (a: Box, b: Box): Box => ({
  minX: Math.max(a.minX, b.minX),
  minY: Math.max(a.minY, b.minY),
  maxX: Math.min(a.maxX, b.maxX),
  maxY: Math.min(a.maxY, b.maxY),
});
