/** Whether the letters in a picture are those that were recognised in it, one for one. Only then can they be replaced. */
import { type Box, boxCorners, boxOfPoints } from '#core/geometry';
import { quantile } from '#core/numbers';
import { type Lettered, pointOnRun } from '#engines/pdf/text-runs';
import { type FoundLetters, OTHER, type PixelPiece } from './letter-ink';
import { isSpeck, lettersOf } from './letter-pieces';
import { type InUsualFaces, type Level, SAME_LEVEL_WITHIN, type Shape, shapeOf, strokesOf } from './letter-shapes';
import { areInRows, areNoLetters } from './no-letters';

/** In cells. The strokes of a drawn letter lie half a cell from those of the usual faces, and those of another letter two. */
const MOST_UNLIKE = 1.35;
const POWER = 4;
/** In cells: a shape that is so much more like another letter is that one. */
const NEARER = 0.25;
/** Times: the letters that a symbol is read as are poor likenesses of it. */
const SYMBOL_NEARER = 1.5;
const LETTER = /[\p{L}\p{N}]/u;
/** Recognisers do not know these signs, and take them for letters and figures. */
const UNKNOWN_SIGNS = ['±', 'Ø', '≤', '≥'];
/** A sign is looked for where it counts: a letter before another one is none. */
const MAY_BE_SIGN = /^(?:[^\p{Ll}]|\p{Ll}\d)/u;
/** In cells. */
const SIGN_NEARER = 0.1;
/** How much wider or narrower a sign or letters that touch may be. Those of one letter differ by more. */
const MOST_STRETCHED = 1.3;
const MAY_TOUCH = /^[\p{L}\p{N}.,:±°'_-]+$/u;
/** The border of a cell is often read with its text. */
const BORDERS = /^[[\]{}|]+|[[\]{}|]+$/g;

/** Turned words and parts of the drawing are read as a letter or two. */
const MOST_IN_OTHERS = 2;

/* In letter sizes. */
/** A plotter's letters are all given the same room, so there is more beside its narrow ones. */
const WORD_GAP = { least: 0.2, ofLetterGap: 2 };
const LEAST_LETTER = 0.4;
/** Where the border of a cell is met, above the baseline. */
const BORDER_LEVELS = [0.1, 0.35, 0.6];

/** In others the parts of a letter stand side by side, and cannot be counted. */
const SCRIPTS_OF_WHOLE_LETTERS = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Common}\p{Script=Inherited}]*$/u;

/** How unlike a shape is to what was read there, unless it is something else. `next` is the letter behind. */
function unlikenessAsRead(
  shape: Shape,
  letters: readonly string[],
  next: string | undefined,
  isShort: boolean,
): number {
  const text = letters.join('');
  if (letters.length > 1 && !MAY_TOUCH.test(text)) return Infinity;
  const asRead = shape.unlikeness(text, letters.length > 1 ? MOST_STRETCHED : Infinity);
  if (asRead > 2 * MOST_UNLIKE || SYMBOL_NEARER * shape.leastToSymbol() < asRead) return Infinity;
  if (letters.length > 1 && shape.unlikenessWithBar(text) < asRead - SIGN_NEARER) return Infinity;
  const isOther = (): boolean =>
    letters.length === 1 &&
    LETTER.test(text) &&
    (shape.least() < asRead - NEARER ||
      (isShort && (shape.leastWhenTurned() < asRead - NEARER || shape.isBusierThan(text))));
  const isUnknownSign = (letter: string, i: number): boolean =>
    !UNKNOWN_SIGNS.includes(letter) &&
    MAY_BE_SIGN.test(letter + (letters[i + 1] ?? next ?? '')) &&
    // In its place, or before it: the two may touch.
    UNKNOWN_SIGNS.flatMap((sign) => [letters.with(i, sign), letters.toSpliced(i, 0, sign)]).some(
      (other) => shape.unlikeness(other.join(''), MOST_STRETCHED) < asRead - SIGN_NEARER,
    );
  return isOther() || letters.some(isUnknownSign) ? Infinity : asRead;
}

/** Whether something as high as the letters stands between two shapes, as the border of a cell does. */
function areParted({ marks, toned }: FoundLetters, run: Lettered, { size, feet }: Level, a: Box, b: Box): boolean {
  const { x, y, width, height, scale } = toned;
  return BORDER_LEVELS.every((above) => {
    // The edges of the shapes themselves may be as straight.
    for (let along = a.maxX + 1 / scale; along <= b.minX - 1 / scale; along += 0.5 / scale) {
      const at = pointOnRun(run, along, feet - above * size);
      const [column, row] = [Math.floor((at.x - x) * scale), Math.floor((at.y - y) * scale)];
      const isInside = column >= 0 && row >= 0 && column < width && row < height;
      if (isInside && marks[row * width + column] === OTHER) return true;
    }
    return false;
  });
}

