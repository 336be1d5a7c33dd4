/** Whether the letters in a picture are those that were recognised in it, one for one. Only then can they be replaced. */
import { quantile } from '#core/numbers';
import { intoRun, type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { type FoundLetters, OTHER, openingsIn, type PixelPiece, pieceOf, pointAt } from './letter-ink';
import { isSpeck, isUnderscore, lettersOf, MAX_LETTER_GAP } from './letter-pieces';
import type { Patch } from './painted';
import { shapesIn } from './runs';

/** Of the recognised size. Among much larger or smaller letters the row was misread. */
const SAME_SIZE = { min: 0.5, max: 1.5 };
/** In recognised letter sizes. */
const SAME_START_WITHIN = 0.3;
/** Of the run, beside one letter. Some recognisers end a word too early. */
const SAME_END_WITHIN = 0.15;

/** Of the width in the standard face. In some faces all letters are equally wide. */
const WIDTH = { least: 0.4, most: 1.3 };
/** Of letters that run into one another. Beyond `room`, in letter sizes, there is one more than was read. */
const JOINED = { least: 0.7, most: 1.15, room: 0.4 };
/** All figures of a face but "1" are equally wide. What is wider than the others is a sign, such as "Ø". */
const WIDEST_FIGURE = 1.2;
const FIGURE = /[02-9]/;
/**
 * The stroke through a "Ø" parts its opening. A zero can have one too, and the bow of a "6" may close, so these are doubted
 * only where a number begins.
 */
const WITH_ONE_OPENING = /[2-57GOQo]/;
const WITH_TWO_AT_TIMES = /[069]/;
/** These stand on a point, and "±" and "≤", which are taken for them, on a bar. Shares of the height and the width. */
const WITH_POINT = /[+<>4]/;
const POINT = { height: 0.1, widest: 0.7 };

/* In letter sizes. */
/** A letter that may have feet, or a dash for a minus, can have any width up to the usual one. */
const HAS_ANY_WIDTH = /[1IiljJtfr-]/;
const ANY_WIDTH = { least: 0.01, most: 0.65 };
const LETTER_GAP = 0.1;
const WORD_GAP = { least: 0.15, most: 0.45 };
const LEAST_TOP = 0.4;
const SAME_WIDTH_WITHIN = 0.1;
const SAME_LEVEL_WITHIN = 0.17;
/** Smaller pieces may be the dot of an "i" or of a zero. */
const LEAST_PART = 0.28;
/** Where the border of a cell is met, above the baseline. */
const LEVELS = [0.1, 0.35, 0.6];

/** The ink of a letter in the standard face: its width, and how far it reaches above and below the baseline, in letter sizes. */
export type InkOf = (letter: string) => { readonly width: number; readonly top: number; readonly bottom: number };

/** That of the drawn letters: the recognised size is often too large, and the baseline too low. */
interface Level {
  readonly size: number;
  /** Below the run's baseline, in points. */
  readonly feet: number;
}

/** What is drawn in one go: a letter, or some that run into one another. In letter sizes from the run's start. */
interface Shape {
  readonly openings: number;
  /** How much of its width the lowest part takes. */
  readonly foot: number;
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

interface Letter extends ReturnType<InkOf> {
  readonly sign: string;
  readonly isFirst: boolean;
  readonly beginsNumber: boolean;
}

const lettersRead = (str: string, inkOf: InkOf): Letter[] =>
  str
    .replaceAll('"', "''")
    .split(/[\s_]+/)
    .flatMap((word) =>
      [...word].map((sign, i) => ({
        sign,
        isFirst: i === 0,
        beginsNumber: i === 0 && /^\d\d/.test(word),
        ...inkOf(sign),
      })),
    );

/** No drawing has these signs before a figure, or a decimal number that begins so. */
const DIAMETER_MISREAD = /[@©®¢£€¥]\d|^[0Oo]\d+[.,]\d+$/;

/** In others the parts of a letter stand side by side, and cannot be counted. */
const SCRIPTS_OF_WHOLE_LETTERS = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Common}\p{Script=Inherited}]*$/u;

