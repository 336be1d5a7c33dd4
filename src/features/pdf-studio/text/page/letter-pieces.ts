/** Tells which of the pieces painted around a run are its letters. */
import { type Box, boxCentre, boxCorners, boxesOverlap, boxOfPoints, boxToRect } from '#core/geometry';
import { intoRun, type Lettered, pointOnRun, type Run } from '#engines/pdf/text-runs';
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
const SAME_LINE_WITHIN = 0.1;
/** A plotter's letters are all given the same room, so its narrow ones stand far apart. */
export const MAX_LETTER_GAP = 0.7;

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

export const isUnderscore = ({ extent }: Piece, size: number): boolean =>
  extent.minY > -0.15 * size && extent.maxX - extent.minX > 0.25 * size;

export const countLetters = (pieces: readonly Piece[], size: number): number =>
  lettersOf(pieces.filter((piece) => !isUnderscore(piece, size))).length;

/** Of its width. A figure is higher, also beside a symbol that was read with it and is higher than both. */
const SIGN_HEIGHT = 1.2;

/** A diameter sign is wider than any figure: how much, and its share of their height. */
const SIGN_WIDTH = { ofFigures: 1.2, ofHeight: 0.75 };

/** The minus or the diameter sign before a value is often not recognised, though it lies under its text. */
export function unreadSign<P extends Piece>(pieces: readonly P[], run: Lettered): P[] {
  const letters = lettersOf(pieces);
  const [sign, ...others] = letters.map((letter) =>
    boxToRect(boxOfPoints(letter.flatMap(({ extent }) => boxCorners(extent)))),
  );
  if (others.length === 0) return [];
  const width = Math.max(...others.map(({ w }) => w));
  const height = Math.max(...others.map(({ h }) => h));
  const isMinus = /^[a-z\d]/i.test(run.str) && sign.h < Math.min(height / 2, SIGN_HEIGHT * sign.w);
  const isWide = sign.w > Math.max(SIGN_WIDTH.ofFigures * width, SIGN_WIDTH.ofHeight * height);
  const isDiameter = /^\d/.test(run.str) && others.length === shapesIn(run) && isWide;
  return isMinus || isDiameter ? letters[0] : [];
}

/** Letters made of strokes may have shifted along the line, so there only what lies on another text is that text's. */
function isOnLineOf(run: Run, other: Run): boolean {
  const isAlike = (run.angle ?? 0) === (other.angle ?? 0);
  return isAlike && Math.abs(intoRun(run, { x: other.x, y: other.base }).y) < SAME_LINE_WITHIN * run.h;
}

/** `others` are the texts nearby, which keep theirs. */
export function piecesOfRun<P extends Piece>(
  pieces: readonly P[],
  run: Lettered,
  others: readonly Run[],
  belongsTo: (piece: P, letters: readonly P[]) => boolean = () => true,
): P[] {
  const { h, w } = run;
  const candidates = pieces.filter(({ extent }) => {
    if (extent.maxY - extent.minY > REACH.tallest * h) return false;
    const { x, y } = boxCentre(extent);
    const centre = pointOnRun(run, x, y);
    const distance = distanceToRun(run, centre, CORE);
    const isLevel = y > -CORE.above * h && y < CORE.below * h;
    return others.every((other) => {
      const distanceToOther = distanceToRun(other, centre, CORE);
      return distance <= distanceToOther || (distanceToOther > 0 && (isLevel || isOnLineOf(run, other)));
    });
  });
  const within = (start: number, end: number): P[] =>
    candidates.filter(({ extent }) => boxCentre(extent).x >= start && boxCentre(extent).x <= end);
  let letters = within(-REACH.before * h, w);
  while (letters.length > 0 && countLetters(letters, h) < shapesIn(run)) {
    const { minX, maxX } = boxOfPoints(letters.flatMap(({ extent }) => boxCorners(extent)));
    const gapTo = ({ extent }: Piece): number => Math.max(minX - extent.maxX, extent.minX - maxX);
    const next = candidates
      .filter((piece) => !letters.includes(piece) && gapTo(piece) <= MAX_LETTER_GAP * h)
      .filter((piece) => belongsTo(piece, letters))
      .sort((a, b) => gapTo(a) - gapTo(b))[0];
    if (!next) break;
    const grown = within(Math.min(minX, next.extent.minX), Math.max(maxX, next.extent.maxX));
    letters = [...new Set([...letters, ...grown, next])];
  }
  // The last stroke of a letter may lie beyond the run's end.
  return candidates.filter(
    (piece) =>
      letters.includes(piece) ||
      (letters.some(({ extent }) => boxesOverlap(extent, piece.extent)) && belongsTo(piece, letters)),
  );
}
