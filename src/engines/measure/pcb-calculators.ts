import { roundTo } from '#core/numbers';

/** A number, or the text of a field that should hold one. */
type Entry = number | string;

export interface ImpedanceParams {
  /** "stripline"; anything else is a microstrip. */
  mode?: string;
  traceWidthMils?: Entry;
  traceThicknessOz?: Entry;
  dielectricHeightMils?: Entry;
  /** Relative permittivity. */
  er?: Entry;
}

export interface ImpedanceResult {
  z0Ohms: number;
  delayPsPerIn: number;
  traceThicknessMils: number;
}

export interface CurrentParams {
  traceWidthMils?: Entry;
  traceThicknessOz?: Entry;
  tempRiseC?: Entry;
  isInternal?: boolean;
  lengthInches?: Entry;
}

export interface CurrentResult {
  maxCurrentAmps: number;
  areaSqMils: number;
  resistanceMilliohms: number;
}

const COPPER_MILS_PER_OUNCE = 1.37;
/** At 25 °C, in micro-ohm inches. */
const COPPER_RESISTIVITY = 0.6787;
/** Light's time for an inch, in picoseconds. */
const FREE_SPACE_DELAY = 84.72;
/** The formulas turn negative for very wide traces. */
const LEAST_IMPEDANCE = 5;

const numberOr = (entry: Entry | undefined, fallback: number, least = -Infinity): number =>
  Math.max(least, Number(entry) || fallback);

const copperMils = (ounces: Entry | undefined): number => Math.max(0.1, numberOr(ounces, 1) * COPPER_MILS_PER_OUNCE);

/** Characteristic impedance and propagation delay by the formulas of IPC-2141. */
export function calcIPC2141Impedance(params: ImpedanceParams = {}): ImpedanceResult {
  const width = numberOr(params.traceWidthMils, 6, 0.5);
  const thickness = copperMils(params.traceThicknessOz);
  const height = numberOr(params.dielectricHeightMils, 4.5, 0.5);
  const er = numberOr(params.er, 4.2, 1);
  const conductor = 0.8 * width + thickness;
  const isStripline = params.mode === 'stripline';
  const impedance = isStripline
    ? (60 / Math.sqrt(er)) * Math.log((4 * (2 * height + thickness)) / (0.67 * Math.PI * conductor))
    : (87 / Math.sqrt(er + 1.41)) * Math.log((5.98 * height) / conductor);
  const effectiveEr = isStripline ? er : 0.475 * er + 0.67;
  return {
    z0Ohms: roundTo(Math.max(LEAST_IMPEDANCE, impedance), 2),
    delayPsPerIn: roundTo(FREE_SPACE_DELAY * Math.sqrt(effectiveEr), 1),
    traceThicknessMils: roundTo(thickness, 2),
  };
}

/** The current that warms a trace by the allowed rise, and the trace's resistance. */
export function calcIPC2152Current(params: CurrentParams = {}): CurrentResult {
  const area = numberOr(params.traceWidthMils, 10, 0.5) * copperMils(params.traceThicknessOz);
  const rise = numberOr(params.tempRiseC, 20, 1);
  const layerFactor = params.isInternal ? 0.024 : 0.048;
  return {
    maxCurrentAmps: roundTo(layerFactor * rise ** 0.44 * area ** 0.725, 2),
    areaSqMils: roundTo(area, 1),
    resistanceMilliohms: roundTo((COPPER_RESISTIVITY / area) * numberOr(params.lengthInches, 1) * 1000, 2),
  };
}
