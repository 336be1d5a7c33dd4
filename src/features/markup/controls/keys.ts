/*
 * Handles the markup keys that work without a modifier table of their own: three aids, Escape and
 * Enter. A key press is first checked for its context, then turned into a command name or a
 * function, and both kinds go to `perform`.
 */
import { activePointerTool } from '#features/compare';
import { type CommandRef, perform } from '#ui/commands';
import { isEditable, keyOf } from '#ui/keys';
import { isModalOpen } from '#ui/modal';
import { currentView } from '#ui/views';
import { finishMultiPointTool, isMultiPointTool } from '../tools/multi-point';

const AID_KEYS = new Map<string, CommandRef>([
  ['l', 'cLoupe'],
  ['g', 'cGrid'],
  ['x', 'cCrosshair'],
]);

/**
 * Undefined means that the key is not for the markup tools just now, as with Enter while no
 * multi-point tool is active.
 */
function actionFor(key: string): CommandRef | (() => void) | undefined {
  if (key === 'escape') return activePointerTool() ? 'cEscape' : undefined;
  if (key === 'enter') return isMultiPointTool() ? finishMultiPointTool : undefined;
  return AID_KEYS.get(key);
}

/** Sees only the keys that the shortcut tables have let through. */
function onKey(event: KeyboardEvent): void {
  // Without these tests, typing an "l" into a text field would toggle the loupe.
  if (event.defaultPrevented || currentView() !== 'compare' || isEditable(event.target) || isModalOpen()) return;
  const action = actionFor(keyOf(event));
  // Leaves before `preventDefault`, so an unused key keeps its normal effect in the browser.
  if (!action) return;
  event.preventDefault();
  void perform(action);
}

export function listenToKeys(): void {
  window.addEventListener('keydown', onKey);
}
