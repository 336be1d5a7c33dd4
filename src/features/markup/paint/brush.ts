/** The strokes that markups are made of. Points are in the context's units; every size is in screen pixels. */

import { type Dash, dashLengths } from '#core/dash';
import { type Box, type Point, placeText, TAU } from '#core/geometry';
import { SANS_FONT } from '#engines/measure';

export interface Pen {
  context: CanvasRenderingContext2D;
  /** Screen pixels to one unit of the context. */
  zoom: number;
}

export interface Brush extends Pen {
  /** What the canvas shows, in the context's units. */
  visible: Box;
  /** The page, in the context's units. Texts are kept on it, or an exported sheet would cut them off. */
  sheet: Box;
  /** What texts are not to cover, in the context's units. */
  keepClear: readonly Box[];
}

export interface PillColors {
  fill: string;
  outline: string;
}

const PLAIN_PILL: PillColors = { fill: 'rgba(15, 23, 42, 0.94)', outline: '#38bdf8' };
const PILL = { fontSize: 12.5, marginX: 7.5, marginY: 4.5, radius: 6, outline: 1.4, text: '#f8fafc' };
const DOT_RADIUS = 4;

export const above = ({ zoom }: Brush, { x, y }: Point, pixels: number): Point => ({ x, y: y - pixels / zoom });

export function applyCompareDash({ context, zoom }: Brush, dash: Dash | undefined, width = 2.5): void {
  context.setLineDash(dashLengths(dash, width).map((length) => length / zoom));
}

export function tracePath({ context }: Pen, pts: readonly Point[], closed = false): void {
  context.beginPath();
  for (const { x, y } of pts) context.lineTo(x, y);
  if (closed) context.closePath();
}

export function traceCircle({ context, zoom }: Brush, { x, y }: Point, radius: number): void {
  context.beginPath();
  context.arc(x, y, radius / zoom, 0, TAU);
}

export function stroke({ context, zoom }: Pen, color: string, width: number): void {
  context.strokeStyle = color;
  context.lineWidth = width / zoom;
  context.stroke();
}

export function fill({ context }: Pen, color: string): void {
  context.fillStyle = color;
  context.fill();
}

export function drawDots(brush: Brush, pts: readonly Point[], color: string): void {
  for (const point of pts) {
    traceCircle(brush, point, DOT_RADIUS);
    fill(brush, color);
  }
}

export function setBoldFont({ context, zoom }: Brush, size: number): void {
  context.font = `bold ${size / zoom}px ${SANS_FONT}`;
}

export function drawCentredText(brush: Brush, text: string, at: Point, size: number, color: string): void {
  const { context } = brush;
  setBoldFont(brush, size);
  context.fillStyle = color;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(text, at.x, at.y);
}

export function drawPillLabel(brush: Brush, text: string | undefined, centre: Point, colors = PLAIN_PILL): void {
  if (!text) return;
  const { context, zoom, sheet, keepClear } = brush;
  setBoldFont(brush, PILL.fontSize);
  const width = context.measureText(text).width + (2 * PILL.marginX) / zoom;
  const height = (PILL.fontSize + 2 * PILL.marginY) / zoom;
  const wished = { x: centre.x - width / 2, y: centre.y - height / 2, w: width, h: height };
  const { x: left, y: top } = placeText(wished, sheet, keepClear);
  context.setLineDash([]);
  context.beginPath();
  context.roundRect(left, top, width, height, PILL.radius / zoom);
  fill(brush, colors.fill);
  stroke(brush, colors.outline, PILL.outline);
  drawCentredText(brush, text, { x: left + width / 2, y: top + height / 2 }, PILL.fontSize, PILL.text);
}
