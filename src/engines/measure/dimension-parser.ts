import { roundTo } from '#core/numbers';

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
}

type Tolerance = Pick<ParsedDimension, 'nominal' | 'tolPlus' | 'tolMinus'>;

const EMPTY_REQUIREMENT = '0.00 ±0.10 mm';
/** For a dimension that states no tolerance of its own. */
const GENERAL_TOLERANCE = 0.1;
const LIMIT_DECIMALS = 4;
/** Two decimals further apart than this share of their size are two dimensions, not the limits of one. */
const WIDEST_LIMITS = 0.2;

/** "4X ⌀6.6" is four holes; "2 X 45°" and "10x20" are sizes. */
const COUNT = /^\d+(?:[x×]\s+|\s*[x×-]\s*(?=[⌀ØR]|Dia))/i;
const PREFIX = /^(?:[⌀ØR]|Dia\.?)/i;
const UNIT = /(?<![a-z_])(?:mm|mils?|in|um|µm|deg|°|k?Ω|µF|pF|nF|V|A)(?![a-z_])/i;

/** With a decimal point or comma; inch drawings leave out the zero before the point. */
const MAGNITUDE = String.raw`(?:\d+(?:[.,]\d+)?|(?<![a-z])\.\d+)`;
const NUMBER = `-?${MAGNITUDE}`;
/** A number may carry its unit: "25.4mm ±0.05", "45° ±0.5°". */
const ANY_UNIT = String.raw`\s*(?:[a-zµΩ°"]+\s*)?`;
const DEVIATION = String.raw`[+-]\s*${MAGNITUDE}|(?<![\d.,])0(?:[.,]0+)?(?![.,]?\d)`;
const DECIMAL = String.raw`\d*[.,]\d+`;

const FIRST_NUMBER = new RegExp(NUMBER, 'i');
const BILATERAL = new RegExp(String.raw`(${NUMBER})${ANY_UNIT}(?:±|\+\s*/?\s*-)\s*(${MAGNITUDE})\s*(%?)`, 'i');
const UNEQUAL = new RegExp(String.raw`(${NUMBER})${ANY_UNIT}(${DEVIATION})${ANY_UNIT}/?\s*(${DEVIATION})`, 'i');
const LIMITS = new RegExp(String.raw`^\s*(${DECIMAL})\s*[/-]\s*(${DECIMAL})`);

/** Not the dash of "1/4-20", "R5 - 4 places" or "M10 -6H". */
const LONE_DEVIATION = String.raw`(?:\+\s*|(?<=\s)-)${MAGNITUDE}(?=(?:mm|mils?|in|um|deg)?(?![a-z\d]|[.,]\d))`;
const ONE_SIDED = new RegExp(`(${NUMBER})${ANY_UNIT}(${LONE_DEVIATION})`, 'i');
const SINGLE_LIMIT = /(?<![a-z])(?:max|min)(?:imum)?(?![a-z])/i;
/** "3/8", "1 1/2" and "1-1/2". */
const INCH_FRACTION = /(?<![\d.,])(?:(\d+)[ -])?(\d*[13579])\/(2|4|8|16|32|64)(?![.,]?\d)/g;

/** Writes the fractions of an inch drawing as decimals. */
export const withDecimalFractions = (text: string): string =>
  text.replace(INCH_FRACTION, (written, whole: string | undefined, above: string, below: string) => {
    const fraction = Number(above) / Number(below);
    return fraction < 1 ? String(Number(whole ?? 0) + fraction) : written;
  });

const numberOf = (text: string): number => Number(text.replace(/\s/g, '').replace(',', '.'));

function bilateral(text: string): Tolerance | undefined {
  const match = BILATERAL.exec(text);
  if (!match) return undefined;
  const nominal = numberOf(match[1]);
  const stated = numberOf(match[2]);
  const tolerance = match[3] ? roundTo((Math.abs(nominal) * stated) / 100, LIMIT_DECIMALS) : stated;
  return { nominal, tolPlus: tolerance, tolMinus: tolerance };
}

/** "+0.10/-0.05", "+0.02/0", "0/-0.02", and fits such as "+0.05/+0.02". */
function unequal(text: string): Tolerance | undefined {
  const match = UNEQUAL.exec(text);
  if (!match) return undefined;
  const [nominal, ...deviations] = match.slice(1).map(numberOf);
  return { nominal, tolPlus: Math.max(...deviations) + 0, tolMinus: 0 - Math.min(...deviations) };
}

/** "9.95/10.05" and ".248-.252". */
function limits(text: string): Tolerance | undefined {
  const ends = LIMITS.exec(text)?.slice(1).map(numberOf);
  if (!ends) return undefined;
  const nominal = (ends[0] + ends[1]) / 2;
  const spread = Math.abs(ends[1] - ends[0]);
  if (spread > nominal * WIDEST_LIMITS) return undefined;
  const tolerance = roundTo(spread / 2, LIMIT_DECIMALS + 1);
  return { nominal: roundTo(nominal, LIMIT_DECIMALS + 1), tolPlus: tolerance, tolMinus: tolerance };
}

/** "10 +0.02" and "10 -0.02": the deviation that is left out is zero. */
function oneSided(text: string): Tolerance | undefined {
  const match = ONE_SIDED.exec(text);
  if (!match) return undefined;
  const [nominal, deviation] = match.slice(1).map(numberOf);
  if (Math.abs(deviation) >= Math.abs(nominal)) return undefined;
  return { nominal, tolPlus: Math.max(0, deviation), tolMinus: Math.max(0, -deviation) };
}

const firstNumber = (text: string): number => numberOf(FIRST_NUMBER.exec(text)?.[0] ?? '0');

/** "R3 MAX" allows anything down to nothing, and "12 MIN" anything larger. */
function singleLimit(text: string): Tolerance | undefined {
  const word = SINGLE_LIMIT.exec(text)?.[0].toLowerCase();
  const nominal = firstNumber(text);
  if (!word || nominal <= 0) return undefined;
  return word.startsWith('max')
    ? { nominal, tolPlus: 0, tolMinus: nominal }
    : { nominal, tolPlus: Infinity, tolMinus: 0 };
}

function untoleranced(text: string): Tolerance {
  const nominal = firstNumber(text);
  const tolerance = nominal > 0 ? GENERAL_TOLERANCE : 0;
  return { nominal, tolPlus: tolerance, tolMinus: tolerance };
}

/** Reads a drawing callout such as "4X ⌀6.6 +0.1/0" into its nominal value and limits. */
export function parseEngineeringDimension(text?: string | null): ParsedDimension {
  const raw = text?.trim() ?? '';
  // Text copied from a drawing often has a typographic minus or dash.
  const callout = raw.replace(/[−–]/g, '-').replace(COUNT, '');
  const prefix = PREFIX.exec(callout)?.[0] ?? '';
  const size = withDecimalFractions(callout.slice(prefix.length));
  const { nominal, tolPlus, tolMinus } =
    bilateral(size) ?? unequal(size) ?? limits(size) ?? oneSided(size) ?? singleLimit(size) ?? untoleranced(size);
  return {
    raw: raw || EMPTY_REQUIREMENT,
    prefix,
    nominal,
    tolPlus,
    tolMinus,
    minLimit: roundTo(nominal - tolMinus, LIMIT_DECIMALS),
    maxLimit: roundTo(nominal + tolPlus, LIMIT_DECIMALS),
    unit: UNIT.exec(callout)?.[0] ?? 'mm',
  };
}
