import { distance, type Point, pathLength, signedArea } from '#core/geometry';
import { fixed, MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { calc3PointAngle, calc3PointCircle } from '#engines/measure';
import { endOf, pointsOf, startOf } from './geometry';
import type { Measurement } from './types';

/** How lengths on the page are told to the user. */
export interface MeasureScale {
  /** Page points per real inch. */
  readonly pointsPerInch: number;
  /** Mils and square inches come first, else millimetres. */
  readonly english: boolean;
}

export const inMils = (length: number, scale: MeasureScale): number => (length * MILS_PER_INCH) / scale.pointsPerInch;
export const inMm = (length: number, scale: MeasureScale): number => (length * MM_PER_INCH) / scale.pointsPerInch;

export function distanceLabel(length: number, scale: MeasureScale): string {
  const mils = `${fixed(inMils(length, scale), 1)} mil`;
  const mm = `${fixed(inMm(length, scale), 2)} mm`;
  return scale.english ? `${mils} (${mm})` : `${mm} (${mils})`;
}

export function areaLabel(outline: readonly Point[], scale: MeasureScale): string {
  const squareInches = Math.abs(signedArea(outline)) / scale.pointsPerInch ** 2;
  const english = `${fixed(squareInches, 3)} in²`;
  const metric = `${fixed(squareInches * MM_PER_INCH ** 2, 1)} mm²`;
  const perimeter = pathLength(outline, true);
  return scale.english
    ? `Area: ${english} (${metric}) · P: ${fixed(inMils(perimeter, scale), 0)} mil`
    : `Area: ${metric} (${english}) · P: ${fixed(inMm(perimeter, scale), 1)} mm`;
}

export function circleLabel(radius: number, scale: MeasureScale): string {
  return scale.english
    ? `⌀${fixed(inMils(2 * radius, scale), 1)} mil (R${fixed(inMils(radius, scale), 1)})`
    : `⌀${fixed(inMm(2 * radius, scale), 2)} mm (R${fixed(inMm(radius, scale), 2)})`;
}

/** What a finished measurement says. */
export function measuredValue(measurement: Measurement, scale: MeasureScale): string | undefined {
  if (measurement.t === 'meas') return distanceLabel(distance(startOf(measurement), endOf(measurement)), scale);
  const points = pointsOf(measurement);
  if (points.length < 3) return undefined;
  if (measurement.t === 'area') return areaLabel(points, scale);
  if (measurement.t === 'angle') return `${fixed(calc3PointAngle(...points).degrees, 2)}°`;
  const { r, valid } = calc3PointCircle(...points);
  return valid ? circleLabel(r, scale) : undefined;
}
