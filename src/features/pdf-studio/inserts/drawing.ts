import type { Context2D } from '#core/context-2d';
import type { Rect } from '#core/geometry';
import { contextOf, createCanvas } from '#platform/canvas';

export const DEFAULT_INK = '#0f172a';
export const WHITE = '#ffffff';

/** An insert at its natural size, in points. The page, the saved file and the previews all paint this. */
export interface Drawing {
  w: number;
  h: number;
  paint(context: Context2D): void;
}

export interface Rendering {
  cv: HTMLCanvasElement;
  wPt: number;
  hPt: number;
}

const MIN_CANVAS_SIDE = 16;

/** A resized insert stretches in each direction by itself. */
export function paintStretched(context: Context2D, drawing: Drawing, box: Rect): void {
  context.save();
  context.translate(box.x, box.y);
  context.scale((box.w || drawing.w) / drawing.w, (box.h || drawing.h) / drawing.h);
  drawing.paint(context);
  context.restore();
}

/** Sizes the canvas for `scale` pixels per point and paints on it. */
export function paintOnCanvas(canvas: HTMLCanvasElement, drawing: Drawing, scale: number): void {
  canvas.width = Math.max(MIN_CANVAS_SIDE, Math.ceil(drawing.w * scale));
  canvas.height = Math.max(MIN_CANVAS_SIDE, Math.ceil(drawing.h * scale));
  const context = contextOf(canvas);
  context.scale(scale, scale);
  drawing.paint(context);
}

/** The caller releases the canvas. */
export function renderDrawing(drawing: Drawing, scale: number): Rendering {
  const cv = createCanvas(0, 0);
  paintOnCanvas(cv, drawing, scale);
  return { cv, wPt: drawing.w, hPt: drawing.h };
}
