import { type Point, rectBetween } from '#core/geometry';
import { intoRun, type Run } from '#engines/pdf/text-runs';
import { readsAlike } from '../page/runs';

/** In letter sizes. Pieces on one baseline that are as close as words belong to one phrase; cells of a table do not. */
const SAME_LINE_WITHIN = 0.4;
const MAX_WORD_GAP = 0.8;
const LEAST_GUTTER = 0.45;
const TOUCHING = { min: -0.1, max: 0.15 };
const HALF_CAPITAL = 0.36;
const SMALLER_BELOW = 0.8;
const SAME_ROW_WITHIN = 0.15;
const LEAST_JUMP = 0.15;

/** A run, and where on it or beside it the pointer is. */
export interface Hold<R extends Run> {
  readonly run: R;
  readonly at: Point;
}

/** A run in the plane in which the anchor reads from left to right. */
interface Piece<R extends Run> {
  readonly run: R;
  readonly left: number;
  readonly right: number;
  readonly base: number;
}

/** Two pieces of one word touch, as where a value changes its font. */
export function touches(before: Run, next: Run): boolean {
  const gap = (Math.hypot(next.x - before.x, next.base - before.base) - before.w) / next.h;
  return gap >= TOUCHING.min && gap <= TOUCHING.max;
}

/**
 * The writing goes back on its line, or turns. The renderer puts a blank only where it skips ahead, so the two would read
 * as one value.
 */
export const startsAnew = (run: Run, next: Run): boolean =>
  !readsAlike(run, next) || intoRun(run, { x: next.x, y: next.base }).x + next.w < -LEAST_JUMP * run.h;

const isMuchSmaller = (run: Run, other: Run): boolean => run.h < SMALLER_BELOW * other.h;

/** A tolerance or an exponent, set beside the other text at any height of its letters. */
function isSetBeside(small: Run, large: Run): boolean {
  const { x, y } = intoRun(large, { x: small.x, y: small.base });
  const middle = y - HALF_CAPITAL * small.h;
  const isAside = x + small.w / 2 < 0 || x + small.w / 2 > large.w;
  return isMuchSmaller(small, large) && isAside && middle < 0 && middle > -2 * HALF_CAPITAL * large.h;
}

/** Cuts a list wherever an element does not go with the group before it, known by its first and last. */
export function cutWhere<T>(sorted: readonly T[], isApart: (last: T, next: T, first: T) => boolean): T[][] {
  const groups: T[][] = [];
  for (const element of sorted) {
    const group = groups.at(-1);
    const before = group?.at(-1);
    if (group && before !== undefined && !isApart(before, element, group[0])) group.push(element);
    else groups.push([element]);
  }
  return groups;
}

/** Lines from top to bottom, each from left to right. */
const linesOf = <R extends Run>(pieces: readonly Piece<R>[], size: number): Piece<R>[][] =>
  cutWhere(
    pieces.toSorted((a, b) => a.base - b.base),
    // Texts elsewhere on the page may stand halfway between two lines, and would join them.
    (_, next, first) => next.base - first.base > SAME_LINE_WITHIN * size,
  ).map((line) => line.toSorted((a, b) => a.left - b.left));

/** How wide the gap between two pieces goes on through all the lines, as it does between the columns of a table. */
function gutterBetween<R extends Run>(a: Piece<R>, b: Piece<R>, lines: readonly Piece<R>[][]): number {
  const middle = (a.right + b.left) / 2;
  const isBefore = ({ left, right }: Piece<R>): boolean => (left + right) / 2 < middle;
  const pieces = lines.flat();
  const start = Math.max(...pieces.filter(isBefore).map(({ right }) => right));
  const end = Math.min(...pieces.filter((piece) => !isBefore(piece)).map(({ left }) => left));
  return end - start;
}

const phrasesOf = <R extends Run>(lines: readonly Piece<R>[][], size: number): Piece<R>[][][] =>
  lines.map((line) =>
    cutWhere(line, (a, b) => {
      const gap = b.left - a.right;
      if (gap > MAX_WORD_GAP * size) return true;
      return gap > LEAST_GUTTER * size && gutterBetween(a, b, lines) > LEAST_GUTTER * size;
    }),
  );

