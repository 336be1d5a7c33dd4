/**
 * Finds the letters of a recognised text in the picture of a scan. What was recognised may be misread, or taken for larger
 * than it is, so its letters count only where they fill its box, and stand there alone.
 */
import { type Box, boxCentre, boxCorners, boxEncloses, boxesOverlap, boxOfPoints, padBox } from '#core/geometry';
import { median } from '#core/numbers';
import { pointOnRun, type Run } from '#engines/pdf/text-runs';
import { brightnessOf, groundOf, hexOf } from '../page/ink';
import { type Band, distanceToRun } from '../page/runs';
import type { Letters } from './covers';
import { widestGap } from './painted-letters';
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
  pieceOf,
  piecesOf,
  pixelsAround,
} from './pixels';

/* In recognised letter sizes, which may be two thirds of the drawn ones, or half as much again. */
const WHOLE: Band = { above: 0.8, below: 0.22 };
const REACH = { above: 1.2, below: 0.45, beside: 0.3 };
const SAME_END_WITHIN = 0.2;
const OFF_BASELINE = 0.35;
const LEAST_HEIGHT = 0.4;

/* In heights of the drawn letters. */
/** What stands closer, and is no larger than a letter, goes on from them. */
const NEXT = { within: 0.3, largest: 1.5 };
/** In one row, the tallest letter is nearly as tall as all together. */
const TALLEST = 0.7;
/** Dirt, or a dot of a grey: smaller than a full stop. */
const SPECK = 0.06;

/** Times the usual contrast of the ground. */
const GRAIN_SPREAD = 4;
/** Of the strongest contrast. What is paler is the blurred edge of a stroke. */
const EDGE_SHARE = 0.5;
/** Of the pixels of a stroke, those that show its ink unmixed. */
const CORE_SHARE = 0.2;

export interface ScannedLetters extends Letters {
  readonly ink: string;
  readonly pieces: readonly PixelPiece[];
}

const sizeOf = ({ minX, minY, maxX, maxY }: Box): number => Math.max(maxX - minX, maxY - minY);
const heightOf = ({ minY, maxY }: Box): number => maxY - minY;

export const boundsOf = (pieces: readonly PixelPiece[]): Box =>
  boxOfPoints(pieces.flatMap(({ extent }) => boxCorners(extent)));

const bandOf = ({ minX, minY, maxX, maxY }: Box, { w, h }: Run): Band => ({
  above: -minY / h,
  below: maxY / h,
  before: -minX,
  after: maxX - w,
});

/** The commonest colour under the letters, and from which contrast on a pixel is ink, and not the grain of the scan. */
function paperUnder(patch: Patch, run: Run): { paper: number[]; least: number; most: number } {
  const pixels = pixelsAround(patch, run, WHOLE);
  const samples = colourSamples(patch, pixels);
  const { isDark, middle } = groundOf(samples);
  const ground = samples.filter((colour) => brightnessOf(colour) < middle === isDark);
  const paper = commonestOf(ground.length > 0 ? ground : samples);
  const levels = pixels.map((pixel) => contrast(patch, pixel, paper)).sort((a, b) => a - b);
  const most = levels.at(-1) ?? 0;
  const grain = median(levels.filter((level) => level <= most / 2));
  return { paper, most, least: Math.max(LEAST_CONTRAST, Math.min(most / 2, GRAIN_SPREAD * grain)) };
}

/** The box around the letters, unless they do not fill that of the text, or go on beyond it. The texts nearby keep theirs. */
function boxOfLetters(pieces: readonly PixelPiece[], run: Run, others: readonly Run[]): Box | undefined {
  const { h, w } = run;
  const isOfOther = ({ extent }: PixelPiece): boolean => {
    const { x, y } = boxCentre(extent);
    const at = pointOnRun(run, x, y);
    return distanceToRun(run, at, WHOLE) > 0 && others.some((other) => distanceToRun(other, at, WHOLE) === 0);
  };
  const reach = { minX: -REACH.beside * h, maxX: w + REACH.beside * h, minY: -REACH.above * h, maxY: REACH.below * h };
  const letters = pieces.filter((piece) => boxEncloses(reach, piece.extent) && !isOfOther(piece));
  const box = boundsOf(letters);
  const height = heightOf(box);
  const fillsItsBox =
    Math.max(Math.abs(box.minX), Math.abs(box.maxX - w)) < SAME_END_WITHIN * h &&
    height > LEAST_HEIGHT * h &&
    letters.some(({ extent }) => heightOf(extent) > TALLEST * height && Math.abs(extent.maxY) < OFF_BASELINE * h);
  // A value may have been recognised in two parts. They are as far apart as its letters are.
  const gap = widestGap(letters);
  const row = { ...box, minX: box.minX - gap, maxX: box.maxX + gap };
  const goesOn = pieces.some(
    (piece) =>
      !letters.includes(piece) &&
      sizeOf(piece.extent) < NEXT.largest * height &&
      (boxesOverlap(piece.extent, row) ||
        (boxesOverlap(piece.extent, padBox(box, NEXT.within * height)) && !isOfOther(piece))),
  );
  return fillsItsBox && !goesOn ? box : undefined;
}

/** Nothing where they do not agree with what was recognised. */
export function findLetters(patch: Patch, run: Run, others: readonly Run[]): ScannedLetters | undefined {
  const { paper, least, most } = paperUnder(patch, run);
  const ink = new Uint8Array(patch.width * patch.height);
  for (let pixel = 0; pixel < ink.length; pixel++) if (contrast(patch, pixel, paper) >= least) ink[pixel] = 1;
  const pieces = piecesOf(patch, ink).map((pixels) => pieceOf(patch, run, pixels));
  const solid = pieces.filter(({ extent }) => sizeOf(extent) > SPECK * run.h);
  const box = boxOfLetters(solid, run, others);
  if (!box) return undefined;

  const marks = ink.map((isInk) => (isInk ? OTHER : PAPER));
  const letters = pieces.filter(({ extent }) => boxEncloses(box, extent)).map(({ pixels }) => pixels);
  for (const pixel of letters.flat()) marks[pixel] = LETTER;
  // One that has run into a line would stay. Below the figures a line may pass beside the foot of a comma.
  const figures = { ...box, maxY: box.minY + TALLEST * heightOf(box) };
  if (pixelsAround(patch, run, bandOf(figures, run)).some((pixel) => marks[pixel] === OTHER)) return undefined;

  const contrastAt = (pixel: number): number => contrast(patch, pixel, paper);
  const strokes = letters.map((pixels) => pixels.filter((pixel) => contrastAt(pixel) > EDGE_SHARE * most));
  const core = strokes.flat().sort((a, b) => contrastAt(b) - contrastAt(a));
  const colours = colourSamples(patch, core.slice(0, Math.ceil(CORE_SHARE * core.length)));
  return {
    marks,
    paper: hexOf(paper),
    ink: hexOf([0, 1, 2].map((channel) => median(colours.map((colour) => colour[channel])))),
    pieces: strokes.filter(({ length }) => length > 0).map((pixels) => pieceOf(patch, run, pixels)),
  };
}
