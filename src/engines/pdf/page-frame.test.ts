import { PDFDocument, PDFName, PDFNumber } from '@cantoo/pdf-lib';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import { transformPoint } from '#core/matrix';
import { v2u } from './page-frame';

const PAGES: Record<string, Record<string, number | number[]>> = {
  plain: {},
  'turned right and cropped': { Rotate: 90, CropBox: [50, 80, 400, 700] },
  'upside down with its origin in the middle': { Rotate: 180, MediaBox: [-300, -400, 300, 400] },
  'turned left by a negative angle': { Rotate: -90, CropBox: [50, 80, 400, 700] },
  'with its box corners in the wrong order': { MediaBox: [612, 792, 0, 0] },
  'with a crop box that overhangs the sheet': { CropBox: [-50, 100, 900, 500] },
  'with a crop box beside the sheet': { CropBox: [700, 800, 900, 900] },
  'in large user units': { UserUnit: 2.5, Rotate: 270 },
  'with an angle that is no quarter turn': { Rotate: 45 },
};

test.each(Object.entries(PAGES))('a page %s is framed as the renderer shows it', async (_name, entries) => {
  const writer = await PDFDocument.create();
  const page = writer.addPage([612, 792]);
  for (const [key, value] of Object.entries(entries)) {
    page.node.set(PDFName.of(key), typeof value === 'number' ? PDFNumber.of(value) : writer.context.obj(value));
  }
  const renderer = await getDocument({ data: await writer.save(), verbosity: 0 }).promise;
  const viewport = (await renderer.getPage(1)).getViewport({ scale: 1 });
  await renderer.loadingTask.destroy();

  const frame = v2u(page);
  expect([frame.vw, frame.vh, frame.R]).toEqual([viewport.width, viewport.height, viewport.rotation]);
  const [x, y] = viewport.convertToPdfPoint(30, 70);
  expect(frame.f(30, 70)).toEqual([expect.closeTo(x), expect.closeTo(y)]);
  expect(transformPoint(frame.toShown, { x, y })).toEqual({ x: expect.closeTo(30), y: expect.closeTo(70) });
});
