import { clamp, type Rect } from '#core/geometry';
import type { Slot } from '#core/slots';
import { type ToPlainInk, toPlainInks } from './inks';
import { isOnLineEdge, SPLIT_GAP } from './line-edges';
import { type InkPair, ONLY_A, ONLY_B, type RasterImage, type Rgb } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';
import { CELL_SHIFT, type CellGrid, cellAt, createCellGrid, paperRim } from './regions';
import { softened } from './softened';

export interface ClassifyOptions {
  dpi: number;
  /** How far a channel may differ, 0 to 255. */
  tol: number;
  /** How far away, in pixels, ink may find its match. */
  edge: number;
  /** Areas that never differ, in pixels. */
  ignore?: readonly Rect[];
  inks?: Record<Slot, InkPair>;
  /**
   * Where the pages show images, in pixels; left out for pages that are not drawn from lines, fills and text. Beside
   * images no shade is noise, and ink counts however pale it is.
   */
  images?: readonly Rect[];
  /** For scans: evens out their grain, and strokes that one scanner drew more sharply than the other. */
  softens?: boolean;
}

interface Pass {
  a: Uint32Array;
  b: Uint32Array;
  width: number;
  height: number;
  background: number;
  plain: Record<Slot, ToPlainInk>;
  tol: number;
  edge: number;
  /** What differs by more than this, but not by more than the tolerance, joins regions and makes none. */
  faint: number;
  /** How far from the edge of the raster pale lines count, in pixels. */
  paleLinesFrom: number;
  classes: Uint8Array<ArrayBuffer>;
  cells: CellGrid;
  /** For each cell whether its shades may be noise. */
  isNoisy: Uint8Array;
}

/** Shades closer than this come from rounding. */
const LEAST_SHADE = 4;
const WHITE = 0xffffffff;
/** Of the eight pixels around one: a letter's strokes may overlap there. */
const MOST_OTHERS = 2;
/** In pixels: how far a smoothed edge may lie beside its counterpart. */
const SMOOTHING_REACH = 2;

/** In pixels: half the width of the boldest stroke. */
const STROKE_REACH = 5;

/** Of the tolerance. A line that only one scanner saw, such as the paper's edge, differs by now more, now less than that. */
const FAINT_SHARE = 0.5;

/** Of the ink around it. Where two scanners draw the soft edge of one line otherwise, less of it differs. */
const LINE_SHARE = 0.6;
/** In pixels: half a line and its soft edge. */
const LINE_REACH = 3;

type Span = readonly [from: number, to: number];

/** Gives every pixel that differs its class, and counts the classes cell by cell. */
export function classifyPixels(
  A: RasterImage,
  B: RasterImage,
  classes: Uint8Array<ArrayBuffer>,
  background: Rgb,
  { dpi, tol, edge, ignore = [], inks, images, softens }: ClassifyOptions,
): CellGrid {
  const { width, height } = A;
  if (B.width !== width || B.height !== height) throw new Error('The two revisions are not on the same raster');
  const cells = createCellGrid(width, height, !softens);
  const { sides, paper, hasPaleLines, loneInk } = softens
    ? softened([A, B])
    : { sides: [A, B].map(pixelsOf), paper: packPixel(background), hasPaleLines: false, loneInk: undefined };
  const [a, b] = sides;
  const pass: Pass = {
    a,
    b,
    width,
    height,
    background: paper,
    plain: toPlainInks(background, inks),
    tol,
    edge: Math.round(edge),
    faint: softens ? FAINT_SHARE * tol : tol,
    paleLinesFrom: hasPaleLines ? paperRim(dpi) : Number.POSITIVE_INFINITY,
    classes,
    cells,
    isNoisy: cellsUnder(cells, images ?? [{ x: 0, y: 0, w: width, h: height }]),
  };
  for (let y = 0; y < height; y++) {
    for (const [from, to] of comparedSpans(ignore, y, width)) classifySpan(pass, y, from, to);
  }
  if (loneInk) cells.beyondEdges = countByCell(loneInk, cells);
  return cells;
}

function countByCell(marked: Int8Array, cells: CellGrid): Uint8Array {
  const counts = new Uint8Array(cells.columns * cells.rows);
  for (let i = 0; i < marked.length; i++) {
    if (marked[i] !== 0) counts[cellAt(cells, i % cells.width, Math.floor(i / cells.width))]++;
  }
  return counts;
}

