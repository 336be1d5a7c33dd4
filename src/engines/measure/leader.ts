import type { Context2D } from '#core/context-2d';
import { type Box, type Point, startWithin, toRadians } from '#core/geometry';
import { SANS_FONT } from './fonts';
import { MIN_ZOOM } from './zoom';

export interface LeaderOptions {
  color?: string;
  lineWidth?: number;
  /** The text box keeps its size on screen at this zoom. */
  zoomScale?: number;
  /** The text box is kept on it, in the context's units. */
  sheet?: Box;
}

const ARROW_LENGTH = 10;
const ARROW_SPREAD = toRadians(30);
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

/** The box lies on the side of the anchor that faces away from the tip, unless it would reach beyond the sheet. */
function drawTextBox(context: Context2D, tip: Point, anchor: Point, text: string, zoom: number, sheet?: Box): void {
  const margin = BOX.margin / zoom;
  const lineStep = BOX.lineStep / zoom;
  const lines = text.split('\n');
  context.font = `600 ${BOX.fontSize / zoom}px ${SANS_FONT}`;
  const width = Math.max(...lines.map((line) => context.measureText(line).width)) + 2 * margin;
  const height = lines.length * lineStep + 1.5 * margin;
  const besideX = anchor.x > tip.x ? anchor.x : anchor.x - width;
  const besideY = anchor.y - height / 2;
  const left = sheet ? startWithin(sheet.minX, sheet.maxX, besideX, width) : besideX;
  const top = sheet ? startWithin(sheet.minY, sheet.maxY, besideY, height) : besideY;

  context.beginPath();
  context.roundRect(left, top, width, height, BOX.radius / zoom);
  context.fillStyle = 'rgba(255, 255, 255, 0.97)';
  context.fill();
  context.lineWidth = Math.max(context.lineWidth, BOX.outline / zoom);
  context.stroke();

  context.fillStyle = '#0f172a';
  context.textAlign = 'left';
  context.textBaseline = 'middle';
  for (const [index, line] of lines.entries()) {
    context.fillText(line, left + margin, top + 0.75 * margin + (index + 0.5) * lineStep);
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
  drawArrow(context, start, end);
  if (text) drawTextBox(context, start, end, text, Math.max(MIN_ZOOM, options.zoomScale || 1), options.sheet);
  context.restore();
}
