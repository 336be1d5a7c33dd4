/** Which zeros a number leaves out: leading or trailing. "D" is a plain decimal number. */
export type ZeroMode = 'L' | 'T' | 'D';

/** Absolute or incremental. */
export type CoordType = 'A' | 'I';

/** What a caller tells the three readers. A setting holds until the file says otherwise, unless it is forced. */
export interface CAMParseOptions {
  /** A word that begins with "M" means millimetres. Goes before `defaultUnits`. */
  units?: string;
  defaultUnits?: string;
  forceUnits?: boolean;
  zeroSuppression?: ZeroMode;
  coordType?: CoordType;
  /** Digit counts for Gerber. */
  xInt?: number;
  xDec?: number;
  yInt?: number;
  yDec?: number;
  /** Digit counts for Excellon. */
  intDigits?: number;
  decDigits?: number;
  /** Excellon: whether holes are plated whose file does not say so. */
  plated?: boolean;
  /** True forces the whole number format; a record forces only the parts it names. */
  forceFormat?: boolean | Partial<ForcedFormat>;
  /** Gerber: foreign text gives an empty layer in place of an error. */
  allowEmpty?: boolean;
}

/** Goes among what a reader passes over: other tools take the sizes in one unit, and the places in the other. */
export const CONTRADICTORY_UNITS = 'both inches and millimetres stated';

interface StatesUnits<Units> {
  units: Units;
  hasExplicitUnits: boolean;
  passedOver: Set<string>;
}

/** The last statement governs the whole file. */
export function stateUnits<Units>(layer: StatesUnits<Units>, units: Units, { forceUnits }: CAMParseOptions): void {
  const isContradiction = layer.hasExplicitUnits && layer.units !== units;
  layer.hasExplicitUnits = true;
  if (forceUnits) return;
  if (isContradiction) layer.passedOver.add(CONTRADICTORY_UNITS);
  layer.units = units;
}

export interface ForcedFormat {
  zeroSuppression: boolean;
  coordType: boolean;
  digits: boolean;
}

export function forcedFormat({ forceFormat = false }: CAMParseOptions): ForcedFormat {
  if (typeof forceFormat === 'object') return { ...forcedFormat({}), ...forceFormat };
  return { zeroSuppression: forceFormat, coordType: forceFormat, digits: forceFormat };
}

export const startsMetric = ({ units, defaultUnits }: CAMParseOptions): boolean =>
  /^m/i.test(units || defaultUnits || '');

/** The digit counts assumed for a file that states none. */
export const defaultDigits = (metric: boolean): { int: number; dec: number } =>
  metric ? { int: 3, dec: 3 } : { int: 2, dec: 4 };
