/** How the number that a dimension measures is found and replaced in its text. */
import { fixed, roundTo } from '#core/numbers';
import type { DimensionEntity } from '#engines/dxf';
import { isAngular, kindOf, labelOf, measuredValue, valueWithin } from '#engines/dxf/geometry/dimension';
import { MEASUREMENT_MARK } from '#engines/dxf/model/format';
import { cleanDXFText } from '#engines/dxf/text/clean';

/** A value keeps its decimals, and takes up to this many where it needs them, or as many as its style allows. */
const USUAL_DECIMALS = 2;
/** For a value that was shown as a fraction: enough for sixteenths. */
const INCH_DECIMALS = 4;
const NUMBER = /\d*[.,]\d+|\d+/g;
const DIAMETER_SIGN = /[⌀Øø∅]/;
const FRACTION_OR_FEET = /(?<![\d.,+])\d+\/\d|\d'/;
/** Between texts of a picture that show one dimension together. */
const PIECE_BREAK = '\u2028';
const LIMITS_BREAK = /^[/\u2028]$/;

/** The values that the dimension's points may stand for, the likeliest first. Its text tells which one is meant. */
export function readingsOf(dimension: DimensionEntity): number[] {
  const value = measuredValue(dimension);
  if (isAngular(dimension)) return [value, 180 - value, 360 - value];
  if (kindOf(dimension) !== 'aligned') return [value];
  // An aligned dimension may be lettered as an angle between its ends, or as a diameter from the centre to the rim.
  if (dimension.text.endsWith('°')) return [];
  return DIAMETER_SIGN.test(dimension.text) ? [value, 2 * value] : [value];
}

/** Whether the number in the text was measured by a CAD program rather than typed. */
export function isAutomatic({ definition, text }: DimensionEntity): boolean {
  if (definition?.shownText !== text) return false;
  return definition.rawText === '' || definition.rawText.includes(MEASUREMENT_MARK);
}

export const templateOf = ({ definition }: DimensionEntity): string =>
  cleanDXFText(definition?.rawText) || MEASUREMENT_MARK;

/** The measured value just as the text shows it, which may be scaled and rounded in the file's own way. */
function shownValue(dimension: DimensionEntity): string | undefined {
  return isAutomatic(dimension) ? valueWithin(dimension.text, templateOf(dimension)) : undefined;
}

/** What a typed text reads with the measured value in the place that it leaves for one. */
export function withMeasuredValue(dimension: DimensionEntity, typed: string): string {
  const template = typed || MEASUREMENT_MARK;
  if (!template.includes(MEASUREMENT_MARK)) return typed;
  const value = shownValue(dimension);
  return value ? template.replaceAll(MEASUREMENT_MARK, () => value) : labelOf({ ...dimension, text: template });
}

interface ShownNumber {
  index: number;
  digits: string;
  value: number;
  decimals: number;
}

const numbersIn = (text: string): ShownNumber[] =>
  [...text.matchAll(NUMBER)].map(({ 0: digits, index }) => ({
    index,
    digits,
    value: Number(digits.replace(',', '.')),
    decimals: digits.split(/[.,]/)[1]?.length ?? 0,
  }));

const shows = ({ value, decimals }: ShownNumber, reading: number): boolean =>
  Math.abs(value - reading) <= 0.501 * 10 ** -decimals;

function withNumber(
  { definition }: DimensionEntity,
  text: string,
  { index, digits, decimals }: ShownNumber,
  value: number,
): string {
  const most = Math.max(decimals, USUAL_DECIMALS, definition?.decimals ?? 0);
  const needed = String(roundTo(value, most)).split('.')[1]?.length ?? 0;
  const shown = fixed(value, Math.max(decimals, needed));
  const written = digits.includes(',') ? shown.replace('.', ',') : shown;
  return text.slice(0, index) + written + text.slice(index + digits.length);
}

/** The limits of a size, the upper one first: "9.5/6.5". A tolerance is far smaller, and so is the top of a fraction. */
function areLimits(text: string, numbers: readonly ShownNumber[]): boolean {
  const [upper, lower] = numbers;
  if (numbers.length !== 2 || !LIMITS_BREAK.test(text.slice(upper.index + upper.digits.length, lower.index)))
    return false;
  const isFraction = upper.decimals + lower.decimals === 0 && upper.value < lower.value;
  return !isFraction && Math.max(upper.value, lower.value) < 2 * Math.min(upper.value, lower.value);
}

/** The text, or its pieces, once the readings have gone from `before` to `after`. All but the measured number stays. */
export function revaluedTexts(
  dimension: DimensionEntity,
  pieces: readonly string[],
  before: readonly number[],
  after: readonly number[],
): string[] {
  return revalued(dimension, pieces.join(PIECE_BREAK), before, after).split(PIECE_BREAK);
}

function revalued(
  dimension: DimensionEntity,
  text: string,
  before: readonly number[],
  after: readonly number[],
): string {
  const template = isAutomatic(dimension) ? templateOf(dimension) : undefined;
  const [prefix, suffix = ''] = template?.split(MEASUREMENT_MARK) ?? [''];
  const start = text.startsWith(prefix) ? prefix.length : 0;
  const end = text.length - (text.endsWith(suffix) ? suffix.length : 0);
  const numbers = numbersIn(text).filter(({ index }) => index >= start && index < end);
  const change = after[0] - before[0];
  if (template && areLimits(text, numbers))
    return numbers.reduceRight((shown, limit) => withNumber(dimension, shown, limit, limit.value + change), text);
  if (template && FRACTION_OR_FEET.test(text) && !FRACTION_OR_FEET.test(template)) {
    const inchMark = text.includes('"') && !template.includes('"') ? '"' : '';
    return template.replace(MEASUREMENT_MARK, roundTo(after[0], INCH_DECIMALS) + inchMark);
  }
  // In "2× R2.00" the count must not be taken for the value, and M3 is the name of a thread.
  const candidates = numbers.filter(
    ({ index, digits }) => !/^\s?[x×]/i.test(text.slice(index + digits.length)) && !/\bM$/.test(text.slice(0, index)),
  );
  for (const number of candidates) {
    const meant = before.findIndex((reading) => shows(number, reading));
    if (meant >= 0) return withNumber(dimension, text, number, after[meant]);
  }
  // A measured number that is none of the readings was drawn to a scale, which is kept.
  const [scaled] = numbers;
  return template && scaled && before[0] > 0
    ? withNumber(dimension, text, scaled, (scaled.value * after[0]) / before[0])
    : text;
}