/** Of letters that are drawn in several large pieces: all but one of each. */
const partsBeside = (str: string): number => str.normalize('NFD').match(/[=%±÷\p{M}]/gu)?.length ?? 0;

function footOf(patch: Patch, run: Run, parts: readonly PixelPiece[]): number {
  const pixels = parts.flatMap((part) => part.pixels);
  const { minX, maxX, minY, maxY } = pieceOf(patch, run, pixels).extent;
  const from = maxY - POINT.height * (maxY - minY);
  const lowest = pixels.filter((pixel) => intoRun(run, pointAt(patch, pixel)).y >= from);
  const foot = pieceOf(patch, run, lowest).extent;
  return (foot.maxX - foot.minX) / (maxX - minX);
}

const shapesDrawn = (patch: Patch, run: Run, pieces: readonly PixelPiece[], { size, feet }: Level): Shape[] =>
  lettersOf(pieces).map((parts) => ({
    openings: openingsIn(
      patch,
      parts.flatMap(({ pixels }) => pixels),
    ),
    foot: footOf(patch, run, parts),
    left: Math.min(...parts.map(({ extent }) => extent.minX)) / size,
    right: Math.max(...parts.map(({ extent }) => extent.maxX)) / size,
    top: (feet - Math.min(...parts.map(({ extent }) => extent.minY))) / size,
    bottom: (Math.max(...parts.map(({ extent }) => extent.maxY)) - feet) / size,
  }));

const isLarge = (width: number, height: number, size = 1): boolean => Math.max(width, height) > LEAST_PART * size;

const widthOf = ({ left, right }: Shape): number => right - left;

function canStandFor(shape: Shape, letters: readonly Letter[], figureWidth: number): boolean {
  const [above, below] = (['top', 'bottom'] as const).map(
    (side) => shape[side] - Math.max(...letters.map((letter) => letter[side])),
  );
  // A "−" is as level as an "=", but not as high.
  const isLevel = [above, below, above + below].every((difference) => Math.abs(difference) < SAME_LEVEL_WITHIN);
  const width = widthOf(shape);
  const [{ sign, beginsNumber }] = letters;
  const usual = letters.reduce((sum, letter) => sum + letter.width, 0);
  if (!isLevel) return false;
  if (letters.length > 1) {
    if (letters.some((letter) => letter.sign === '+')) return false;
    const longest = usual + LETTER_GAP * (letters.length - 1);
    return (
      width > JOINED.least * usual && width < Math.min(JOINED.most * longest, longest + JOINED.room) + SAME_WIDTH_WITHIN
    );
  }
  if (shape.openings > 1 && (WITH_ONE_OPENING.test(sign) || (WITH_TWO_AT_TIMES.test(sign) && beginsNumber)))
    return false;
  if (WITH_POINT.test(sign) && shape.foot > POINT.widest) return false;
  if (HAS_ANY_WIDTH.test(sign)) return width > ANY_WIDTH.least && width < ANY_WIDTH.most;
  if (FIGURE.test(sign) && width > WIDEST_FIGURE * figureWidth + SAME_WIDTH_WITHIN / 2) return false;
  return width > WIDTH.least * usual && width < WIDTH.most * usual + SAME_WIDTH_WITHIN;
}

/** Whether something as high as the letters stands between two shapes, as the border of a cell does. */
function areParted({ marks, toned }: FoundLetters, run: Lettered, level: Level, before: Shape, next: Shape): boolean {
  const { x, y, width, height, scale } = toned;
  // The edges of the shapes themselves may be as straight.
  const [start, end] = [before.right * level.size + 1 / scale, next.left * level.size - 1 / scale];
  return LEVELS.every((above) => {
    for (let along = start; along <= end; along += 0.5 / scale) {
      const at = pointOnRun(run, along, level.feet - above * level.size);
      const [column, row] = [Math.floor((at.x - x) * scale), Math.floor((at.y - y) * scale)];
      const isInside = column >= 0 && row >= 0 && column < width && row < height;
      if (isInside && marks[row * width + column] === OTHER) return true;
    }
    return false;
  });
}

