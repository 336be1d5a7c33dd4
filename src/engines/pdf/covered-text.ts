/**
 * An edit covers text and leaves it in the page. So that nobody reads it there any more, a mark behind it in the page's
 * content tells its place. The renderer hands on no more of a mark than its name, so that is where the place stands. Where
 * content has been moved since, a mark around it tells how.
 */
import { IDENTITY, type Matrix, multiply, toMatrix } from '#core/matrix';
import { roundTo } from '#core/numbers';

const COVERED = 'OrvaneCovered';
const MOVED = 'OrvaneMoved';

const markName = (kind: string, matrix: Matrix): string =>
  [kind, ...matrix.map((value) => roundTo(value, 5))].join('_');

export const coveredMark = (area: Matrix): string => markName(COVERED, area);
export const movedMark = (matrix: Matrix): string => markName(MOVED, matrix);

export const isCoveredMark = (item: object): boolean => 'tag' in item && String(item.tag).startsWith(COVERED);

export interface CoveredText {
  /** Maps the unit square onto the text: along its baseline, and from there across the letters. */
  area: Matrix;
  /** It is among the first so many texts of the page. */
  before: number;
}

/** `items` are the renderer's, marks included. */
export function readCovered(items: readonly object[]): CoveredText[] {
  const found: CoveredText[] = [];
  const moves: Matrix[] = [];
  let before = 0;
  for (const item of items) {
    if ('str' in item) before++;
    else if ('type' in item && item.type === 'endMarkedContent') moves.pop();
    else {
      const [kind, ...numbers] = 'tag' in item ? String(item.tag).split('_') : [];
      const matrix = numbers.length === 6 ? toMatrix(numbers.map(Number)) : IDENTITY;
      const moved = moves.at(-1) ?? IDENTITY;
      if (kind === COVERED) found.push({ area: multiply(moved, matrix), before });
      moves.push(kind === MOVED ? multiply(moved, matrix) : moved);
    }
  }
  return found;
}
