/** The polyline and the area: any number of clicks, ended by a double-click, Enter or Done. */
import { boxCorners, boxOfPoints, type Point, pathLength } from '#core/geometry';
import { calcPolygonArea } from '#engines/measure';
import { showToast } from '#ui/toast';
import type { CompareAnnotation } from '../records/annotation';
import { placeAnnotation } from '../records/edits';
import { screenToSheet } from '../sheet';
import { QV_MEASURE } from '../state';
import {
  addPendingPoint,
  isDragTo,
  lineStyle,
  type MarkupTool,
  measured,
  previewStyle,
  screenDistance,
  type ToolDrag,
  takePendingPoints,
} from './tool';

/** In screen pixels. */
const SAME_VERTEX = 1.5;
/**
 * Also in screen pixels. A press at most this far from the first vertex closes the area instead of
 * adding a vertex.
 */
const CLOSING_REACH = 14;
const LEAST_BOX_SIDE = 4;

/**
 * `leastPoints` decides when a shape may be finished, `step` names the undo step and `name`
 * appears in the toast.
 */
const SHAPES = {
  poly: { leastPoints: 2, step: 'Polyline measurement', name: 'Polyline Run' },
  area: { leastPoints: 3, step: 'Polygon area measurement', name: 'Polygon Area' },
};

type Shape = keyof typeof SHAPES;

const canFinish = (kind: Shape): boolean => QV_MEASURE.points.length >= SHAPES[kind].leastPoints;

/**
 * The count is checked before `takePendingPoints` empties the list, so a shape with too few points
 * stays pending and can still be drawn on.
 */
function finishShape(kind: Shape): void {
  if (!canFinish(kind)) return;
  const record = measured({ kind, pts: takePendingPoints(), ...lineStyle() });
  placeAnnotation(SHAPES[kind].step, record);
  showToast(`Completed ${SHAPES[kind].name}: ${record.label}`);
}

export const isMultiPointTool = (): boolean => QV_MEASURE.activeTool === 'poly' || QV_MEASURE.activeTool === 'area';

export function finishMultiPointTool(): void {
  const { activeTool } = QV_MEASURE;
  if (activeTool === 'poly' || activeTool === 'area') finishShape(activeTool);
}

/**
 * Both presses of a double-click land on nearly the same spot. Dropping one that is less than 1.5
 * screen pixels from the last vertex keeps a segment of almost no length out of the shape.
 */
function addVertex(point: Point): void {
  const last = QV_MEASURE.points.at(-1);
  if (!last || screenDistance(last, point) >= SAME_VERTEX) addPendingPoint(point);
}

export const polylineTool: MarkupTool = {
  press(point, isRepeat) {
    // The first press of the double-click has already set the last vertex, so the repeat only
    // finishes. With one vertex it cannot finish yet and goes to `addVertex`.
    if (isRepeat && canFinish('poly')) finishShape('poly');
    else addVertex(point);
    return undefined;
  },
  preview: (pts) => measured({ kind: 'poly', pts, ...previewStyle() }),
  finish: () => finishShape('poly'),
};

/** The box between two points; nothing when it would be a mere sliver. */
function boxBetween(from: Point, to: Point): Point[] | undefined {
  // Testing the shorter side means both sides must pass the limit: a long drag that is almost
  // level gives no box.
  const shorterSide = Math.min(Math.abs(to.x - from.x), Math.abs(to.y - from.y));
  return shorterSide > screenToSheet(LEAST_BOX_SIDE) ? boxCorners(boxOfPoints([from, to])) : undefined;
}

function dragBox(): ToolDrag {
  return {
    move(to) {
      QV_MEASURE._areaDragging = isDragTo(to);
    },
    release(to) {
      QV_MEASURE._areaDragging = false;
      // `isDragTo` needs exactly one pending point. If the point was taken away during the drag it
      // answers false, and a plain click leaves its vertex pending for more clicks.
      const box = isDragTo(to) && boxBetween(QV_MEASURE.points[0], to);
      if (!box) return;
      // The corners replace the single pending point, because `finishShape` counts and takes
      // whatever is pending.
      QV_MEASURE.points = box;
      finishShape('area');
    },
  };
}

function previewArea(placed: Point[]): CompareAnnotation {
  const { calibrator, _areaDragging } = QV_MEASURE;
  // During a drag the two points are opposite corners. If the box is too thin, the preview falls
  // back to the plain line between them.
  const pts = (_areaDragging && boxBetween(placed[0], placed[1])) || placed;
  const outline = calibrator.formatDistance(pathLength(pts, true));
  const label =
    pts.length > 2
      ? `Area: ${calibrator.formatArea(calcPolygonArea(pts))} | Perim: ${outline}`
      : `${outline} (Click 3+ vertices or drag box)`;
  return { kind: 'area', pts, label, ...previewStyle() };
}

export const areaTool: MarkupTool = {
  press(point, isRepeat) {
    const first = QV_MEASURE.points.at(0);
    if (first) {
      // The closing press is not added as a vertex. Below three vertices nothing closes, so the
      // press goes to `addVertex`.
      if (canFinish('area') && (isRepeat || screenDistance(first, point) <= CLOSING_REACH)) finishShape('area');
      else addVertex(point);
    } else if (!isRepeat) {
      // A repeat here is the rest of a double-click whose first press closed the polygon.
      addPendingPoint(point);
      // Only the first vertex can start a box drag; later presses return no drag.
      return dragBox();
    }
    return undefined;
  },
  preview: previewArea,
  finish: () => finishShape('area'),
};
