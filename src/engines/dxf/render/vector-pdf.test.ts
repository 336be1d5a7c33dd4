import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, it } from 'vitest';
import { clearDXFCaches } from '../caches';
import { drawingOf, line, text } from '../compare/fixtures/drawings';
import { exportPDFToDXF } from '../from-pdf/export';
import { DXFParser } from '../model/drawing';
import { dxfBytesToPDF } from './dxf-to-pdf';

it('puts lines and text where the page fit says, whatever else is in the drawing', async () => {
  const entities = [line(0, 0, 106, 76), line(0, 0, Number.NaN, 1e30), text('⌀25', 10, 10), text('板', 10, 20)];
  const sharedBounds = { minX: 0, minY: 0, maxX: 106, maxY: 76 };
  const bytes = await drawingOf(entities).toVectorPDFBytes({ sharedBounds });
  const pdf = await getDocument({ data: bytes.slice(), verbosity: 0 }).promise;
  const page = await pdf.getPage(1);
  const { items } = await page.getTextContent();
  const traced = new DXFParser(await exportPDFToDXF(page, { unit: 'unitless', includeText: false })).parse();
  await pdf.loadingTask.destroy();

  expect(page.view).toEqual([0, 0, 1100, 800]);
  expect(items.flatMap((item) => ('str' in item && item.str ? [[item.str, ...item.transform.slice(4)]] : []))).toEqual([
    ['Ø25', 120, 120],
    ['?', 120, 220],
  ]);
  expect(traced.entities.filter(({ layer }) => layer === 'GEOMETRY')).toMatchObject([
    {
      points: [
        [20, 20, 0],
        [1080, 780, 0],
      ],
    },
  ]);
});

it('answers the same bytes until the drawing or an option changes', async () => {
  const drawing = drawingOf([line(0, 0, 1, 1)]);
  const first = await drawing.toVectorPDFBytes();
  expect(await drawing.toVectorPDFBytes({ lineWidth: 1 })).toBe(first);
  drawing.entities[0].color = 1;
  const recoloured = await drawing.toVectorPDFBytes();
  expect(recoloured).not.toBe(first);
  expect(await drawing.toVectorPDFBytes({ hiddenLayers: new Set(['0']) })).not.toBe(recoloured);
});

it('converts a file again when one digit of it has changed, and passes a PDF through', async () => {
  const padding = '999\ncomment\n'.repeat(5000);
  const file = (radius: number) => `0\nSECTION\n2\nENTITIES\n${padding}0\nCIRCLE\n40\n${radius}\n0\nENDSEC\n${padding}`;
  const first = await dxfBytesToPDF(file(3));
  expect(await dxfBytesToPDF(file(3))).toBe(first);
  expect(await dxfBytesToPDF(file(4))).not.toBe(first);
  expect(await dxfBytesToPDF(first)).toBe(first);
  clearDXFCaches();
  expect(await dxfBytesToPDF(file(3))).not.toBe(first);
});
