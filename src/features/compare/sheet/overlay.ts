import { createRegistry } from '#core/events';
import type { Box } from '#core/geometry';
import { shownPage } from '../state';
import { resizeCanvas, sheetElements } from './elements';
import { pageOffsets } from './halves';
import { drawScreenLayer, fullSheetLens, type SheetLens } from './screen-layer';

/** Thin diagonal strokes need more pixels than an ordinary screen has. */
const LEAST_DENSITY = 2;

export interface OverlayFrame extends SheetLens {
  page: number;
  dpi: number;
  /** The size of one page's raster. */
  W: number;
  H: number;
  /** The sheet x of each copy of the page: two in side-by-side mode, else one. */
  offsets: readonly number[];
  /** A report shows placed markups only; an image shows what the screen does. */
  target: 'screen' | 'image' | 'report';
  /** What labels are not to cover, in pixels of one page's raster: nobody can zoom in on an exported image. */
  keepClear?: readonly Box[];
}

/** Draws on the sheet, in sheet pixels, under the difference markers. Later painters lie on top. */
export type OverlayPainter = (context: CanvasRenderingContext2D, frame: OverlayFrame) => void;

export const overlayPainters = createRegistry<OverlayPainter>();

export function drawOverlay(context: CanvasRenderingContext2D, frame: OverlayFrame): void {
  for (const painter of overlayPainters.all()) {
    context.save();
    painter(context, frame);
    context.restore();
  }
}

function drawShownOverlay(context: CanvasRenderingContext2D, lens: SheetLens, target: 'screen' | 'image'): void {
  const page = shownPage();
  if (!page) return;
  drawOverlay(context, { ...lens, page: page.n, dpi: page.dpi, W: page.W, H: page.H, offsets: pageOffsets(), target });
}

/** Repaints the overlay now. */
export function qvRedrawOverlay(): void {
  const { overlay } = sheetElements();
  if (!shownPage() || overlayPainters.all().length === 0) {
    resizeCanvas(overlay, 0, 0);
    return;
  }
  const density = Math.max(devicePixelRatio, LEAST_DENSITY);
  drawScreenLayer(overlay, density, (context, lens) => drawShownOverlay(context, lens, 'screen'));
}

/** Draws the overlay of the page on screen over the whole sheet, for an export. */
export function drawOverlayToSheetCanvas(context?: CanvasRenderingContext2D | null, scale = 1): void {
  const { cv } = sheetElements();
  if (!context || cv.width === 0 || cv.height === 0) return;
  context.save();
  context.scale(scale, scale);
  drawShownOverlay(context, fullSheetLens(cv.width, cv.height), 'image');
  context.restore();
}
