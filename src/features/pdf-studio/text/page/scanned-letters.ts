import { quantile } from '#core/numbers';
import type { Run } from '#engines/pdf/text-runs';
import { brightnessOf, groundOf, readInk } from './ink';
import { colourSamples, type FoundLetters, OTHER, pieceOf, pixelsAround, WHOLE } from './letter-ink';
import { lettersOf } from './letter-pieces';
import type { Patch } from './painted';

/** In recognised letter sizes, which may be twice the drawn ones. */
const LOWEST_LETTER = 1 / 3;

/** Letters and paper, without the lines and the other texts there. */
const coloursAround = (patch: Patch, run: Run, { marks }: FoundLetters): number[][] =>
  colourSamples(
    patch,
    pixelsAround(patch, run, WHOLE).filter((pixel) => marks[pixel] !== OTHER),
  );

export const inkOfLetters = (patch: Patch, run: Run, found: FoundLetters): string | undefined =>
  found.letters.length > 0
    ? readInk(coloursAround(patch, run, found).flatMap((colour) => [...colour, 255])).fg
    : undefined;

/** Where most letters have their feet, below the run's baseline, and how far the highest rises above them. In points. */
export function levelOfLetters(run: Run, found: FoundLetters): { feet: number; height: number } | undefined {
  const { toned, letters } = found;
  const { isDark, middle } = groundOf(coloursAround(toned, run, found));
  const isStroke = (pixel: number): boolean => brightnessOf(colourSamples(toned, [pixel])[0]) < middle !== isDark;
  const extents = lettersOf(letters)
    .map((parts) => parts.flatMap(({ pixels }) => pixels.filter(isStroke)))
    .filter((pixels) => pixels.length > 0)
    .map((pixels) => pieceOf(toned, run, pixels).extent)
    // Signs are lower than any letter, and may lie anywhere.
    .filter(({ minY, maxY }) => maxY - minY >= LOWEST_LETTER * run.h);
  if (extents.length === 0) return undefined;
  // Brackets reach lower, at both ends of a short text.
  const feet = quantile(extents.map(({ maxY }) => maxY));
  return { feet, height: feet - Math.min(...extents.map(({ minY }) => minY)) };
}
