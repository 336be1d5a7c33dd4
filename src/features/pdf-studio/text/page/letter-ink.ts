/** Tells the ink of a run's letters from the lines and the other texts around them, in a picture of the page. */
import { groupBy } from '#core/collections';
import {
  type Box,
  boxCentre,
  boxContains,
  boxCorners,
  boxEncloses,
  boxesOverlap,
  boxOfPoints,
  boxToRect,
  clamp,
  type Point,
  padBox,
  toRadians,
} from '#core/geometry';
import { quantile } from '#core/numbers';
import { intoRun, type Lettered, type Run } from '#engines/pdf/text-runs';
import { parseHexColor } from '#engines/raster';
import { brightnessOf, groundOf } from './ink';
import { CORE, isSpeck, OVERRUN, type Piece, piecesOfRun, REACH } from './letter-pieces';
import type { Mark, Patch } from './painted';
import { type Band, boundsOfRun } from './runs';

/** What each pixel of a patch is. */
export const PAPER = 0;
export const OTHER = 1;
export const LETTER = 2;

/** In the sum of the three channels. */
const LEAST_CONTRAST = 36;
const SAME_GROUND_WITHIN = 24;
/** Times the usual contrast of the ground. */
const GRAIN_SPREAD = 4;
const MAX_GROUNDS = 24;
const LEAST_GROUND_SHARE = 0.01;
const SAME_INK_WITHIN = 120;

/** In letter sizes. No stroke of a letter is as long, and most lines are longer. */
const LINE_LENGTH = 1.3;
const DIRECTIONS = 32;
/** Between a letter and a line that it all but touches a scan is paler. */
const SAME_STRENGTH = 0.5;
/** Of the contrast of the letters. What nowhere has as much is a trace that the compression of a scan leaves beside them. */
const CORE_SHARE = 0.3;
/** Of the contrast of a stroke, that of its smoothed edge is less. */
const EDGE_SHARE = 0.8;
/** In letter sizes. What hangs on a line counts as a letter only above the baseline: below it are the junctions of wires. */
const LOWEST_ON_LINE = 0.02;
/** In letter sizes. */
const LEAST_LETTER_HEIGHT = 0.4;
/** In letter sizes. What is left of a border that is not quite level is flatter than an accent. */
const FLAT = 0.08;
/** The bar over the name of a signal that is active when low. */
const BAR = { least: 0.5, thickest: 0.2 };
/** In letter sizes. The letters of a word are closer. */
const WORD_GAP = 0.2;
const MAX_COLOUR_SAMPLES = 40_000;
export const WHOLE: Band = { above: 0.8, below: 0.22 };
/** Of a line: a hairline may lie between two rows of pixels, and a dashed line has gaps. */
const LEAST_SHOWN = 0.4;
const LEAST_SOLID = 0.9;

/** Joins the pixels of one kind that touch. */
function piecesOf({ width, height }: Patch, isPart: Uint8Array): number[][] {
  const left = isPart.slice();
  const pieces: number[][] = [];
  for (let start = left.indexOf(1); start >= 0; start = left.indexOf(1, start + 1)) {
    left[start] = 0;
    const pixels = [start];
    for (const pixel of pixels) {
      const x = pixel % width;
      const y = (pixel - x) / width;
      for (let ny = Math.max(0, y - 1); ny <= Math.min(height - 1, y + 1); ny++) {
        for (let nx = Math.max(0, x - 1); nx <= Math.min(width - 1, x + 1); nx++) {
          const next = ny * width + nx;
          if (left[next] === 0) continue;
          left[next] = 0;
          pixels.push(next);
        }
      }
    }
    pieces.push(pixels);
  }
  return pieces;
}

/** A text drawn in one go is one mark, of which these are the letters. */
export function partsOf(patch: Patch, pixels: readonly number[]): number[][] {
  const isPart = new Uint8Array(patch.width * patch.height);
  for (const pixel of pixels) isPart[pixel] = 1;
  return piecesOf(patch, isPart);
}

