/** The rectangles that cover the letters of a run, and spare whatever crosses or touches them. */
import {
  type Box,
  boxContains,
  boxIntersection,
  boxOfPoints,
  boxToRect,
  type Point,
  padBox,
  type Rect,
  scaleRect,
} from '#core/geometry';
import { hexOf } from '../page/ink';
import {
  colourSamples,
  commonestOf,
  contrast,
  LEAST_CONTRAST,
  LETTER,
  OTHER,
  PAPER,
  type Patch,
  type PixelPiece,
  pointAt,
} from './pixels';

const SAME_GROUND_WITHIN = 24;
const MAX_GROUNDS = 24;
const LEAST_GROUND_SHARE = 0.01;

export interface Letters {
  /** What each pixel of the patch is. */
  readonly marks: Uint8Array;
  readonly paper: string;
}

/** A pixel that is like those around it does not belong to the smoothed edge of a line. */
const isEven = (patch: Patch, pixel: number): boolean =>
  [-1, 1, -patch.width, patch.width].every(
    (step) => contrast(patch, pixel, colourSamples(patch, [pixel + step])[0]) < SAME_GROUND_WITHIN,
  );

/**
 * `rest` was drawn without the pieces, of which `own` are the letters. The others stay. Letters may stand on more than one
 * colour: on two cells of a table, on the shades of a picture, or across a wire. `lines` are drawn again over the covers, so
 * that what lies on them can go.
 */
export function markLetters(
  rest: Patch,
  pieces: readonly PixelPiece[],
  own: readonly PixelPiece[],
  lines: readonly Box[] = [],
): Letters[] {
  const others = pieces.filter((piece) => !own.includes(piece)).flatMap(({ pixels }) => pixels);
  const letters = own.flatMap(({ pixels }) => pixels);
  const redrawn = lines.map((line) => padBox(line, 1 / rest.scale));
  const onLines = new Set(letters.filter((pixel) => redrawn.some((line) => boxContains(line, pointAt(rest, pixel)))));
  const found: Letters[] = [];
  let left = letters;
  do {
    const paper = commonestOf(colourSamples(rest, left));
    const marks = new Uint8Array(rest.width * rest.height);
    for (let pixel = 0; pixel < marks.length; pixel++) {
      if (contrast(rest, pixel, paper) >= LEAST_CONTRAST) marks[pixel] = OTHER;
    }
    for (const pixel of others) marks[pixel] = OTHER;
    for (const pixel of left) if (marks[pixel] === PAPER || onLines.has(pixel)) marks[pixel] = LETTER;
    found.push({ marks, paper: hexOf(paper) });
    left = left.filter((pixel) => contrast(rest, pixel, paper) >= SAME_GROUND_WITHIN && isEven(rest, pixel));
  } while (found.length < MAX_GROUNDS && left.length > LEAST_GROUND_SHARE * letters.length);
  return found;
}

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
