/** Tells which of the pieces painted around a run are its letters. */
import { type Box, boxCentre, boxCorners, boxOfPoints } from '#core/geometry';
import { type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
import { type Band, distanceToRun, shapesIn } from './runs';

export interface Piece {
  /** In the run's own plane. */
  readonly extent: Box;
}

/* In letter sizes, as are all the shares below. */
/** Capitals and figures. Rows may be closer than whole letters are high, and these still lie apart. */
export const CORE: Band = { above: 0.75, below: 0.05 };
/** How far the letters of a run reach, and how tall the largest is. */
export const REACH = { above: 1.4, below: 0.6, before: 0.25, tallest: 1.35 };
/**
 * Plotters write a hidden text under letters made of strokes, which may be much wider. Letters beyond the ends of the run
 * are counted in until it has all of its own.
 */
export const OVERRUN = { sizes: 0.5, shareOfRun: 0.4 };

/** The strokes of a letter touch or lie over one another, as the parts of an "i" do. From left to right. */
export function lettersOf<P extends Piece>(pieces: readonly P[]): P[][] {
  const letters: P[][] = [];
  let end = -Infinity;
  for (const piece of pieces.toSorted((a, b) => a.extent.minX - b.extent.minX)) {
    if (piece.extent.minX > end) letters.push([piece]);
    else letters[letters.length - 1].push(piece);
    end = Math.max(end, piece.extent.maxX);
  }
  return letters;
}

export function widestGap(pieces: readonly Piece[]): number {
  const extents = pieces.map(({ extent }) => extent).sort((a, b) => a.minX - b.minX);
  const gaps = extents.map(({ minX }, i) => minX - Math.max(...extents.slice(0, i).map(({ maxX }) => maxX)));
  return Math.max(0, ...gaps.slice(1));
}

/** Where the words of a line begin, when it has so many: they are parted by its widest gaps. */
export function wordStarts(pieces: readonly Piece[], count: number): number[] {
  const letters = lettersOf(pieces).map((letter) => boxOfPoints(letter.flatMap(({ extent }) => boxCorners(extent))));
  const gapBefore = (letter: Box): number => letter.minX - (letters[letters.indexOf(letter) - 1]?.maxX ?? -Infinity);
  const first = letters.toSorted((a, b) => gapBefore(b) - gapBefore(a)).slice(0, count);
  return first.map(({ minX }) => minX).sort((a, b) => a - b);
}

const SPECK = 0.06;

/** Dirt, or a dot of a grey: smaller than a full stop. */
export const isSpeck = ({ extent: { minX, minY, maxX, maxY } }: Piece, size: number): boolean =>
  Math.max(maxX - minX, maxY - minY) < SPECK * size;

const isUnderscore = ({ extent }: Piece, size: number): boolean =>
  extent.minY > -0.15 * size && extent.maxX - extent.minX > 0.25 * size;

const countLetters = (pieces: readonly Piece[], size: number): number =>
  lettersOf(pieces.filter((piece) => !isUnderscore(piece, size))).length;

/** `others` are the texts nearby, which keep theirs. A piece beyond the ends of the run may go on from its letters. */
export function piecesOfRun<P extends Piece>(
  pieces: readonly P[],
  run: Lettered,
  others: readonly Run[],
  goesOn: (piece: P, letters: readonly P[]) => boolean,
): P[] {
  const { h, w } = run;
  const candidates = pieces.filter(({ extent }) => {
    const { x, y } = boxCentre(extent);
    const centre = pointOnRun(run, x, y);
    const isLevel = y > -CORE.above * h && y < CORE.below * h;
    const distance = distanceToRun(run, centre, CORE);
    const isNearer = others.every((other) => {
      const toOther = distanceToRun(other, centre, CORE);
      return distance <= toOther || (toOther > 0 && isLevel);
    });
    return isNearer && extent.maxY - extent.minY <= REACH.tallest * h;
  });
  const letters = candidates.filter(
    ({ extent }) => boxCentre(extent).x >= -REACH.before * h && boxCentre(extent).x <= w,
  );
  while (letters.length > 0 && countLetters(letters, h) < shapesIn(run)) {
    const next = candidates.find((piece) => !letters.includes(piece) && goesOn(piece, letters));
    if (!next) break;
    letters.push(next);
  }
  return letters;
}
