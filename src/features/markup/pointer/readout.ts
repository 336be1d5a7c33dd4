/*
 * Builds the footer's text from the position, the zoom and the state of snapping. A calibrated
 * drawing is read through its calibrator; otherwise pixels are converted by the effective dpi and
 * shown in both mils and millimetres.
 */
import type { Point } from '#core/geometry';
import { fixed, MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { CMP, getEffectiveDpi } from '#features/compare';
import { unitSystem } from '#ui/unit-system';
import { QV_MEASURE } from '../state';
import { hasNothingToSnapTo } from './cursor';

const MILS = { name: 'mil', perInch: MILS_PER_INCH, decimals: 1 };
const MILLIMETRES = { name: 'mm', perInch: MM_PER_INCH, decimals: 2 };

function nativePosition({ x, y }: Point, dpi: number): string {
  // The unit system decides which unit leads, and the other follows in brackets.
  const [main, other] = unitSystem() === 'english' ? [MILS, MILLIMETRES] : [MILLIMETRES, MILS];
  // At an effective 300 dpi, 300 pixels are one inch, which reads as 1000 mil or 25.4 mm.
  const read = (pixels: number, unit: typeof MILS) =>
    fixed((pixels / getEffectiveDpi(dpi)) * unit.perInch, unit.decimals);
  const inOtherUnit = `${read(x, other)}, ${read(y, other)} ${other.name}`;
  return `X: ${read(x, main)} ${main.name}, Y: ${read(y, main)} ${main.name} (${inOtherUnit})`;
}

/** The footer's line for the pointer at a raster point, or for the feature that it has snapped to. */
export function positionText(pointer: Point, dpi: number): string {
  const { calibrator, currentSnap } = QV_MEASURE;
  const point = currentSnap ?? pointer;
  const position = calibrator.calibrated
    ? `X: ${calibrator.formatDistance(point.x, dpi)}, Y: ${calibrator.formatDistance(point.y, dpi)}`
    : nativePosition(point, dpi);
  // A snap names its feature in capitals. Without one, a note appears only if snapping is on and
  // finds no features at all; otherwise the line ends after the zoom.
  const feature = currentSnap?.type?.toUpperCase() ?? (hasNothingToSnapTo() ? 'nothing to snap to here' : '');
  return `${position} · ${Math.round(CMP.view.k * 100)}%${feature && ` [OSNAP: ${feature}]`}`;
}
