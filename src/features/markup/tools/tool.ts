import { distance, type Point } from '#core/geometry';
import { CMP } from '#features/compare';
import type { CompareAnnotation } from '../records/annotation';
import { withLengthLabel } from '../scale/labels';
import { QV_MEASURE } from '../state';

/**
 * What a tool does between a press and its release. Another resolution may arrive in between: where the drag began stands
 * in the pending points, which follow it.
 */
export interface ToolDrag {
  move?(point: Point): void;
  release?(point: Point): unknown;
}

/** A tool is fed points of the raster on screen, already snapped, and keeps its pending ones in `QV_MEASURE`. */
export interface MarkupTool {
  /** `isRepeat` marks the second press of a double-click. */
  press(point: Point, isRepeat: boolean): ToolDrag | undefined;
  /** What a press at the last of these points would give; there are at least two. */
  preview?(pts: Point[]): CompareAnnotation;
  /** Makes what it can of the pending points, for Done. */
  finish?(): Promise<void> | void;
}

/** A press that travels further than this many screen pixels is a drag. */
const DRAG_THRESHOLD = 8;

export const screenDistance = (a: Point, b: Point): number => distance(a, b) * CMP.view.k;

/** Whether the press that set the one pending point has been dragged as far as a drag must go. */
export function isDragTo(point: Point): boolean {
  const { points } = QV_MEASURE;
  return points.length === 1 && screenDistance(points[0], point) > DRAG_THRESHOLD;
}

export function addPendingPoint(point: Point): void {
  QV_MEASURE.points = [...QV_MEASURE.points, point];
}

export function takePendingPoints(): Point[] {
  const { points } = QV_MEASURE;
  QV_MEASURE.points = [];
  QV_MEASURE._areaDragging = false;
  return points;
}

/** A measurement's preview is opaque and solid, whatever the style in force. */
export const previewStyle = () => ({ color: QV_MEASURE.strokeColor, lineWidth: QV_MEASURE.strokeWidth });

export const solidStyle = () => ({ ...previewStyle(), opacity: QV_MEASURE.opacity });

export const lineStyle = () => ({ ...solidStyle(), dash: QV_MEASURE.dash });

export const measured = (draft: CompareAnnotation): CompareAnnotation => withLengthLabel(draft, QV_MEASURE.calibrator);