const STEPS = Array.from({ length: DIRECTIONS }, (_, i) => toRadians((180 * i) / DIRECTIONS)).map((angle) => ({
  x: Math.cos(angle),
  y: Math.sin(angle),
}));

/** How far ink as strong goes straight on from a pixel, up to `most`. */
function reachFrom(strength: Uint16Array, { width, height }: Patch, pixel: number, step: Point, most: number): number {
  const x = pixel % width;
  const y = (pixel - x) / width;
  const least = Math.max(LEAST_CONTRAST, SAME_STRENGTH * strength[pixel]);
  for (let count = 1; count <= most; count++) {
    const px = Math.round(x + count * step.x);
    const py = Math.round(y + count * step.y);
    if (px < 0 || py < 0 || px >= width || py >= height || strength[py * width + px] < least) return count - 1;
  }
  return most;
}

/** Whether ink runs straight on through a pixel for at least `length` pixels. */
const isOnLine = (strength: Uint16Array, patch: Patch, pixel: number, length: number): boolean =>
  STEPS.some((step) => {
    const ahead = reachFrom(strength, patch, pixel, step, length);
    return ahead + 1 + reachFrom(strength, patch, pixel, { x: -step.x, y: -step.y }, length - ahead) >= length;
  });

const contrast = ({ data }: Patch, pixel: number, colour: readonly number[]): number =>
  Math.abs(data[4 * pixel] - colour[0]) +
  Math.abs(data[4 * pixel + 1] - colour[1]) +
  Math.abs(data[4 * pixel + 2] - colour[2]);

const difference = (a: readonly number[], b: readonly number[]): number =>
  a.reduce((sum, channel, i) => sum + Math.abs(channel - b[i]), 0);

export const pointAt = ({ x, y, width, scale }: Patch, pixel: number): Point => ({
  x: x + ((pixel % width) + 0.5) / scale,
  y: y + (Math.floor(pixel / width) + 0.5) / scale,
});

/** The pixels around a band of the run. */
export function pixelsAround({ x, y, width, height, scale }: Patch, run: Run, band: Band): number[] {
  const area = boundsOfRun(run, band);
  const [left, right] = [area.x - x, area.x + area.w - x].map((at) => clamp(Math.round(at * scale), 0, width));
  const [top, bottom] = [area.y - y, area.y + area.h - y].map((at) => clamp(Math.round(at * scale), 0, height));
  const pixels: number[] = [];
  for (let row = top; row < bottom; row++) for (let at = left; at < right; at++) pixels.push(row * width + at);
  return pixels;
}

/**
 * Where a straight line shows, to a part of a pixel: other programs then round what lies there as they do the line itself.
 * Nothing when it is hidden or has gaps.
 */
export function shownBox(patch: Patch, { box, colour = '' }: Mark): Box | undefined {
  const isLevel = box.maxX - box.minX > box.maxY - box.minY;
  const [along, across] = isLevel ? (['x', 'y'] as const) : (['y', 'x'] as const);
  const [marginX, marginY] = isLevel ? [0, 1 / patch.scale] : [1 / patch.scale, 0];
  const { x, y, w, h } = boxToRect(box);
  const area = { x: x - marginX, base: y + h + marginY, w: w + 2 * marginX, h: h + 2 * marginY };
  const ink = parseHexColor(colour);
  const pixels = pixelsAround(patch, area, { above: 1, below: 0 }).map((pixel) => ({
    at: pointAt(patch, pixel),
    level: contrast(patch, pixel, ink),
  }));
  const most = Math.max(...pixels.map(({ level }) => level));
  const slices = [...groupBy(pixels, ({ at }) => at[along]).values()];
  const shown = slices.flatMap((slice) => {
    const shares = slice.map(({ level }) => 1 - level / most);
    if (!shares.some((share) => share > LEAST_SHOWN)) return [];
    const width = shares.reduce((sum, share) => sum + share, 0);
    return { width, middle: slice.reduce((sum, { at }, i) => sum + at[across] * shares[i], 0) / width };
  });
  if (shown.length === 0 || shown.length < LEAST_SOLID * slices.length) return undefined;
  const middle = quantile(shown.map((slice) => slice.middle));
  const half = quantile(shown.map(({ width }) => width)) / patch.scale / 2;
  return isLevel
    ? { ...box, minY: middle - half, maxY: middle + half }
    : { ...box, minX: middle - half, maxX: middle + half };
}

