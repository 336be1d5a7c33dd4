import { fixed, MM_PER_INCH, parseDecimal, roundTo } from '#core/numbers';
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

/** How many times its length on the sheet a line really is, by a scale such as "1:2". */
function enlargement(scale: string): number | undefined {
  const [, onSheet, real] = /^\s*([\d.,]+)\s*:\s*([\d.,]+)\s*$/.exec(scale) ?? [];
  const [drawn, meant] = [onSheet, real].map((number) => parseDecimal((number ?? '').replace(',', '.')));
  return drawn && meant ? meant / drawn : undefined;
}

/** The status line may still advise to calibrate, or name the scale before. */
function announce(notice: string): void {
  showToast(notice);
  setCompareStatus(notice);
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
      { id: 'scale', type: 'text', label: "Or the Drawing's Scale", placeholder: '1:2' },
      { id: 'resetNative', type: 'checkbox', label: 'Reset to Native 1:1 Drawing / CAM Scale' },
    ],
    'Apply Scale',
  );
  if (!answer) return;
  if (answer.resetNative) {
    resetCalibration();
    announce('Reset to native 1:1 drawing scale.');
    return;
  }
  const { unit } = answer;
  const times = enlargement(answer.scale);
  if (answer.scale.trim() && !times) {
    showToast(`"${answer.scale}" is no scale. Write it as 1:2.`);
    return;
  }
  const length = times ? roundTo((pixels / dpi) * UNITS_PER_INCH[unit] * times, 4) : answer.val;
  if (calibrate(pixels, length, unit, dpi)) {
    announce(`Scale Calibrated: ${fixed(pixels, 1)} px = ${length} ${unit}`);
  }
}
