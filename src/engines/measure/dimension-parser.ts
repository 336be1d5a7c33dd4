import { parseDecimal, roundTo } from '#core/numbers';
import {
  inDecimals,
  inOneUnit,
  isKnownUnit,
  MAGNITUDE,
  numberOf,
  statedUnit,
  UNIT_WORD,
  unitFactor,
} from './callout-units';

export interface ParsedDimension {
  raw: string;
  /** "⌀", "R" or "Dia", as written; empty when there is none. */
  prefix: string;
  nominal: number;
  /** How far above the nominal the upper limit lies; negative only when both limits lie below it, infinite for "MIN". */
  tolPlus: number;
  /** How far below the nominal the lower limit lies; negative only when both limits lie above it. */
  tolMinus: number;
  minLimit: number;
  maxLimit: number;
  unit: string;
  /** False when the text holds something that was not read and could change the limits. */
  isUnderstood: boolean;
}

interface Reading extends Pick<ParsedDimension, 'nominal' | 'tolPlus' | 'tolMinus'> {
  /** The text without what was read. */
  rest: string;
}

const EMPTY_REQUIREMENT = '0.00 ±0.10 mm';
/** For a dimension that states no tolerance of its own. */
const GENERAL_TOLERANCE = 0.1;
const LIMIT_DECIMALS = 6;
/** Two decimals further apart than this share of their size are two dimensions, not the limits of one. */
const WIDEST_LIMITS = 0.2;

/** "4X ⌀6.6" is four holes; "2 X 45°" and "10x20" are sizes. */
const COUNT = /^\d+(?:[x×]\s+|\s*[x×−–-]\s*(?=[⌀ØR]|Dia))/i;
const PREFIX = /^(?:[⌀ØR]|Dia\.?)/i;
const UNIT = /(?<![a-z_])(?:[mc]m|mils?|in|um|µm|deg|°|k?Ω|[µupn]F|m?[VA])(?![a-z_])/i;

const NUMBER = `-?${MAGNITUDE}`;
/** A number may carry its unit: "25.4mm ±0.05", "45° ±0.5°". */
const ANY_UNIT = String.raw`\s*(?:${UNIT_WORD}\s*)?`;
const DEVIATION = String.raw`[+-]\s*${MAGNITUDE}|(?<![\d.,])0(?:[.,]0+)?(?![.,]?\d)`;
const DECIMAL = String.raw`\d*[.,]\d+`;

const FIRST_NUMBER = new RegExp(NUMBER, 'i');
const BILATERAL = new RegExp(String.raw`(${NUMBER})${ANY_UNIT}(?:±|\+\s*/?\s*-)\s*(${MAGNITUDE})\s*(%?)`, 'i');
const UNEQUAL = new RegExp(String.raw`(${NUMBER})${ANY_UNIT}(${DEVIATION})${ANY_UNIT}/?\s*(${DEVIATION})`, 'i');
const UNIT_ON_TOLERANCE_ONLY = new RegExp(String.raw`^\s*${NUMBER}\s*[±+-].*\d\s*${UNIT_WORD}`, 'i');
const LIMITS = new RegExp(String.raw`^\s*(${DECIMAL})\s*[/-]\s*(${DECIMAL})`);

/** Not the dash of "1/4-20", "R5 - 4 places" or "M10 -6H". */
const LONE_DEVIATION = String.raw`(?:\+\s*|(?<=\s)-)${MAGNITUDE}(?=(?:mm|mils?|in|um|deg)?(?![a-z\d]|[.,]\d))`;
const ONE_SIDED = new RegExp(`(${NUMBER})${ANY_UNIT}(${LONE_DEVIATION})`, 'i');
const SINGLE_LIMIT = /(?<![a-z])(?:max|min)(?:imum)?(?![a-z])/i;

