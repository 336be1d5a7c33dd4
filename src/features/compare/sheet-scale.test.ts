import { expect, test } from 'vitest';
import { describeCalibration, formatBoxFromPx, getEffectiveDpi, sheetScaleProviders } from './sheet-scale';

test('a calibration outranks a sheet fit, whichever joined first, and a useless answer is passed over', () => {
  let calibrated: number | undefined;
  const leave = [
    sheetScaleProviders.add({ kind: 'dxf', pixelsPerInch: (dpi) => dpi * 2 }),
    sheetScaleProviders.add({ kind: 'cam', pixelsPerInch: () => Number.POSITIVE_INFINITY }),
    sheetScaleProviders.add({ kind: 'calibration', pixelsPerInch: () => calibrated }),
  ];
  expect([getEffectiveDpi(0), describeCalibration()]).toEqual([600, []]);
  calibrated = 100;
  expect(describeCalibration()).toEqual([expect.stringContaining('every page are 6 × those at the native 1:1 scale')]);
  expect(formatBoxFromPx(100, 50, 200, 300, 300)).toBe('1000.0×500.0 mil @ (2000, 3000) mil');
  for (const remove of leave) remove();
  expect(getEffectiveDpi(150)).toBe(150);
});
