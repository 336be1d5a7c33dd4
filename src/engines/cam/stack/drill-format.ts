/** Many drill files do not say where their decimal point lies. The pads of the same board do. */
import { type Point, squareAround } from '#core/geometry';
import { ExcellonParser } from '../formats/excellon/parser';
import type { DrillLayer } from '../formats/excellon/types';
import type { GerberLayer } from '../formats/gerber/types';
import type { CAMParseOptions } from '../formats/parse-options';
import { type BoxSearch, indexBoxes } from '../geometry/box-index';

/** Those among the usual formats that differ: with `L` only the decimals count, with `T` only the integer digits. */
const USUAL_FORMATS = ['2.3L', '2.3T', '2.4L', '2.5L', '2.6L', '3.2L', '3.2T', '4.2T'] as const;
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

/** The middle of each hole; a file that only routs has slots in place of them. */
const placesOf = ({ hits, slots }: ExcellonParser): Point[] =>
  hits.length > 0 ? hits : slots.map(({ x1, y1, x2, y2 }) => ({ x: (x1 + x2) / 2, y: (y1 + y2) / 2 }));

/** How many pads are drilled. A reading that is far too small heaps every hole on one pad at the origin. */
function drilledPads(drill: ExcellonParser, padsIn: BoxSearch): number {
  const padAt = ({ x, y }: Point) => padsIn(squareAround(drill.toInches(x), drill.toInches(y), ON_PAD_INCHES));
  return new Set(placesOf(drill).flatMap((place) => padAt(place).slice(0, 1))).size;
}

const hasPoints = (text: string): boolean => /^[XY][+-]?\d*\./m.test(text);

function readAs(format: (typeof USUAL_FORMATS)[number], text: string, options: CAMParseOptions): ExcellonParser {
  const [intDigits, decDigits] = [Number(format[0]), Number(format[2])];
  const zeroSuppression = format.endsWith('L') ? 'L' : 'T';
  return new ExcellonParser(text, { zeroSuppression, ...options, intDigits, decDigits }).parse();
}

/** The reading that drills the most pads, if it drills enough of them. The default holds among equals. */
function fitToPads(
  text: string,
  options: CAMParseOptions,
  plain: ExcellonParser,
  padsIn: BoxSearch,
): ExcellonParser | undefined {
  const count = placesOf(plain).length;
  let best: ExcellonParser | undefined;
  let most = drilledPads(plain, padsIn);
  if (most >= Math.max(Math.min(LEAST_MATCHES, count), count / 2)) best = plain;
  else most = Math.max(LEAST_MATCHES, count / 2) - 1;
  for (const format of USUAL_FORMATS) {
    if (most === count) break;
    const reading = readAs(format, text, options);
    const drilled = drilledPads(reading, padsIn);
    if (drilled > most) [best, most] = [reading, drilled];
  }
  return best;
}

/** What the other files of a board tell of a drill file. By them it is read when it does not state its number format. */
export interface DrillJob {
  plots(): readonly GerberLayer[];
  /** The texts of the job's other drill files, which mostly come from the same program. */
  drills(): readonly string[];
  /** Those that may hold some of its holes too. */
  parts(): readonly DrillLayer[];
}

/**
 * Reads a drill file in the format that puts its holes on the centres of pads. A format that the file or the options
 * state holds. One that fits no pads is read like the job's other drill files, or else in the default format, marked as
 * a guess.
 */
export function readDrillFile(text: string, options: CAMParseOptions, job: DrillJob): ExcellonParser {
  const plain = new ExcellonParser(text, options).parse();
  if (plain.intDigits !== undefined || hasPoints(text) || placesOf(plain).length === 0) return plain;
  const padsIn = indexPads(job.plots());
  const fitting = fitToPads(text, options, plain, padsIn);
  if (fitting) return fitting;
  for (const other of job.drills()) {
    const likely = new ExcellonParser(other, options).parse();
    if (hasPoints(other) || likely.units !== plain.units) continue;
    const model = likely.intDigits === undefined ? fitToPads(other, options, likely, padsIn) : likely;
    if (!model) continue;
    const { intDigits, decDigits, zeroSuppression } = model;
    return new ExcellonParser(text, { ...options, intDigits, decDigits, zeroSuppression }).parse();
  }
  plain.isFormatGuessed = true;
  return plain;
}