const hexOf = (channels: readonly number[]): string =>
  `#${channels.map((channel) => Math.round(channel).toString(16).padStart(2, '0')).join('')}`;

export function colourSamples({ data }: Patch, pixels: readonly number[]): number[][] {
  const stride = Math.ceil(pixels.length / MAX_COLOUR_SAMPLES);
  return pixels
    .filter((_, i) => i % stride === 0)
    .map((pixel) => [0, 1, 2].map((channel) => data[4 * pixel + channel]));
}

function commonestOf(samples: readonly number[][]): number[] {
  const alike = new Map<string, number[][]>();
  for (const colour of samples) {
    const key = colour.map((channel) => channel >> 3).join();
    const group = alike.get(key) ?? [];
    alike.set(key, group);
    group.push(colour);
  }
  const commonest = [...alike.values()].reduce((most, group) => (group.length > most.length ? group : most), []);
  return [0, 1, 2].map((i) => commonest.reduce((sum, colour) => sum + colour[i], 0) / (commonest.length || 1));
}

/**
 * Under the letters the paper is the commonest colour; beside them there may be another fill. On a grainy ground few pixels
 * are quite alike, and more of the letters may be.
 */
function coloursOf(patch: Patch, run: Run): { paper: number[]; ink: number[] } {
  const samples = colourSamples(patch, pixelsAround(patch, run, CORE));
  const { isDark, middle } = groundOf(colourSamples(patch, pixelsAround(patch, run, WHOLE)));
  const ground = samples.filter((colour) => brightnessOf(colour) < middle === isDark);
  const paper = commonestOf(ground.length > 0 ? ground : samples);
  const ink = samples.reduce(
    (most, colour) => (difference(colour, paper) > difference(most, paper) ? colour : most),
    paper,
  );
  return { paper, ink };
}

/** What differs more from the paper is ink, and not the grain of a scan. */
function leastContrast(patch: Patch, run: Run, paper: readonly number[], ink: readonly number[]): number {
  const most = difference(ink, paper) / 2;
  const grain = pixelsAround(patch, run, WHOLE)
    .map((pixel) => contrast(patch, pixel, paper))
    .filter((level) => level < most)
    .sort((a, b) => a - b);
  return Math.max(LEAST_CONTRAST, Math.min(most, GRAIN_SPREAD * (grain[grain.length >> 1] ?? 0)));
}

export interface PixelPiece extends Piece {
  readonly pixels: readonly number[];
}

export const pieceOf = (patch: Patch, run: Run, pixels: readonly number[]): PixelPiece => ({
  pixels,
  extent: boxOfPoints(pixels.map((pixel) => intoRun(run, pointAt(patch, pixel)))),
});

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

export interface FoundLetters extends Letters {
  readonly letters: readonly PixelPiece[];
}

const gapBetween = (a: Box, b: Box): number => Math.max(a.minX - b.maxX, b.minX - a.maxX);

