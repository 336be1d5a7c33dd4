/*
 * Checks clipping, blackening and text removal in a single call.
 */
import { expect, test } from 'vitest';
import { applySecurityRedaction } from './redaction';

test('a redaction blackens every pixel it touches, within the raster, and drops the text it meets', () => {
  const raster = { data: new Uint8ClampedArray(4 * 4 * 2).fill(9), width: 4, height: 2 };
  const items = [
    { x: 0, y: 0, w: 2.5, h: 1 },
    { x: 0, base: 30, w: 9 },
  ];
  // Clipping leaves columns 2 and 3 of row 0, hence 2. The first item ends at 2.5, just where the
  // area starts, and still counts as met.
  expect(applySecurityRedaction(1, raster, items, 2.5, -3, 10, 3.2)).toBe(2);
  expect([...raster.data.subarray(4, 20)]).toEqual([9, 9, 9, 9, 0, 0, 0, 255, 0, 0, 0, 255, 9, 9, 9, 9]);
  expect(items).toEqual([{ x: 0, base: 30, w: 9 }]);
});
