/** Finds the letters of a run among all that the page paints around it. */
import { groupBy } from '#core/collections';
import {
  type Box,
  boxCentre,
  boxContains,
  boxCorners,
  boxEncloses,
  boxesOverlap,
  boxOfPoints,
  distance,
  padBox,
  rectToBox,
} from '#core/geometry';
import { type ContentItem, intoRun, type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { type Band, boundsOfRun, lettersIn, readsAlike, type TextItem } from '../page/runs';
import type { Drawing, Mark, SetLetter } from './painting';
import { type Piece, type PixelPiece, pointAt } from './pixels';

/* In letter sizes. */
/** Capitals and figures. Rows may be closer than whole letters are high, and these still lie apart. */
const CORE: Band = { above: 0.75, below: 0.05 };
/** How far the letters of a run reach, and how tall the largest is. */
const REACH = { above: 1.4, below: 0.6, tallest: 1.35 };
const SET = { offBaseline: 0.25, before: 0.15, beforeEnd: 0.04 };
const SAME_PLACE_WITHIN = 0.01;
/** Letters of one text are closer. */
export const MAX_WORD_GAP = 2;
/** Longer ones are lines of the drawing. */
export const LONGEST_STROKE = 1.3;
export const FLAT = { height: 0.16, fromBaseline: 0.06 };
/** Letters drawn in one go. */
const WORD_HEIGHT = { min: 0.4, max: 1.1 };
/** Of the drawn letters' width to that of the hidden text. */
const MAX_WIDTH_RATIO = 2;
const WIDEST_LETTER = 1.5;
/** The renderer tells roughly where it paints. */
const MARK_WITHIN = 0.25;
/** Rows are closer than letters, and of two texts that lie over each other either may have been found. */
const PIECE_WITHIN = { along: 0.12, across: 0.03 };
const LETTER_BAND: Band = { above: 1.4, below: 0.7 };
/** The top of a capital is lower. */
const HIGHEST_STROKE = 0.85;
/** Half the line of an outline, which lies outside its letter. */
const OUTLINE = 0.1;

const isCopy = (a: Box, b: Box, within: number): boolean =>
  (['minX', 'minY', 'maxX', 'maxY'] as const).every((side) => Math.abs(a[side] - b[side]) < within);

function isSetOnRun(run: Run, { at, angle }: SetLetter): boolean {
  const { x, y } = intoRun(run, at);
  const isBetweenEnds = x >= -SET.before * run.h && x <= run.w - SET.beforeEnd * run.h;
  return isBetweenEnds && Math.abs(y) < SET.offBaseline * run.h && readsAlike({ ...run, angle }, run);
}

export function isLetterLike(
  { minX, minY, maxX, maxY }: Box,
  { h, w, str }: Pick<Lettered, 'h' | 'w' | 'str'>,
): boolean {
  if (minY < -REACH.above * h || maxY > REACH.below * h) return false;
  const [width, height] = [(maxX - minX) / h, (maxY - minY) / h];
  if (width > LONGEST_STROKE) {
    return height >= WORD_HEIGHT.min && height <= WORD_HEIGHT.max && maxX - minX <= MAX_WIDTH_RATIO * w;
  }
  // The bar of a negated signal stays with its new name.
  if (maxY < -HIGHEST_STROKE * h) return false;
  // What hangs below the baseline by itself is an underscore, or else an arrow or a wire.
  return (minY + maxY) / 2 < FLAT.fromBaseline * h || (height < FLAT.height && str.includes('_'));
}

const beginsAt = ({ at }: SetLetter, { x, base, h }: Run): boolean =>
  distance(at, { x, y: base }) < SAME_PLACE_WITHIN * h;

/** In which text each letter was set: from one that stands where a text begins, they go on along its line. */
function textsOfLetters(letters: readonly SetLetter[], texts: readonly Lettered[]): Map<SetLetter, Lettered> {
  const found = new Map<SetLetter, Lettered>();
  let text: Lettered | undefined;
  let count = 0;
  for (const letter of letters) {
    const goesOn = text && count < text.str.length && isSetOnRun(text, letter);
    if (!goesOn) [text, count] = [texts.find((other) => beginsAt(letter, other)), 0];
    if (text) found.set(letter, text);
    count++;
  }
  return found;
}

/** The letters of a font that a run was set in. `words` are all that are nearby: labels may lie over one another. */
export function lettersSet(
  run: Lettered,
  words: readonly TextItem[],
  isOwn: (word: Run) => boolean,
  { letters }: Drawing,
): Mark[] {
  const textsOf = (some: readonly TextItem[]): Lettered[] => some.map((word) => word.parentItem ?? word);
  const own = new Set([run, ...textsOf(words.filter(isOwn))]);
  const texts = textsOfLetters(letters, [...own, ...textsOf(words)]);
  const widest = { ...run, w: WIDEST_LETTER * run.h };
  return letters
    .filter((letter) => isSetOnRun(run, letter) && own.has(texts.get(letter) ?? run))
    .map(({ at, ...mark }) => ({
      ...mark,
      box: rectToBox(boundsOfRun({ ...widest, x: at.x, base: at.y }, { ...LETTER_BAND, before: run.h / 2 })),
    }));
}

/** Where the letters of a plotted run were found when the page was read, in the run's own plane. */
function lettersFound(run: Run, { letters = [], ...text }: ContentItem): Box[] {
  const { x } = intoRun(text, { x: run.x, y: run.base });
  return letters.map((letter) => ({ ...letter, minX: letter.minX - x, maxX: letter.maxX - x }));
}

/**
 * What may be the strokes of a plotted run. `text` is the whole that it is a part of, which may be drawn in one go. The ends
 * of a bracket or a "g" reach further than other letters, and may be lines of their own.
 */
export function lettersPlotted(run: Run, text: ContentItem, marks: readonly Mark[]): Mark[] {
  const found = lettersFound(run, text).map((letter) => padBox(letter, MARK_WITHIN * run.h));
  return marks.filter(({ box }) => {
    const extent = boxOfPoints(boxCorners(box).map((corner) => intoRun(run, corner)));
    return isLetterLike(extent, { ...text, h: run.h }) || found.some((letter) => boxEncloses(letter, extent));
  });
}

/** Of these the strokes that lie on its letters. They have one colour, and what else lies there may have another. */
export function lettersUnder<P extends Piece & Mark>(run: Run, text: ContentItem, pieces: readonly P[]): readonly P[] {
  const found = lettersFound(run, text).map((letter) => ({
    ...padBox(letter, PIECE_WITHIN.across * run.h),
    minX: letter.minX - PIECE_WITHIN.along * run.h,
    maxX: letter.maxX + PIECE_WITHIN.along * run.h,
  }));
  const under = pieces.filter(({ extent }) => {
    const middle = boxCentre(extent);
    return middle.x > 0 && middle.x < run.w && found.some((letter) => boxContains(letter, middle));
  });
  return [...groupBy(under, ({ colour }) => colour).values()].reduce((a, b) => (b.length > a.length ? b : a), []);
}

/** Whether a line goes on from these letters to what is not taken with them. Then another text is drawn over them. */
export function areCutOff(own: readonly DrawnPiece[], pieces: readonly DrawnPiece[]): boolean {
  const others = pieces.filter((piece) => !own.includes(piece));
  const goesOn = (from: DrawnPiece, to: DrawnPiece): boolean =>
    Math.abs(to.number - from.number) === 1 && to.colour === from.colour && boxesOverlap(to.extent, from.extent);
  return others.some((piece) => own.some((letter) => goesOn(letter, piece)));
}

/** What may be the outlines of set letters: one for each, painted over them. */
export function outlinesAmong(marks: readonly Mark[], letters: readonly Mark[], run: Lettered): Mark[] {
  const first = Math.min(...letters.map(({ number }) => number));
  const over = marks.filter(({ number, box }) => {
    const isLow = box.maxY - box.minY < REACH.tallest * run.h;
    const isLetter = letters.some((letter) => letter.number === number);
    return number > first && !isLetter && isLow && boxesOverlap(box, rectToBox(boundsOfRun(run, CORE)));
  });
  return over.length >= lettersIn(run) ? over : [];
}

/** The marks that are as large as one of the letters, and lie on it. `takenOff` has the pixels of all. */
export function copiesOf(
  letters: readonly Mark[],
  marks: readonly Mark[],
  { patch, takenOff }: Drawing,
  size: number,
): Mark[] {
  const extentOf = ({ number }: Mark): Box => boxOfPoints((takenOff.get(number) ?? []).map((at) => pointAt(patch, at)));
  const extents = letters.map(extentOf);
  return marks.filter((mark) => {
    const extent = extentOf(mark);
    return extents.some((letter) => isCopy(letter, extent, OUTLINE * size));
  });
}

export function widestGap(pieces: readonly Piece[]): number {
  const extents = pieces.map(({ extent }) => extent).sort((a, b) => a.minX - b.minX);
  const gaps = extents.map(({ minX }, i) => minX - Math.max(...extents.slice(0, i).map(({ maxX }) => maxX)));
  return Math.max(0, ...gaps.slice(1));
}

export type DrawnPiece = PixelPiece & Mark;

/** Beside a letter, in letter sizes. */
const BEARING = 0.06;

/** Where a run's drawn letters are. Their feet may lie below its baseline. */
export function drawnRun(run: Run, own: readonly Piece[], feet = 0): Run {
  const { minX, maxX } = boxOfPoints(own.flatMap(({ extent }) => boxCorners(extent)));
  const { x, y } = pointOnRun(run, minX - BEARING * run.h, feet);
  return { ...run, x, base: y, w: maxX - minX + 2 * BEARING * run.h };
}