/** Whether they have the size of the run, and do not reach beyond its ends. */
function areInPlace(shapes: readonly Shape[], run: Lettered, size: number): boolean {
  const { h, w } = run;
  const [first, last] = [shapes[0], shapes[shapes.length - 1]];
  return (
    size > SAME_SIZE.min * h &&
    size < SAME_SIZE.max * h &&
    size * first.left > -SAME_START_WITHIN * h &&
    size * last.right < (1 + SAME_END_WITHIN + 1 / shapesIn(run)) * w
  );
}

/** Whether the drawn word goes on beyond them, with no border between: a part of it may have been read as another word. */
function areCutOff(shapes: readonly Shape[], run: Lettered, found: FoundLetters, level: Level): boolean {
  const [first, last] = [shapes[0], shapes[shapes.length - 1]];
  const others = found.pieces.filter((piece) => !found.letters.includes(piece));
  const gaps = shapes.slice(1).map(({ left }, i) => left - shapes[i].right);
  const widest = /\s/.test(run.str) ? 0 : Math.min(Math.max(0, ...gaps), WORD_GAP.most);
  return shapesDrawn(found.toned, run, others, level).some((shape) => {
    const isLetter = shape.top > LEAST_TOP && shape.top < 1 && Math.abs(shape.bottom) < SAME_LEVEL_WITHIN;
    const [before, next] = shape.right < first.left ? [shape, first] : [last, shape];
    const gap = next.left - before.right;
    return (
      isLetter && gap >= 0 && gap < Math.max(WORD_GAP.least, widest) && !areParted(found, run, level, before, next)
    );
  });
}

export function areAsRead(run: Lettered, found: FoundLetters, level: Level, inkOf: InkOf): boolean {
  const { size } = level;
  const { h, str } = run;
  const pieces = found.letters.filter(
    (letter) => !isSpeck(letter, h) && !(str.includes('_') && isUnderscore(letter, size)),
  );
  const shapes = shapesDrawn(found.toned, run, pieces, level);
  if (shapes.length === 0 || !areInPlace(shapes, run, size) || areCutOff(shapes, run, found, level)) return false;
  if (!SCRIPTS_OF_WHOLE_LETTERS.test(str)) return true;

  const letters = lettersRead(str, inkOf);
  const areMore =
    pieces.filter(({ extent: { minX, minY, maxX, maxY } }) => isLarge(maxX - minX, maxY - minY, size)).length >
    letters.filter(({ sign, width, top, bottom }) => HAS_ANY_WIDTH.test(sign) || isLarge(width, top + bottom)).length +
      partsBeside(str);
  if (areMore || DIAMETER_MISREAD.test(str)) return false;

  const figures = shapes.length === letters.length ? shapes.filter((_, i) => FIGURE.test(letters[i].sign)) : [];
  const figureWidth = figures.length > 0 ? quantile(figures.map(widthOf)) : Infinity;
  /** How many letters the shapes so far can stand for. */
  let counts = new Set([0]);
  for (const [i, shape] of shapes.entries()) {
    const before = shapes[i - 1];
    const isApart =
      before && (shape.left - before.right > MAX_LETTER_GAP || areParted(found, run, level, before, shape));
    const next = new Set<number>();
    for (const from of counts) {
      if (isApart && !letters[from]?.isFirst) continue;
      for (let to = from + 1; to <= letters.length && (to === from + 1 || !letters[to - 1].isFirst); to++) {
        if (canStandFor(shape, letters.slice(from, to), figureWidth)) next.add(to);
      }
    }
    counts = next;
  }
  return counts.has(letters.length);
}
