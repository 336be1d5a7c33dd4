import { parseDecimal, roundTo } from '#core/numbers';
import {
  inDecimals,
  inOneUnit,
  isKnownUnit,
  MAGNITUDE,
  numberOf,
  REMARK,
  statedUnit,
  UNIT_WORD,
  unitFactor,
} from './callout-units';
import { deviationLimit } from './deviation-callouts';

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
  /** Empty when the text states none: the same figures are millimetres on one drawing and inches on the next. */
  unit: string;
  /** As written after a number; missing when the text states none. */
  writtenUnit?: string;
  /** False when the text holds something that was not read and could change the limits. */
  isUnderstood: boolean;
}

interface Reading extends Pick<ParsedDimension, 'nominal' | 'tolPlus' | 'tolMinus'> {
  /** The text without what was read. */
  rest: string;
}

/** For a size that is stated in millimetres, with no tolerance of its own. Inch drawings have no common one. */
const GENERAL_TOLERANCE = 0.1;
/** General tolerances hold from here on; anything smaller states its own. */
const SMALLEST_GENERAL_SIZE = 0.5;
const LIMIT_DECIMALS = 6;
/** Two decimals further apart than this share of their size are two dimensions, not the limits of one. */
const WIDEST_LIMITS = 0.2;
/** In millimetres, beside a tenth of the size. */
const WIDEST_DEVIATION = 2;

/**
 * "4X ⌀6.6" is four holes; "2 X 45°" and "10x20" are sizes. Inch drawings leave out the zero before the point, and give
 * their sizes decimals, so that "3X1.250 ±.010" has a count too.
 */
const COUNT = /^\d+(?:[x×]\s+|\s*[x×−–-]\s*(?=[⌀Ø∅ΦR]|Dia)|\s*[x×](?=.*(?<!\d)\.\d))/i;
const PREFIX = /^(?:S?(?:[⌀Ø∅Φ]|R(?![a-z]))|Dia(?![a-z]|\.\d)\.?)/i;
/** "DIA.250" is a quarter of an inch, or 250 mm. */
const PERHAPS_POINT = /[a-z]\.\d/i;
const UNIT = /(?<![a-zµ_])(?:[mc]m|mils?|[µu]?in|um|µm|deg|°|k?Ω|[µupn]F|m?[VA])(?![a-z_])/i;
const UNIT_OF_LENGTH = /(?<![a-zµ_])(?:[mc]m|mils?|[µu]?in|um|µm)(?![a-z_])/i;
/** Of a chamfer or a countersink, whose size comes first: ".03 X 45°". */
const SIZE_BY_ANGLE = /\d\s*[x×]\s*[\d.,]+\s*°(?!\s*[±+-])/i;

const NUMBER = `-?${MAGNITUDE}`;
/** A number may carry its unit: "25.4mm ±0.05", "45° ±0.5°". */
const ANY_UNIT = String.raw`\s*(?:${UNIT_WORD}\s*)?`;
const DEVIATION = String.raw`[+-]\s*${MAGNITUDE}|(?<![\d.,])(?:0(?:[.,]0+)?|[.,]0+)(?![.,]?\d)`;
const DECIMAL = String.raw`\d*[.,]\d+`;

const FIRST_NUMBER = new RegExp(NUMBER, 'i');
const BILATERAL = new RegExp(String.raw`(${NUMBER})${ANY_UNIT}(?:±|\+\s*/?\s*-)\s*(${MAGNITUDE})\s*(%?)`, 'i');
const UNEQUAL = new RegExp(String.raw`(${NUMBER})${ANY_UNIT}(${DEVIATION})${ANY_UNIT}/?\s*(${DEVIATION})`, 'i');
const UNIT_ON_TOLERANCE_ONLY = new RegExp(String.raw`^\s*${NUMBER}\s*[±+-].*\d\s*${UNIT_WORD}`, 'i');
/** Nobody writes a size like "25" or "10.000" in such small units, but many write its tolerance in them. */
const SMALL_UNIT_ON_TOLERANCE_ONLY = new RegExp(
  String.raw`^\s*(?:${NUMBER}\s*[±+-].*\d\s*[µu]m|-?${DECIMAL}\s*[±+-].*\d\s*mils?)(?![a-z])`,
  'i',
);
/** Limits that stand one above the other on the drawing have only a blank between them. */
const LIMITS = new RegExp(String.raw`^\s*(${DECIMAL})(?:\s*[/~-]\s*|\s+)[⌀Ø∅Φ]?(${DECIMAL})`);

