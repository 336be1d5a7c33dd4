/** What a dimension measures, and how that number is found and replaced in its text. */
import { distance, type Point, toDegrees } from '#core/geometry';
import { fixed, roundTo } from '#core/numbers';
import type { DimensionEntity } from '#engines/dxf';
import { type DimensionKind, dimensionKind } from '#engines/dxf/model/format';
import { cleanDXFText } from '#engines/dxf/text/clean';
import { cross, dot, endOf, ORIGIN, pointOf, polarPoint, startOf, vectorTo } from './points';

const MEASUREMENT_MARK = '<>';
/** The bit of an ordinate dimension's flags that says it measures x. */
const MEASURES_X = 64;
/** A value keeps its decimals; one that had none takes up to this many where it needs them. */
const USUAL_DECIMALS = 2;
/** For a value that was shown as a fraction: enough for sixteenths. */
const INCH_DECIMALS = 4;
const NUMBER = /\d*[.,]\d+|\d+/g;
const DIAMETER_SIGN = /[⌀Øø∅]/;
const FRACTION_OR_FEET = /\d\/\d|\d'/;

export const kindOf = ({ definition }: DimensionEntity): DimensionKind =>
  definition ? dimensionKind(definition.flags) : 'aligned';

export const isAngular = (dimension: DimensionEntity): boolean => kindOf(dimension).startsWith('angular');

function angleReadings(first: Point, second: Point): number[] {
  const angle = toDegrees(Math.abs(Math.atan2(cross(first, second), dot(first, second))));
  return [angle, 180 - angle, 360 - angle];
}

/** The values that the dimension's points may stand for, the likeliest first. Its text tells which one is meant. */
export function readingsOf(dimension: DimensionEntity): number[] {
  const { definition, text } = dimension;
  const start = startOf(dimension);
  const end = endOf(dimension);
  const kind = kindOf(dimension);
  if (!definition || kind === 'aligned') {
    if (text.endsWith('°')) return [];
    // A diameter drawn here runs from the centre to the rim.
    const length = distance(start, end);
    return DIAMETER_SIGN.test(text) ? [length, 2 * length] : [length];
  }
  const linePoint = pointOf(definition.linePoint);
  const curvePoint = pointOf(definition.curvePoint);
  switch (kind) {
    case 'rotated':
      return [Math.abs(dot(vectorTo(start, end), polarPoint(ORIGIN, 1, dimension.rotation ?? 0)))];
    case 'radius':
    case 'diameter':
      return [distance(start, curvePoint)];
    case 'angular':
      return angleReadings(vectorTo(start, end), vectorTo(curvePoint, linePoint));
    case 'angular3Point':
      return angleReadings(vectorTo(curvePoint, start), vectorTo(curvePoint, end));
    case 'ordinate':
      return [Math.abs(definition.flags & MEASURES_X ? start.x - linePoint.x : start.y - linePoint.y)];
  }
}

/** Whether the number in the text was measured by a CAD program rather than typed. */
export function isAutomatic({ definition, text }: DimensionEntity): boolean {
  if (definition?.shownText !== text) return false;
  return definition.rawText === '' || definition.rawText.includes(MEASUREMENT_MARK);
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

function withNumber(text: string, { index, digits, decimals }: ShownNumber, value: number): string {
  const shown = decimals > 0 ? fixed(value, decimals) : String(roundTo(value, USUAL_DECIMALS));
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
  // In "2× R2.00" the count must not be taken for the value.
  const candidates = numbers.filter(({ index, digits }) => !/^\s?[x×]/i.test(text.slice(index + digits.length)));
  for (const number of candidates) {
    const meant = before.findIndex((reading) => shows(number, reading));
    if (meant >= 0) return withNumber(text, number, after[meant]);
  }
  // A measured number that is none of the readings was drawn to a scale, which is kept.
  const [scaled] = numbers;
  return template && scaled && before[0] > 0 ? withNumber(text, scaled, (scaled.value * after[0]) / before[0]) : text;
}
