import { type Box, boxIntersection, boxOfPoints, boxToRect, type Point, type Rect, scaleRect } from '#core/geometry';
import { LETTER, OTHER } from './letter-ink';
import type { Patch } from './painted';

/**
 * In points: how much of the blank paper around letters is covered with them. Other programs draw a hairline a whole pixel
 * wide, set a letter up to a pixel off its place, and have faces that are taller by a share of their size.
 */
export const rimOf = (size: number): number => Math.max(1.2, 0.06 * size);

/** The box around the marked pixels within `area`; nothing without any. */
function boundsOf(marks: Uint8Array, width: number, mark: number, area: Box): Box | undefined {
  const ends: Point[] = [];
  for (let y = area.minY; y < area.maxY; y++) {
    const row = marks.subarray(y * width + area.minX, y * width + area.maxX);
    const first = row.indexOf(mark);
    if (first < 0) continue;
    ends.push({ x: area.minX + first, y }, { x: area.minX + row.lastIndexOf(mark) + 1, y: y + 1 });
  }
  return ends.length > 0 ? boxOfPoints(ends) : undefined;
}

function halvesOf(box: Box): Box[] {
  const [x, y] = [Math.floor((box.minX + box.maxX) / 2), Math.floor((box.minY + box.maxY) / 2)];
  return box.maxX - box.minX > box.maxY - box.minY
    ? [
        { ...box, maxX: x },
        { ...box, minX: x },
      ]
    : [
        { ...box, maxY: y },
        { ...box, minY: y },
      ];
}

/** Both sides of the widest blank between letters; nothing without any. */
function cutBetween(marks: Uint8Array, width: number, box: Box): Box[] {
  const isBlank = (x: number): boolean => {
    for (let y = box.minY; y < box.maxY; y++) if (marks[y * width + x] === LETTER) return false;
    return true;
  };
  let [widest, middle, last] = [0, 0, box.minX];
  for (let x = box.minX; x < box.maxX; x++) {
    if (isBlank(x)) continue;
    if (x - last > widest) [widest, middle] = [x - last, Math.floor((x + last) / 2)];
    last = x;
  }
  if (widest <= 1) return [];
  return [
    { ...box, maxX: middle },
    { ...box, minX: middle },
  ];
}

/** What lies above, below and beside an inner box, and that box itself; halves when there is nothing around it. */
function cutAround(box: Box, inner: Box): Box[] {
  const { minY, maxY } = inner;
  const parts = [
    { ...box, maxY: minY },
    { ...box, minY: maxY },
    { ...box, minY, maxY, maxX: inner.minX },
    { ...box, minY, maxY, minX: inner.maxX },
  ].filter((part) => part.minX < part.maxX && part.minY < part.maxY);
  return parts.length > 0 ? [...parts, inner] : halvesOf(box);
}

/** Boxes that hold all the letters and nothing else. What stands on the blank between two of them is in none. */
function split(marks: Uint8Array, width: number, area: Box): Box[] {
  const letters = boundsOf(marks, width, LETTER, area);
  const others = letters && boundsOf(marks, width, OTHER, letters);
  if (!letters || !others) return letters ? [letters] : [];
  const between = cutBetween(marks, width, letters);
  const parts = between.length > 0 ? between : cutAround(letters, others);
  return parts.flatMap((part) => split(marks, width, part));
}

/**
 * The rectangles that cover the letters of a patch and spare whatever crosses or touches them, in points of the page, as is
 * the letters' size.
 */
export function letterAreas({ x, y, width, height, scale }: Patch, marks: Uint8Array, size: number): Rect[] {
  const widest = Math.round(rimOf(size) * scale);
  const whole = { minX: 0, minY: 0, maxX: width, maxY: height };
  /**
   * Ends a pixel before what is next, as letters are drawn up to half a pixel off their place. `beside` answers the strip of a
   * given depth on one side of the box.
   */
  const rimAt = (box: Box, beside: (depth: number) => Partial<Box>): number => {
    const isFree = (depth: number): boolean =>
      !boundsOf(marks, width, OTHER, boxIntersection({ ...box, ...beside(depth) }, whole));
    let rim = 0;
    while (rim < widest && isFree(rim + 1) && isFree(rim + 2)) rim++;
    return rim;
  };
  const widened = (box: Box): Box => ({
    ...box,
    minX: box.minX - rimAt(box, (depth) => ({ minX: box.minX - depth, maxX: box.minX })),
    maxX: box.maxX + rimAt(box, (depth) => ({ minX: box.maxX, maxX: box.maxX + depth })),
  });
  return split(marks, width, whole).flatMap((box) => {
    const tall = {
      ...box,
      minY: box.minY - rimAt(box, (depth) => ({ minY: box.minY - depth, maxY: box.minY })),
      maxY: box.maxY + rimAt(box, (depth) => ({ minY: box.maxY, maxY: box.maxY + depth })),
    };
    // What lies off a corner is met by the rims of two sides together, and leaves room beside the letters themselves.
    const [high, wide] = [widened(tall), widened(box)];
    const areas = wide.maxX - wide.minX > high.maxX - high.minX ? [high, wide] : [high];
    return areas.map((area) => {
      const { x: left, y: top, w, h } = scaleRect(boxToRect(area), 1 / scale);
      return { x: x + left, y: y + top, w, h };
    });
  });
}
