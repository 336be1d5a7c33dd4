/*
 * Checks the page geometry by worked numbers, the page count by loading the PDF again, and the
 * cache by the identity of the returned arrays. The cache is shared by the whole module, so
 * documents from earlier tests also take up places in it.
 */
import { PDFDocument } from '@cantoo/pdf-lib';
import { describe, expect, it } from 'vitest';
import { transformPoint } from '#core/matrix';
import { gerber } from '../fixtures/boards';
import { defaultBoardBox } from '../stack/entries';
import { boardToPage, boardToRaster, fitBoard } from './page-fit';
import { layersToVectorPDFBytes } from './pdf-cache';

describe('layer pages', () => {
  it('fits the board area, shifting before it mirrors', () => {
    // The height decides: 728 / 2 = 364 points to the inch, against 1028 / 2.5 = 411.2 for the
    // width.
    const fit = fitBoard(defaultBoardBox());
    const origin = { x: 0, y: 0 };
    expect([fit.scale, transformPoint(boardToPage(fit), origin)]).toEqual([364, { x: 95, y: 36 }]);
    // The origin shifts to 0.5 and mirrors to 2.5 - 0.5 = 2 inches; mirrored first, it would land
    // at 3. At 144 dpi a point is two pixels.
    const placed = boardToRaster(fit, 144, { mirrored: true, offsetInches: { dxIn: 0.5 } });
    expect(transformPoint(placed, origin)).toEqual({ x: 2 * (95 + 2 * 364), y: 2 * (800 - 36) });
  });

  it('writes one page for each slide, and one for none', async () => {
    const three = await PDFDocument.load(
      await layersToVectorPDFBytes([{ title: 'µ (1' }, {}, {}], { drawLayerHeader: true }),
    );
    expect([three.getPageCount(), three.getPage(2).getSize()]).toEqual([3, { width: 1100, height: 800 }]);
    expect((await PDFDocument.load(await layersToVectorPDFBytes([]))).getPageCount()).toBe(1);
  });

  it('answers a repeated request with the same array, and never with the picture of another file', async () => {
    const [revA, revB] = ['X1D03*', 'X2D03*'].map((body) => ({ entry: { name: 'top.gtl', parsedGbr: gerber(body) } }));
    const first = await layersToVectorPDFBytes([revA]);
    expect(await layersToVectorPDFBytes([{ entries: [{ ...revA.entry }] }], { showOrigin: true })).toBe(first);
    expect(await layersToVectorPDFBytes([revB])).not.toBe(first);
    // Five more documents push out the first one. The repeated request above did not renew its
    // age, since a hit leaves the order alone.
    for (const highlightNet of 'abcde') await layersToVectorPDFBytes([revA], { highlightNet });
    expect(await layersToVectorPDFBytes([revA])).not.toBe(first);
  });
});
