/** Brings the numbers of a callout into one unit, so that they can be added and compared. */

/** With a decimal point or comma; inch drawings leave out the zero before the point. */
export const MAGNITUDE = String.raw`(?:\d+(?:[.,]\d+)?|(?<![a-z])\.\d+)`;
export const UNIT_WORD = '[a-zµΩ°"]+';
/** Words that may stand beside a size without changing it. */
export const REMARK =
  '(?:thru|through|all|typ(?:ical)?|deep|depth|dp|dia(?:meter)?|thk|thick|wide|long|high|holes?|places|plcs?|pls?|x)';

const CONVERTED_DECIMALS = 9;

/** The units of each kind of quantity, in small letters, by their sizes. */
const KINDS: readonly Readonly<Partial<Record<string, number>>>[] = [
  {
    mm: 1,
    cm: 10,
    µm: 0.001,
    um: 0.001,
    in: 25.4,
    '"': 25.4,
    mil: 0.0254,
    mils: 0.0254,
    µin: 25.4e-6,
    uin: 25.4e-6,
  },
  { '°': 1, deg: 1 },
  { ω: 1, kω: 1e3 },
  { pf: 1, nf: 1e3, µf: 1e6, uf: 1e6 },
  { mv: 1, v: 1e3 },
  { ma: 1, a: 1e3 },
];

const NO_UNIT = new RegExp(`^(?:${REMARK}|m(?:ax|in)(?:imum)?)$`, 'i');
const QUANTITY = new RegExp(String.raw`(${MAGNITUDE})\s*(${UNIT_WORD})`, 'gi');
const ANY_NUMBER = new RegExp(String.raw`(${MAGNITUDE})\s*(${UNIT_WORD}|')?`, 'gi');
/** The first of two deviations, where only the second has a unit: "-6/-17 µm". */
const FIRST_OF_PAIR = new RegExp(
  String.raw`[+-]\s*${MAGNITUDE}(?![.,]?\d)(?=\s*/?\s*[+-]?\s*${MAGNITUDE}\s*(${UNIT_WORD}|'))`,
  'gi',
);

/** "3/8", "1 1/2" and "1-1/2". */
const INCH_FRACTION = /(?<![\d.,])(?:(\d+)[ -])?(\d*[13579])\/(2|4|8|16|32|64)(?![.,]?\d)/g;
const DEGREES = String.raw`(${MAGNITUDE})\s*(?:°|deg(?![a-z]))`;
const ANGLE = new RegExp(DEGREES, 'i');
/** `45°30'15"`, or any of its parts. */
const SEXAGESIMAL = new RegExp(
  String.raw`(?=\.?\d)(?:${DEGREES}\s*)?(?:(${MAGNITUDE})\s*'\s*)?(?:(${MAGNITUDE})\s*")?`,
  'gi',
);

/** With another mark for the decimals, as in "1.234,5" and "1,234.5", there is no doubt what is grouped. Not "1.250,2 places". */
const GROUPED =
  /(?<![\d.,])([1-9]\d{0,2}([.,'\u00a0\u2009\u202f])\d{3}(?:\2\d{3})*)(?!\2)[.,](\d+)(?![.,]?\d|\s*(?:[x×](?!\s*\.?\d)|pl|holes))/gi;

export const numberOf = (text: string): number => Number(text.replace(/\s/g, '').replace(',', '.'));

const written = (value: number): string => value.toFixed(CONVERTED_DECIMALS);

/** One spelling for each sign and unit that text from a drawing has several of. */
const withPlainSigns = (text: string): string =>
  text
    .replace(/(?<=(\d?))[¼½¾⅛⅜⅝⅞]/g, (fraction, whole: string) => (whole && ' ') + fraction.normalize('NFKD'))
    .replace(/⁄/g, '/')
    // "0.750 in. ± 0.005"
    .replace(/(?<=[a-z])\.(?!\d)/gi, '')
    .replace(/[\u2010-\u2015−﹣－]/g, '-')
    .replace(/[﹢＋]/g, '+')
    .replace(/[′’]/g, "'")
    .replace(/[″”]|''/g, '"')
    .replace(/[º˚]/g, '°')
    .replace(/\u03bc/g, 'µ')
    .replace(/(?<![a-z])inch(?:es)?(?![a-z])/gi, 'in')
    .replace(GROUPED, (_, thousands: string, _mark, decimals: string) => `${thousands.replace(/\D/g, '')}.${decimals}`);

const withDecimalFractions = (text: string, unit = ''): string =>
  text.replace(INCH_FRACTION, (all, whole: string | undefined, above: string, below: string) => {
    const fraction = Number(above) / Number(below);
    return fraction < 1 ? `${Number(whole ?? 0) + fraction}${unit}` : all;
  });

/** Only beside degrees are the marks minutes and seconds; elsewhere they are feet and inches. */
const withDecimalDegrees = (text: string): string =>
  ANGLE.test(text)
    ? text.replace(SEXAGESIMAL, (all, degrees = '0', minutes = '', seconds = '') =>
        minutes || seconds
          ? `${written(numberOf(degrees) + numberOf(minutes) / 60 + numberOf(seconds) / 3600)}° `
          : all,
      )
    : text;

/** Fractions, minutes and seconds as decimals. */
export const inDecimals = (text: string): string => withDecimalDegrees(withDecimalFractions(withPlainSigns(text)));

/** The first unit that follows a number. */
export const statedUnit = (text: string): string | undefined =>
  [...text.matchAll(QUANTITY)].map(([, , word]) => word).find((word) => !NO_UNIT.test(word));

export const isKnownUnit = (word: string): boolean => KINDS.some((kind) => Object.hasOwn(kind, word.toLowerCase()));

/** How many of `to` one `from` is; nothing for units that are unknown or do not measure the same. */
export function unitFactor(from: string, to: string): number | undefined {
  const [source, target] = [from.toLowerCase(), to.toLowerCase()];
  if (source === target) return 1;
  return KINDS.map((kind) => (kind[source] ?? NaN) / (kind[target] ?? NaN)).find(Number.isFinite);
}

/** In "12 mm +6 µm/-17" nothing tells which of the two units the last number has. */
function leavesUnitOpen(text: string): boolean {
  const numbers = [...text.matchAll(ANY_NUMBER)].filter(([, , word = '']) => !NO_UNIT.test(word));
  const units = new Set(numbers.flatMap(([, , word]) => word?.toLowerCase() ?? []));
  return units.size > 1 && numbers.some(([, magnitude, word]) => !word && numberOf(magnitude) !== 0);
}

/** Every number as a decimal in the first unit that the text states; nothing when one cannot be converted. */
export function inOneUnit(callout: string): string | undefined {
  const plain = withPlainSigns(callout);
  const stated = withDecimalFractions(plain, statedUnit(plain) ? '' : '"').replace(
    FIRST_OF_PAIR,
    (first: string, word: string) => (NO_UNIT.test(word) ? first : first + word),
  );
  if (leavesUnitOpen(stated)) return undefined;
  const text = withDecimalDegrees(stated);
  const unit = statedUnit(text) ?? '';
  let isConverted = true;
  const converted = text.replace(QUANTITY, (all, magnitude: string, word: string) => {
    const factor = NO_UNIT.test(word) ? 1 : unitFactor(word, unit);
    isConverted &&= factor !== undefined;
    return factor === undefined || factor === 1 ? all : `${written(numberOf(magnitude) * factor)} ${unit}`;
  });
  return isConverted ? converted : undefined;
}
