/** Keeps the calibrator at the scale of the page on screen: the drawing's own, until the user calibrates. */
import { determinant } from '#core/matrix';
import { MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import type { LengthUnit } from '#engines/measure';
import {
  compareEdited,
  documentsChanged,
  drawingFit,
  getEffectiveDpi,
  painted,
  scaleChanged,
  sheetScaleProviders,
} from '#features/compare';
import { showToastNext } from '#ui/toast';
import { setUnitSystem, unitSystem, unitSystemChanged } from '#ui/unit-system';
import type { CompareAnnotation } from '../records/annotation';
import { rewriteAnnotations } from '../records/edits';
import { shownDpi, shownPageNumber } from '../sheet';
import { QV_MEASURE } from '../state';
import { withLengthLabel } from './labels';

export const UNITS_PER_INCH: Record<LengthUnit, number> = {
  in: 1,
  mils: MILS_PER_INCH,
  mm: MM_PER_INCH,
  um: MM_PER_INCH * 1000,
};

const { calibrator } = QV_MEASURE;

let calibrationCount = 0;

/** Changes whenever a calibration is made or dropped. */
export const calibrationRevision = (): number => calibrationCount;

export const systemUnit = (): LengthUnit => (unitSystem() === 'metric' ? 'mm' : 'mils');

/** How large CAD drawings are fitted onto the page; the mean of both slots, so that a swap does not change it. */
function fitScale(): number | undefined {
  const fits = (['A', 'B'] as const)
    .map((slot) => drawingFit(shownPageNumber(), slot))
    .filter((fit) => fit !== undefined);
  const areas = fits.map((fit) => Math.abs(determinant(fit)));
  return areas.length > 0 ? areas.reduce((product, area) => product * area) ** (0.5 / areas.length) : undefined;
}

let knownFitScale: number | undefined;

export function syncNativeCalibratorScale(): void {
  const dpi = shownDpi();
  const fit = fitScale();
  const growth = fit && knownFitScale ? fit / knownFitScale : 1;
  knownFitScale = fit;
  calibrator.pxPerUnit = calibrator.calibrated
    ? calibrator.pxPerUnitAt(dpi) * growth
    : getEffectiveDpi(dpi) / UNITS_PER_INCH[calibrator.unit];
  calibrator.dpi = dpi;
}

/** A circle keeps the unit it was measured in, and is labelled anew only for another scale. */
export const relabelled = (annotation: CompareAnnotation, scaleDiffers: boolean): CompareAnnotation =>
  annotation.kind === 'rad3' && !scaleDiffers ? annotation : withLengthLabel(annotation, calibrator);

export function reformatAllMeasurementAnnotations(scaleDiffers = false): void {
  rewriteAnnotations((annotation) => relabelled(annotation, scaleDiffers));
}

/** Tells everything that shows a length that the calibrator has been set or cleared. */
export function announceCalibration(): void {
  calibrationCount++;
  if (!calibrator.calibrated) calibrator.unit = systemUnit();
  syncNativeCalibratorScale();
  calibrator.save();
  scaleChanged.emit();
}

/** `pixels` is a length on a raster of `dpi`. Answers false for a length that is not above zero. */
export function calibrate(pixels: number, realDistance: number, unit: LengthUnit, dpi: number): boolean {
  if (!calibrator.setCalibration(pixels, realDistance, unit, dpi)) return false;
  setUnitSystem(unit, true, true);
  announceCalibration();
  reformatAllMeasurementAnnotations(true);
  compareEdited.emit();
  return true;
}

export function resetCalibration(): void {
  calibrator.calibrated = false;
  announceCalibration();
  reformatAllMeasurementAnnotations(true);
}

function endCalibration(): void {
  resetCalibration();
  // What else the change of drawings brought about is told first.
  setTimeout(() => showToastNext('The calibration ended with its drawing: lengths read at the native scale.'));
}

function followUnitSystem({ preserveCalUnit }: { preserveCalUnit: boolean }): void {
  if (!(calibrator.calibrated && preserveCalUnit)) {
    calibrator.pxPerUnit *= UNITS_PER_INCH[calibrator.unit] / UNITS_PER_INCH[systemUnit()];
    calibrator.unit = systemUnit();
  }
  syncNativeCalibratorScale();
  reformatAllMeasurementAnnotations();
}

export function initCalibration(): void {
  calibrator.unit = systemUnit();
  syncNativeCalibratorScale();
  sheetScaleProviders.add({
    kind: 'calibration',
    pixelsPerInch: (dpi) =>
      calibrator.calibrated ? calibrator.pxPerUnitAt(dpi) * UNITS_PER_INCH[calibrator.unit] : undefined,
  });
  painted.on(syncNativeCalibratorScale);
  scaleChanged.on(syncNativeCalibratorScale);
  unitSystemChanged.on(followUnitSystem);
  documentsChanged.on(({ endsScale }) => {
    if (endsScale && calibrator.calibrated) endCalibration();
  });
}
