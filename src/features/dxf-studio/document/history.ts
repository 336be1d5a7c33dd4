import type { DXFParser } from '#engines/dxf';
import { globalMemoryBudget } from '#platform/memory';
import { dropPicks, ensureActiveParser } from './active-drawing';
import { announce } from './command-log';
import { markRestored } from './drawing-copy';
import { historyChanged, refreshAllUI } from './events';
import {
  createParserSnapshot,
  drawingsIn,
  estimateSnapshotBytes,
  restoreSnapshot,
  type StudioUndoSnapshot,
} from './snapshot';
import { StudioState } from './state';
import { syncParserMutation } from './sync';

const MAX_STEPS = 50;
const MAX_BYTES = 32 * 1024 * 1024;
/** However large the drawing, this many steps can be undone. */
const MIN_STEPS = 2;
const STEPS_KEPT_BY_TRIM = 6;

const chargeOf = (step: StudioUndoSnapshot): number => step._trackedBytes ?? 0;

function release(steps: readonly StudioUndoSnapshot[]): void {
  for (const step of steps) globalMemoryBudget.recordDealloc(chargeOf(step));
}

function isOverLimit(steps: readonly StudioUndoSnapshot[]): boolean {
  const bytes = steps.reduce((sum, step) => sum + chargeOf(step), 0);
  return steps.length > MAX_STEPS || (bytes > MAX_BYTES && steps.length > MIN_STEPS);
}

/** Makes a snapshot, which may have been taken some time ago, the newest undo step. */
export function recordUndoStep(step: StudioUndoSnapshot): void {
  const { undoStack, redoStack } = StudioState;
  step._trackedBytes = estimateSnapshotBytes(step);
  globalMemoryBudget.recordAlloc(step._trackedBytes);
  undoStack.push(step);
  while (isOverLimit(undoStack)) release(undoStack.splice(0, 1));
  release(redoStack.splice(0));
  historyChanged.emit();
}

/** For a change that spans several events, such as a grip drag. Anything else goes through `edit`. */
export function pushUndoSnapshot(label = 'Edit DXF'): void {
  const drawing = ensureActiveParser();
  if (drawing) recordUndoStep(createParserSnapshot(label, drawing));
}

const DIRECTIONS = {
  undo: { from: 'undoStack', to: 'redoStack', reverse: 'Redo', done: 'Undone' },
  redo: { from: 'redoStack', to: 'undoStack', reverse: 'Undo', done: 'Redone' },
} as const;

function travel(direction: keyof typeof DIRECTIONS): boolean {
  const { from, to, reverse, done } = DIRECTIONS[direction];
  const step = StudioState[from].pop();
  if (!step) {
    announce(`Nothing to ${direction}.`, `Nothing to ${direction} in DXF Studio.`);
    return false;
  }
  StudioState[to].push(restoreSnapshot(step, reverse));
  release([step]);
  dropPicks();
  for (const drawing of drawingsIn(step)) {
    syncParserMutation(drawing);
    markRestored(drawing);
  }
  historyChanged.emit();
  refreshAllUI();
  announce(`${done}: ${step.label}`);
  return true;
}

export const undo = (): boolean => travel('undo');

export const redo = (): boolean => travel('redo');

/** Keeps the newest `keep` undo steps and no redo step. */
export function trimHistory(keep: number): void {
  const { undoStack, redoStack } = StudioState;
  release(undoStack.splice(0, Math.max(0, undoStack.length - keep)));
  release(redoStack.splice(0));
  historyChanged.emit();
}

export const trimMemory = (): void => trimHistory(STEPS_KEPT_BY_TRIM);

/** Drops the steps of a drawing that has left its slot. Of a step that spans both, the other drawing's share stays. */
export function forgetStepsOf(gone: DXFParser): void {
  const remainderOf = (step: StudioUndoSnapshot): StudioUndoSnapshot[] => {
    if (step.partner?.drawing === gone) return [{ ...step, partner: undefined }];
    if (step.parserRef !== gone) return [step];
    if (step.partner?.copy) return [{ ...step, ...step.partner.copy, partner: undefined }];
    release([step]);
    return [];
  };
  StudioState.undoStack = StudioState.undoStack.flatMap(remainderOf);
  StudioState.redoStack = StudioState.redoStack.flatMap(remainderOf);
  historyChanged.emit();
}
