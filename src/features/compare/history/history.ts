/*
 * Keeps the snapshots behind undo and redo. A command pushes the state before its change; undo and
 * redo take a snapshot from one stack, note the present state on the other and then restore. A
 * newly recorded step empties the redo stack.
 */
import { showToast } from '#ui/toast';
import { compareEdited, historyCleared } from '../events';
import { type CompareSnapshot, captureSnapshot, type HistoryStep, restoreSnapshot } from './snapshot';

const MAX_DEPTH = 12;

/** Oldest first. */
const undoStack: CompareSnapshot[] = [];
const redoStack: CompareSnapshot[] = [];

const isWork = ({ recolors, isAutomatic }: Omit<HistoryStep, 'label'>): boolean => !recolors && !isAutomatic;

function travel(from: CompareSnapshot[], to: CompareSnapshot[], verb: string, participle: string): boolean {
  const snapshot = from.pop();
  if (!snapshot) {
    showToast(`Nothing to ${verb} in Compare view.`);
    return false;
  }
  // Must precede the restore, which overwrites the present state. Passing the snapshot as the step
  // keeps its label and scope, so the way back covers the same things.
  to.push(captureSnapshot(snapshot));
  restoreSnapshot(snapshot);
  if (isWork(snapshot)) compareEdited.emit();
  showToast(`${participle}: ${snapshot.label}`);
  return true;
}

/** Undo and redo of the Compare view. A command calls `push` before it changes anything. */
export const CompareHistory = {
  undoStack,
  redoStack,
  maxDepth: MAX_DEPTH,

  clear(): void {
    undoStack.length = 0;
    redoStack.length = 0;
    historyCleared.emit();
  },

  captureState: (label = 'Action'): CompareSnapshot => captureSnapshot({ label }),

  push(label = 'Compare edit', scope: Omit<HistoryStep, 'label'> = {}): void {
    if (isWork(scope)) compareEdited.emit();
    const isSameRun = scope.run !== undefined && scope.run === undoStack.at(-1)?.run;
    // The run's first snapshot already holds the state before it, so one undo reverts the whole
    // run. After an undo a new step is recorded all the same, which clears the redo stack.
    if (isSameRun && redoStack.length === 0) return;
    undoStack.push(captureSnapshot({ label, ...scope }));
    if (undoStack.length > MAX_DEPTH) undoStack.shift();
    redoStack.length = 0;
  },

  applySnapshot(snapshot?: CompareSnapshot | null): void {
    if (snapshot) restoreSnapshot(snapshot);
  },

  undo: (): boolean => travel(undoStack, redoStack, 'undo', 'Undone'),

  redo: (): boolean => travel(redoStack, undoStack, 'redo', 'Redone'),
};
