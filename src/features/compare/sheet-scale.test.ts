/*
 * Checks how competing scale providers are ranked and how the chosen scale reaches box texts,
 * table values and the calibration note. One test adds three providers to the shared registry and
 * changes the calibration through a captured variable.
 */
import { expect, test } from 'vitest';
import { csvFixed } from '#core/csv';
import {
  describeCalibration,
  formatBoxFromPx,
  formatRegionBox,
  getEffectiveDpi,
  regionInches,
  sheetScaleProviders,
} from './sheet-scale';

test('a calibration outranks a sheet fit, whichever joined first, and a useless answer is passed over', () => {
  let calibrated: number | undefined;
  const leave = [
    sheetScaleProviders.add({ kind: 'dxf', pixelsPerInch: (dpi) => dpi * 2 }),
    sheetScaleProviders.add({ kind: 'cam', pixelsPerInch: () => Number.POSITIVE_INFINITY }),
    sheetScaleProviders.add({ kind: 'calibration', pixelsPerInch: () => calibrated }),
  ];
  // A base of 0 falls back to 300; with no calibration and an infinite "cam" answer, "dxf" gives
  // 300 × 2 = 600.
  expect([getEffectiveDpi(0), describeCalibration()]).toEqual([600, []]);
  calibrated = 100;
  // Native 600 over calibrated 100 gives 6.
  expect(describeCalibration()).toEqual([expect.stringContaining('every page are 6 × those at the native 1:1 scale')]);
  expect(formatBoxFromPx(100, 50, 200, 300, 300)).toBe('1000.0×500.0 mil @ (2000, 3000) mil');
  const measured = { x: 3, y: -4, w: 0.01, h: 0.02 };
  const region = { x: 1, y: 2, w: 3, h: 4, dpi: 300, measured };
  // Measured inches are multiplied by that factor: 0.01 × 6 = 0.06 inch, or 60 mil.
  expect(formatRegionBox(region)).toBe('60.0×120.0 mil @ (18000, -24000) mil');
  expect((['x', 'y', 'w', 'h'] as const).map((side) => regionInches(region, side))).toEqual([18, -24, 0.06, 0.12]);
  const stated = { ...region, isWholeSheet: true, isUnshown: true };
  expect([formatRegionBox(stated), csvFixed(regionInches(stated, 'x'), 1)]).toEqual([
    'Not on the sheet',
    { written: '' },
  ]);
  // The registry outlives the test, so the providers must leave it.
  for (const remove of leave) remove();
  expect(getEffectiveDpi(150)).toBe(150);
});
