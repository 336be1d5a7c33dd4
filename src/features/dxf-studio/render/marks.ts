/** The small vocabulary in which the editor draws its own marks onto the canvas, in pixels. */

import type { Context2D } from '#core/context-2d';
import { type Box, type Point, TAU } from '#core/geometry';
import { SYMBOL_FONT } from '#core/symbol-font';

export const MONOSPACE = `Consolas, monospace, ${SYMBOL_FONT}`;
export const SANS_SERIF = `"Segoe UI", Arial, sans-serif, ${SYMBOL_FONT}`;

export const SKY = '#38bdf8';
export const EMERALD = '#10b981';
export const GUIDE_DASHES = [6, 4];

/** The dark plate behind a label. */
export const plate = (opacity: number): string => `rgba(15, 23, 42, ${opacity})`;

export interface Look {
  stroke?: string;
  width?: number;
  dashes?: number[];
  fill?: string;
}

/** Fills, then strokes, the path that `trace` lays. */
export function drawShape(ctx: Context2D, { stroke, width = 1, dashes = [], fill }: Look, trace: () => void): void {
  ctx.save();
  ctx.beginPath();
  trace();
  if (fill) {
    ctx.fillStyle = fill;
    ctx.fill();
  }
  if (stroke) {
    ctx.strokeStyle = stroke;
    ctx.lineWidth = width;
    ctx.setLineDash(dashes);
    ctx.stroke();
  }
  ctx.restore();
}

export function tracePath(ctx: Context2D, [first, ...rest]: readonly Point[], closed = false): void {
  ctx.moveTo(first.x, first.y);
  for (const { x, y } of rest) ctx.lineTo(x, y);
  if (closed) ctx.closePath();
}

export function traceCircle(ctx: Context2D, { x, y }: Point, radius: number): void {
  ctx.moveTo(x + radius, y);
  ctx.arc(x, y, radius, 0, TAU);
}

export function traceSquare(ctx: Context2D, { x, y }: Point, side: number): void {
  ctx.rect(x - side / 2, y - side / 2, side, side);
}

export const shifted = ({ x, y }: Point, dx: number, dy: number): Point => ({ x: x + dx, y: y + dy });

/** Two strokes through `centre`: one reaches `dx`, `dy` to either side, the other stands square to it. */
export function traceCross(ctx: Context2D, centre: Point, dx: number, dy = 0): void {
  tracePath(ctx, [shifted(centre, -dx, -dy), shifted(centre, dx, dy)]);
  tracePath(ctx, [shifted(centre, dy, -dx), shifted(centre, -dy, dx)]);
}

export interface Lettering {
  font: string;
  color: string;
  /** About its anchor both ways, instead of starting there on the baseline. */
  centred?: boolean;
}

export function drawLabel(ctx: Context2D, text: string, { x, y }: Point, { font, color, centred }: Lettering): void {
  ctx.font = font;
  ctx.fillStyle = color;
  ctx.textAlign = centred ? 'center' : 'left';
  ctx.textBaseline = centred ? 'middle' : 'alphabetic';
  ctx.fillText(text, x, y);
}

export function labelWidth(ctx: Context2D, text: string, font: string): number {
  ctx.font = font;
  return ctx.measureText(text).width;
}

/** Out to whole pixels, so that the edge leaves no seam. Holds until the context is restored. */
export function clipTo(ctx: Context2D, { minX, minY, maxX, maxY }: Box): void {
  const [left, top] = [Math.floor(minX), Math.floor(minY)];
  ctx.beginPath();
  ctx.rect(left, top, Math.ceil(maxX) - left, Math.ceil(maxY) - top);
  ctx.clip();
}
