import type { DXFParser } from '#engines/dxf';
import { layerActionBegun, layerActionEnded, markReturnedTo, showRestoredSwitches } from '#features/dxf-workbench';
import { globalMemoryBudget } from '#platform/memory';
import { currentView } from '#ui/views';
import { dropPicks, ensureActiveParser, getActiveParser } from './active-drawing';
import { announce } from './command-log';
import { differsInSwitchesOnly, markRecorded } from './drawing-copy';
import { historyChanged, refreshAllUI } from './events';
import {
  copiesIn,
  createParserSnapshot,
  estimateSnapshotBytes,
  isSameState,
  presentOf,
  restoreSnapshot,
  type StudioUndoSnapshot,
} from './snapshot';
import { StudioState } from './state';
import { syncParserMutation } from './sync';

const MAX_STEPS = 50;
const MAX_BYTES = 32 * 1024 * 1024;
/** However large the drawing, this many steps can be undone. */
const MIN_STEPS = 2;

const chargeOf = (step: StudioUndoSnapshot): number => step._trackedBytes ?? 0;

function release(steps: readonly StudioUndoSnapshot[]): void {
  for (const step of steps) globalMemoryBudget.recordDealloc(chargeOf(step));
}

function isOverLimit(steps: readonly StudioUndoSnapshot[]): boolean {
  const bytes = steps.reduce((sum, step) => sum + chargeOf(step), 0);
  return steps.length > MAX_STEPS || (bytes > MAX_BYTES && steps.length > MIN_STEPS);
}

function push(step: StudioUndoSnapshot, present = step): void {
  const { undoStack, redoStack } = StudioState;
  step._trackedBytes = estimateSnapshotBytes(step, present);
  globalMemoryBudget.recordAlloc(step._trackedBytes);
  undoStack.push(step);
  while (isOverLimit(undoStack)) release(undoStack.splice(0, 1));
  release(redoStack.splice(0));
  historyChanged.emit();
}

/**
 * Makes a snapshot from before a change the newest undo step. What has changed nothing takes no step, and leaves redo
 * alone; the answer is false then.
 */
export function recordUndoStep(step: StudioUndoSnapshot): boolean {
  const present = presentOf(step);
  if (isSameState(step, present)) return false;
  push(step, present);
  return true;
}

/** The drawing that a grip drag is changing. It counts as edited once the drag has ended. */
let draggedIn: DXFParser | null = null;

export const isDragUnderWay = (): boolean => draggedIn !== null;

/** For a change that spans several events and has just begun, such as a grip drag. Anything else goes through `edit`. */
export function pushUndoSnapshot(label = 'Edit DXF'): void {
  const drawing = ensureActiveParser();
  if (drawing) push(createParserSnapshot(label, drawing));
  draggedIn = drawing;
}

/** Whatever writes the drawing, changes it or steps back does this first, also while the button is still held. */
export function endDrag(): void {
  const drawing = draggedIn;
  draggedIn = null;
  StudioState.activeGrip = null;
  if (drawing) syncParserMutation(drawing);
}

let changesUnderWay = 0;

/** Whatever `change` does to the layers belongs to the step that the caller records. */
export function withinStep<Result>(change: () => Result): Result {
  changesUnderWay++;
  try {
    return change();
  } finally {
    changesUnderWay--;
  }
}

let beforeLayerAction: StudioUndoSnapshot | undefined;

/** Before the first edit there is nothing to retrace, unless the editor is shown. */
function beginLayerStep(label: string): void {
  endDrag();
  const hasHistory = StudioState.undoStack.length + StudioState.redoStack.length > 0;
  const drawing = changesUnderWay === 0 && (hasHistory || currentView() === 'dxf') ? getActiveParser() : null;
  beforeLayerAction = drawing ? createParserSnapshot(label, drawing, true) : undefined;
}

function endLayerStep(): void {
  if (beforeLayerAction) recordUndoStep(beforeLayerAction);
  beforeLayerAction = undefined;
}

const DIRECTIONS = {
  undo: { from: 'undoStack', to: 'redoStack', done: 'Undone' },
  redo: { from: 'redoStack', to: 'undoStack', done: 'Redone' },
} as const;

/** The layers are also changed from Compare and from dialogs. Each such action is a step of its own. */
export function followLayerActions(): void {
  layerActionBegun.on(beginLayerStep);
  layerActionEnded.on(endLayerStep);
}

function syncRestored(step: StudioUndoSnapshot, left: StudioUndoSnapshot): void {
  const others = copiesIn(left);
  const edited = copiesIn(step).filter((copy, i) => !differsInSwitchesOnly(copy, others[i]));
  for (const { parserRef, edit } of edited) {
    syncParserMutation(parserRef);
    markReturnedTo(parserRef, edit);
  }
  if (edited.length === 0) showRestoredSwitches();
  for (const { parserRef } of copiesIn(step)) markRecorded(parserRef);
}

function travel(direction: keyof typeof DIRECTIONS): boolean {
  endDrag();
  const { from, to, done } = DIRECTIONS[direction];
  const step = StudioState[from].pop();
  if (!step) {
    announce(`Nothing to ${direction}.`, `Nothing to ${direction} in DXF Studio.`);
    return false;
  }
  const left = restoreSnapshot(step);
  StudioState[to].push(left);
  release([step]);
  dropPicks();
  syncRestored(step, left);
  historyChanged.emit();
  refreshAllUI();
  announce(`${done}: ${step.label}`);
  return true;
}

export const undo = (): boolean => travel('undo');

export const redo = (): boolean => travel('redo');

export function clearHistory(): void {
  release(StudioState.undoStack.splice(0));
  release(StudioState.redoStack.splice(0));
  historyChanged.emit();
}

/** Gives up the oldest undo steps while the page holds more memory than its budget. */
export function trimMemory(): void {
  const { undoStack } = StudioState;
  const isOverBudget = (): boolean => globalMemoryBudget.allocatedBytes > globalMemoryBudget.budgetBytes;
  while (isOverBudget() && undoStack.length > MIN_STEPS) release(undoStack.splice(0, 1));
  historyChanged.emit();
}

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