/** The class of a fit whose deviations follow, as in "20 H7 (+0.021/0)". */
const FIT_WITH_DEVIATIONS =
  /(?<=\d)\s*(?:[E-HKNP]|JS|[e-hjkmnprs]|js)(?:[5-9]|1[0-3])(?:\s*\(\s*|\s+)(?=[±+-]|0\s*\/?\s*-)/;
/** "1,500" alone does not tell whether the comma is a decimal one, nor "1.500 ±0,5" what the point is. */
const PERHAPS_THOUSANDS =
  /^[^,]*(?<!\d)[1-9]\d{0,2},\d{3}(?!\d)[^,]*$|^[^,]*(?<![\d.])[1-9]\d{0,2}\.\d{3}(?!\d)[^,]*\d,\d/;
/** "10 000 ±5" may also be two numbers. */
const PARTED_BY_BLANK = /(?<![\d.,])[1-9]\d{0,2}(?:\s\d{3})+(?!\d)/;

/** Not the dash of "1/4-20", "R5 - 4 places" or "M10 -6H". */
const LONE_DEVIATION = String.raw`(?:\+\s*|(?<=\s)-)${MAGNITUDE}(?=(?:mm|mils?|in|um|deg)?(?![a-z\d]|[.,]\d))`;
const ONE_SIDED = new RegExp(`(${NUMBER})${ANY_UNIT}(${LONE_DEVIATION})`, 'i');
const SINGLE_LIMIT = /(?<![a-z])(?:max|min)(?:imum)?(?![a-z])/i;

/** "- 4 places", "(2X)" and the like, after the size. */
const REPEATS = /[-,;(]?\s*(?<![\d.,])\d+\s*(?:places|plcs?|pls?|holes|[x×](?!\s*\.?\d))(?![a-z])\)?/gi;
/** "[19.05 ±0.13]" behind a size in inches says the same in millimetres. */
const IN_OTHER_UNIT = /(?<=\d\s*)\[(?:mm|in|[\d.,±+/\s"⌀Ø-])+\]/i;
/** Nothing but a size, so that it cannot be a reference "(25)", a thread "M10" or a hardness "HRC 58". */
const PLAIN_SIZE = new RegExp(
  String.raw`^\s*(?:${REMARK}\s+)?${MAGNITUDE}\s*mm(?:[\s,;(-]*\b${REMARK}\b\)?)*\s*$`,
  'i',
);
/** Another number or limit, a fit class, a sign of comparison, a material condition, or a word that bounds or frees a size. */
const BEARS_ON_LIMITS =
  /[\d±+<>≤≥~≈%'ⓂⓁ⌖⏥⊥⟂∥⌭⌓⌰]|\b(?:m(?:ax|in)(?:imum)?|[ml]mc|material|ref|basic|bsc|approx|least|most|less|more|than|to(?! [a-z])|over|under)\b/i;

/** In "Ø0.1 A" the letter is a datum. */
function unitOf(size: string, prefix: string): string {
  const unit = prefix || SIZE_BY_ANGLE.test(size) ? UNIT_OF_LENGTH : UNIT;
  return unit.exec(size)?.[0] ?? (statedUnit(size) === '"' ? 'in' : '');
}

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

/** "9.95/10.05", "9.95~10.05" and ".248-.252". */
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
  const { nominal, rest } = firstNumber(text.replace(SINGLE_LIMIT, ' '));
  if (!word || nominal <= 0) return undefined;
  return word.startsWith('max')
    ? { nominal, tolPlus: 0, tolMinus: nominal, rest }
    : { nominal, tolPlus: Infinity, tolMinus: 0, rest };
}

const firstNumber = (text: string): Pick<Reading, 'nominal' | 'rest'> => ({
  nominal: numberOf(FIRST_NUMBER.exec(text)?.[0] ?? '0'),
  rest: text.replace(FIRST_NUMBER, ' '),
});

/** The general tolerance holds for plain sizes with their unit alone. Of anything else all is left over, as its limits are not known. */
function untoleranced(text: string): Reading {
  const { nominal } = firstNumber(text);
  const isCovered = PLAIN_SIZE.test(text) && nominal >= SMALLEST_GENERAL_SIZE;
  const tolerance = nominal > 0 ? GENERAL_TOLERANCE : 0;
  return { nominal, tolPlus: tolerance, tolMinus: tolerance, rest: isCovered ? '' : text };
}

/** In "10 ±50 µm" the unit can hardly be that of the size too, and the size's own is not said. */
const hidesUnit = (size: string, { nominal, tolPlus, tolMinus }: Reading): boolean =>
  SMALL_UNIT_ON_TOLERANCE_ONLY.test(size) ||
  (nominal !== 0 && UNIT_ON_TOLERANCE_ONLY.test(size) && Math.max(tolPlus, tolMinus) >= Math.abs(nominal));

/** Many drawings give the deviations of a fit in micrometres without saying so: "⌀50 +25/0". */
const mayBeMicrometres = (size: string, { nominal, tolPlus, tolMinus }: Reading): boolean =>
  !statedUnit(size) &&
  !/%/.test(size) &&
  !SINGLE_LIMIT.test(size) &&
  Math.max(Math.abs(tolPlus), Math.abs(tolMinus)) > WIDEST_DEVIATION + Math.abs(nominal) / 10;

/** Whether only the engineer can tell how large the size in a callout is. */
export const mayBeThousands = (callout: string): boolean => {
  const size = inDecimals(callout);
  return PERHAPS_THOUSANDS.test(size) || PARTED_BY_BLANK.test(size);
};

/** Reads a drawing callout such as "4X ⌀6.6 +0.1/0" into its nominal value and limits. */
export function parseEngineeringDimension(text?: string | null): ParsedDimension {
  const raw = text?.trim() ?? '';
  const uncounted = raw.replace(IN_OTHER_UNIT, '').replace(COUNT, '');
  const limit = deviationLimit(uncounted);
  const callout = limit ? `${limit} MAX` : uncounted;
  const prefix = PREFIX.exec(callout)?.[0] ?? '';
  const stated = callout.slice(prefix.length);
  const converted = inOneUnit(stated);
  const size = (converted ?? inDecimals(stated)).replace(REPEATS, ' ').replace(FIT_WITH_DEVIATIONS, ' ');
  const reading =
    bilateral(size) ?? unequal(size) ?? limits(size) ?? oneSided(size) ?? singleLimit(size) ?? untoleranced(size);
  const { nominal, tolPlus, tolMinus, rest } = reading;
  const writtenUnit = statedUnit(size);
  const isAmbiguous =
    PERHAPS_POINT.test(size) || mayBeThousands(size) || hidesUnit(size, reading) || mayBeMicrometres(size, reading);
  return {
    raw,
    prefix,
    nominal,
    tolPlus,
    tolMinus,
    minLimit: roundTo(nominal - tolMinus, LIMIT_DECIMALS),
    maxLimit: roundTo(nominal + tolPlus, LIMIT_DECIMALS),
    unit: unitOf(size, prefix),
    ...(writtenUnit && { writtenUnit }),
    isUnderstood: converted !== undefined && FIRST_NUMBER.test(size) && !BEARS_ON_LIMITS.test(rest) && !isAmbiguous,
  };
}

const READINGS = /(?:\d+(?:[.,]\d*)?|[.,]\d+)(?:e[+-]?\d+)?/gi;

/** Millimetres for inches, micrometres for millimetres, or a comma that parts the thousands. */
const MISTAKEN_SCALES = [25.4, 1 / 25.4, 1000, 1 / 1000];

/** No part is so far off that a value within these limits could be in another unit than they are. */
const tellsUnit = ({ minLimit, maxLimit }: ParsedDimension): boolean => maxLimit < 2 * minLimit;

/** Whether a value is out of its limits by nothing but its unit, as no part is. */
const isInOtherUnit = (value: number, { minLimit, maxLimit }: ParsedDimension): boolean =>
  (value < minLimit || value > maxLimit) &&
  MISTAKEN_SCALES.some((scale) => value * scale >= minLimit && value * scale <= maxLimit);

/** A typed measurement in the unit of its requirement; nothing when it is no number, or may measure something else. */
export function measuredValue(actual: string, dimension: ParsedDimension): number | undefined {
  const { nominal, writtenUnit } = dimension;
  const typed = inDecimals(actual);
  const value = parseDecimal(typed.replace(',', '.'));
  const from = statedUnit(typed);
  const isSameUnit = !from || !isKnownUnit(from) || (!writtenUnit && tellsUnit(dimension));
  const factor = isSameUnit ? 1 : writtenUnit && unitFactor(from, writtenUnit);
  // Several readings, as of the holes in "4X ⌀6.6", cannot be judged by the first.
  const isSingle = typed.match(READINGS)?.length === 1;
  // "+0.02" beside a size is how far off it is.
  const isDeviation = nominal > 0 && /^\s*[+-]/.test(typed);
  if (value === undefined || !factor || !isSingle || isDeviation) return undefined;
  const converted = roundTo(value * factor, LIMIT_DECIMALS);
  return tellsUnit(dimension) && isInOtherUnit(converted, dimension) ? undefined : converted;
}
