import type { Context2D } from '#core/context-2d';
import { csvFixed, csvQuoted, csvRows } from '#core/csv';
import { type Point, TAU } from '#core/geometry';
import { POINTS_PER_INCH } from '#core/numbers';
import type { DrawingAnchor } from '#engines/raster';
import { SANS_FONT } from './fonts';
import { usableZoom } from './zoom';

/** A numbered inspection or bill-of-materials badge, centred on its point. */
export interface TallyItem extends Point {
  id: string;
  number: number;
  page: number;
  label: string;
  /** When it was placed, in ISO 8601. */
  timestamp: string;
  /** The resolution of the raster that the point is in. */
  dpi?: number;
  anchor?: DrawingAnchor;
}

/** In screen pixels. */
export const BADGE_RADIUS = 11.5;

const CSV_HEADER = ['Number', 'Page', 'X', 'Y', 'Description', 'Timestamp'];

/** Labels that name the number the badge had when it was placed. */
const NUMBERED_LABEL = /^((?:BOM|Inspection) Item #)\d+$/;

/** From the upper left corner of the sheet, in points: the same at every resolution. */
export const placeOnSheet = ({ x, y, dpi = POINTS_PER_INCH }: Point & { dpi?: number }): Point => ({
  x: (x * POINTS_PER_INCH) / dpi,
  y: (y * POINTS_PER_INCH) / dpi,
});

/** Where a badge lies on a raster of that resolution. */
export function badgeCentre(item: TallyItem, dpi?: number): Point {
  const scale = dpi && item.dpi ? dpi / item.dpi : 1;
  return { x: item.x * scale, y: item.y * scale };
}

export class TallyManager {
  items: TallyItem[] = [];
  nextNum = 1;

  addItem(x: number, y: number, page = 1, label = '', dpi?: number): TallyItem {
    const now = new Date();
    const number = this.nextNum++;
    const item: TallyItem = {
      id: `tally_${now.getTime()}_${Math.random().toString(36).slice(2, 7)}`,
      number,
      x,
      y,
      page,
      label: label || `Inspection Item #${number}`,
      timestamp: now.toISOString(),
      ...(dpi ? { dpi } : {}),
    };
    this.items.push(item);
    return item;
  }

  /** The rest close ranks. Renumbered badges are new records, since an undo snapshot may share the old ones. */
  removeItem(id: string): void {
    const index = this.items.findIndex((item) => item.id === id);
    if (index < 0) return;
    this.items = this.items.toSpliced(index, 1).map((item, place) => {
      const number = place + 1;
      return { ...item, number, label: item.label.replace(NUMBERED_LABEL, `$1${number}`) };
    });
    this.nextNum = this.items.length + 1;
  }

  clear(): void {
    this.items = [];
    this.nextNum = 1;
  }

  /** The schedule, without the byte-order mark that a saved file needs. */
  toCSV(): string {
    const rows = this.items.map((item) => {
      const { number, page, label, timestamp } = item;
      const { x, y } = placeOnSheet(item);
      return [number, page, csvFixed(x, 2), csvFixed(y, 2), csvQuoted(label), timestamp];
    });
    return csvRows([CSV_HEADER, ...rows]);
  }

  drawBadges(context: Context2D, page = 1, zoomScale = 1, dpi?: number): void {
    for (const item of this.items) {
      if (item.page === page) drawBadge(context, badgeCentre(item, dpi), item.number, usableZoom(zoomScale));
    }
  }
}

function drawBadge(context: Context2D, { x, y }: Point, number: number, zoom: number): void {
  context.save();
  context.beginPath();
  context.arc(x, y, BADGE_RADIUS / zoom, 0, TAU);
  context.fillStyle = '#f59e0b';
  context.fill();
  context.strokeStyle = '#ffffff';
  context.lineWidth = 1.6 / zoom;
  context.stroke();
  context.fillStyle = '#0f172a';
  context.font = `bold ${11 / zoom}px ${SANS_FONT}`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(String(number), x, y);
  context.restore();
}
