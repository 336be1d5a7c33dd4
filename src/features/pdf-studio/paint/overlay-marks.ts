/** What the overlay shows besides the records. None of it is ever saved. */
import type { Context2D } from '#core/context-2d';
import type { Point, Rect } from '#core/geometry';
import { bbox, centredOn, centreOf, grown } from '../annotations/geometry';
import { FRAME_MARGIN, handlesOf } from '../annotations/hit-test';
import type { Ann } from '../annotations/types';
import {
  circlePath,
  drawTag,
  fillAndOutline,
  fillRoundRect,
  layOutTag,
  roundRectPath,
  strokePolylines,
  strokeRoundRect,
} from './primitives';

/** The overlay's context in page points. Sizes in `px`, one screen pixel, stay the same at every zoom. */
export interface OverlayView {
  readonly context: Context2D;
  readonly px: number;
}

const FRAME_COLOUR = '#38bdf8';
const ORDER_COLOUR = '#e11d48';
/** In points; on a large sheet seen whole, handles keep as many screen pixels. */
const HANDLE_SIZE = 7;

export function paintEraserRing({ context, px }: OverlayView, centre: Point, radius: number): void {
  context.setLineDash([4 * px, 3 * px]);
  circlePath(context, centre, radius);
  fillAndOutline(context, { fill: 'rgba(239, 68, 68, 0.14)', outline: '#ef4444', width: 1.5 * px });
}

export function paintSelectionFrame({ context, px }: OverlayView, ann: Ann): void {
  context.strokeStyle = FRAME_COLOUR;
  context.fillStyle = FRAME_COLOUR;
  context.lineWidth = 1.75 * px;
  context.setLineDash([3 * px, 2 * px]);
  strokeRoundRect(context, grown(bbox(ann), FRAME_MARGIN), 6);
  const size = HANDLE_SIZE * Math.max(1, px);
  for (const [, corner] of handlesOf(ann)) fillRoundRect(context, centredOn(corner, size, size), size / 2);
}

export function paintTableHint({ context }: OverlayView, table: Rect): void {
  const look = {
    font: 'bold 10.5px "Segoe UI", Arial, sans-serif',
    ink: '#ffffff',
    fill: 'rgba(24, 90, 189, 0.94)',
    outline: 'transparent',
    width: 1,
    padding: 14,
    height: 18,
    corner: 6,
  };
  const at = { x: table.x, y: Math.max(4, table.y - 24) + look.height / 2 };
  drawTag(context, layOutTag('Click any cell or double-click to edit table', at, 'left', look));
}

const HOVER_LOOKS = {
  multisel: { fill: 'rgba(225, 29, 72, 0.14)', outline: ORDER_COLOUR },
  edittext: { fill: 'rgba(26, 115, 232, 0.14)', outline: '#1a73e8' },
};

/** The text run or word that a press would take. */
export function paintHoverBox({ context, px }: OverlayView, box: Rect, tool: keyof typeof HOVER_LOOKS): void {
  roundRectPath(context, box, 0);
  fillAndOutline(context, { ...HOVER_LOOKS[tool], width: 1.5 * px });
}

/** The entries of the ordered selection that lie on the page shown, each with its place in the whole selection. */
export function paintOrderedSelection({ context, px }: OverlayView, entries: readonly (Rect & { order: number })[]) {
  if (entries.length >= 2) {
    context.strokeStyle = 'rgba(225, 29, 72, 0.45)';
    context.lineWidth = 1.4 * px;
    context.setLineDash([4 * px, 3 * px]);
    strokePolylines(context, entries.map(centreOf));
    context.setLineDash([]);
  }
  const badge = {
    font: `800 ${10.5 * px}px "Segoe UI", Consolas, sans-serif`,
    ink: '#ffffff',
    fill: ORDER_COLOUR,
    outline: '#ffffff',
    width: 1.1 * px,
    padding: 8 * px,
    height: 15 * px,
    corner: 4 * px,
  };
  for (const entry of entries) {
    const box = grown(entry, 2);
    roundRectPath(context, box, 4 * px);
    fillAndOutline(context, { fill: 'rgba(225, 29, 72, 0.16)', outline: ORDER_COLOUR, width: 1.75 * px });
    drawTag(context, layOutTag(String(entry.order), { x: box.x - 3 * px, y: box.y - 5.5 * px }, 'left', badge));
  }
}

export function paintFindHits({ context, px }: OverlayView, hits: readonly Rect[], current: Rect | undefined): void {
  for (const hit of hits) {
    roundRectPath(context, hit, 0);
    if (hit === current) {
      fillAndOutline(context, { fill: 'rgba(255, 140, 0, 0.55)', outline: '#e65100', width: 2 * px });
    } else {
      context.fillStyle = 'rgba(255, 200, 0, 0.35)';
      context.fill();
    }
  }
}
