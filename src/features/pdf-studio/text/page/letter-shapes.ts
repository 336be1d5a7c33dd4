/** What is drawn where a text was recognised, shape by shape, and how unlike each is to the letters that it may be. */
import { type Box, boxCorners, boxOfPoints } from '#core/geometry';
import { quantile } from '#core/numbers';
import type { Run } from '#engines/pdf/text-runs';
import { type Letterform, letterformOf, quarterTurns, strokesInRows, unlikenessTo } from '#engines/raster';
import type { SetLetters } from '#platform/fonts/metrics';
import { type FoundLetters, type PixelPiece, partsOf, pieceOf } from './letter-ink';
import { isSpeck, lettersOf } from './letter-pieces';
import { SYMBOLS, withBar } from './symbols';

/** In the faces that drawings are lettered in, more or less. */
export type InUsualFaces = (text: string) => readonly SetLetters[];

/** That of the drawn letters: the recognised size is often too large, and the baseline too low. */
export interface Level {
  readonly size: number;
  /** Below the run's baseline, in points. */
  readonly feet: number;
}

/** In letter sizes: the cells in which letters are compared. */
const CELL = 0.036;
/** In letter sizes. */
export const SAME_LEVEL_WITHIN = 0.25;

/** Of the strongest ink nearby. What is weaker is the blurred edge of a stroke; a hairline is weak all along. */
const STROKE = 0.5;
/** In pixels. */
const EDGE = 2;
/** Of the ink of most strokes. The traces that compression leaves beside them are weaker. */
const FAINTEST_STROKE = 0.15;

/** Recognisers read any mark as a letter, but what engineers write are capitals and figures. */
const USUAL_LETTERS = [...'0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
/** Those that turned by a quarter look like no other one. */
const TELLING_WHEN_TURNED = [...'234567ABCDEFGJKLMPQRTUVY'];
/** Plotted letters are half as wide as those of the usual faces. */
const MOST_STRETCHED = 2;

/** Of its rows, those where a shape has more strokes than a letter can have: a scan may split one, or join two. */
const MOST_BUSY = 0.2;

/** What is drawn in one go: a letter, or some that run into one another. */
export interface Shape {
  readonly extent: Box;
  /** Dirt that is no full stop either. */
  readonly isDirt: boolean;
  /** In cells, to the nearest of the usual faces in which the text is as high. */
  readonly unlikeness: (text: string, mostStretched?: number) => number;
  /** The same to the letter that it looks like most, however high: the size of misread letters is wrong, too. */
  readonly least: () => number;
  /** The same to that of a text that runs upwards or downwards. */
  readonly leastWhenTurned: () => number;
  /** The same to letters with a bar over them, which recognisers pass over. */
  readonly unlikenessWithBar: (text: string) => number;
  /** The same to a symbol, beside which there may be a number or the junction of a wire. */
  readonly leastToSymbol: () => number;
  /** Whether it has many more strokes than a letter, as a part with its name has that is no larger than one. */
  readonly isBusierThan: (letter: string) => boolean;
}

/** The letters without their blurred edges, by which those of a scan often touch. From left to right. */
export function strokesOf({ toned, strength, letters }: FoundLetters, run: Run): PixelPiece[][] {
  const { width } = toned;
  const pixels = letters.flatMap((letter) => letter.pixels);
  const faintest =
    FAINTEST_STROKE *
    quantile(
      pixels.map((pixel) => strength[pixel]),
      0.9,
    );
  const isStroke = (pixel: number): boolean => {
    if (strength[pixel] < faintest) return false;
    for (let row = pixel - EDGE * width; row <= pixel + EDGE * width; row += width) {
      for (let next = row - EDGE; next <= row + EDGE; next++) {
        if (STROKE * strength[next] > strength[pixel]) return false;
      }
    }
    return true;
  };
  return lettersOf(partsOf(toned, pixels.filter(isStroke)).map((part) => pieceOf(toned, run, part)));
}

/** Computed when it is first asked for. */
function once<T>(compute: () => T): () => T {
  let known: { readonly value: T } | undefined;
  return () => {
    known ??= { value: compute() };
    return known.value;
  };
}

/** In cells, to the nearest of some letterforms that are not much wider or narrower. */
function unlikenessOf(
  letterform: Letterform,
  cell: number,
): (letterforms: readonly Letterform[], mostStretched: number) => number {
  const { width, height } = letterform;
  const [columns, rows] = [width, height].map((length) => Math.max(1, Math.round(length / cell)));
  const unlikeness = unlikenessTo(letterform, columns, rows);
  return (letterforms, mostStretched) => {
    const alike = letterforms.filter((other) => {
      const stretch = (width * other.height) / (height * other.width);
      return Math.max(stretch, 1 / stretch) < mostStretched;
    });
    return Math.min(...alike.map(unlikeness));
  };
}

export function shapeOf(
  parts: readonly PixelPiece[],
  run: Run,
  { toned }: FoundLetters,
  { size, feet }: Level,
  set: InUsualFaces,
): Shape {
  const extent = boxOfPoints(parts.flatMap((part) => boxCorners(part.extent)));
  const [top, bottom] = [(feet - extent.minY) / size, (extent.maxY - feet) / size];
  const formOf = (some: readonly PixelPiece[]): Letterform =>
    letterformOf(
      some.flatMap(({ pixels }) =>
        pixels.map((pixel) => ({ x: pixel % toned.width, y: Math.floor(pixel / toned.width) })),
      ),
    );
  const cell = CELL * size * toned.scale;
  const letterform = formOf(parts);
  const leastOf = unlikenessOf(letterform, cell);
  const isLevel = (letters: SetLetters): boolean =>
    Math.max(Math.abs(top - letters.top), Math.abs(bottom - letters.bottom)) < SAME_LEVEL_WITHIN;
  const unlikeness = (text: string, mostStretched = Infinity): number =>
    leastOf(set(text).filter(isLevel), mostStretched);
  const isBusierThan = (letter: string): boolean => {
    const most = Math.max(...set(letter).map((letters) => quantile(strokesInRows(letters), 0.9)));
    const busy = strokesInRows(letterform).filter((count) => count > most + 1);
    return busy.length > MOST_BUSY * letterform.height;
  };
  return {
    extent,
    isBusierThan,
    isDirt: parts.every((part) => isSpeck(part, run.h)) && unlikeness('.') === Infinity,
    unlikeness,
    unlikenessWithBar: (text) => leastOf(set(text).map(withBar), MOST_STRETCHED),
    least: once(() => leastOf(USUAL_LETTERS.flatMap(set), MOST_STRETCHED)),
    leastToSymbol: once(() => {
      const largest = parts.reduce((most, part) => (part.pixels.length > most.pixels.length ? part : most));
      return unlikenessOf(formOf([largest]), cell)(SYMBOLS, MOST_STRETCHED);
    }),
    leastWhenTurned: once(() => leastOf(TELLING_WHEN_TURNED.flatMap(set).flatMap(quarterTurns), MOST_STRETCHED)),
  };
}