/** Whether a letter of their word stands right beside them that was not recognised with it, nor with another text. */
function areCutOff(drawn: readonly Box[], { unclaimed, letters }: FoundLetters, { size, feet }: Level): boolean {
  const { minX, maxX } = boxOfPoints(drawn.flatMap(boxCorners));
  const gaps = drawn.slice(1).map((box, i) => box.minX - drawn[i].maxX);
  const wordGap = Math.max(WORD_GAP.least * size, gaps.length > 0 ? WORD_GAP.ofLetterGap * quantile(gaps) : 0);
  return unclaimed.some((piece) => {
    const { extent } = piece;
    const gap = Math.max(minX - extent.maxX, extent.minX - maxX);
    const isLetter = extent.maxY - extent.minY > LEAST_LETTER * size && extent.minY > feet - 1.2 * size;
    const isLevel = Math.abs(extent.maxY - feet) < SAME_LEVEL_WITHIN * size;
    return !letters.includes(piece) && isLetter && isLevel && gap > 0 && gap < wordGap;
  });
}

const boxOf = (parts: readonly PixelPiece[]): Box => boxOfPoints(parts.flatMap(({ extent }) => boxCorners(extent)));

export function areAsRead(run: Lettered, found: FoundLetters, level: Level, set: InUsualFaces): boolean {
  const inks = lettersOf(found.letters).map(boxOf);
  const strokes = strokesOf(found, run);
  const areShared = found.letters.some((letter) => !isSpeck(letter, run.h) && !found.unclaimed.includes(letter));
  if (inks.length === 0 || areShared || areCutOff(inks, found, level)) return false;
  if (!SCRIPTS_OF_WHOLE_LETTERS.test(run.str)) return true;

  const words = run.str.replace(BORDERS, '').replaceAll('"', "''").match(/\S+/g) ?? [];
  const letters = words.flatMap((word) => [...word]);
  const starts = new Set(words.map((_, i) => [...words.slice(0, i).join('')].length));
  const drawn = inks.length === letters.length ? inks : strokes.map(boxOf);
  if (areNoLetters(letters, drawn) || areInRows(strokes.flat().map(({ extent }) => extent))) return false;

  const isShort = letters.length <= MOST_IN_OTHERS;
  const shapeFrom = (first: number, last = first): Shape =>
    shapeOf(strokes.slice(first, last + 1).flat(), run, found, level, set);
  const shapes = strokes.map((_, i) => shapeFrom(i));
  /**
   * Before each shape, and behind the last: by how many letters those so far can stand for, how unlike these are, the worst
   * of them most of all.
   */
  const sums = [new Map([[0, 0]]), ...shapes.map(() => new Map<number, number>())];
  const add = (at: number, count: number, sum: number): void => {
    if (sum < (sums[at].get(count) ?? Infinity)) sums[at].set(count, sum);
  };
  /** An underscore that lies on a line is not found. */
  const withUnderscores = (known: Map<number, number>): Map<number, number> => {
    for (const [count, sum] of known) if (letters[count] === '_' && !known.has(count + 1)) known.set(count + 1, sum);
    return known;
  };
  for (const [i, shape] of shapes.entries()) {
    const before = withUnderscores(sums[i]);
    if (shape.isDirt) for (const [count, sum] of before) add(i + 1, count, sum);
    const isApart = i > 0 && areParted(found, run, level, shapes[i - 1].extent, shape.extent);
    const begun = [...before].filter(([count]) => count < letters.length && (!isApart || starts.has(count)));
    if (begun.length === 0) continue;
    for (const [from, sum] of begun) {
      for (let to = from + 1; to <= letters.length && (to === from + 1 || !starts.has(to - 1)); to++) {
        const unlike = unlikenessAsRead(shape, letters.slice(from, to), letters[to], isShort);
        add(i + 1, to, sum + (to - from) * unlike ** POWER);
      }
    }
    // A thin letter may have broken strokes, between which its ink is only paler.
    const end = inks.find(({ maxX }) => maxX >= shape.extent.maxX)?.maxX ?? -Infinity;
    for (let last = i + 1; last < shapes.length && shapes[last].extent.minX <= end; last++) {
      const whole = shapeFrom(i, last);
      for (const [count, sum] of begun) {
        const unlike = unlikenessAsRead(whole, letters.slice(count, count + 1), letters[count + 1], isShort);
        add(last + 1, count + 1, sum + unlike ** POWER);
      }
    }
  }
  const sum = withUnderscores(sums[shapes.length]).get(letters.length) ?? Infinity;
  return (sum / letters.length) ** (1 / POWER) < MOST_UNLIKE;
}
