/**
 * The hidden text over drawn letters lacks the signs that its font does not have, such as "≥", and then its words lie
 * beside their letters. So the words of such a line are matched with the drawn ones in their order.
 */
import { boxCentre, type Point } from '#core/geometry';
import { hasUnnamedLetters, intoRun, type Run } from '#engines/pdf/text-runs';
import { countLetters, isUnderscore, lettersOf, MAX_LETTER_GAP, type Piece } from './letter-pieces';
import { readsAlike } from './reading-flow';
import { shapesIn, type TextItem } from './runs';

/* In letter sizes. */
const SAME_LINE_WITHIN = 0.1;
export const MAX_WORD_GAP = 2;
/** Less than between two drawn words, and more than beside a narrow letter. */
const LEAST_WORD_GAP = 0.57;
const BESIDE_WORD = 0.25;
/** What leaving out a drawn word costs, in squares of the letter size. */
const SKIPPED = 2;
/** How far the middle of a text and the ends of its words may lie from where they are written. */
const MAX_SHIFT = 1;
const MAX_SHIFT_OF_WHOLE = 2;
/** Beside other words a single drawn letter may as well be a sign that the hidden text lacks. */
const MAX_SHIFT_OF_LETTER = 0.5;
const MAX_ERROR = 0.6;
const LEAST_LETTER_HEIGHT = 0.4;
/** Of the drawn words' width to that of the written ones. */
export const WIDTH_RATIO = { min: 0.6, max: 2 };
/** In a longer word some letters may run together. */
const SURELY_COUNTED = 4;

interface Word<T> {
  readonly content: T;
  readonly left: number;
  readonly right: number;
  readonly count: number;
}

const centreOf = ({ left, right }: Word<unknown>): number => (left + right) / 2;

const hasCountOf = (word: Word<unknown>, drawn: Word<unknown>): boolean =>
  word.count <= SURELY_COUNTED ? drawn.count === word.count : Math.abs(drawn.count - word.count) <= word.count / 4;

/** The words around the run that one line of text may hold. */
function lineAround(run: Run, words: readonly TextItem[]): Word<TextItem>[] {
  const line = words
    .filter((word) => readsAlike(word, run))
    .map((word) => ({ word, at: intoRun(run, { x: word.x, y: word.base }) }))
    .filter(({ at }) => Math.abs(at.y) < SAME_LINE_WITHIN * run.h)
    .map(({ word, at }) => ({ content: word, left: at.x, right: at.x + word.w, count: shapesIn(word) }))
    .sort((a, b) => a.left - b.left);
  const isFarFrom = (before: Word<TextItem>, next: Word<TextItem>): boolean =>
    next.left - before.right > MAX_WORD_GAP * run.h;
  const start = line.findLastIndex((word, i) => word.left <= 0.1 * run.h && (i === 0 || isFarFrom(line[i - 1], word)));
  const end = line.findIndex((word, i) => i > start && word.left > run.w && isFarFrom(line[i - 1], word));
  return line.slice(Math.max(0, start), end < 0 ? undefined : end);
}

/** A letter that the font does not name may be several in one, such as "ffi". */
const canBeCounted = (line: readonly Word<TextItem>[]): boolean =>
  !line.some(({ content }) => hasUnnamedLetters(content.str));

/** When a text that was drawn in one go has as many letters as some words of the line together, it is these words. */
export function countedLetters<P extends Piece>(
  texts: readonly (readonly P[])[],
  run: Run,
  words: readonly TextItem[],
  isOwn: (word: Run) => boolean,
): P[] | undefined {
  const line = lineAround(run, words);
  const counts = line.map(({ content }) => shapesIn(content));
  const [first, last] = [
    line.findIndex(({ content }) => isOwn(content)),
    line.findLastIndex(({ content }) => isOwn(content)),
  ];
  if (first < 0 || !canBeCounted(line)) return undefined;
  const sum = (from: number, to: number): number => counts.slice(from, to).reduce((total, count) => total + count, 0);
  let best: { readonly shift: number; readonly letters: P[] } | undefined;
  for (const text of texts) {
    const letters = lettersOf(text.filter((piece) => !isUnderscore(piece, run.h)));
    const isText = text.some(({ extent }) => extent.maxY - extent.minY > LEAST_LETTER_HEIGHT * run.h);
    if (letters.length === 0 || !isText) continue;
    const [left, right] = [letters[0][0].extent.minX, Math.max(...text.map(({ extent }) => extent.maxX))];
    for (let from = 0; from <= first; from++) {
      for (let to = last + 1; to <= line.length; to++) {
        if (sum(from, to) !== letters.length) continue;
        const written = { left: line[from].left, right: line[to - 1].right };
        const ratio = (right - left) / (written.right - written.left);
        const shift = Math.abs(left + right - written.left - written.right) / 2;
        // The middle of a long text that is wider than written lies further off than its start.
        const startsThere = Math.abs(left - written.left) < BESIDE_WORD * run.h;
        const [start, end] = [line[from], line[to - 1]].map(({ content }) => content.parentItem);
        const isWhole = start && start === end && shapesIn(start) === letters.length && letters.length > SURELY_COUNTED;
        const isLetterAmongWords = letters.length === 1 && line.length > 1;
        const maxShift = isWhole ? MAX_SHIFT_OF_WHOLE : isLetterAmongWords ? MAX_SHIFT_OF_LETTER : MAX_SHIFT;
        const isNear =
          (shift < maxShift * run.h || startsThere) && (letters.length === 1 || isWithin(ratio, WIDTH_RATIO));
        if (!isNear || shift >= (best?.shift ?? Infinity)) continue;
        const own = letters.slice(sum(from, first), sum(from, last + 1)).flat();
        // Signs that only one of the two has may make up for letters that have run together.
        const expected = (x: number): number => left + (x - written.left) * ratio;
        const [ownLeft, ownRight] = [
          Math.min(...own.map(({ extent }) => extent.minX)),
          Math.max(...own.map(({ extent }) => extent.maxX)),
        ];
        const error = Math.max(
          Math.abs(ownLeft - expected(line[first].left)),
          Math.abs(ownRight - expected(line[last].right)),
        );
        const underscores = text.filter(
          (piece) =>
            isUnderscore(piece, run.h) &&
            (from === first || piece.extent.minX >= ownLeft) &&
            (to > last + 1 ? piece.extent.maxX <= ownRight : true),
        );
        const all = [...own, ...underscores];
        const drawnSize = run.h * Math.max(1, ratio);
        if (error > MAX_ERROR * run.h || wordsAmong(all, drawnSize, MAX_LETTER_GAP).length > last + 1 - first) continue;
        best = { shift, letters: all };
      }
    }
  }
  return best?.letters;
}

