import { parseFixedNumber } from '../fixed-number';
import { defaultDigits, type ZeroMode } from '../parse-options';
import type { DrillLayer } from './types';

export interface DigitCounts {
  intDigits: number;
  decDigits: number;
}

const FORMAT_COMMENT = /FORMAT\s*(?:[=:]\s*)?(?:\{\s*)?(\d+)\s*[:.]\s*(\d+)/i;
const PLATING_COMMENT = /(?:TYPE\s*=|FUNCTION,|CONTENTS:|HOLESIZE).*?\b(NON[_ -]?|UN)?PLATED\b/i;
const DIGIT_PATTERN = /(?<!0)(0+)\.(0+)/;
const PLAIN_COORDINATE = /[XY][+-]?(\d+)(?![\d.])/g;
const DECIMAL_COORDINATE = /[XY][+-]?\d*\./g;
/** Fewer numbers than this may look alike by chance. */
const LEAST_SAMPLE = 12;
const INCH_PADDED_LENGTHS = [5, 6, 7, 8];

export function statedUnits(text: string): DrillLayer['units'] | undefined {
  if (/\bMETRIC\b|^M71/im.test(text)) return 'METRIC';
  return /\bINCH\b|^M72/im.test(text) ? 'INCH' : undefined;
}

/** Excellon names the zeros that are kept, where our modes name those left out. */
export function statedZeroMode(text: string): ZeroMode | undefined {
  if (/\bTZ\b/i.test(text)) return 'L';
  return /\bLZ\b/i.test(text) ? 'T' : undefined;
}

/** From a comment such as ";FILE_FORMAT=2:4" or "; Format : 3.3". */
export function commentedDigits(text: string): DigitCounts | undefined {
  const match = FORMAT_COMMENT.exec(text);
  return match ? { intDigits: Number(match[1]), decDigits: Number(match[2]) } : undefined;
}

/** From a comment such as ";TYPE=NON_PLATED" or "; #@! TA.AperFunction,Plated,PTH". It holds for the tools that follow. */
export function commentedPlating(text: string): boolean | undefined {
  const match = PLATING_COMMENT.exec(text);
  return match ? match[1] === undefined : undefined;
}

/** From the "000.000" of a unit line. */
export function patternDigits(line: string): DigitCounts | undefined {
  const match = DIGIT_PATTERN.exec(line);
  return match ? { intDigits: match[1].length, decDigits: match[2].length } : undefined;
}

/**
 * Many files state no number format. If their numbers keep leading zeros, they are aligned on the left: either trailing
 * zeros were dropped, or all are of one length, which in inches means two integer digits and any count of decimals.
 */
export function looksLeftAligned(lines: readonly string[], metric: boolean): boolean {
  const numbers = lines
    .filter((line) => /^[XYG]/.test(line))
    .flatMap((line) => Array.from(line.matchAll(PLAIN_COORDINATE), (match) => match[1]))
    .filter((digits) => Number(digits) !== 0);
  if (!numbers.some((digits) => digits.startsWith('0'))) return false;
  const { length } = numbers[0];
  if (numbers.some((digits) => digits.length !== length)) return !numbers.some((digits) => digits.endsWith('0'));
  return numbers.length >= LEAST_SAMPLE && !metric && INCH_PADDED_LENGTHS.includes(length);
}

/** Some writers of decimal numbers drop the point from a whole one: "X5Y5.5". */
export function looksDecimal(lines: readonly string[]): boolean {
  const sample = lines.filter((line) => /^[XYG]/.test(line)).join(' ');
  const withPoint = sample.match(DECIMAL_COORDINATE)?.length ?? 0;
  if (withPoint < LEAST_SAMPLE) return false;
  const whole = Array.from(sample.matchAll(PLAIN_COORDINATE), (match) => match[1]).filter(
    (digits) => Number(digits) !== 0,
  );
  return whole.length > 0 && whole.every((digits) => /^[1-9]\d{0,2}$/.test(digits));
}

export function readDrillNumber(text: string, layer: DrillLayer, metric = layer.units === 'METRIC'): number {
  const { int, dec } = defaultDigits(metric);
  return parseFixedNumber(text, layer.intDigits ?? int, layer.decDigits ?? dec, layer.zeroSuppression);
}
