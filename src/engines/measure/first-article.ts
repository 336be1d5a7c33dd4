import { csvQuoted, csvRows } from '#core/csv';
import { inDecimals, isKnownUnit } from './callout-units';
import { mayBeThousands, measuredValue, type ParsedDimension, parseEngineeringDimension } from './dimension-parser';

export type Disposition = 'PASS' | 'FAIL' | 'PENDING';

/** One inspected characteristic of a drawing. */
export interface FAIBalloon extends Omit<ParsedDimension, 'raw' | 'prefix' | 'writtenUnit'> {
  charNo: number;
  page: number;
  zone: string;
  x: number;
  y: number;
  requirement: string;
  /** The measured value as it was typed. */
  actual: string;
  status: Disposition;
}

const CSV_HEADER = [
  'Char_No',
  'Page',
  'Ref_Zone',
  'X',
  'Y',
  'Requirement_Text',
  'Nominal',
  'Tol_Plus',
  'Tol_Minus',
  'Min_Limit',
  'Max_Limit',
  'Units',
  'Actual_Measured',
  'Disposition',
];

/** A "MIN" has no upper limit, and those cells stay empty. */
const ifBounded = (value: number): number | null => (Number.isFinite(value) ? value : null);

/** "TBD" has no size, and of "10,000" only the engineer can tell how large it is. */
const nominalCell = ({ requirement, nominal }: FAIBalloon): number | null =>
  mayBeThousands(requirement) || !/\d/.test(requirement) ? null : nominal;

/** Limits that are only a guess are not printed. */
const limitCells = ({ tolPlus, tolMinus, minLimit, maxLimit, isUnderstood }: FAIBalloon): (number | null)[] =>
  [tolPlus, tolMinus, minLimit, maxLimit].map((value) => (isUnderstood ? ifBounded(value) : null));

/** As in "10.05 NG" or "10.05 *", which is a decision of its own. */
const bearsRemark = (actual: string, { writtenUnit }: ParsedDimension): boolean =>
  (inDecimals(actual).match(/\p{L}+|[^\p{L}\d\s.,+°'"⌀-]/gu) ?? []).some(
    (word) => !isKnownUnit(word) && word !== writtenUnit && !/^[eR]$/i.test(word),
  );

function dispositionOf(actual: string, dimension: ParsedDimension): Disposition {
  const { minLimit, maxLimit, isUnderstood } = dimension;
  const value = measuredValue(actual, dimension);
  if (value === undefined || !isUnderstood) return 'PENDING';
  if (value < minLimit || value > maxLimit) return 'FAIL';
  return bearsRemark(actual, dimension) ? 'PENDING' : 'PASS';
}

/** The balloons of a first-article inspection. A number is never used twice. */
export class FAIManager {
  items: FAIBalloon[] = [];
  nextBalloon = 1;

  addBalloon(x: number, y: number, page = 1, requirement = '25.40 ±0.05 mm', zone = 'B2', actual = ''): FAIBalloon {
    const dimension = parseEngineeringDimension(requirement);
    const { raw, nominal, tolPlus, tolMinus, minLimit, maxLimit, unit, isUnderstood } = dimension;
    const balloon: FAIBalloon = {
      charNo: this.nextBalloon++,
      page,
      zone,
      x: Math.round(x),
      y: Math.round(y),
      requirement: raw,
      nominal,
      tolPlus,
      tolMinus,
      minLimit,
      maxLimit,
      unit,
      isUnderstood,
      actual,
      status: dispositionOf(actual, dimension),
    };
    this.items.push(balloon);
    return balloon;
  }

  clear(): void {
    this.items = [];
    this.nextBalloon = 1;
  }

  /** The schedule in the manner of AS9102 Form 3, without the byte-order mark that a saved file needs. */
  toAS9102CSV(): string {
    const rows = this.items.map((balloon) => [
      balloon.charNo,
      balloon.page,
      csvQuoted(balloon.zone),
      balloon.x,
      balloon.y,
      csvQuoted(balloon.requirement),
      nominalCell(balloon),
      ...limitCells(balloon),
      balloon.unit,
      csvQuoted(balloon.actual),
      csvQuoted(balloon.status),
    ]);
    return csvRows([CSV_HEADER, ...rows], '\n');
  }
}
