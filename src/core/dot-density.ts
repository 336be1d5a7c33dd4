import { MM_PER_INCH } from './numbers';

const UNITS_PER_INCH = { inch: 1, centimetre: MM_PER_INCH / 10, metre: MM_PER_INCH / 1000 };

/** How many dots there are to a unit, across and down. */
export interface DotDensity {
  unit: keyof typeof UNITS_PER_INCH;
  x: number;
  y: number;
}

const UNEVEN_SHARE = 0.01;

/** Metric files hold whole numbers, so that 300 dots to the inch become 118 to the centimetre. */
function roundest(dots: number, unitsPerInch: number): number {
  const exact = dots * unitsPerInch;
  if (unitsPerInch === 1) return exact;
  const near = [50, 1].map((step) => step * Math.round(exact / step));
  return near.find((round) => Math.abs(round - exact) <= unitsPerInch / 2) ?? exact;
}

/** Nothing where the dots are not square. */
export function dotsPerInch({ unit, x, y }: DotDensity): number | undefined {
  if (Math.abs(x - y) > UNEVEN_SHARE * Math.max(x, y)) return undefined;
  return roundest(x, UNITS_PER_INCH[unit]);
}
