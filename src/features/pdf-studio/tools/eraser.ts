import { distance, lerp, type Point } from '#core/geometry';
import { leftByBrush } from '../annotations/brush';
import { topmostAt } from '../annotations/hit-test';
import { belongsTo } from '../annotations/identity';
import { here, isOnShownLayer, listAt, reachOf, recordsAt, screenPixels } from '../annotations/page-records';
import { setList } from '../annotations/store';
import { type Ann, standsForPageText } from '../annotations/types';
import { studioChanged } from '../document/events';
import { pushAnnState } from '../document/history';
import { scheduleChangedShapes } from '../paint/overlay';
import type { PagePointer, ToolHandler } from './handler';
import { pointerState, styleFields } from './state';

const eraserRadius = (): number => screenPixels(styleFields.size);

/** What the eraser at this point leaves of each record. */
function eraserAt(at: Point): (ann: Ann) => Ann[] {
  const reach = reachOf(eraserRadius());
  const records = recordsAt().filter(isOnShownLayer);
  if (styleFields.eraserMode === 'brush') {
    const edits = records.filter((ann) => standsForPageText(ann) && leftByBrush(ann, at, reach).length === 0);
    return (ann) => (edits.some((edit) => belongsTo(ann, edit)) ? [] : leftByBrush(ann, at, reach));
  }
  const topmost = topmostAt(records, at, reach);
  return (ann) => (topmost && belongsTo(ann, topmost) ? [] : [ann]);
}

/** `beforeChange` runs before a list is changed. Answers whether any was. */
function erase(at: Point, beforeChange?: () => void): boolean {
  const leftOf = eraserAt(at);
  let erasedAny = false;
  for (const bucket of ['ann', 'meas'] as const) {
    const list = listAt(here(), bucket);
    const left = list.flatMap((ann) => (isOnShownLayer(ann) ? leftOf(ann) : [ann]));
    if (left.length === list.length && left.every((ann, i) => ann === list[i])) continue;
    beforeChange?.();
    setList(here(), bucket, left);
    erasedAny = true;
  }
  if (erasedAny) studioChanged.emit();
  scheduleChangedShapes();
  return erasedAny;
}

export const eraseAtPoint = (x: number, y: number): boolean => erase({ x, y });

export function moveEraserRing(to: Point | null): void {
  pointerState.eraserCur = to;
  scheduleChangedShapes();
}

export const eraserTool: ToolHandler = {
  press(first) {
    // Taken only once something goes, so that a miss leaves the redo list alone.
    let stepTaken = false;
    const takeStep = (): void => {
      if (!stepTaken) pushAnnState('Erase markup');
      stepTaken = true;
    };
    let last = first.at;
    const move = ({ at }: PagePointer): void => {
      // A quick hand moves further between two events than the ring is wide.
      const dabs = Math.max(1, Math.ceil(distance(last, at) / eraserRadius()));
      for (let dab = 1; dab <= dabs; dab++) erase(lerp(last, at, dab / dabs), takeStep);
      last = at;
      moveEraserRing(at);
    };
    move(first);
    return { move };
  },
  hover: ({ at }) => moveEraserRing(at),
};
