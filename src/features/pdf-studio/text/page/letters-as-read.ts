/** Whether the letters in a picture are those that were recognised in it, one for one. Only then can they be replaced. */
import { type Box, boxCorners, boxOfPoints, type Point } from '#core/geometry';
import { quantile } from '#core/numbers';
import { type Lettered, pointOnRun } from '#engines/pdf/text-runs';
import { type Letterform, letterformOf, unlikenessTo } from '#engines/raster';
import type { SetLetters } from '#platform/fonts/metrics';
import { type FoundLetters, OTHER, type PixelPiece } from './letter-ink';
import { isSpeck, lettersOf } from './letter-pieces';

/** The ink of a letter in the standard face: its width, and how far it reaches above and below the baseline, in letter sizes. */
export type InkOf = (letter: string) => { readonly width: number; readonly top: number; readonly bottom: number };

/** In the faces that drawings are lettered in, more or less. */
export type InUsualFaces = (text: string) => readonly SetLetters[];

/** That of the drawn letters: the recognised size is often too large, and the baseline too low. */
interface Level {
  readonly size: number;
  /** Below the run's baseline, in points. */
  readonly feet: number;
}

/** In letter sizes: the cells in which letters are compared. */
const CELL = 0.036;
/** The strokes of a drawn letter lie half a cell from those of the usual faces, and those of another letter two cells. */
const MOST_UNLIKE = 1.35;
const POWER = 4;
/** Recognisers do not know these signs, and take them for letters and figures. */
const UNKNOWN_SIGNS = ['±', 'Ø', '≤', '≥'];
/** A sign is looked for where it counts: a letter before another one is none. */
const MAY_BE_SIGN = /^(?:[^\p{Ll}]|\p{Ll}\d)/u;
/** Of the unlikeness to what was read. */
const CLOSER = 0.92;
/** How much wider or narrower a sign or letters that touch may be. Those of one letter differ by more. */
const MOST_STRETCHED = 1.3;
const MAY_TOUCH = /^[\p{L}\p{N}.,:±°'_-]+$/u;
/** The border of a cell is often read with its text. */
const BORDERS = /^[[\]{}|]+|[[\]{}|]+$/g;

/** Times the recognised size. Taller ones are those of two rows, or of a turned word. */
const TALLEST = 1.4;

/* In letter sizes. */
const SAME_LEVEL_WITHIN = 0.25;
/** A plotter's letters are all given the same room, so there is more beside its narrow ones. */
const WORD_GAP = { least: 0.2, ofLetterGap: 2 };
const LEAST_LETTER = 0.4;
/** Where the border of a cell is met, above the baseline. */
const BORDER_LEVELS = [0.1, 0.35, 0.6];

/** Of the strongest ink nearby. What is weaker is the blurred edge of a stroke; a hairline is weak all along. */
const STROKE = 0.5;
/** In pixels. */
const EDGE = 2;

/** In others the parts of a letter stand side by side, and cannot be counted. */
const SCRIPTS_OF_WHOLE_LETTERS = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Common}\p{Script=Inherited}]*$/u;

/** What is drawn in one go: a letter, or some that run into one another. */
interface Shape {
  readonly extent: Box;
  /** Dirt that is no full stop either. */
  readonly isDirt: boolean;
  /** In cells, to the nearest of the usual faces in which the text is as high. */
  readonly unlikeness: (text: string, mostStretched?: number) => number;
}

function drawnLetterform({ toned, strength }: FoundLetters, pixels: readonly number[]): Letterform {
  const places = pixels.map((pixel) => ({ x: pixel % toned.width, y: Math.floor(pixel / toned.width) }));
  const isStroke = ({ x, y }: Point): boolean => {
    const least = strength[y * toned.width + x] / STROKE;
    for (let row = y - EDGE; row <= y + EDGE; row++) {
      for (let column = x - EDGE; column <= x + EDGE; column++) {
        if (strength[row * toned.width + column] > least) return false;
      }
    }
    return true;
  };
  const strokes = places.filter(isStroke);
  return letterformOf(strokes.length > 0 ? strokes : places);
}

function shapeOf(
  parts: readonly PixelPiece[],
  run: Lettered,
  found: FoundLetters,
  { size, feet }: Level,
  set: InUsualFaces,
): Shape {
  const extent = boxOfPoints(parts.flatMap((part) => boxCorners(part.extent)));
  const [top, bottom] = [(feet - extent.minY) / size, (extent.maxY - feet) / size];
  const letterform = drawnLetterform(
    found,
    parts.flatMap(({ pixels }) => pixels),
  );
  const { width, height } = letterform;
  const [columns, rows] = [width, height].map((length) =>
    Math.max(1, Math.round(length / (CELL * size * found.toned.scale))),
  );
  const unlikenessOf = unlikenessTo(letterform, columns, rows);
  const unlikeness = (text: string, mostStretched = Infinity): number => {
    const alike = set(text).filter((letters) => {
      const isLevel = Math.max(Math.abs(top - letters.top), Math.abs(bottom - letters.bottom)) < SAME_LEVEL_WITHIN;
      const stretch = (width * letters.height) / (height * letters.width);
      return isLevel && Math.max(stretch, 1 / stretch) < mostStretched;
    });
    return Math.min(...alike.map(unlikenessOf));
  };
  return { extent, isDirt: parts.every((part) => isSpeck(part, run.h)) && unlikeness('.') === Infinity, unlikeness };
}

