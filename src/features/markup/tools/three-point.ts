/*
 * Measures an angle or a circle from three clicks. `threePointTool` gathers the presses in the
 * shared pending points and hands them over at the third, which leaves the list empty for the next
 * measurement. The function that builds the placed record also builds the preview, so the two
 * agree.
 */
import type { Point } from '#core/geometry';
import { calc3PointCircle } from '#engines/measure';
import { showToast } from '#ui/toast';
import { ANGLE_STYLE, CIRCLE_STYLE } from '../paint/measurements';
import type { CompareAnnotation } from '../records/annotation';
import { placeAnnotation } from '../records/edits';
import { angleLabel } from '../scale/labels';
import { QV_MEASURE } from '../state';
import { addPendingPoint, type MarkupTool, measured, takePendingPoints } from './tool';

function threePointTool(complete: (pts: Point[]) => void, preview: MarkupTool['preview']): MarkupTool {
  return {
    preview,
    press(point) {
      addPendingPoint(point);
      // The points are taken before `complete` runs, so three points that give no circle are gone
      // as well and the user starts afresh.
      if (QV_MEASURE.points.length >= 3) complete(takePendingPoints().slice(0, 3));
      return undefined;
    },
  };
}

function angleThrough(pts: Point[]): CompareAnnotation {
  // The preview may come with only two points, which make no angle yet, so the label asks for the
  // next click.
  const label = pts.length < 3 ? 'Click vertex then 3rd point' : angleLabel(pts);
  return { kind: 'angle', pts, label, ...ANGLE_STYLE };
}

function placeAngle(pts: Point[]): void {
  placeAnnotation('3-Point Angle', angleThrough(pts));
  showToast(`Measured 3-Point Angle: ${angleLabel(pts)}`);
}

export const angleTool = threePointTool(placeAngle, angleThrough);

/**
 * Undefined means that the points fix no circle; `placeCircle` then explains this in a toast and
 * places nothing.
 */
function circleThrough(pts: Point[]): CompareAnnotation | undefined {
  const circle = calc3PointCircle(pts[0], pts[1], pts[2]);
  return circle.valid ? measured({ kind: 'rad3', pts, circle, ...CIRCLE_STYLE }) : undefined;
}

function placeCircle(pts: Point[]): void {
  const record = circleThrough(pts);
  if (!record) {
    showToast('Points are collinear — click 3 non-collinear points along the arc or circle.');
    return;
  }
  placeAnnotation('3-Point Circle', record);
  showToast(`Measured 3-Point Circle: ${record.label}`);
}

/**
 * Until the points give a valid circle, the preview draws them as a plain line with a prompt.
 */
export const circleTool = threePointTool(
  placeCircle,
  (pts) => circleThrough(pts) ?? { kind: 'poly', pts, label: 'Click 3 points on arc/circle', ...CIRCLE_STYLE },
);