function cellsUnder({ columns, rows }: CellGrid, areas: readonly Rect[]): Uint8Array {
  const covered = new Uint8Array(columns * rows);
  for (const { x, y, w, h } of areas) {
    const [from, to] = [x, x + w].map((side) => clamp(Math.floor(side) >> CELL_SHIFT, 0, columns - 1));
    const last = Math.min(rows - 1, Math.floor(y + h) >> CELL_SHIFT);
    for (let row = Math.max(0, Math.floor(y) >> CELL_SHIFT); row <= last; row++) {
      covered.fill(1, row * columns + from, row * columns + to + 1);
    }
  }
  return covered;
}

/** The stretches of a row that no ignored area covers. */
function comparedSpans(ignore: readonly Rect[], y: number, width: number): Span[] {
  const column = (x: number): number => clamp(Math.round(x), 0, width);
  const crossing = ignore.filter((area) => y >= Math.round(area.y) && y < Math.round(area.y + area.h));
  const spans: Span[] = [];
  let from = 0;
  for (const area of crossing.sort((p, q) => p.x - q.x)) {
    spans.push([from, column(area.x)]);
    from = Math.max(from, column(area.x + area.w));
  }
  spans.push([from, width]);
  return spans;
}

/** Nearly all of a pass is spent here; a loop with nothing else in it runs fastest. */
function nextUnequal(a: Uint32Array, b: Uint32Array, from: number, end: number): number {
  let i = from;
  while (i < end && a[i] === b[i]) i++;
  return i;
}

function addDifference(pass: Pass, x: number, y: number, belongsToA: boolean): void {
  const { cells } = pass;
  const cell = cellAt(cells, x, y);
  pass.classes[y * pass.width + x] = belongsToA ? ONLY_A : ONLY_B;
  (belongsToA ? cells.onlyA : cells.onlyB)[cell]++;
  if (cells.beyondEdges && !isOnLineEdge(pass, x, y)) cells.beyondEdges[cell]++;
}

function classifySpan(pass: Pass, y: number, from: number, to: number): void {
  const { a, b, plain } = pass;
  const row = y * pass.width;
  const end = row + to;
  for (let i = nextUnequal(a, b, row + from, end); i < end; i = nextUnequal(a, b, i + 1, end)) {
    // Two like shades can fall on either side of what counts as ink, and would then be drawn apart.
    const distance = channelDistance(a[i], b[i]);
    if (distance <= pass.tol) {
      if (distance > pass.faint) classifyFaint(pass, i - row, y, distance);
      classifyShade(pass, i - row, y);
      continue;
    }
    const pixelA = plain.A(a[i]);
    const pixelB = plain.B(b[i]);
    if (channelDistance(pixelA, pixelB) > pass.tol) classifyDifference(pass, i - row, y, pixelA, pixelB);
  }
}

/** Black on white drawn twice squares what is left of the light. */
function isDarkenedTwice(a: number, b: number): boolean {
  for (let shift = 0; shift < 24; shift += 8) {
    const [p, q] = [(a >> shift) & 0xff, (b >> shift) & 0xff];
    if (Math.abs(Math.max(p, q) ** 2 / 0xff - Math.min(p, q)) >= LEAST_SHADE) return false;
  }
  return true;
}

/**
 * A line drawn twice looks like the same line once, but for the shades of its smoothed edges. One line in two greys may
 * fit as well, but not together with its own edges.
 */
function isDrawnTwice({ a, b, width, height, background }: Pass, x: number, y: number): boolean {
  const i = y * width + x;
  if (background !== WHITE || !isDarkenedTwice(a[i], b[i])) return false;
  let hasOtherShade = false;
  let others = 0;
  for (let row = Math.max(0, y - 1); row <= Math.min(height - 1, y + 1); row++) {
    for (let at = row * width + Math.max(0, x - 1); at <= row * width + Math.min(width - 1, x + 1); at++) {
      if (!isDarkenedTwice(a[at], b[at])) others++;
      hasOtherShade ||= a[at] !== a[i] && a[at] !== WHITE;
    }
  }
  return hasOtherShade && others <= MOST_OTHERS;
}

/** Whether all pixels around this one are of its colour. */
function isEven(pixels: Uint32Array, { width, height }: Pass, x: number, y: number, reach: number): boolean {
  const colour = pixels[y * width + x];
  for (let row = Math.max(0, y - reach); row <= Math.min(height - 1, y + reach); row++) {
    for (let column = Math.max(0, x - reach); column <= Math.min(width - 1, x + reach); column++) {
      if (pixels[row * width + column] !== colour) return false;
    }
  }
  return true;
}

/**
 * Two smoothed edges differ by slight shades, but always close to ink on both sides. Pale ink on blank ground is another
 * matter, and so are two even areas of different shades.
 */
