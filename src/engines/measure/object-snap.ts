import type { Context2D } from '#core/context-2d';
import { type Point, TAU } from '#core/geometry';
import { clampZoom } from './zoom';

export type SnapType = 'endpoint' | 'midpoint' | 'center';

export interface SnapFeature extends Point {
  type: SnapType;
}

/** Without a type, nothing was near and the point is the cursor's own. */
export interface SnapResult extends Point {
  type: SnapType | null;
}

const CELL_SIZE = 64;
/** Up to this many features, or beyond this many cells each way, reading the whole list is the quicker way. */
const LIST_SCAN_LIMIT = 64;
const MAX_CELL_SPAN = 4;
/** Cells this many columns apart share a key, which only adds candidates that the distance test rejects. */
const KEY_COLUMNS = 2 ** 20;
/** Half the marker's side, in screen pixels. */
const MARKER_SIZE = 6;

const cellOf = (coordinate: number): number => Math.floor(coordinate / CELL_SIZE);
const cellKey = (column: number, row: number): number => row * KEY_COLUMNS + column;

/** The points that the cursor snaps to, in a uniform grid. */
export class OSNAPManager {
  features: SnapFeature[] = [];
  activeSnap: SnapFeature | null = null;
  private readonly cells = new Map<number, SnapFeature[]>();
  private indexedList = this.features;
  private indexedCount = 0;

  /** `snapRadius` is in screen pixels. */
  constructor(public snapRadius = 8) {}

  clear(): void {
    this.features = [];
    this.activeSnap = null;
    this.syncGrid();
  }

  addPoint(x: number, y: number, type: SnapType = 'endpoint'): void {
    this.features.push({ type, x, y });
    this.syncGrid();
  }

  addLine(x1: number, y1: number, x2: number, y2: number): void {
    this.addPoint(x1, y1);
    this.addPoint(x2, y2);
    this.addPoint((x1 + x2) / 2, (y1 + y2) / 2, 'midpoint');
  }

  addRect(x: number, y: number, w: number, h: number): void {
    this.addLine(x, y, x + w, y);
    this.addLine(x + w, y, x + w, y + h);
    this.addLine(x + w, y + h, x, y + h);
    this.addLine(x, y + h, x, y);
    this.addPoint(x + w / 2, y + h / 2, 'center');
  }

  addCircle(cx: number, cy: number, r: number): void {
    this.addPoint(cx, cy, 'center');
    this.addPoint(cx + r, cy);
    this.addPoint(cx - r, cy);
    this.addPoint(cx, cy + r);
    this.addPoint(cx, cy - r);
  }

  /** The nearest feature strictly inside the snap radius; of equally near ones, the first met. */
  snap(cursorX: number, cursorY: number, zoomScale = 1): SnapResult {
    const reach = this.snapRadius / clampZoom(zoomScale);
    let least = reach * reach;
    this.activeSnap = null;
    for (const feature of this.candidates(cursorX, cursorY, reach)) {
      const squared = (feature.x - cursorX) ** 2 + (feature.y - cursorY) ** 2;
      if (squared < least) {
        least = squared;
        this.activeSnap = feature;
      }
    }
    const { x, y, type } = this.activeSnap ?? { x: cursorX, y: cursorY, type: null };
    return { x, y, type };
  }

  drawSnapMarker(context: Context2D, snap: SnapResult | null | undefined, zoomScale = 1): void {
    if (!snap?.type) return;
    const zoom = clampZoom(zoomScale);
    context.save();
    context.lineWidth = 1.5 / zoom;
    context.strokeStyle = '#22c55e';
    context.fillStyle = 'rgba(34, 197, 94, 0.2)';
    context.beginPath();
    MARKER_SHAPES[snap.type](context, snap, MARKER_SIZE / zoom);
    context.fill();
    context.stroke();
    context.restore();
  }

  private candidates(x: number, y: number, reach: number): readonly SnapFeature[] {
    const span = Math.ceil(reach / CELL_SIZE);
    if (this.features.length <= LIST_SCAN_LIMIT || span > MAX_CELL_SPAN) return this.features;
    this.syncGrid();
    const nearby: SnapFeature[][] = [];
    for (let down = -span; down <= span; down++) {
      for (let across = -span; across <= span; across++) {
        nearby.push(this.cells.get(cellKey(cellOf(x) + across, cellOf(y) + down)) ?? []);
      }
    }
    return nearby.flat();
  }

  /** Catches up with `features`, which its owner may also extend, shorten or replace. */
  private syncGrid(): void {
    if (this.indexedList !== this.features || this.indexedCount > this.features.length) {
      this.cells.clear();
      this.indexedList = this.features;
      this.indexedCount = 0;
    }
    for (; this.indexedCount < this.features.length; this.indexedCount++) {
      const feature = this.features[this.indexedCount];
      const key = cellKey(cellOf(feature.x), cellOf(feature.y));
      const cell = this.cells.get(key);
      if (cell) cell.push(feature);
      else if (Number.isFinite(key)) this.cells.set(key, [feature]);
    }
  }
}

const MARKER_SHAPES: Record<SnapType, (context: Context2D, at: Point, size: number) => void> = {
  endpoint: (context, { x, y }, size) => context.rect(x - size, y - size, 2 * size, 2 * size),
  midpoint(context, { x, y }, size) {
    context.moveTo(x, y - size);
    context.lineTo(x + size, y + size);
    context.lineTo(x - size, y + size);
    context.closePath();
  },
  center: (context, { x, y }, size) => context.arc(x, y, size, 0, TAU),
};