/** How unlike a shape is to what was read there, unless it is an unknown sign. `next` is the letter behind. */
function unlikenessAsRead({ unlikeness }: Shape, letters: readonly string[], next = ''): number {
  const text = letters.join('');
  if (letters.length > 1 && !MAY_TOUCH.test(text)) return Infinity;
  const asRead = unlikeness(text, letters.length > 1 ? MOST_STRETCHED : Infinity);
  const isUnknownSign = (letter: string, i: number): boolean =>
    !UNKNOWN_SIGNS.includes(letter) &&
    MAY_BE_SIGN.test(letter + (letters[i + 1] ?? next)) &&
    // In its place, or before it: the two may touch.
    UNKNOWN_SIGNS.flatMap((sign) => [letters.with(i, sign), letters.toSpliced(i, 0, sign)]).some(
      (other) => unlikeness(other.join(''), MOST_STRETCHED) < CLOSER * asRead,
    );
  return asRead < Infinity && letters.some(isUnknownSign) ? Infinity : asRead;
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
function areCutOff(shapes: readonly Shape[], { unclaimed, letters }: FoundLetters, { size, feet }: Level): boolean {
  const { minX, maxX } = boxOfPoints(shapes.flatMap(({ extent }) => boxCorners(extent)));
  const gaps = shapes.slice(1).map(({ extent }, i) => extent.minX - shapes[i].extent.maxX);
  const wordGap = Math.max(WORD_GAP.least * size, gaps.length > 0 ? WORD_GAP.ofLetterGap * quantile(gaps) : 0);
  return unclaimed.some((piece) => {
    const { extent } = piece;
    const gap = Math.max(minX - extent.maxX, extent.minX - maxX);
    const isLetter = extent.maxY - extent.minY > LEAST_LETTER * size && extent.minY > feet - 1.2 * size;
    const isLevel = Math.abs(extent.maxY - feet) < SAME_LEVEL_WITHIN * size;
    return !letters.includes(piece) && isLetter && isLevel && gap > 0 && gap < wordGap;
  });
}

export function areAsRead(run: Lettered, found: FoundLetters, level: Level, set: InUsualFaces): boolean {
  if (level.size > TALLEST * run.h) return false;
  const shapes = lettersOf(found.letters).map((parts) => shapeOf(parts, run, found, level, set));
  const areShared = found.letters.some((letter) => !isSpeck(letter, run.h) && !found.unclaimed.includes(letter));
  if (shapes.length === 0 || areShared || areCutOff(shapes, found, level)) return false;
  if (!SCRIPTS_OF_WHOLE_LETTERS.test(run.str)) return true;

  const words = run.str.replace(BORDERS, '').replaceAll('"', "''").match(/\S+/g) ?? [];
  const letters = words.flatMap((word) => [...word]);
  const starts = new Set(words.map((_, i) => [...words.slice(0, i).join('')].length));
  /** By how many letters the shapes so far can stand for: how unlike these are, the worst of them most of all. */
  let sums = new Map([[0, 0]]);
  /** An underscore that lies on a line is not found. */
  const withUnderscores = (known: Map<number, number>): Map<number, number> => {
    for (const [count, sum] of known) if (letters[count] === '_' && !known.has(count + 1)) known.set(count + 1, sum);
    return known;
  };
  for (const [i, shape] of shapes.entries()) {
    const isApart = i > 0 && areParted(found, run, level, shapes[i - 1].extent, shape.extent);
    const next = new Map(shape.isDirt ? sums : []);
    for (const [from, sum] of withUnderscores(sums)) {
      if (isApart && !starts.has(from)) continue;
      for (let to = from + 1; to <= letters.length && (to === from + 1 || !starts.has(to - 1)); to++) {
        const unlike = sum + (to - from) * unlikenessAsRead(shape, letters.slice(from, to), letters[to]) ** POWER;
        if (unlike < (next.get(to) ?? Infinity)) next.set(to, unlike);
      }
    }
    sums = next;
  }
  const sum = withUnderscores(sums).get(letters.length) ?? Infinity;
  return (sum / letters.length) ** (1 / POWER) < MOST_UNLIKE;
}