function classifyShade(pass: Pass, x: number, y: number): void {
  const { a, b, width, background, edge, cells, isNoisy } = pass;
  const i = y * width + x;
  if (isNoisy[cellAt(cells, x, y)] || channelDistance(a[i], b[i]) < LEAST_SHADE) return;
  const reach = Math.max(SMOOTHING_REACH, edge);
  const isRecoloured = a[i] !== background && b[i] !== background;
  const blank = a[i] === background ? a : b;
  if (isRecoloured ? !isEven(a, pass, x, y, 1) || !isEven(b, pass, x, y, 1) : !isEven(blank, pass, x, y, reach)) return;
  addDifference(pass, x, y, isRecoloured ? (x + y) % 2 === 0 : blank === b);
}

/** A pale line that came or went differs by nearly all its ink, which may still be less than the tolerance. */
function isWholeLine(pass: Pass, x: number, y: number, distance: number): boolean {
  const { a, b, width, height, background, paleLinesFrom } = pass;
  const margin = Math.min(x, y, width - 1 - x, height - 1 - y);
  if (margin < paleLinesFrom) return false;
  const most = distance / LINE_SHARE;
  const [left, right] = [Math.max(0, x - LINE_REACH), Math.min(width - 1, x + LINE_REACH)];
  for (let row = Math.max(0, y - LINE_REACH); row <= Math.min(height - 1, y + LINE_REACH); row++) {
    for (let i = row * width + left; i <= row * width + right; i++) {
      if (channelDistance(a[i], background) > most || channelDistance(b[i], background) > most) return false;
    }
  }
  return true;
}

function classifyFaint(pass: Pass, x: number, y: number, distance: number): void {
  const { a, b, width, background, cells } = pass;
  if (!isWholeLine(pass, x, y, distance)) {
    cells.faint[cellAt(cells, x, y)]++;
    return;
  }
  const i = y * width + x;
  addDifference(pass, x, y, channelDistance(a[i], background) > channelDistance(b[i], background));
}

function classifyDifference(pass: Pass, x: number, y: number, pixelA: number, pixelB: number): void {
  if (isDrawnTwice(pass, x, y)) return;
  const { a, b, plain, background, tol, cells } = pass;
  const surplus = channelDistance(pixelA, background) - channelDistance(pixelB, background);
  const gapTol = Math.max(tol, SPLIT_GAP);
  const hasMatchA = hasMatchNearby(pass, pixelA, surplus >= -tol ? tol : gapTol, b, plain.B, x, y);
  if (hasMatchA && hasMatchNearby(pass, pixelB, surplus <= tol ? tol : gapTol, a, plain.A, x, y)) return;

  // With as much ink on both sides only its colour changed; such pixels are shared out like a chessboard.
  const isRecoloured = Math.abs(surplus) <= tol;
  addDifference(pass, x, y, isRecoloured ? (x + y) % 2 === 0 : surplus > 0);
  if (isRecoloured && isOnStroke(pass, x, y)) cells.recoloured[cellAt(cells, x, y)]++;
}

/** Whether there is much less ink close by. Inside a filled area, another colour may well be another shape. */
function isOnStroke({ a, width, height, background }: Pass, x: number, y: number): boolean {
  const ink = channelDistance(a[y * width + x], background);
  for (let row = y - STROKE_REACH; row <= y + STROKE_REACH; row += STROKE_REACH) {
    for (let column = x - STROKE_REACH; column <= x + STROKE_REACH; column += STROKE_REACH) {
      const probe = a[clamp(row, 0, height - 1) * width + clamp(column, 0, width - 1)];
      if (channelDistance(probe, background) < ink / 2) return true;
    }
  }
  return false;
}

/** A smoothed edge has shades that the other side may lack, so a shade between two nearby ones is a match too. */
function hasMatchNearby(
  pass: Pass,
  pixel: number,
  tol: number,
  other: Uint32Array,
  toPlain: ToPlainInk,
  x: number,
  y: number,
): boolean {
  const { width, height, edge } = pass;
  if (edge === 0) return false;
  const right = Math.min(width - 1, x + edge);
  const bottom = Math.min(height - 1, y + edge);
  // One bit a channel: some neighbour reaches up to the pixel's value, and some neighbour down to it.
  let reachedUp = 0;
  let reachedDown = 0;
  for (let row = Math.max(0, y - edge); row <= bottom; row++) {
    for (let column = Math.max(0, x - edge); column <= right; column++) {
      const neighbour = toPlain(other[row * width + column]);
      for (let channel = 0; channel < 3; channel++) {
        const step = ((neighbour >> (channel * 8)) & 0xff) - ((pixel >> (channel * 8)) & 0xff);
        if (step >= -tol) reachedUp |= 1 << channel;
        if (step <= tol) reachedDown |= 1 << channel;
      }
      if ((reachedUp & reachedDown) === 0b111) return true;
    }
  }
  return false;
}
