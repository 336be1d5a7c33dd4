/**
 * An edit covers text and leaves it in the page. So that nobody reads it there any more, a mark behind it in the page's
 * content tells its place. The renderer hands on no more of a mark than its name, so that is where the place stands. Where
 * content has been moved since, a mark around it tells how.
 */
import { IDENTITY, invert, type Matrix, multiply, toMatrix, transformPoint } from '#core/matrix';
import { roundTo } from '#core/numbers';

const COVERED = 'OrvaneCovered';
const MOVED = 'OrvaneMoved';

const markName = (kind: string, matrix: Matrix): string =>
  [kind, ...matrix.map((value) => roundTo(value, 5))].join('_');

export const coveredMark = (area: Matrix): string => markName(COVERED, area);
export const movedMark = (matrix: Matrix): string => markName(MOVED, matrix);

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

interface PlacedText {
  str: string;
  transform: readonly number[];
  width: number;
  height: number;
}

const isTextItem = <T extends object>(item: T): item is T & PlacedText => 'str' in item;

/** In letter sizes across the line, and in the text's own length along it. */
const WITHIN = 0.1;

function liesIn(area: Matrix, { transform: [a, b, , , x, y], width }: PlacedText): boolean {
  const length = width / (Math.hypot(a, b) || 1);
  const ends = [
    { x, y },
    { x: x + a * length, y: y + b * length },
  ];
  return ends
    .map((end) => transformPoint(invert(area), end))
    .every((end) => Math.abs(end.y) < WITHIN && Math.abs(end.x - 0.5) < 0.5 + WITHIN);
}

/** The texts of a page without those that an edit has covered whole. `items` are the renderer's, marks included. */
export function uncoveredTexts<T extends object>(items: readonly T[]): (T & PlacedText)[] {
  const covered = readCovered(items);
  return items
    .filter(isTextItem)
    .filter((text, index) => !covered.some(({ area, before }) => index < before && liesIn(area, text)));
}
