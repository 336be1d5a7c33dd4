/** Finds the letters of a run among all that the page paints around it. */
import {
  type Box,
  boxCentre,
  boxCorners,
  boxesOverlap,
  boxIntersection,
  boxOfPoints,
  distance,
  padBox,
  rectToBox,
} from '#core/geometry';
import { intoRun, type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { countedLetters, displacedLetters, isOnLine, MAX_WORD_GAP, WIDTH_RATIO, wordsAmong } from './displaced-letters';
import { rimOf } from './letter-areas';
import { type PixelPiece, pointAt } from './letter-ink';
import {
  CORE,
  countLetters,
  MAX_LETTER_GAP,
  type Piece,
  piecesOfRun,
  REACH,
  unreadSign,
  widestGap,
} from './letter-pieces';
import type { Drawing, Mark, SetLetter } from './painted';
import { readsAlike } from './reading-flow';
import { type Band, boundsOfRun, lettersIn, shapesIn, type TextItem, wordsIn } from './runs';

/* In letter sizes. */
const SET = { offBaseline: 0.25, before: 0.15, beforeStart: 0.03, beforeEnd: 0.04 };
const SAME_PLACE_WITHIN = 0.01;
/** Of the letters set in one go. */
const MOST = 0.8;
/** Longer ones are lines of the drawing. */
const LONGEST_STROKE = 1.3;
const FLAT = { height: 0.16, fromBaseline: 0.06 };
/** Letters drawn in one go. */
const WORD_HEIGHT = { min: 0.4, max: 1.1 };
const WIDEST_LETTER = 1.5;
const LETTER_BAND: Band = { above: 1.4, below: 0.7 };
/** The top of a capital is lower. */
const HIGHEST_STROKE = 0.85;
const STROKES_OF_A_LETTER = 4;
/** Copies of a letter lie closer. */
const COPY = 0.05;
/** Half the line of an outline, which lies outside its letter. */
const OUTLINE = 0.1;
/** The share of a text's letters that may run into one another, and then count as fewer. */
const MISCOUNTED = 0.2;

const isCopy = (a: Box, b: Box, within: number): boolean =>
  (['minX', 'minY', 'maxX', 'maxY'] as const).every((side) => Math.abs(a[side] - b[side]) < within);

function isSetOnRun(run: Run, { at, angle }: SetLetter): boolean {
  const { x, y } = intoRun(run, at);
  const isBetweenEnds = x >= -SET.before * run.h && x <= run.w - SET.beforeEnd * run.h;
  return isBetweenEnds && Math.abs(y) < SET.offBaseline * run.h && readsAlike({ ...run, angle }, run);
}

export function isLetterLike({ minX, minY, maxX, maxY }: Box, { h, w, str }: Lettered): boolean {
  if (minY < -REACH.above * h || maxY > REACH.below * h) return false;
  const [width, height] = [(maxX - minX) / h, (maxY - minY) / h];
  if (width > LONGEST_STROKE) {
    return height >= WORD_HEIGHT.min && height <= WORD_HEIGHT.max && maxX - minX <= WIDTH_RATIO.max * w;
  }
  // The bar of a negated signal stays with its new name.
  if (maxY < -HIGHEST_STROKE * h) return false;
  // What hangs below the baseline by itself is an underscore, or else an arrow or a wire.
  return (minY + maxY) / 2 < FLAT.fromBaseline * h || (height < FLAT.height && str.includes('_'));
}

export interface LetterMarks {
  /** Set in a font and surely the run's, or else drawn stroke by stroke over a hidden text, maybe the run's. */
  readonly areSet: boolean;
  readonly marks: readonly Mark[];
}

/** Whether a word can be seen, and is not a hidden one over drawn letters. */
export const isSetAt = (word: Run, { letters }: Drawing): boolean => letters.some((letter) => isSetOnRun(word, letter));

const beginsAt = ({ at }: SetLetter, { x, base, h }: Run): boolean =>
  distance(at, { x, y: base }) < SAME_PLACE_WITHIN * h;

/** The letters as they were set one after another; `texts` are all that may begin there. */
function linesSet(letters: readonly SetLetter[], texts: readonly Lettered[], run: Run): SetLetter[][] {
  const starts = texts.map((text) => letters.filter((letter) => beginsAt(letter, text)));
  const isWithin = (letter: SetLetter, line: readonly SetLetter[]): boolean =>
    texts.some((text) => beginsAt(line[0], text) && isSetOnRun(text, letter) && line.length < text.str.length);
  /** Of texts over one another, a letter in the midst of one may stand just where the other begins. */
  const begins = (letter: SetLetter, line: readonly SetLetter[]): boolean =>
    starts.some((start) => start.includes(letter) && (start.length === 1 || !isWithin(letter, line)));
  const goesOn = (last: SetLetter, next: SetLetter): boolean => {
    const [from, to] = [last, next].map(({ at }) => intoRun(run, at));
    const isLevel = Math.abs(to.y - from.y) < SAME_PLACE_WITHIN * run.h;
    return last.colour === next.colour && isLevel && to.x > from.x && to.x - from.x < MAX_WORD_GAP * run.h;
  };
  const lines: SetLetter[][] = [];
  for (const letter of letters) {
    const line = lines.at(-1);
    const last = line?.at(-1);
    if (line && last && goesOn(last, letter) && !begins(letter, line)) line.push(letter);
    else lines.push([letter]);
  }
  return lines;
}

/** `words` are all that are nearby. */
export function letterMarks(
  run: Lettered,
  words: readonly TextItem[],
  isOwn: (word: Run) => boolean,
  { letters, marks }: Drawing,
): LetterMarks {
  const others = words.filter((word) => !isOwn(word));
  const textsOf = (some: readonly TextItem[]) => new Set(some.map((word) => word.parentItem ?? word));
  const ownTexts = textsOf(words.filter(isOwn));
  const texts = [...textsOf(others)].filter((text) => !ownTexts.has(text));
  const lines = linesSet(letters, [run, ...ownTexts, ...texts], run);
  /** A sign can be a text of its own, right before the number. Labels may lie over one another, each with its letters. */
  const isNeighbours = (letter: SetLetter): boolean => {
    if (intoRun(run, letter.at).x < -SET.beforeStart * run.h) return others.some((other) => isSetOnRun(other, letter));
    const line = lines.find((set) => set.includes(letter)) ?? [letter];
    const isOwnLine = [run, ...ownTexts].some((text) => beginsAt(line[0], text));
    const beginning = texts.filter((text) => beginsAt(line[0], text));
    if (isOwnLine !== beginning.length > 0) return !isOwnLine;
    const shareOn = (text: Run): number => line.filter((set) => isSetOnRun(text, set)).length / line.length;
    // An edited value of a scan lies over the hidden text of the old one.
    return (isOwnLine ? beginning : texts).some((text) => {
      const share = isSetOnRun(text, letter) ? shareOn(text) : 0;
      return share > MOST && (share > shareOn(run) || text.w < run.w);
    });
  };
  const set = letters.filter((letter) => isSetOnRun(run, letter) && !isNeighbours(letter));
  if (set.length === 0) {
    const inPlane = (box: Box): Box => boxOfPoints(boxCorners(box).map((corner) => intoRun(run, corner)));
    // A plotter may draw a whole text in one go.
    const widest = { ...run, w: Math.max(run.w, ...[...ownTexts].map(({ w }) => w)) };
    return { areSet: false, marks: marks.filter(({ box }) => isLetterLike(inPlane(box), widest)) };
  }
  const widest = { ...run, w: WIDEST_LETTER * run.h };
  return {
    areSet: true,
    marks: set.map(({ at, ...mark }) => ({
      ...mark,
      box: rectToBox(boundsOfRun({ ...widest, x: at.x, base: at.y }, { ...LETTER_BAND, before: run.h / 2 })),
    })),
  };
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

export type DrawnPiece = PixelPiece & Mark;

/** A text is drawn letter after letter, or all in one go, in one colour. */
function textsAmong(pieces: readonly DrawnPiece[], size: number): DrawnPiece[][] {
  const goesOn = (last: DrawnPiece, next: DrawnPiece): boolean => {
    const gap = Math.max(next.extent.minX - last.extent.maxX, last.extent.minX - next.extent.maxX);
    return last.colour === next.colour && next.number - last.number <= STROKES_OF_A_LETTER && gap < MAX_WORD_GAP * size;
  };
  const texts: DrawnPiece[][] = [];
  for (const piece of pieces.toSorted((a, b) => a.number - b.number || a.extent.minX - b.extent.minX)) {
    const text = texts.at(-1);
    const last = text?.at(-1);
    if (text && last && goesOn(last, piece)) text.push(piece);
    else texts.push([piece]);
  }
  return texts;
}

/** A word more than the run has is a sign before or after it, which the hidden text lacks. */
function withoutSigns(own: readonly DrawnPiece[], run: Lettered): readonly DrawnPiece[] {
  const words = wordsAmong(own, run.h);
  const extra = words.length - wordsIn(run.str).length;
  // Narrow letters of a plotter stand as far apart as words do.
  if (extra <= 0 || countLetters(own, run.h) <= shapesIn(run)) return own;
  const startsAtRun = Math.abs(words[0][0].extent.minX) < REACH.before * run.h;
  return (startsAtRun ? words.slice(0, -extra) : words.slice(extra)).flat();
}

/**
 * Hidden text that is narrower than its letters, or lacks a sign before them, ends before the last one. So the drawn words
 * are taken whole, but for that sign, when they have as many letters as the run.
 */
function withWordsWhole(own: readonly DrawnPiece[], text: readonly DrawnPiece[], run: Lettered): readonly DrawnPiece[] {
  const onLine = text.filter((piece) => isOnLine(boxCentre(piece.extent), run));
  const whole = wordsAmong(onLine, run.h).filter((word) => word.some((piece) => own.includes(piece)));
  const sign = unreadSign(whole.flat(), run);
  const letters = whole.flat().filter((piece) => !sign.includes(piece));
  return countLetters(letters, run.h) === shapesIn(run) ? letters : own;
}

/** Some programs draw a text twice. */
const withCopies = (own: readonly DrawnPiece[], pieces: readonly DrawnPiece[], size: number): readonly DrawnPiece[] =>
  pieces.filter(({ extent }) => own.some((letter) => isCopy(letter.extent, extent, COPY * size)));

/**
 * Whether what lies at one word of a text belongs to others: it is the end of one drawn word and the start of the next, or
 * more or fewer letters are drawn before it than written, beyond the signs that only one of the two has.
 */
function areOfOthers(
  own: readonly DrawnPiece[],
  drawn: readonly DrawnPiece[],
  run: Lettered,
  words: readonly TextItem[],
  isOwn: (word: Run) => boolean,
): boolean {
  const text = words.find(isOwn)?.parentItem;
  if (!text || shapesIn(text) <= shapesIn(run)) return false;
  const written = words.filter(({ parentItem }) => parentItem === text);
  const writtenBefore = written.slice(0, written.findIndex(isOwn));
  const start = Math.min(...own.map(({ extent }) => extent.minX));
  const line = drawn.filter(({ extent }) => isOnLine(boxCentre(extent), run));
  const before = line.filter(({ extent }) => extent.maxX < start);
  const surplus = (letters: readonly DrawnPiece[], of: readonly TextItem[]): number =>
    countLetters(letters, run.h) - of.reduce((sum, word) => sum + shapesIn(word), 0);
  const [all, first] = [surplus(line, written), surplus(before, writtenBefore)];
  const end = Math.max(...own.map(({ extent }) => extent.maxX));
  const around = line.filter((piece) => !own.includes(piece));
  const gap = Math.min(...around.map(({ extent }) => Math.max(start - extent.maxX, extent.minX - end)));
  const count = wordsIn(run.str).length;
  const areCut = count > 1 ? wordsAmong(own, run.h, MAX_LETTER_GAP).length > count : gap <= widestGap(own);
  return areCut || first < Math.min(0, all) || first > Math.max(0, all);
}

/** In letter sizes. What is closer stands in one word. */
const WITHIN_WORD = 0.2;

/**
 * Whether a line of several words has signs that its hidden text lacks, such as "±" or "µ". Where they stand among the
 * others is not known then, and new text in place of all would lack them too.
 */
function hasUnwrittenSigns(run: Lettered, own: readonly DrawnPiece[], pieces: readonly DrawnPiece[]): boolean {
  const written = wordsIn(run.str);
  if (own.length === 0 || written.length < 2) return false;
  const { minX, maxX } = boxOfPoints([{ x: run.w, y: 0 }, ...own.flatMap(({ extent }) => boxCorners(extent))]);
  const line = pieces.filter(({ extent }) => isOnLine(boxCentre(extent), run));
  const letters = wordsAmong(line, run.h, WITHIN_WORD)
    .filter((word) =>
      word.some((piece) => own.includes(piece) || (piece.extent.minX > minX && piece.extent.maxX < maxX)),
    )
    .flat();
  const drawn = wordsAmong(letters, run.h);
  const isMoreThan = (word: readonly DrawnPiece[], str: string): boolean =>
    countLetters(word, run.h) > shapesIn({ ...run, str });
  // Letters that run into one another in one word may make up for a sign in the next.
  return drawn.length === written.length
    ? drawn.some((word, i) => isMoreThan(word, written[i]))
    : isMoreThan(letters, run.str);
}

/** Which of the drawn pieces are the run's letters; "unclear" when some are there but others may be meant. */
export function drawnLetters(
  ...about: readonly [...Parameters<typeof lettersAmong>]
): readonly DrawnPiece[] | 'unclear' {
  const [run, , , pieces] = about;
  const own = lettersAmong(...about);
  return own !== 'unclear' && hasUnwrittenSigns(run, own, pieces) ? 'unclear' : own;
}

/** In letter sizes: how far the first and the last letter of a run that was laid on them may be from its ends. */
const FROM_ENDS = { within: 0.35, beyond: 0.1 };

/** The letters of a run that was laid on them: those that were found when they fill it, or else all that are there. */
export function lettersUnder(
  run: Lettered,
  found: readonly DrawnPiece[] | 'unclear',
  pieces: readonly DrawnPiece[],
): readonly DrawnPiece[] | 'unclear' {
  if (found !== 'unclear' && found.length > 0) {
    const { minX, maxX } = boxOfPoints(found.flatMap(({ extent }) => boxCorners(extent)));
    const isAtEnd = (inwards: number): boolean =>
      inwards > -FROM_ENDS.beyond * run.h && inwards < FROM_ENDS.within * run.h;
    if (isAtEnd(minX) && isAtEnd(run.w - maxX)) return found;
  }
  const own = pieces.filter(({ extent }) => {
    const middle = boxCentre(extent);
    return middle.x > 0 && middle.x < run.w && isOnLine(middle, run);
  });
  return countLetters(own, run.h) === shapesIn(run) ? own : 'unclear';
}

function lettersAmong(
  run: Lettered,
  words: readonly TextItem[],
  isOwn: (word: Run) => boolean,
  pieces: readonly DrawnPiece[],
  reach: number,
): readonly DrawnPiece[] | 'unclear' {
  const inAllCopies = (own: readonly DrawnPiece[]): readonly DrawnPiece[] => withCopies(own, pieces, run.h);
  const texts = textsAmong(pieces, run.h);
  const counted = countedLetters(texts, run, words, isOwn);
  if (counted) return inAllCopies(counted);
  const displaced = displacedLetters(pieces, run, words, isOwn, reach);
  if (displaced && displaced !== 'unclear') return inAllCopies(displaced);
  const others = words.filter((word) => !isOwn(word));
  const found = texts.map((text) => {
    const own = withoutSigns(piecesOfRun(text, run, others), run);
    return withWordsWhole(own, text, run);
  });
  const missing = (text: readonly DrawnPiece[]): number => Math.abs(shapesIn(run) - countLetters(text, run.h));
  const [own = []] = found.filter((text) => text.length > 0).sort((a, b) => missing(a) - missing(b));
  const isOwnByCount = shapesIn(run) > 1 && missing(own) <= MISCOUNTED * shapesIn(run);
  const drawn = texts.find((text) => text.includes(own[0])) ?? [];
  return areOfOthers(own, drawn, run, words, isOwn) || (displaced && !isOwnByCount) ? 'unclear' : inAllCopies(own);
}

/** In letter sizes, as is `FLAT`. */
const BAR = { mostAbove: 0.25, into: 0.02, beyond: 0.3 };

/** The bars over a run's letters, which say that its signal is negated. */
export function barsOver(run: Run, own: readonly DrawnPiece[], marks: readonly Mark[]): Mark[] {
  const letters = boxOfPoints(own.flatMap(({ extent }) => boxCorners(extent)));
  const numbers = new Set(own.map(({ number }) => number));
  return marks.filter(({ number, colour, box }) => {
    const { minX, minY, maxX, maxY } = boxOfPoints(boxCorners(box).map((corner) => intoRun(run, corner)));
    const above = (letters.minY - maxY) / run.h;
    const beyond = Math.max(letters.minX - minX, maxX - letters.maxX) / run.h;
    const isBar =
      maxY - minY < FLAT.height * run.h && above > -BAR.into && above < BAR.mostAbove && beyond < BAR.beyond;
    return isBar && colour !== undefined && colour === own[0].colour && !numbers.has(number);
  });
}

/**
 * The lines that a run's letters touch, as an underscore does the wire that its label stands on, as far as their cover goes.
 * Other programs move lines to whole pixels, and so may put one beside a cover under it.
 */
export function linesTouched(run: Run, own: readonly DrawnPiece[], marks: readonly Mark[]): Mark[] {
  const letters = boxOfPoints(own.flatMap(({ extent }) => boxCorners(extent)));
  const numbers = new Set(own.map(({ number }) => number));
  return marks.flatMap((mark) => {
    const line = boxOfPoints(boxCorners(mark.box).map((corner) => intoRun(run, corner)));
    const isLine = line.maxY - line.minY < FLAT.height * run.h && line.maxX - line.minX > LONGEST_STROKE * run.h;
    const reach = padBox(line, rimOf(run.h));
    const isTouched = isLine && own.some(({ extent }) => boxesOverlap(extent, reach));
    if (!isTouched || mark.colour === undefined || numbers.has(mark.number)) return [];
    const { minX, maxX } = boxIntersection(line, padBox(letters, rimOf(run.h)));
    const part = boxCorners({ ...line, minX, maxX }).map(({ x, y }) => pointOnRun(run, x, y));
    return { ...mark, box: boxOfPoints(part) };
  });
}

/** Beside a letter, in letter sizes. */
const BEARING = 0.06;

/** Where a run's drawn letters are. Their feet may lie below its baseline. */
export function drawnRun(run: Run, own: readonly Piece[], feet = 0): Run {
  const { minX, maxX } = boxOfPoints(own.flatMap(({ extent }) => boxCorners(extent)));
  const { x, y } = pointOnRun(run, minX - BEARING * run.h, feet);
  return { ...run, x, base: y, w: maxX - minX + 2 * BEARING * run.h };
}
