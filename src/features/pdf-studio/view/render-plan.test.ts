/*
 * Checks how large a canvas planRender asks for and which zoom fitZoom picks. Both are given plain
 * sizes and return plain values, so no PDF or canvas is needed.
 */
import { expect, test } from 'vitest';
import { fitZoom, planRender } from './render-plan';

const LETTER = { width: 612, height: 792 };

test.each([
  { zoom: 1, ratio: 1, width: 2040, height: 2640, scale: 4, supersampled: true },
  { zoom: 684 / 1056, ratio: 2, width: 2378, height: 3078, scale: 3.886, supersampled: false },
  { zoom: 6, ratio: 1, width: 4896, height: 6336, scale: 8, supersampled: false },
  { zoom: 6, ratio: 2, width: 6809, height: 8812, scale: 11.126, supersampled: false },
])('a letter page at zoom $zoom and pixel ratio $ratio', ({ zoom, ratio, width, height, scale, supersampled }) => {
  // The second argument is pixels per point, and zoom 1 means 4/3 of them. Zoom 6 gives 8, hence a
  // width of 612 × 8 = 4896 at pixel ratio 1.
  expect(planRender(LETTER, (zoom * 4) / 3, ratio)).toMatchObject({
    target: { width, height },
    scale: expect.closeTo(scale),
    supersampled,
  });
});

test('an A0 sheet in close-up stays within the canvas budget', () => {
  const { width, height } = planRender({ width: 3370, height: 2384 }, 8, 2).target;
  // Unlimited, 16 pixels per point would take about 2.06 billion pixels. The 10,000 above 60
  // million leave room for rounding.
  expect(width * height).toBeLessThan(60_010_000);
});

test.each([
  { page: { width: 14_400, height: 200 }, k: 8, longest: 65_000 },
  { page: { width: 1e9, height: 1e9 }, k: 0.1, longest: 2048 },
])('a page $page.width points long gets a canvas that the browser can paint', ({ page, k, longest }) => {
  // At 8 pixels per point the first page would be 115,200 pixels wide without a limit.
  expect(planRender(page, k, 1)).toMatchObject({ target: { width: longest }, supersampled: false });
});

test('fitting leaves a margin, stops at its limits and gives up on a hidden view', () => {
  const view = { width: 1200, height: 800 };
  const stamp = { width: 20, height: 20 };
  expect(fitZoom(LETTER, view, 'page')).toBeCloseTo(0.6477, 4);
  // The stamp is tiny beside the view, so the results are the upper limits: 3 for a whole page, 4
  // for its width.
  expect([fitZoom(stamp, view, 'page'), fitZoom(stamp, view, 'width')]).toEqual([3, 4]);
  expect(fitZoom(LETTER, { width: 0, height: 0 }, 'page')).toBeUndefined();
});
