import { distance, lerp, type Point } from '#core/geometry';
import { leftByBrush } from '../annotations/brush';
import { topmostAt } from '../annotations/hit-test';
import { here, isOnShownLayer, listAt, reachOf, recordsAt, screenPixels } from '../annotations/page-records';
import { setList } from '../annotations/store';
import { type Ann, standsForPageText } from '../annotations/types';
import { studioChanged } from '../document/events';
import { pushAnnState } from '../document/history';
import { scheduleChangedShapes } from '../paint/overlay';
import type { PagePointer, ToolHandler } from './handler';
import { pointerState, styleFields } from './state';

const eraserRadius = (): number => screenPixels(styleFields.size);

/** What is hidden stays, and so does an edited text: rubbing out a stroke over it must not bring back the old value. */
const canBeErased = (ann: Ann): boolean => isOnShownLayer(ann) && !standsForPageText(ann);

/** What the eraser at this point leaves of a record. */
function eraserAt(at: Point): (ann: Ann) => Ann[] {
  const reach = reachOf(eraserRadius());
  if (styleFields.eraserMode === 'brush') return (ann) => leftByBrush(ann, at, reach);
  const topmost = topmostAt(recordsAt().filter(canBeErased), at, reach);
  return (ann) => (ann === topmost ? [] : [ann]);
}

/** `beforeChange` runs before a list is changed. Answers whether any was. */
function erase(at: Point, beforeChange?: () => void): boolean {
  const leftOf = eraserAt(at);
  let erasedAny = false;
  for (const bucket of ['ann', 'meas'] as const) {
    const list = listAt(here(), bucket);
    const left = list.flatMap((ann) => (canBeErased(ann) ? leftOf(ann) : [ann]));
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
