import type { Box } from '#core/geometry';
import { contextOf } from '#platform/canvas';
import { CMP } from '../state';
import { resizeCanvas } from './elements';
import { viewportSize, visibleSheetBox } from './viewport';

/** How a drawing in sheet pixels is about to be seen. */
export interface SheetLens {
  /** Screen pixels per sheet pixel; sizes that must not grow with the sheet are divided by it. */
  zoom: number;
  /** Anything outside this box may be skipped. */
  visible: Box;
}

/**
 * Redraws a canvas of the stage so that it covers exactly the viewport, at `density` canvas pixels per screen pixel.
 * `draw` works in sheet pixels, and its lines stay sharp at any zoom.
 */
export function drawScreenLayer(
  canvas: HTMLCanvasElement,
  density: number,
  draw: (context: CanvasRenderingContext2D, lens: SheetLens) => void,
): void {
  const { width, height } = viewportSize();
  if (width === 0 || height === 0) return;
  const { x, y, k } = CMP.view;
  resizeCanvas(canvas, Math.round(width * density), Math.round(height * density));
  canvas.style.width = `${width}px`;
  canvas.style.height = `${height}px`;
  canvas.style.transform = `translate(${-x / k}px, ${-y / k}px) scale(${1 / k})`;
  const context = contextOf(canvas);
  context.reset();
  context.setTransform(density * k, 0, 0, density * k, density * x, density * y);
  draw(context, { zoom: k, visible: visibleSheetBox() });
}

/** The whole of a sheet at its own size, as in an exported image. */
export const fullSheetLens = (width: number, height: number): SheetLens => ({
  zoom: 1,
  visible: { minX: 0, minY: 0, maxX: width, maxY: height },
});