/** Where the middles of its letters and signs are, in the run's own plane. */
export const isOnLine = ({ y }: Point, { h }: Run): boolean => y > -h && y < BESIDE_WORD * h;

const isWithin = (value: number, { min, max }: { min: number; max: number }): boolean => value >= min && value <= max;

/** Drawn letters as words, from left to right. */
export function wordsAmong<P extends Piece>(pieces: readonly P[], size: number, leastGap = LEAST_WORD_GAP): P[][] {
  const words: P[][] = [];
  let end = -Infinity;
  for (const piece of pieces.toSorted((a, b) => a.extent.minX - b.extent.minX)) {
    if (piece.extent.minX - end > leastGap * size) words.push([piece]);
    else words[words.length - 1].push(piece);
    end = Math.max(end, piece.extent.maxX);
  }
  return words;
}

const drawnWords = <P extends Piece>(pieces: readonly P[], size: number): Word<P[]>[] =>
  wordsAmong(pieces, size).map((content) => ({
    content,
    left: Math.min(...content.map(({ extent }) => extent.minX)),
    right: Math.max(...content.map(({ extent }) => extent.maxX)),
    count: countLetters(content, size),
  }));

interface Match<P> {
  readonly drawn: readonly Word<P[]>[];
  readonly shift: number;
  readonly cost: number;
}

/**
 * The match in which the words are shifted most evenly, and the fewest drawn ones between them are left out. A sign that
 * the hidden text lacks shifts the words behind it by the room that it takes.
 */
function matchInOrder<P>(
  words: readonly Word<unknown>[],
  drawn: readonly Word<P[]>[],
  size: number,
): Match<P> | undefined {
  let matches: Match<P>[] = [{ drawn: [], shift: 0, cost: 0 }];
  for (const word of words) {
    matches = drawn.flatMap((candidate, i) => {
      if (!hasCountOf(word, candidate)) return [];
      const shift = centreOf(candidate) - centreOf(word);
      const longer = matches.flatMap((match) => {
        const last = match.drawn.length > 0 ? drawn.indexOf(match.drawn[match.drawn.length - 1]) : i - 1;
        if (last >= i) return [];
        const skipped = i - last - 1;
        const room = skipped > 0 ? drawn[i - 1].right - drawn[last].right : 0;
        const cost = match.cost + (shift - match.shift - room) ** 2 + SKIPPED * skipped * size ** 2;
        return { drawn: [...match.drawn, candidate], shift, cost };
      });
      return longer.sort((a, b) => a.cost - b.cost).slice(0, 1);
    });
  }
  return matches.sort((a, b) => a.cost - b.cost)[0];
}

/**
 * Nothing when the letters lie under their words, and "unclear" when they do not and cannot be matched. `reach` is how far
 * beyond the run's ends there are pieces.
 */
export function displacedLetters<P extends Piece>(
  pieces: readonly P[],
  run: Run,
  words: readonly TextItem[],
  isOwn: (word: Run) => boolean,
  reach: number,
): P[] | 'unclear' | undefined {
  const line = lineAround(run, words);
  const level = pieces.filter(({ extent }) => isOnLine(boxCentre(extent), run));
  const isInPlace = (word: Word<TextItem>): boolean => {
    const under = level.filter(({ extent }) => {
      const { x } = boxCentre(extent);
      return x > word.left - BESIDE_WORD * run.h && x < word.right + BESIDE_WORD * run.h;
    });
    const isOneWord = wordsAmong(under, run.h).length <= 1;
    return word.count > SURELY_COUNTED || (isOneWord && countLetters(under, run.h) === word.count);
  };
  if (!canBeCounted(line) || line.every(isInPlace)) return undefined;
  // The first and the last may be cut off.
  const whole = drawnWords(level, run.h).filter(
    ({ left, right }) => left > MAX_LETTER_GAP * run.h - reach && right < run.w + reach - MAX_LETTER_GAP * run.h,
  );
  const match = matchInOrder(line, whole, run.h);
  if (match) {
    const own = match.drawn.filter((_, i) => isOwn(line[i].content));
    // A single letter may as well be the sign beside it that the hidden text lacks.
    const isBesideSign = [-1, 1].some((step) => {
      const beside = whole[whole.indexOf(own[0]) + step];
      return beside && !match.drawn.includes(beside);
    });
    return own.length === 1 && own[0].count === 1 && isBesideSign ? 'unclear' : own.flatMap(({ content }) => content);
  }
  return level.length === 0 || line.every((word) => !isOwn(word.content) || isInPlace(word)) ? undefined : 'unclear';
}
