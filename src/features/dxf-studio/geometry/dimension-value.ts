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
const FRACTION_OR_FEET = /\d\/\d|\d'/;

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

/** The measured value just as the text shows it, which may be scaled and rounded in the file's own way. */
function shownValue(dimension: DimensionEntity): string | undefined {
  const { text, definition } = dimension;
  return isAutomatic(dimension) ? valueWithin(text, cleanDXFText(definition?.rawText) || MEASUREMENT_MARK) : undefined;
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
  { text, definition }: DimensionEntity,
  { index, digits, decimals }: ShownNumber,
  value: number,
): string {
  const most = Math.max(decimals, USUAL_DECIMALS, definition?.decimals ?? 0);
  const needed = String(roundTo(value, most)).split('.')[1]?.length ?? 0;
  const shown = fixed(value, Math.max(decimals, needed));
  const written = digits.includes(',') ? shown.replace('.', ',') : shown;
  return text.slice(0, index) + written + text.slice(index + digits.length);
}

/** The text once the readings have gone from `before` to `after`. Whatever is not the measured number stays. */
export function revaluedText(dimension: DimensionEntity, before: number[], after: number[]): string {
  const { text, definition } = dimension;
  const template = isAutomatic(dimension) ? cleanDXFText(definition?.rawText) || MEASUREMENT_MARK : undefined;
  if (template && FRACTION_OR_FEET.test(text) && !FRACTION_OR_FEET.test(template)) {
    const inchMark = text.includes('"') && !template.includes('"') ? '"' : '';
    return template.replace(MEASUREMENT_MARK, roundTo(after[0], INCH_DECIMALS) + inchMark);
  }
  const prefix = template?.split(MEASUREMENT_MARK)[0] ?? '';
  const numbers = numbersIn(text).filter(({ index }) => !text.startsWith(prefix) || index >= prefix.length);
  // In "2× R2.00" the count must not be taken for the value, and M3 is the name of a thread.
  const candidates = numbers.filter(
    ({ index, digits }) => !/^\s?[x×]/i.test(text.slice(index + digits.length)) && !/\bM$/.test(text.slice(0, index)),
  );
  for (const number of candidates) {
    const meant = before.findIndex((reading) => shows(number, reading));
    if (meant >= 0) return withNumber(dimension, number, after[meant]);
  }
  // A measured number that is none of the readings was drawn to a scale, which is kept.
  const [scaled] = numbers;
  return template && scaled && before[0] > 0
    ? withNumber(dimension, scaled, (scaled.value * after[0]) / before[0])
    : text;
}
