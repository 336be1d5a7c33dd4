import { type Box, boxIntersection, boxOfPoints, clamp, type Point, type Rect } from '#core/geometry';
import { LETTER, OTHER } from './letter-ink';
import type { Patch } from './painted';

/**
 * In pixels: the rim of a letter is too pale to count as ink, and other programs round its height otherwise. Next to
 * something else only what is free of it is covered.
 */
const RIM = { free: 2.2, beside: 0.4, seen: 1.4 };
/**
 * In points. A hairline is a whole pixel wide in other programs, up to as far to the right of its place and below it, and an
 * old "1" would come back beside the new value.
 */
const WIDEST_PIXEL = 1;
/** In pixels. Another program's face may be taller by a share of the letters, so larger ones have a wider rim. */
const USUAL_HEIGHT = 36;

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

/** Boxes that hold all the letters and nothing else. */
function split(marks: Uint8Array, width: number, area: Box): Box[] {
  const letters = boundsOf(marks, width, LETTER, area);
  const others = letters && boundsOf(marks, width, OTHER, letters);
  if (!letters || !others) return letters ? [letters] : [];
  return cutAround(letters, others).flatMap((part) => split(marks, width, part));
}

/**
 * The rectangles that cover the letters of a patch and spare whatever crosses or touches them, in points of the page, as is
 * the letters' size.
 */
export function letterAreas({ x, y, width, height, scale }: Patch, marks: Uint8Array, size: number): Rect[] {
  const usual = RIM.free * Math.max(1, (size * scale) / USUAL_HEIGHT);
  const afterLine = Math.max(usual, WIDEST_PIXEL * scale);
  const whole = { minX: 0, minY: 0, maxX: width, maxY: height };
  return split(marks, width, whole).flatMap((box) => {
    const { minX, minY, maxX, maxY } = box;
    /** `beside` answers the strip of a given depth on one side of the box. */
    const rimAt = (free: number, beside: (depth: number) => Partial<Box>): number => {
      for (let depth = 1; depth <= RIM.seen * free; depth++) {
        const strip = boxIntersection({ ...box, ...beside(depth) }, whole);
        if (boundsOf(marks, width, OTHER, strip)) return clamp(depth - 1, RIM.beside, free);
      }
      return free;
    };
    const top = minY - rimAt(usual, (depth) => ({ minY: minY - depth, maxY: minY }));
    const bottom = maxY + rimAt(afterLine, (depth) => ({ minY: maxY, maxY: maxY + depth }));
    const between = (from: number, to: number): Rect => {
      const rows = { minY: Math.floor(from), maxY: Math.ceil(to) };
      const left = minX - rimAt(usual, (depth) => ({ ...rows, minX: minX - depth, maxX: minX }));
      const right = maxX + rimAt(afterLine, (depth) => ({ ...rows, minX: maxX, maxX: maxX + depth }));
      return { x: x + left / scale, y: y + from / scale, w: (right - left) / scale, h: (to - from) / scale };
    };
    // What lies off a corner is met by the rims of two sides together, and leaves room beside the letters themselves.
    const [tall, beside] = [between(top, bottom), between(minY, maxY)];
    return beside.w > tall.w ? [tall, beside] : [tall];
  });
}
