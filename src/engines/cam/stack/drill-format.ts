/** Many drill files do not say where their decimal point lies. The pads of the same board do. */
import { squareAround } from '#core/geometry';
import { ExcellonParser } from '../formats/excellon/parser';
import type { GerberLayer } from '../formats/gerber/types';
import type { CAMParseOptions } from '../formats/parse-options';
import { type BoxSearch, indexBoxes } from '../geometry/box-index';

const USUAL_FORMATS = ['2.3', '2.4', '2.5', '2.6', '3.2', '3.3', '3.4', '3.5', '4.2', '4.4'];
/** Room for the rounding of the coarsest format. */
const ON_PAD_INCHES = 0.002;
/** Fewer holes than this may meet pads by chance. */
const LEAST_MATCHES = 2;

function indexPads(plots: readonly GerberLayer[]): BoxSearch {
  const pads = plots.flatMap((plot) =>
    plot.commands.flatMap((command) =>
      command.op === 'FLASH' ? squareAround(plot.toInches(command.x), plot.toInches(command.y)) : [],
    ),
  );
  return indexBoxes(pads, (pad) => pad);
}

/** Counts pads, not holes: a reading that is far too small would heap every hole on a pad at the origin. */
function landsOnPads(drill: ExcellonParser, padsIn: BoxSearch, least = LEAST_MATCHES): boolean {
  const padAt = (x: number, y: number) => padsIn(squareAround(drill.toInches(x), drill.toInches(y), ON_PAD_INCHES));
  const drilled = new Set(drill.hits.flatMap(({ x, y }) => padAt(x, y).slice(0, 1)));
  return drilled.size >= Math.max(least, drill.hits.length / 2);
}

/**
 * Reads a drill file in the format that puts its holes on the centres of pads. A format that the file or the options
 * state holds, and so does the default, marked as a guess, when no other fits. `plots` is called only when there is
 * something to decide.
 */
export function readDrillFile(
  text: string,
  options: CAMParseOptions,
  plots: () => readonly GerberLayer[],
): ExcellonParser {
  const plain = new ExcellonParser(text, options).parse();
  const isSettled = plain.intDigits !== undefined || /^[XY][+-]?\d*\./m.test(text);
  if (isSettled || plain.hits.length === 0) return plain;
  const padsIn = indexPads(plots());
  if (landsOnPads(plain, padsIn, Math.min(LEAST_MATCHES, plain.hits.length))) return plain;
  for (const format of USUAL_FORMATS) {
    const [intDigits, decDigits] = format.split('.').map(Number);
    for (const zeroSuppression of ['L', 'T'] as const) {
      const reading = new ExcellonParser(text, { zeroSuppression, ...options, intDigits, decDigits }).parse();
      if (landsOnPads(reading, padsIn)) return reading;
    }
  }
  plain.isFormatGuessed = true;
  return plain;
}