/** Finds them in a picture alone, as it must be where all is drawn in one go. The texts nearby keep theirs. */
export function findLetters(patch: Patch, run: Lettered, others: readonly Run[]): FoundLetters {
  const { h, w } = run;
  const { paper, ink: letterColour } = coloursOf(patch, run);
  const ink = new Uint8Array(patch.width * patch.height);
  const strength = new Uint16Array(ink.length);
  const least = leastContrast(patch, run, paper, letterColour);
  for (let pixel = 0; pixel < ink.length; pixel++) {
    strength[pixel] = contrast(patch, pixel, paper);
    if (strength[pixel] >= least) ink[pixel] = 1;
  }

  // Letters that touch a line are one piece with it, so the lines are taken out first.
  const overrun = OVERRUN.sizes * h + OVERRUN.shareOfRun * w;
  const near = new Uint8Array(ink.length);
  const onLine = new Uint8Array(ink.length);
  const lineLength = Math.ceil(LINE_LENGTH * h * patch.scale);
  const around = pixelsAround(patch, run, { ...REACH, before: overrun, after: overrun });
  const beside = (pixel: number): number[] => [-1, 1, -patch.width, patch.width].map((step) => pixel + step);
  for (const pixel of around.filter((at) => ink[at] === 1).sort((a, b) => strength[b] - strength[a])) {
    // A smoothed edge belongs to what it is the edge of: in a scan it is too uneven to be straight itself.
    const core = beside(pixel).reduce((most, next) => (strength[next] > strength[most] ? next : most), pixel);
    const isEdge = strength[pixel] < EDGE_SHARE * strength[core] && near[core] + onLine[core] > 0;
    const isLine = isEdge ? onLine[core] === 1 : isOnLine(strength, patch, pixel, lineLength);
    (isLine ? onLine : near)[pixel] = 1;
  }

  const touches = ({ pixels }: PixelPiece, isMet: (next: number) => boolean): boolean =>
    pixels.some((pixel) => beside(pixel).some(isMet));
  /** Cut off where the area that was searched ends. */
  const goesOn = (piece: PixelPiece) => touches(piece, (next) => ink[next] === 1 && !near[next] && !onLine[next]);

  const isHanging = (piece: PixelPiece): boolean =>
    boxCentre(piece.extent).y > LOWEST_ON_LINE * h && touches(piece, (next) => onLine[next] === 1);
  const leastCore = CORE_SHARE * difference(letterColour, paper);
  const all = piecesOf(patch, near).flatMap((pixels) => {
    if (pixels.some((pixel) => strength[pixel] >= leastCore)) return pieceOf(patch, run, pixels);
    for (const pixel of pixels) ink[pixel] = 0;
    return [];
  });
  const pieces = all.filter((piece) => !goesOn(piece) && !isHanging(piece));
  const isNext = ({ extent, pixels }: PixelPiece, own: readonly PixelPiece[]): boolean =>
    extent.maxY - extent.minY >= LEAST_LETTER_HEIGHT * h &&
    own.some((letter) => gapBetween(letter.extent, extent) < WORD_GAP * h) &&
    pixels.some((pixel) => contrast(patch, pixel, letterColour) < SAME_INK_WITHIN);

  // A speck that counted as a letter would leave one of the old ones behind.
  const solid = pieces.filter((piece) => !isSpeck(piece, h));
  const underRun = piecesOfRun(solid, run, others, isNext);
  // A recognised letter may lie a little before the drawn one.
  const found =
    underRun.length > 0 ? underRun : piecesOfRun(solid, { ...run, w: w + REACH.before * h }, others, isNext);
  const isLower = ({ extent }: PixelPiece, height: number): boolean => extent.maxY - extent.minY < height * h;
  const top = Math.min(...found.flatMap((piece) => (isLower(piece, LEAST_LETTER_HEIGHT) ? [] : piece.extent.minY)));
  const isBar = (piece: PixelPiece): boolean =>
    isLower(piece, BAR.thickest) && piece.extent.maxX - piece.extent.minX > BAR.least * h;
  const isLineAbove = (piece: PixelPiece): boolean =>
    (isLower(piece, FLAT) || isBar(piece)) && piece.extent.maxY < top && top < Infinity;
  const own = found.filter((piece) => !isLineAbove(piece));
  const area = boxOfPoints(own.flatMap(({ extent }) => boxCorners(extent)));
  const letters = pieces.filter(
    (piece) =>
      own.includes(piece) ||
      (!solid.includes(piece) && boxesOverlap(piece.extent, area)) ||
      // A decimal point may be nearer to the text of the next row, where that was recognised too high.
      (isLower(piece, LEAST_LETTER_HEIGHT) && boxEncloses(area, piece.extent)),
  );

  const marks = ink.map((isInk) => (isInk ? OTHER : PAPER));
  for (const { pixels } of letters) for (const pixel of pixels) marks[pixel] = LETTER;

  return { marks, paper: hexOf(paper), letters };
}
