import type { RasterImage, Rgb } from '#engines/raster';
import { noHiddenLayers } from '../slots/document';
import { drawSides } from './draw-sides';
import type { PaintedPage } from './painters';
import { sheetSubstrate } from './render-page';
import type { DrawnPair, PageAnalysis } from './results';
import type { SheetLayout } from './sheet-layout';

/** Stands in for a page that one side lacks: the other side's ground, with nothing on it. */
function blankLike({ width, height }: RasterImage, [red, green, blue]: Rgb): PaintedPage {
  const data = new Uint8ClampedArray(4 * width * height);
  const [pixel] = new Uint32Array(Uint8Array.of(red, green, blue, 255).buffer);
  new Uint32Array(data.buffer).fill(pixel);
  return { image: { width, height, data }, imageAreas: [], omission: null };
}

/** Draws page n of both sides. `earlier` is an analysis of the same page whose pictures may be taken over. */
export async function drawPair(
  n: number,
  layout: SheetLayout,
  signal: AbortSignal,
  earlier: PageAnalysis | null = null,
): Promise<DrawnPair> {
  const pictures = await drawSides(n, layout, earlier, signal);
  const { background } = sheetSubstrate(layout, { A: pictures.A?.image, B: pictures.B?.image });
  const drawn = pictures.A ?? pictures.B;
  if (!drawn) throw new Error('neither drawing has this page');
  const A = pictures.A ?? blankLike(drawn.image, background);
  const B = pictures.B ?? blankLike(drawn.image, background);
  const { dpi, W, H } = layout;
  return {
    n,
    dpi,
    W,
    H,
    layout,
    background,
    A: A.image,
    B: B.image,
    imageAreas: { A: A.imageAreas, B: B.imageAreas },
    omissions: { A: A.omission, B: B.omission },
    hiddenLayers: { A: A.hiddenLayers ?? noHiddenLayers(), B: B.hiddenLayers ?? noHiddenLayers() },
  };
}
