/** The tools that work while the button is held. */
import { lerp, type Point } from '#core/geometry';
import { CompareHistory, shownPage } from '#features/compare';
import { showToast } from '#ui/toast';
import { scalePoint } from '../records/annotation';
import { placeAnnotation, setAnnotations } from '../records/edits';
import { eraseFrom } from '../records/erase';
import { badgeNear } from '../records/hit-test';
import { coveredAreas } from '../records/redaction';
import { shownDpi, shownSheet } from '../sheet';
import { QV_MEASURE, toolChanged } from '../state';
import { lineStyle, type MarkupTool, screenDistance, takePendingPoints } from './tool';

/** In screen pixels. */
const BADGE_REACH = 14;
/**
 * Keeps a small eraser from testing every pixel of a sweep: with a radius of 1 the steps are still
 * about 4 screen pixels long.
 */
const LEAST_SWEEP_STEP = 4;

/**
 * The stroke lives in the pending points while the button is held, so anything that takes them
 * also cancels the stroke.
 */
export const penTool: MarkupTool = {
  press(start) {
    QV_MEASURE.points = [start];
    return {
      move(point) {
        const { points } = QV_MEASURE;
        const last = points.at(-1);
        // `last` is missing once the stroke has been cancelled, and then no more points are
        // gathered. A move that reports the same position adds nothing.
        if (last && (point.x !== last.x || point.y !== last.y)) points.push(point);
      },
      release() {
        const pts = takePendingPoints();
        const wasCancelled = pts.length === 0;
        if (!wasCancelled) placeAnnotation('Freehand pen markup', { kind: 'pen', pts, ...lineStyle() });
      },
    };
  },
  preview: (pts) => ({ kind: 'pen', pts, ...lineStyle() }),
};

/**
 * `covers` stays undefined when no page layout is at hand.
 */
function placeRedaction(pts: Point[]): void {
  const layout = shownPage()?.layout;
  placeAnnotation('Redaction box', {
    kind: 'redact',
    pts,
    covers: layout && coveredAreas(pts, layout, shownSheet().fits),
  });
  showToast('Placed Redaction Box.');
}

export const redactTool: MarkupTool = {
  press(point) {
    QV_MEASURE.points = [point];
    return {
      release(end) {
        // The start is read from the pending points and not from `point`, because only the pending
        // ones follow a change of resolution during the drag.
        const start = takePendingPoints().at(0);
        const wasCancelled = !start;
        // A box without width or height is not placed. Nothing else announces that the pending
        // point is gone, hence the emit.
        if (!wasCancelled && end.x !== start.x && end.y !== start.y) placeRedaction([start, end]);
        else toolChanged.emit();
      },
    };
  },
  preview: (pts) => ({ kind: 'redact', pts }),
};

/** Erases at a raster point, and answers whether there was anything. `beforeChange` runs only if there is. */
export function eraseCompareAt(x: number, y: number, page?: number, beforeChange?: () => void): boolean {
  const { annotations, eraserRadius: radius, eraserMode, tally } = QV_MEASURE;
  const sheet = shownSheet(page);
  const centre = { x, y };
  const left = eraseFrom(annotations, { centre, radius, cuts: eraserMode === 'brush' }, sheet);
  // Badges are caught from at least 14 away: a radius of 5 still reaches 14, and a radius of 40
  // reaches 40.
  const badge = badgeNear(tally.items, centre, Math.max(radius, BADGE_REACH), sheet);
  if (!left && !badge) return false;
  // Must run before the first change, since the eraser takes its undo step here.
  beforeChange?.();
  if (badge) tally.removeItem(badge.id);
  setAnnotations(left ?? annotations);
  return true;
}

export const eraserTool: MarkupTool = {
  press(start) {
    // Shared by the press and all its moves, so a whole sweep is one undo step, and a sweep that
    // hits nothing leaves none.
    let hasUndoStep = false;
    const takeUndoStep = (): void => {
      if (!hasUndoStep) CompareHistory.push('Erase markup');
      hasUndoStep = true;
    };
    const eraseAt = ({ x, y }: Point): boolean => eraseCompareAt(x, y, undefined, takeUndoStep);
    let last = start;
    let dpi = shownDpi();
    eraseAt(start);
    return {
      // A quick sweep reports points far apart, and would jump the lines between them.
      move(point) {
        // `last` is held here and not in the pending points, so it must be rescaled by hand: going
        // from 150 to 300 dpi turns (100, 40) into (200, 80).
        last = scalePoint(last, shownDpi() / dpi);
        dpi = shownDpi();
        // A move of 35 screen pixels with a radius of 10 gives 4 steps. The loop starts at 1
        // because `last` has already been erased at; a move of no length gives 0 steps.
        const steps = Math.ceil(screenDistance(last, point) / Math.max(LEAST_SWEEP_STEP, QV_MEASURE.eraserRadius));
        for (let step = 1; step <= steps; step++) eraseAt(lerp(last, point, step / steps));
        last = point;
      },
    };
  },
};
