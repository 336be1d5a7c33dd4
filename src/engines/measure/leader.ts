import type { Context2D } from '#core/context-2d';
import { type Box, type Point, placeText, type Rect, toRadians } from '#core/geometry';
import { SANS_FONT } from './fonts';
import { MIN_ZOOM } from './zoom';

export interface LeaderOptions {
  color?: string;
  lineWidth?: number;
  /** The text box keeps its size on screen at this zoom. */
  zoomScale?: number;
  /** The text box is kept on it, in the context's units. */
  sheet?: Box;
  /** What the text box is not to cover. */
  keepClear?: readonly Box[];
}

const ARROW_LENGTH = 10;
const ARROW_SPREAD = toRadians(30);
const EVERYWHERE: Box = { minX: -Infinity, minY: -Infinity, maxX: Infinity, maxY: Infinity };
/** In screen pixels. */
const BOX = { margin: 6.5, fontSize: 12, lineStep: 16, radius: 5, outline: 1.4 };

function drawArrow(context: Context2D, tip: Point, anchor: Point): void {
  context.beginPath();
  context.moveTo(tip.x, tip.y);
  context.lineTo(anchor.x, anchor.y);
  context.stroke();

  const direction = Math.atan2(anchor.y - tip.y, anchor.x - tip.x);
  context.beginPath();
  context.moveTo(tip.x, tip.y);
  for (const angle of [direction - ARROW_SPREAD, direction + ARROW_SPREAD]) {
    context.lineTo(tip.x + ARROW_LENGTH * Math.cos(angle), tip.y + ARROW_LENGTH * Math.sin(angle));
  }
  context.closePath();
  context.fill();
}

interface TextBox extends Rect {
  lines: string[];
  zoom: number;
}

/** The box lies on the side of the anchor that faces away from the tip, unless it would reach beyond the sheet. */
function layOutText(context: Context2D, tip: Point, anchor: Point, text: string, options: LeaderOptions): TextBox {
  const { zoomScale = 1, sheet = EVERYWHERE, keepClear } = options;
  const zoom = Math.max(MIN_ZOOM, zoomScale || 1);
  const lines = text.split('\n');
  context.font = `600 ${BOX.fontSize / zoom}px ${SANS_FONT}`;
  const w = Math.max(...lines.map((line) => context.measureText(line).width)) + (2 * BOX.margin) / zoom;
  const h = (lines.length * BOX.lineStep + 1.5 * BOX.margin) / zoom;
  const beside = { x: anchor.x > tip.x ? anchor.x : anchor.x - w, y: anchor.y - h / 2, w, h };
  return { ...placeText(beside, sheet, keepClear), lines, zoom };
}

function drawTextBox(context: Context2D, { x, y, w, h, lines, zoom }: TextBox): void {
  context.beginPath();
  context.roundRect(x, y, w, h, BOX.radius / zoom);
  context.fillStyle = 'rgba(255, 255, 255, 0.97)';
  context.fill();
  context.lineWidth = Math.max(context.lineWidth, BOX.outline / zoom);
  context.stroke();

  context.fillStyle = '#0f172a';
  context.textAlign = 'left';
  context.textBaseline = 'middle';
  for (const [index, line] of lines.entries()) {
    const middle = 0.75 * BOX.margin + (index + 0.5) * BOX.lineStep;
    context.fillText(line, x + BOX.margin / zoom, y + middle / zoom);
  }
}

/** An arrow that points at `start`, with the text in a box at `end`. */
export function drawLeaderCallout(
  context: Context2D,
  start: Point,
  end: Point,
  text = '',
  options: LeaderOptions = {},
): void {
  const color = options.color || '#ef4444';
  context.save();
  context.strokeStyle = color;
  context.fillStyle = color;
  context.lineWidth = options.lineWidth || 1.8;
  const box = text ? layOutText(context, start, end, text, options) : undefined;
  drawArrow(context, start, box ? { x: end.x, y: box.y + box.h / 2 } : end);
  if (box) drawTextBox(context, box);
  context.restore();
}
