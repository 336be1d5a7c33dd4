import { fixed, MM_PER_INCH, roundTo } from '#core/numbers';
import { setCompareStatus } from '#features/compare';
import { dialog } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import { shownDpi } from '../sheet';
import { QV_MEASURE } from '../state';
import { calibrate, resetCalibration, systemUnit, UNITS_PER_INCH } from './calibration';

const UNIT_CHOICES = [
  { value: 'mils', label: 'Mils / Thou (mil — IPC English)' },
  { value: 'in', label: 'Inches (in — IPC English)' },
  { value: 'mm', label: 'Millimeters (mm — IPC Metric)' },
  { value: 'um', label: 'Microns (µm — IPC Metric)' },
] as const;

/** What the line reads at present, in the unit that the dialog starts with. */
function proposedDistance(pixels: number): number {
  const { calibrator } = QV_MEASURE;
  const unit = systemUnit();
  const length = (calibrator.toRealDistance(pixels) * UNITS_PER_INCH[unit]) / UNITS_PER_INCH[calibrator.unit];
  return unit === 'mils' ? roundTo(length, 1) || 100 : roundTo(length, 2) || MM_PER_INCH;
}

/** Asks how long a line of that many pixels of the raster on screen really is, and sets the scale by the answer. */
export async function askForCalibration(pixels: number): Promise<void> {
  const dpi = shownDpi();
  const answer = await dialog(
    'Calibrate Real-World Scale',
    [
      { type: 'note', text: `Reference line measured ${fixed(pixels, 2)} pixels on sheet.` },
      {
        id: 'val',
        type: 'number',
        label: 'Known Real-World Distance',
        value: proposedDistance(pixels),
        min: 0.0001,
        step: 0.01,
        required: true,
      },
      { id: 'unit', type: 'select', label: 'Measurement Unit (IPC)', value: systemUnit(), options: UNIT_CHOICES },
      { id: 'resetNative', type: 'checkbox', label: 'Reset to Native 1:1 Drawing / CAM Scale' },
    ],
    'Apply Scale',
  );
  if (answer?.resetNative) {
    resetCalibration();
    showToast('Reset to native 1:1 drawing scale.');
  } else if (answer && calibrate(pixels, answer.val, answer.unit, dpi)) {
    const notice = `Scale Calibrated: ${fixed(pixels, 1)} px = ${answer.val} ${answer.unit}`;
    showToast(notice);
    // The status line may still advise to calibrate.
    setCompareStatus(notice);
  }
}