/** "4 places", "(2X)" and the like, after the size. */
const REPEATS = /\b\d+\s*(?:places|plcs?|pl|holes|[x×](?!\s*\.?\d))(?![a-z])/gi;
/** Another number, a fit class, a sign of comparison, a material condition, or a word that bounds or frees a size. */
const BEARS_ON_LIMITS =
  /[\d±+<>≤≥~≈%'ⓂⓁ]|\b(?:m(?:ax|in)(?:imum)?|[ml]mc|ref|basic|bsc|approx|least|most|less|more|than|to|over|under)\b/i;

function bilateral(text: string): Reading | undefined {
  const match = BILATERAL.exec(text);
  if (!match) return undefined;
  const nominal = numberOf(match[1]);
  const stated = numberOf(match[2]);
  const tolerance = match[3] ? roundTo((Math.abs(nominal) * stated) / 100, LIMIT_DECIMALS) : stated;
  return { nominal, tolPlus: tolerance, tolMinus: tolerance, rest: text.replace(BILATERAL, ' ') };
}

/** "+0.10/-0.05", "+0.02/0", "0/-0.02", and fits such as "+0.05/+0.02". */
function unequal(text: string): Reading | undefined {
  const match = UNEQUAL.exec(text);
  if (!match) return undefined;
  const [nominal, ...deviations] = match.slice(1).map(numberOf);
  return {
    nominal,
    tolPlus: Math.max(...deviations) + 0,
    tolMinus: 0 - Math.min(...deviations),
    rest: text.replace(UNEQUAL, ' '),
  };
}

/** "9.95/10.05" and ".248-.252". */
function limits(text: string): Reading | undefined {
  const ends = LIMITS.exec(text)?.slice(1).map(numberOf);
  if (!ends) return undefined;
  const nominal = (ends[0] + ends[1]) / 2;
  const spread = Math.abs(ends[1] - ends[0]);
  if (spread > nominal * WIDEST_LIMITS) return undefined;
  const tolerance = roundTo(spread / 2, LIMIT_DECIMALS + 1);
  return {
    nominal: roundTo(nominal, LIMIT_DECIMALS + 1),
    tolPlus: tolerance,
    tolMinus: tolerance,
    rest: text.replace(LIMITS, ' '),
  };
}

/** "10 +0.02" and "10 -0.02": the deviation that is left out is zero. */
function oneSided(text: string): Reading | undefined {
  const match = ONE_SIDED.exec(text);
  if (!match) return undefined;
  const [nominal, deviation] = match.slice(1).map(numberOf);
  if (Math.abs(deviation) >= Math.abs(nominal)) return undefined;
  return {
    nominal,
    tolPlus: Math.max(0, deviation),
    tolMinus: Math.max(0, -deviation),
    rest: text.replace(ONE_SIDED, ' '),
  };
}

/** "R3 MAX" allows anything down to nothing, and "12 MIN" anything larger. */
function singleLimit(text: string): Reading | undefined {
  const word = SINGLE_LIMIT.exec(text)?.[0].toLowerCase();
  const { nominal, rest } = untoleranced(text.replace(SINGLE_LIMIT, ' '));
  if (!word || nominal <= 0) return undefined;
  return word.startsWith('max')
    ? { nominal, tolPlus: 0, tolMinus: nominal, rest }
    : { nominal, tolPlus: Infinity, tolMinus: 0, rest };
}

function untoleranced(text: string): Reading {
  const nominal = numberOf(FIRST_NUMBER.exec(text)?.[0] ?? '0');
  const tolerance = nominal > 0 ? GENERAL_TOLERANCE : 0;
  return { nominal, tolPlus: tolerance, tolMinus: tolerance, rest: text.replace(FIRST_NUMBER, ' ') };
}

/** In "10 ±50 µm" the unit can hardly be that of the size too, and the size's own is not said. */
const hidesUnit = (size: string, { nominal, tolPlus, tolMinus }: Reading): boolean =>
  nominal !== 0 && UNIT_ON_TOLERANCE_ONLY.test(size) && Math.max(tolPlus, tolMinus) >= Math.abs(nominal);

/** Reads a drawing callout such as "4X ⌀6.6 +0.1/0" into its nominal value and limits. */
export function parseEngineeringDimension(text?: string | null): ParsedDimension {
  const raw = text?.trim() ?? '';
  const callout = raw.replace(COUNT, '');
  const prefix = PREFIX.exec(callout)?.[0] ?? '';
  const stated = inDecimals(callout.slice(prefix.length));
  const converted = inOneUnit(stated);
  const size = converted ?? stated;
  const reading =
    bilateral(size) ?? unequal(size) ?? limits(size) ?? oneSided(size) ?? singleLimit(size) ?? untoleranced(size);
  const { nominal, tolPlus, tolMinus, rest } = reading;
  const hasLeftovers = BEARS_ON_LIMITS.test(rest.replace(REPEATS, ''));
  return {
    raw: raw || EMPTY_REQUIREMENT,
    prefix,
    nominal,
    tolPlus,
    tolMinus,
    minLimit: roundTo(nominal - tolMinus, LIMIT_DECIMALS),
    maxLimit: roundTo(nominal + tolPlus, LIMIT_DECIMALS),
    unit: UNIT.exec(size)?.[0] ?? (statedUnit(size) === '"' ? 'in' : 'mm'),
    isUnderstood: converted !== undefined && FIRST_NUMBER.test(size) && !hasLeftovers && !hidesUnit(size, reading),
  };
}

/** A typed measurement in the unit of its requirement; nothing when it is no number, or measures something else. */
export function measuredValue(actual: string, requirement: string): number | undefined {
  const typed = inDecimals(actual);
  const value = parseDecimal(typed.replace(',', '.'));
  const [from, to] = [typed, inDecimals(requirement)].map(statedUnit);
  const factor = from && to && isKnownUnit(from) ? unitFactor(from, to) : 1;
  return value === undefined || factor === undefined ? undefined : roundTo(value * factor, LIMIT_DECIMALS);
}
