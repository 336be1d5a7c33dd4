import { expect, test } from 'vitest';
import { CMP, type CompareSlotDocument } from '#features/compare';
import { defect } from '../fixtures/defects';
import { parseSession } from './format';
import { onPresentPages } from './picture-sizes';

/** An A4 sheet scanned at 300 dpi. */
const PIXELS = { width: 2480, height: 3508 };
const scan: CompareSlotDocument = {
  numPages: 1,
  picture: { pixels: PIXELS, dpi: 300 },
  getPage: async () => ({
    rotate: 0,
    getViewport: () => ({ width: 595.2, height: 841.92, scale: 1, rotation: 0, transform: [1, 0, 0, 1, 0, 0] }),
    render: () => ({ promise: Promise.resolve(), cancel: () => undefined }),
    getTextContent: async () => ({ items: [] }),
    cleanup: () => undefined,
  }),
  destroy: async () => undefined,
};

test('a session from when pictures lay at one point to the pixel finds its places on the sheet of today', async () => {
  Object.assign(CMP, { A: scan, B: scan });
  // The raster of such a page was held down to 163 dpi, which is 2.264 of its pixels to one of the picture's.
  const toRaster = 163 / 72;
  const session = parseSession(
    JSON.stringify({
      settings: { dx: 10 * toRaster, dy: 0, dpi: 300 },
      ignore: [{ x: 1000, y: 500, w: 100, h: 100 }],
      defects: [defect({ x: 1000 * toRaster, y: 500 * toRaster, dpi: 163 })],
      annotations: [{ kind: 'pin', x: 1000 * toRaster, y: 500 * toRaster, dpi: 163 }],
    }),
  );
  const { settings, ignore, defects, annotations } = await onPresentPages(session);
  const pixelOfScan = ({ x, dpi }: { x: number; dpi?: number }) => (x / (dpi ?? 72)) * 300;

  expect(settings).toMatchObject({ dx: 10, dy: 0, nudgeDpi: 300 });
  expect(ignore?.map(pixelOfScan)).toEqual([expect.closeTo(1000)]);
  expect(defects?.map(pixelOfScan)).toEqual([expect.closeTo(1000)]);
  expect(annotations?.map((pin) => 'x' in pin && pixelOfScan(pin))).toEqual([expect.closeTo(1000)]);

  const files = { A: '', B: '', pathA: '', pathB: '', pictureDpiA: 300, pictureDpiB: 300 };
  const savedToday = {
    ...session,
    files,
    settings: session.settings && { ...session.settings, dx: 10, nudgeDpi: 150 },
  };
  expect(await onPresentPages(savedToday)).toMatchObject({
    settings: { dx: 10, nudgeDpi: 150 },
    ignore: savedToday.ignore,
    annotations: savedToday.annotations,
  });
});
