import type { DXFParser } from '#engines/dxf';
import { includeInComparison, isLayerLocked } from '#features/dxf-workbench';
import { showToast } from '#ui/toast';
import { ensureActiveParser } from './active-drawing';
import { logCommand } from './command-log';
import { markRecorded } from './drawing-copy';
import { refreshAllUI } from './events';
import { endDrag, recordUndoStep, withinStep } from './history';
import { createParserSnapshot, drawingsIn, restoreSnapshot, type StudioUndoSnapshot } from './snapshot';
import { syncParserMutation } from './sync';

type Wording<Result> = string | ((result: Result) => string);

export interface Edit<Result> {
  /** Names the undo step. */
  label: string;
  /** The active one, unless another is named. */
  drawing?: DXFParser | null;
  /** With one of these layers locked nothing happens but the notice. */
  lock?: { layers: readonly string[]; notice: string };
  /** Changes entities, blocks and layers in place, and runs `syncEntityRenderGeometry` on each entity it changes. */
  change(drawing: DXFParser): Result;
  /** Tells a refusal by its result. It is not reported. */
  succeeded?(result: Result): boolean;
  /** The change reaches the other slot's drawing too, as that of a layer does. */
  bothDrawings?: boolean;
  log?: Wording<Result>;
  toast?: Wording<Result>;
}

const worded = <Result>(wording: Wording<Result>, result: Result): string =>
  typeof wording === 'string' ? wording : wording(result);

/** A change that fails halfway leaves nothing behind. */
function attempt<Result>(change: Edit<Result>['change'], before: StudioUndoSnapshot): Result {
  try {
    return withinStep(() => change(before.parserRef));
  } catch (error) {
    restoreSnapshot(before);
    for (const drawing of drawingsIn(before)) drawing.recomputeBoundsAndCounts();
    throw error;
  }
}

function syncAfter(before: StudioUndoSnapshot): void {
  for (const drawing of drawingsIn(before)) {
    syncParserMutation(drawing);
    markRecorded(drawing);
  }
  for (const name of before.parserRef.layers.keys()) if (!before.layersClone.has(name)) includeInComparison(name);
}

/** Runs one change of a drawing, which is an undo step if it changes anything. Answers nothing without a drawing or when a lock forbids it. */
export function edit<Result>(command: Edit<Result>): Result | undefined {
  const { label, lock, change, succeeded, bothDrawings, log, toast } = command;
  const drawing = command.drawing ?? ensureActiveParser();
  if (!drawing) return undefined;
  if (lock?.layers.some(isLayerLocked)) {
    showToast(lock.notice);
    return undefined;
  }
  endDrag();
  const before = createParserSnapshot(label, drawing, bothDrawings);
  const result = attempt(change, before);
  if (recordUndoStep(before)) syncAfter(before);
  if (succeeded?.(result) ?? true) {
    if (log) logCommand(worded(log, result));
    if (toast) showToast(worded(toast, result));
  }
  refreshAllUI();
  return result;
}
