/** The tools that take two clicks, or one press dragged to its end. */
import { boxCorners, boxOfPoints, distance, type Point } from '#core/geometry';
import { fixed } from '#core/numbers';
import { perform } from '#ui/commands';
import { dialog } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import { type AnnotationOf, DEFAULT_REV_TEXT } from '../records/annotation';
import { placeAnnotation, presentPlace } from '../records/edits';
import { askForCalibration } from '../scale/calibration-dialog';
import { QV_MEASURE, toolChanged } from '../state';
import { setActiveTool } from './selection';
import {
  addPendingPoint,
  isDragTo,
  lineStyle,
  type MarkupTool,
  measured,
  previewStyle,
  screenDistance,
  solidStyle,
  takePendingPoints,
} from './tool';

/** A second press nearer than this many screen pixels is the first one again. */
const SAME_PLACE = 2;
/** In raster pixels. */
const LEAST_LENGTH = { toCursor: 3, reference: 1.5 };
/**
 * Offered in the dialog, and used again when the text is left empty.
 */
const SUGGESTED_CALLOUT = 'Check tolerance & clearance';

type Completion = (pts: Point[]) => Promise<void> | void;

/**
 * The first point waits in the pending points. The second comes from another press, from the
 * release of a drag or from Done, and all three ways end in `completeAt`.
 */
function twoPointTool(complete: Completion, preview: MarkupTool['preview']): MarkupTool {
  async function completeAt(point: Point): Promise<void> {
    // `complete` runs up to its first await before the emit, so listeners hear at once that the
    // points were taken, even while a dialog is open. Awaiting it first would hold the news back
    // until the dialog closes.
    const completion = complete([takePendingPoints()[0], point]);
    toolChanged.emit();
    await completion;
  }
  return {
    preview,
    press(point) {
      const first = QV_MEASURE.points.at(0);
      if (first) {
        // A press less than 2 screen pixels from the first is ignored and the first point stays
        // pending, so a double-click makes no line of almost no length.
        if (screenDistance(first, point) >= SAME_PLACE) void perform(() => completeAt(point), 'The tool');
        return undefined;
      }
      addPendingPoint(point);
      // A release within the drag threshold leaves the point pending for a second click. If the
      // point was taken away meanwhile, `isDragTo` is false and nothing completes.
      return { release: (end) => isDragTo(end) && completeAt(end) };
    },
    async finish() {
      const { points, cursorImg } = QV_MEASURE;
      // Done uses the cursor as the second point, but only when it is more than 3 raster pixels
      // away. Otherwise the point stays pending, and `toolDone` clears it.
      if (points.length === 1 && distance(points[0], cursorImg) > LEAST_LENGTH.toCursor) await completeAt(cursorImg);
    },
  };
}

function placeDistance(pts: Point[]): void {
  const record = measured({ kind: 'dist', pts, ...lineStyle() });
  placeAnnotation('Distance measurement', record);
  showToast(`Measured Distance: ${record.label}`);
}

export const distanceTool = twoPointTool(placeDistance, (pts) => measured({ kind: 'dist', pts, ...previewStyle() }));

/**
 * Serves both preview and placement. The two points may be any opposite corners, since the box is
 * computed from both.
 */
const cloudOver = (pts: Point[]): AnnotationOf<'cloud'> => ({
  kind: 'cloud',
  pts: boxCorners(boxOfPoints(pts)),
  revText: QV_MEASURE.cloudRevText || DEFAULT_REV_TEXT,
  ...solidStyle(),
});

function placeCloud(pts: Point[]): void {
  const cloud = cloudOver(pts);
  placeAnnotation('Revision cloud', cloud);
  showToast(`Placed ANSI/ISO Scalloped Revision Cloud (${cloud.revText}).`);
}

export const cloudTool = twoPointTool(placeCloud, cloudOver);

async function placeLeader(pts: Point[]): Promise<void> {
  // Read before the dialog opens, so the callout belongs to the page it was drawn on even if
  // another is shown by the time of the answer.
  const place = presentPlace();
  const answer = await dialog(
    'Add Leader Callout',
    [{ id: 'text', label: 'Callout Annotation Text', value: SUGGESTED_CALLOUT }],
    'Place Callout',
  );
  // The pending points were taken before the dialog, so dismissing it drops the callout
  // altogether.
  if (!answer) return;
  const label = answer.text || SUGGESTED_CALLOUT;
  placeAnnotation('Leader callout', { ...place, kind: 'leader', pts, label, ...solidStyle() });
  showToast('Placed Leader Callout.');
}

export const leaderTool = twoPointTool(placeLeader, (pts) => ({
  kind: 'leader',
  pts,
  label: 'Callout...',
  ...solidStyle(),
}));

async function takeReferenceLine([from, to]: Point[]): Promise<void> {
  // When zoomed in, a line can pass the screen test and still be too short: at a zoom of 4, 4
  // screen pixels are 1 raster pixel. The start is put back, so only the other end has to be
  // clicked again.
  if (distance(from, to) < LEAST_LENGTH.reference) {
    addPendingPoint(from);
    return;
  }
  await askForCalibration(distance(from, to));
  // The tool goes off once the dialog is over, whatever the answer was.
  setActiveTool(null);
}

/**
 * `finish` has to follow the spread, or the one from `twoPointTool` would stay in force.
 */
export const calibrateTool: MarkupTool = {
  ...twoPointTool(takeReferenceLine, (pts) => ({
    kind: 'dist',
    pts,
    label: `${fixed(distance(pts[0], pts[1]), 1)} px (Click to set scale)`,
    ...previewStyle(),
  })),
  // Wherever the pointer happens to be is no reference to calibrate on.
  finish: undefined,
};
