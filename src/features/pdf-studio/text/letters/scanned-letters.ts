/** Finds the letters of a run in a picture alone, as it must be on a scan, where all is drawn in one go. */
import {
  type Box,
  boxCentre,
  boxCorners,
  boxEncloses,
  boxesOverlap,
  boxOfPoints,
  type Point,
  toRadians,
} from '#core/geometry';
import { type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { brightnessOf, groundOf, hexOf } from '../page/ink';
import { type Band, distanceToRun, shapesIn } from '../page/runs';
import type { Letters } from './covers';
import {
  colourSamples,
  commonestOf,
  contrast,
  LEAST_CONTRAST,
  LETTER,
  OTHER,
  PAPER,
  type Patch,
  type Piece,
  type PixelPiece,
  pieceOf,
  piecesOf,
  pixelsAround,
} from './pixels';

/* In letter sizes, as are all the shares below. */
/** Capitals and figures. Rows may be closer than whole letters are high, and these still lie apart. */
export const CORE: Band = { above: 0.75, below: 0.05 };
/** How far the letters of a run reach, and how tall the largest is. */
export const REACH = { above: 1.4, below: 0.6, before: 0.25, tallest: 1.35 };

/** Recognised text may end before its last letters. These are counted in until it has all of its own. */
export const OVERRUN = { sizes: 0.5, shareOfRun: 0.4 };

/** The strokes of a letter touch or lie over one another, as the parts of an "i" do. From left to right. */
export function lettersOf<P extends Piece>(pieces: readonly P[]): P[][] {
  const letters: P[][] = [];
  let end = -Infinity;
  for (const piece of pieces.toSorted((a, b) => a.extent.minX - b.extent.minX)) {
    if (piece.extent.minX > end) letters.push([piece]);
    else letters[letters.length - 1].push(piece);
    end = Math.max(end, piece.extent.maxX);
  }
  return letters;
}

export function widestGap(pieces: readonly Piece[]): number {
  const extents = pieces.map(({ extent }) => extent).sort((a, b) => a.minX - b.minX);
  const gaps = extents.map(({ minX }, i) => minX - Math.max(...extents.slice(0, i).map(({ maxX }) => maxX)));
  return Math.max(0, ...gaps.slice(1));
}

const SPECK = 0.06;

/** Dirt, or a dot of a grey: smaller than a full stop. */
export const isSpeck = ({ extent: { minX, minY, maxX, maxY } }: Piece, size: number): boolean =>
  Math.max(maxX - minX, maxY - minY) < SPECK * size;

const isUnderscore = ({ extent }: Piece, size: number): boolean =>
  extent.minY > -0.15 * size && extent.maxX - extent.minX > 0.25 * size;

const countLetters = (pieces: readonly Piece[], size: number): number =>
  lettersOf(pieces.filter((piece) => !isUnderscore(piece, size))).length;

/** In letter sizes. Recognised text lies a little beside its letters. What is further off is a sign or a line of the drawing. */
const BESIDE_LETTERS = { row: 0.3, start: 0.5 };

/** `others` are the texts nearby, which keep theirs. A piece beyond the ends of the run may go on from its letters. */
function piecesOfRun<P extends Piece>(
  pieces: readonly P[],
  run: Lettered,
  others: readonly Run[],
  goesOn: (piece: P, letters: readonly P[]) => boolean,
): P[] {
  const { h, w } = run;
  const candidates = pieces.filter(({ extent }) => {
    const { x, y } = boxCentre(extent);
    const centre = pointOnRun(run, x, y);
    const isLevel = y > -CORE.above * h && y < CORE.below * h;
    const distance = distanceToRun(run, centre, CORE);
    const isNearer = others.every((other) => {
      const toOther = distanceToRun(other, centre, CORE);
      return distance <= toOther || (toOther > 0 && isLevel);
    });
    const isOnRow = y > -(CORE.above + BESIDE_LETTERS.row) * h && y < (CORE.below + BESIDE_LETTERS.row) * h;
    const isBefore = extent.minX < -BESIDE_LETTERS.start * h;
    return isNearer && isOnRow && !isBefore && extent.maxY - extent.minY <= REACH.tallest * h;
  });
  const letters = candidates.filter(
    ({ extent }) => boxCentre(extent).x >= -REACH.before * h && boxCentre(extent).x <= w,
  );
  while (letters.length > 0 && countLetters(letters, h) < shapesIn(run)) {
    const next = candidates.find((piece) => !letters.includes(piece) && goesOn(piece, letters));
    if (!next) break;
    letters.push(next);
  }
  return letters;
}

/** Times the usual contrast of the ground. */
const GRAIN_SPREAD = 4;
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
export const WHOLE: Band = { above: 0.8, below: 0.22 };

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

const difference = (a: readonly number[], b: readonly number[]): number =>
  a.reduce((sum, channel, i) => sum + Math.abs(channel - b[i]), 0);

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
