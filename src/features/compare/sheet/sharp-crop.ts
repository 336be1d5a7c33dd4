/*
 * Draws the visible part of a page at device resolution and compares two such drawings.
 * `visibleCrop` works out the rectangle, `renderCrop` draws one slot into a canvas of that size,
 * and `compareCrops` classifies the pixels of two of them. All three rely on the same `Crop`,
 * whose width must equal that of both canvases, since pixel indexes are turned back into sheet
 * points with it.
 */
import { clamp } from '#core/geometry';
import { scaling, sequence, translation } from '#core/matrix';
import type { Slot } from '#core/slots';
import { type ComparedPixels, diffPixels, type RasterImage, slotOffset, UNCHANGED } from '#engines/raster';
import { contextOf, releaseCanvas } from '#platform/canvas';
import { imageAreasOn } from '#platform/image-areas';
import { cssColor, drawPage, fillAroundPage, noisyAreas } from '../analysis/render-page';
import type { PageAnalysis, SlotPreview } from '../analysis/results';
import { readableContext } from '../analysis/scratch-canvases';
import { compareParams } from '../params';
import { CMP } from '../state';
import { sheetElements } from './elements';
import { viewportSize } from './viewport';

/** The visible part of the sheet in device pixels. */
export interface Crop {
  /** The sheet point at its top left corner. */
  x: number;
  y: number;
  /**
   * A whole number of at least 1, like the height, when it comes from `visibleCrop`.
   */
  width: number;
  height: number;
  /** Crop pixels per sheet pixel. */
  scale: number;
}

/** Its edges lie on device pixels, so that the layer is shown without resampling. */
export function visibleCrop(): Crop | null {
  const { cv } = sheetElements();
  const viewport = viewportSize();
  const scale = CMP.view.k * devicePixelRatio;
  // Works along one axis in device pixels. With a pixel ratio of 2, a pan of 10.25 and a scale of
  // 6, the origin is 20.5, the crop starts at device pixel 21, and `start` is 0.5 / 6, about 0.083
  // sheet pixels.
  const span = (pan: number, sheetSide: number, viewportSide: number) => {
    const origin = pan * devicePixelRatio;
    const from = Math.ceil(Math.max(0, origin));
    const to = Math.floor(Math.min(viewportSide * devicePixelRatio, origin + sheetSide * scale));
    return { start: (from - origin) / scale, length: to - from };
  };
  const across = span(CMP.view.x, cv.width, viewport.width);
  const down = span(CMP.view.y, cv.height, viewport.height);
  // A sheet panned out of view gives a length of zero or less.
  if (across.length < 1 || down.length < 1) return null;
  return { x: across.start, y: down.start, width: across.length, height: down.length, scale };
}

export async function renderCrop(
  page: PageAnalysis | SlotPreview,
  slot: Slot,
  crop: Crop,
  signal: AbortSignal,
): Promise<HTMLCanvasElement> {
  const context = readableContext(crop.width, crop.height);
  const placed = page.layout[slot];
  // A preview has no `background`, so `ground` is null for it, and it gets neither a side-by-side
  // offset nor a fill around the page.
  const ground = 'background' in page ? cssColor(page.background) : null;
  if (!placed) {
    context.fillStyle = ground ?? 'white';
    context.fillRect(0, 0, crop.width, crop.height);
    return context.canvas;
  }
  const offset = ground ? slotOffset(CMP.mode, page.W, slot) : 0;
  // The shift is in sheet pixels and so comes before the scaling: with no offset, sheet x 50 in a
  // crop from 40 at scale 3 lands on 30.
  const sheetToCanvas = sequence(translation(offset - crop.x, -crop.y), scaling(crop.scale));
  try {
    await drawPage(context, placed, page.dpi, signal, sheetToCanvas);
  } catch (error) {
    // After a failure or an abort no caller receives the canvas, so it is released here; otherwise
    // it passes to the caller.
    releaseCanvas(context.canvas);
    throw error;
  }
  if (ground) fillAroundPage(context, placed, placed.document.background ?? ground, { sheetToCanvas });
  return context.canvas;
}

/**
 * Looks at the sheet pixel and its neighbours, so that a fine line falling just beside a changed
 * pixel still counts. Clamping the start at both ends lets a point past the last column or row
 * test that last one.
 */
function differsNear({ W, H, classes }: PageAnalysis, x: number, y: number): boolean {
  for (let row = clamp(y - 1, 0, H - 1); row <= Math.min(y + 1, H - 1); row++) {
    for (let column = clamp(x - 1, 0, W - 1); column <= Math.min(x + 1, W - 1); column++) {
      if (classes[row * W + column] !== UNCHANGED) return true;
    }
  }
  return false;
}

const pixelsOf = (canvas: HTMLCanvasElement): RasterImage =>
  contextOf(canvas).getImageData(0, 0, canvas.width, canvas.height);

/**
 * Compares two crops. Only what the analysis found may show as a difference, so that magnifying never brings back
 * what an ignore zone or the edge radius has let pass.
 */
export function compareCrops(
  analysis: PageAnalysis,
  crop: Crop,
  a: HTMLCanvasElement,
  b: HTMLCanvasElement,
): ComparedPixels {
  const { dpi, background, inks, layout } = analysis;
  const images = noisyAreas(layout, { A: imageAreasOn(a), B: imageAreasOn(b) });
  const options = { dpi, background, inks, images, tol: compareParams.tol, edge: 0, minpx: Number.POSITIVE_INFINITY };
  const compared = diffPixels(pixelsOf(a), pixelsOf(b), options);
  const { classes } = compared;
  for (let i = 0; i < classes.length; i++) {
    if (classes[i] === UNCHANGED) continue;
    // With a crop 800 wide, from x 100.5 at scale 4, index 1610 is column 10 and gives floor(100.5
    // + 2.5) = 103.
    const x = Math.floor(crop.x + (i % crop.width) / crop.scale);
    const y = Math.floor(crop.y + Math.floor(i / crop.width) / crop.scale);
    if (!differsNear(analysis, x, y)) classes[i] = UNCHANGED;
  }
  return compared;
}
