/** What letters found in a picture tell of their text. The recognised text over them knows no colour, and its size is a guess. */
import {
  type Box,
  boxContains,
  boxCorners,
  boxEncloses,
  boxOfPoints,
  boxToRect,
  type Point,
  padBox,
  squareAround,
} from '#core/geometry';
import { type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { patchOnScreen } from './colours';
import { brightnessOf, groundOf, readInk } from './ink';
import {
  colourSamples,
  type FoundLetters,
  LEAST_LETTER_HEIGHT,
  OTHER,
  type PixelPiece,
  partsOf,
  pieceOf,
  pixelsAround,
  pointAt,
  WHOLE,
} from './letter-ink';
import { CORE, countLetters, MAX_LETTER_GAP, widestGap } from './letter-pieces';
import type { Patch } from './painted';
import { distanceToRun, shapesIn } from './runs';

/** In letter sizes. */
const SAME_START_WITHIN = 0.25;
/** Of the run. */
const SAME_END_WITHIN = 0.15;
/** Of a piece, when two texts lie over one another in it. */
const SHARED = 0.3;
/** How much larger one of them may be. Recognised text has lines that were taken for huge letters. */
const SIMILAR_SIZE = 1.6;

/** In points. */
const SURROUNDINGS = 30;
const NEAR = 4;
/** What is smaller may be a full stop, and tells nothing of the size of its text. */
const LEAST_SIZE = 3;

/** How large the letters next to a point are, apart from lines and the circle of a balloon. In points. */
export function letterSizeAt(at: Point): number | undefined {
  const patch = patchOnScreen(boxToRect(squareAround(at.x, at.y, SURROUNDINGS)));
  if (!patch) return undefined;
  const { data, width, height, scale } = patch;
  const pixels = Array.from({ length: width * height }, (_, pixel) => pixel);
  const { isDark, level, middle } = groundOf(colourSamples(patch, pixels));
  // From afar thin strokes are pale.
  const limit = (level + middle) / 2;
  const ink = pixels.filter((pixel) => data[4 * pixel] + data[4 * pixel + 1] + data[4 * pixel + 2] < limit !== isDark);
  const whole = padBox(boxOfPoints([pointAt(patch, 0), pointAt(patch, width * height - 1)]), -1 / scale);
  const sizeOf = ({ minX, minY, maxX, maxY }: Box): number => Math.max(maxX - minX, maxY - minY);
  const signs = partsOf(patch, ink)
    .map((part) => boxOfPoints(part.map((pixel) => pointAt(patch, pixel))))
    .filter((sign) => sizeOf(sign) > LEAST_SIZE && boxEncloses(whole, sign));
  const isRing = (sign: Box): boolean => signs.some((other) => other !== sign && boxEncloses(sign, other));
  const near = signs.filter((sign) => boxContains(padBox(sign, NEAR), at) && !isRing(sign));
  return near.length > 0 ? Math.max(...near.map(sizeOf)) : undefined;
}

/** Letters and paper, without the lines and the other texts there. */
const coloursAround = (patch: Patch, run: Run, { marks }: FoundLetters): number[][] =>
  colourSamples(
    patch,
    pixelsAround(patch, run, WHOLE).filter((pixel) => marks[pixel] !== OTHER),
  );

export const inkOfLetters = (patch: Patch, run: Run, found: FoundLetters): string | undefined =>
  found.letters.length > 0
    ? readInk(coloursAround(patch, run, found).flatMap((colour) => [...colour, 255])).fg
    : undefined;

const lowerMiddleOf = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[(values.length - 1) >> 1];

/** Where most letters have their feet, below the run's baseline, and how far the highest rises above them. In points. */
export function levelOfLetters(run: Run, found: FoundLetters): { feet: number; height: number } | undefined {
  const { toned, letters } = found;
  const { isDark, middle } = groundOf(coloursAround(toned, run, found));
  const isStroke = (pixel: number): boolean => brightnessOf(colourSamples(toned, [pixel])[0]) < middle !== isDark;
  const extents = letters
    .map(({ pixels }) => pixels.filter(isStroke))
    .filter((pixels) => pixels.length > 0)
    .map((pixels) => pieceOf(toned, run, pixels).extent)
    // Signs are lower than any letter, and may lie anywhere.
    .filter(({ minY, maxY }) => maxY - minY >= LEAST_LETTER_HEIGHT * run.h);
  if (extents.length === 0) return undefined;
  // Brackets reach lower, at both ends of a short text.
  const feet = lowerMiddleOf(extents.map(({ maxY }) => maxY));
  return { feet, height: feet - Math.min(...extents.map(({ minY }) => minY)) };
}

/** In letter sizes. */
const heightIn = (letter: string): number => (/[acemnorsuvwxz]/.test(letter) ? 0.53 : 0.72);
/** Recognised text is often taken for somewhat larger than it is. */
const MOST_OVERSIZE = 1.15;
/** In the letter sizes of a text that was taken for as high as a symbol beside it. */
const LOWEST_IN_FRAME = 0.3;

/**
 * A recogniser that takes the frame around a value, or a symbol beside it, for a letter also takes the letters for larger
 * than they are, and for lower. Answers the run as its letters are, if that is so.
 */
export function asDrawnInFrame(run: Lettered, { letters }: FoundLetters): Lettered | undefined {
  const extents = letters
    .map(({ extent }) => extent)
    .filter(({ minY, maxY }) => maxY - minY >= LOWEST_IN_FRAME * run.h);
  const signs = run.str.match(/[^\s.,:;'"°~_+=-]/g);
  if (extents.length === 0 || !signs) return undefined;
  // Half of them may be lines and symbols, which are higher.
  const usual = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[(values.length - 1) >> 2];
  const h = usual(extents.map(({ minY, maxY }) => maxY - minY)) / lowerMiddleOf(signs.map(heightIn));
  // What was recognised may begin behind the first letter.
  const start = Math.min(0, ...extents.filter(({ minY, maxY }) => maxY - minY < h).map(({ minX }) => minX));
  const { x, y } = pointOnRun(run, start, usual(extents.map(({ maxY }) => maxY)));
  return run.h > MOST_OVERSIZE * h ? { ...run, x, base: y, w: run.w - start, h } : undefined;
}

/** Whether they reach from end to end of what was recognised. Some recognisers end a word before its last letter. */
export function areWhole(run: Lettered, letters: readonly PixelPiece[], unread: readonly PixelPiece[]): boolean {
  if (letters.length === 0) return false;
  const all = [...unread, ...letters];
  const { minX, maxX } = boxOfPoints(all.flatMap(({ extent }) => boxCorners(extent)));
  const { w, h } = run;
  // Of an arrow that was read with them only the head was found, and not its line.
  if (unread.length > 0 && widestGap(all) > MAX_LETTER_GAP * h) return true;
  const overrun = maxX / w - 1;
  const startsThere = Math.abs(minX) < SAME_START_WITHIN * h;
  return startsThere && overrun > -SAME_END_WITHIN && overrun < SAME_END_WITHIN + 1 / shapesIn(run);
}

/** In other scripts the parts of a letter may stand side by side, as those of an inch sign do. */
export const areMoreThanRead = (letters: readonly PixelPiece[], run: Lettered): boolean =>
  /^[!-~°±µØø]+$/.test(run.str) && countLetters(letters, run.h) > shapesIn(run);

/** Whether a letter is one with that of another text, so that neither can be covered alone. */
export function areShared(run: Run, others: readonly Run[], { toned, pieces }: FoundLetters): boolean {
  const lyingOver = others.filter(({ h }) => Math.max(h / run.h, run.h / h) < SIMILAR_SIZE);
  return pieces.some(({ pixels }) => {
    const isOn = (text: Run): boolean =>
      pixels.filter((pixel) => distanceToRun(text, pointAt(toned, pixel), CORE) === 0).length > SHARED * pixels.length;
    return isOn(run) && lyingOver.some(isOn);
  });
}
