import { contextOf } from '#platform/canvas';
import { StudioState } from '../document/state';
import { canvasElements, canvasSize, measureCanvas } from '../view/canvas';

let pendingFrame: number | undefined;

/** Draws everything afresh, now. */
export function renderCanvas(): void {
  if (pendingFrame !== undefined) cancelAnimationFrame(pendingFrame);
  pendingFrame = undefined;
  if (!measureCanvas()) return;
  const { canvas } = canvasElements();
  const ctx = contextOf(Object.assign(canvas, canvasSize()));
  ctx.fillStyle = StudioState.background;
  ctx.fillRect(0, 0, canvas.width, canvas.height);
}

/** Asks for one frame, however often it is called before that. */
export function requestRender(): void {
  if (StudioState.initialized) pendingFrame ??= requestAnimationFrame(renderCanvas);
}
