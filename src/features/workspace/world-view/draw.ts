import type { Rect } from '#core/geometry';
import { SANS_FONT } from '#engines/measure';
import type { DefectRecord } from '#features/review';
import { MAP_SIZE, type Projection, showsWholeSheet, toMap } from './projection';

type Context = CanvasRenderingContext2D;

interface Stroke {
  color: string;
  width: number;
}

const BACKGROUND = '#090d14';
const THUMBNAIL_BORDER: Stroke = { color: 'rgba(148, 163, 184, 0.45)', width: 1 };
const VIEWPORT = { color: '#e11d48', width: 1.6, fill: 'rgba(225, 29, 72, 0.14)' };
const STUDIO_FRAME = { color: '#38bdf8', width: 1.5, inset: 2, leastSide: 8 };

const RADAR_GRID = { color: 'rgba(56, 189, 248, 0.16)', first: 16, pitch: 24 };
const RADAR_FRAME = { color: 'rgba(225, 29, 72, 0.75)', width: 1.4, x: 24, y: 18 };
const RADAR_CAPTION = { color: 'rgba(148, 163, 184, 0.85)', font: `600 10px ${SANS_FONT}`, drop: 3 };

const DOT_RADIUS = 2.5;
const DOT_COLORS: Record<DefectRecord['type'], string> = { removed: '#f43f5e', added: '#10b981', changed: '#f59e0b' };

function outline(ctx: Context, { x, y, w, h }: Rect, { color, width }: Stroke): void {
  ctx.strokeStyle = color;
  ctx.lineWidth = width;
  ctx.strokeRect(x, y, w, h);
}

export function clearMap(ctx: Context): void {
  ctx.reset();
  ctx.fillStyle = BACKGROUND;
  ctx.fillRect(0, 0, MAP_SIZE.width, MAP_SIZE.height);
}

/** What the map shows when it is switched on without a drawing. */
export function drawRadar(ctx: Context): void {
  const { width, height } = MAP_SIZE;
  ctx.fillStyle = RADAR_GRID.color;
  for (let x = RADAR_GRID.first; x < width; x += RADAR_GRID.pitch) ctx.fillRect(x, 0, 1, height);
  for (let y = RADAR_GRID.first; y < height; y += RADAR_GRID.pitch) ctx.fillRect(0, y, width, 1);
  const { x, y } = RADAR_FRAME;
  outline(ctx, { x, y, w: width - 2 * x, h: height - 2 * y }, RADAR_FRAME);
  ctx.fillStyle = RADAR_CAPTION.color;
  ctx.font = RADAR_CAPTION.font;
  ctx.textAlign = 'center';
  ctx.fillText('WORLD VIEW ACTIVE', width / 2, height / 2 + RADAR_CAPTION.drop);
}

export function drawThumbnail(ctx: Context, thumbnail: HTMLCanvasElement, box: Rect): void {
  ctx.drawImage(thumbnail, box.x, box.y, box.w, box.h);
  outline(ctx, box, THUMBNAIL_BORDER);
}

export function drawDefects(ctx: Context, projection: Projection, defects: readonly DefectRecord[]): void {
  for (const defect of defects) {
    const { x, y, w, h } = toMap(projection, defect);
    ctx.fillStyle = DOT_COLORS[defect.type];
    ctx.beginPath();
    ctx.arc(x + w / 2, y + h / 2, DOT_RADIUS, 0, 2 * Math.PI);
    ctx.fill();
  }
}

/** With the whole sheet in sight there is no part to point out, and a red map would read as "all removed". */
export function drawViewport(ctx: Context, box: Rect, sheet: Rect): void {
  if (showsWholeSheet(box, sheet)) return;
  ctx.fillStyle = VIEWPORT.fill;
  ctx.fillRect(box.x, box.y, box.w, box.h);
  outline(ctx, box, VIEWPORT);
}

export function drawStudioFrame(ctx: Context, { x, y, w, h }: Rect): void {
  const { inset, leastSide } = STUDIO_FRAME;
  const side = (length: number) => Math.max(leastSide, length - 2 * inset);
  outline(ctx, { x: x + inset, y: y + inset, w: side(w), h: side(h) }, STUDIO_FRAME);
}
