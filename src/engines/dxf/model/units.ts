import { type Box, boxSpan } from '#core/geometry';

export type UnitKey = 'unitless' | 'in' | 'ft' | 'mm' | 'cm' | 'm' | 'mils' | 'um';

export interface DrawingUnit {
  /** The `$INSUNITS` value. */
  code: number;
  name: string;
  /** Drawing units per PDF point. */
  ptFactor: number;
  toMM: number;
  toMils: number;
}

export const UNITS: Readonly<Record<UnitKey, DrawingUnit>> = {
  unitless: { code: 0, name: 'Unitless', ptFactor: 1, toMM: 1, toMils: 39.3700787 },
  in: { code: 1, name: 'Inches', ptFactor: 1 / 72, toMM: 25.4, toMils: 1000 },
  ft: { code: 2, name: 'Feet', ptFactor: 1 / 864, toMM: 304.8, toMils: 12000 },
  mm: { code: 4, name: 'Millimeters', ptFactor: 25.4 / 72, toMM: 1, toMils: 39.3700787 },
  cm: { code: 5, name: 'Centimeters', ptFactor: 2.54 / 72, toMM: 10, toMils: 393.700787 },
  m: { code: 6, name: 'Meters', ptFactor: 0.0254 / 72, toMM: 1000, toMils: 39370.0787 },
  mils: { code: 9, name: 'Mils', ptFactor: 1000 / 72, toMM: 0.0254, toMils: 1 },
  um: { code: 13, name: 'Microns (IPC Metric)', ptFactor: 25400 / 72, toMM: 0.001, toMils: 0.03937 },
};

/** Lengths in a larger unit need more decimals to be as exact as millimetres with `decimals`: 1/8 in is 0.125 in. */
export const decimalsFor = (millimetresPerUnit: number, decimals: number): number =>
  decimals + Math.max(0, Math.ceil(Math.log10(millimetresPerUnit)));

/** A length in millimetres, in a drawing's own unit. */
export const fromMillimetres = (length: number, unit: UnitKey): number => length / UNITS[unit].toMM;

export const isUnitKey = (key: string): key is UnitKey => Object.hasOwn(UNITS, key);

/** Code 10 means yards elsewhere, but drawings in mils have been stored with it. */
export const INSUNITS_CODE_MAP: Readonly<Partial<Record<number, UnitKey>>> = {
  0: 'unitless',
  1: 'in',
  2: 'ft',
  4: 'mm',
  5: 'cm',
  6: 'm',
  9: 'mils',
  10: 'mils',
  13: 'um',
};

/** Drawing scales: the factor from page measures to drawing measures. */
export const PRESETS: Readonly<Record<string, number>> = {
  '1:1': 1,
  '1:2': 2,
  '1:5': 5,
  '1:10': 10,
  '1:20': 20,
  '1:50': 50,
  '1:100': 100,
  '1:1000': 1000,
};

interface Measured {
  header: ReadonlyMap<string, string>;
  insunitsCode: number;
}

/** The unit code a drawing states; 0 when its unit is only our guess. */
export const declaredUnitCode = (drawing: Measured): number =>
  drawing.header.get('$INSUNITS') ? drawing.insunitsCode : 0;

function declaredUnit(drawing: Measured): UnitKey | undefined {
  const key = INSUNITS_CODE_MAP[declaredUnitCode(drawing)];
  return key === 'unitless' ? undefined : key;
}

/** As the user is told: "no unit", "Inches", or the bare code of a unit that drawings are not brought into. */
function describeDeclaredUnit(drawing: Measured): string {
  const code = declaredUnitCode(drawing);
  const unit = Object.values(UNITS).find((candidate) => candidate.code === code);
  if (code === 0) return 'no unit';
  return unit?.name ?? `unit code ${code}`;
}

/**
 * The units of two revisions that differ although nothing was converted: one of them is not known, or the numbers stayed
 * as they were. The same numbers are then another size.
 */
export function changedUnits(
  revA: Measured & { bounds: Box },
  revB: Measured & { bounds: Box },
): [string, string] | undefined {
  if (declaredUnitCode(revA) === declaredUnitCode(revB)) return undefined;
  const ratio = unitRatio(revA, revB);
  const growth = Math.log(boxSpan(revB.bounds) / boxSpan(revA.bounds));
  const keptItsNumbers = ratio === 1 || Math.abs(growth) < Math.abs(growth + Math.log(ratio));
  return keptItsNumbers ? [describeDeclaredUnit(revA), describeDeclaredUnit(revB)] : undefined;
}

/** The factor that brings Rev B's lengths into Rev A's unit. A guessed or unknown unit never rescales a drawing. */
export function unitRatio(revA: Measured, revB: Measured): number {
  const unitA = declaredUnit(revA);
  const unitB = declaredUnit(revB);
  return unitA && unitB ? UNITS[unitB].toMM / UNITS[unitA].toMM : 1;
}

/**
 * The unit in which drawings are compared, Rev A first: the first that is declared, since a drawing without one is
 * taken to be in the other's. Of two guesses the larger holds, in which a given length is the smaller number.
 */
export function comparisonUnit(drawings: readonly (Measured & { unitName: UnitKey })[]): UnitKey {
  const guesses = drawings.map(({ unitName }) => unitName).sort((p, q) => UNITS[q].toMM - UNITS[p].toMM);
  return drawings.map(declaredUnit).find(Boolean) ?? guesses.at(0) ?? 'mm';
}

/** The largest sheets measure a little less. */
const LONGEST_INCH_SHEET = 50;

/** Nothing states their unit, as in any R12 file, and they are small enough to have been drawn in inches. */
export const mayBeInInches = (drawings: readonly (Measured & { bounds: Box })[]): boolean =>
  drawings.length > 0 &&
  !drawings.some(declaredUnit) &&
  drawings.every(({ bounds }) => boxSpan(bounds) <= LONGEST_INCH_SHEET);
