import { expect, test } from 'vitest';
import { distance } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { fitRaster, pageToSheet, RASTER_CEILINGS, type SlotPose, sheetToPage, UPRIGHT } from './sheet-transform';

test.each([
  ['Letter', 612, 792, RASTER_CEILINGS.detail, { W: 2550, H: 3300, dpi: 300 }],
  ['44 by 34 inches', 3168, 2448, RASTER_CEILINGS.detail, { W: 7612, H: 5882, dpi: 173 }],
  ['44 by 34 inches on a small machine', 3168, 2448, RASTER_CEILINGS.perf, { W: 5676, H: 4386, dpi: 129 }],
  ['a long strip', 7200, 72, RASTER_CEILINGS.detail, { W: 9000, H: 90, dpi: 90 }],
])('the raster of %s stays under the ceiling', (_, width, height, ceiling, raster) => {
  expect(
    fitRaster(
      [
        { width: 10, height: 10 },
        { width, height },
      ],
      300,
      ceiling,
    ),
  ).toEqual(raster);
});

test.each<[Partial<SlotPose>, number, number]>([
  [{}, 20, 40],
  [{ deg: 90 }, 60, 20],
  [{ deg: 270 }, 40, 180],
  [{ mirrorX: true }, 180, 40],
  [{ deg: 90, mirrorY: true }, 60, 180],
  [{ rot: 90, dx: 5, dy: -7 }, 365, 13],
])('a page posed %o has its point at (%i, %i), and maps back', (change, x, y) => {
  const placing = [
    { width: 100, height: 50 },
    { ...UPRIGHT, ...change },
    { W: 400, H: 400, dpi: 144 },
  ] as const;
  const onPage = { x: 10, y: 20 };
  expect(distance(transformPoint(pageToSheet(...placing), onPage), { x, y })).toBeCloseTo(0);
  expect(distance(transformPoint(sheetToPage(...placing), { x, y }), onPage)).toBeCloseTo(0);
});