/** Of tolerances that stand one above the other, the upper is read first. Both may come in several pieces. */
function readStacks<R extends Run>(line: readonly Piece<R>[]): Piece<R>[] {
  const size = Math.max(...line.map(({ run }) => run.h));
  const isSmall = ({ run }: Piece<R>): boolean => run.h < SMALLER_BELOW * size;
  const sorted = line.toSorted((a, b) => a.left - b.left);
  const stacks = cutWhere(sorted, (last, next) => {
    return !isSmall(last) || !isSmall(next) || next.left - last.right > TOUCHING.max * size;
  });
  const isAbove = (a: Piece<R>, b: Piece<R>): boolean => b.base - a.base > SAME_ROW_WITHIN * size;
  return stacks.flatMap((stack) => {
    const top = stack.reduce((most, piece) => (isAbove(piece, most) ? piece : most));
    const [upper, lower] = [
      stack.filter((piece) => !isAbove(top, piece)),
      stack.filter((piece) => isAbove(top, piece)),
    ];
    return [...upper, ...lower];
  });
}

/**
 * The part of a line from one text to another, with the tolerances and exponents that are set beside its letters: without
 * them it would read as another value.
 */
function partOfLine<R extends Run>(line: readonly Piece<R>[], ends: readonly R[], all: readonly Piece<R>[]): R[] {
  const sorted = line.toSorted((a, b) => a.left - b.left);
  const places = ends.map((end) => sorted.findIndex(({ run }) => run === end));
  const taken = sorted.slice(Math.min(...places), Math.max(...places) + 1);
  const [start, end] = [taken[0].left, Math.max(...taken.map(({ right }) => right))];
  const beside = all.filter((piece) => {
    const middle = (piece.left + piece.right) / 2;
    const isBetween = middle > start && middle < end && !taken.includes(piece);
    return isBetween && taken.some(({ run }) => isSetBeside(piece.run, run));
  });
  return readStacks([...taken, ...beside]).map(({ run }) => run);
}

/**
 * The runs that a drag takes, as lines in reading order. Within a line these are the ones between its ends. Over several
 * lines it takes the phrases that lie under the drag, and goes on to the ends of those in which it began and ended.
 */
export function runsBetween<R extends Run>(runs: readonly R[], anchor: Hold<R>, focus: Hold<R>): R[][] {
  const size = anchor.run.h;
  const pieces = runs.flatMap((run): Piece<R>[] => {
    if (!readsAlike(run, anchor.run)) return [];
    const { x, y } = intoRun(anchor.run, { x: run.x, y: run.base });
    return [{ run, left: x, right: x + run.w, base: y }];
  });
  const lines = linesOf(pieces, size);
  const lineOf = ({ run }: { run: R }): number => lines.findIndex((line) => line.some((piece) => piece.run === run));
  const [first, last] = lineOf(anchor) <= lineOf(focus) ? [anchor, focus] : [focus, anchor];
  const [top, bottom] = [lineOf(first), lineOf(last)];
  const [small, large] = [anchor.run, focus.run].sort((a, b) => a.h - b.h);
  if (top === bottom || isSetBeside(small, large)) {
    const line = lines[lineOf({ run: large })];
    const own = pieces.filter((piece) => piece.run === small && !line.includes(piece));
    return [partOfLine([...line, ...own], [small, large], pieces)];
  }

  const { x: from, w: reach } = rectBetween(intoRun(anchor.run, anchor.at), intoRun(anchor.run, focus.at));
  const taken = phrasesOf(lines.slice(top, bottom + 1), size).map((line) =>
    line.flatMap((phrase) => {
      const start = phrase.findIndex(({ run }) => run === first.run);
      const end = phrase.findIndex(({ run }) => run === last.run);
      const isUnderDrag = (pieces: readonly Piece<R>[]): boolean =>
        pieces[0].left <= from + reach && (pieces.at(-1)?.right ?? 0) >= from;
      if (start < 0 && end < 0 && !isUnderDrag(phrase)) return [];
      return (
        phrase
          .slice(Math.max(0, start), end < 0 ? undefined : end + 1)
          // The size that stands before two tolerances is not between them.
          .filter((piece) => isUnderDrag([piece]) || !isMuchSmaller(large, piece.run))
          .map(({ run }) => run)
      );
    }),
  );
  return taken.filter((line) => line.length > 0);
}
