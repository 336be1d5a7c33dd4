/** Hears every key before the views and the frame do, and stops the ones it takes. */
import { perform } from '#ui/commands';
import { isField } from '#ui/keys';
import { findModal, isModalOpen } from '#ui/modal';
import { wasUsedByPointer } from '#ui/pointer-focus';
import { showToast } from '#ui/toast';
import { currentView } from '#ui/views';
import { clearSearch, isEditorShown, SEARCH_BOX_ID } from './editor-view';
import { eventToKeyStr, formatPretty, isModifierKey } from './key-string';
import { ShortcutManager, stopRecording } from './manager';
import { type KeyRoute, routeKey } from './route-key';

/** None of these touches the drawing behind a modal. */
const COMMANDS_OVER_MODALS = new Set<KeyRoute['command']>(['shortcuts', 'prefs', 'commandPalette']);

/** The keys that work a button, a row of tabs or a slider. */
const CONTROL_KEYS = new Set(['enter', 'space', 'left', 'right']);

/**
 * Cancelling stops the browser's own action for the key, such as its save dialog on Ctrl+S. The
 * immediate form of stopping also silences listeners added later on the window itself.
 */
function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function record(event: KeyboardEvent, id: string): void {
  // Ctrl, Shift and Alt send their own keydown before the key they modify, so recording waits for
  // the real key.
  if (isModifierKey(event)) return;
  take(event);
  const key = eventToKeyStr(event);
  // Escape is compared without its modifiers, so no combination with it can be recorded here.
  // After a successful binding the manager ends the recording itself.
  if (event.key === 'Escape') stopRecording();
  else if (ShortcutManager.setCustomKey(id, key)) {
    showToast(`Bound "${ShortcutManager.getItemById(id)?.desc}" to ${formatPretty(key)}`);
  }
}

/** With nothing left to clear, Escape goes on to close the modal. */
function watchSearchBox(event: KeyboardEvent): void {
  const isInSearchBox = document.activeElement?.id === SEARCH_BOX_ID;
  if (event.key !== 'Escape' || !isInSearchBox || !ShortcutManager.searchQuery) return;
  take(event);
  clearSearch();
}

function belongsToFocusedControl(key: string): boolean {
  const focused = document.activeElement;
  // The set holds bare names, so "ctrl+enter" passes on to the shortcuts even while a button has
  // the focus.
  if (!focused || !CONTROL_KEYS.has(key) || wasUsedByPointer(focused)) return false;
  if (focused.role === 'slider') return key === 'left' || key === 'right';
  return focused.matches('button, a[href], summary');
}

function routeOf(event: KeyboardEvent): KeyRoute | undefined {
  const key = eventToKeyStr(event);
  // Leaving Escape untaken lets the modal hear it and close.
  const closesModal = event.key === 'Escape' && (isModalOpen() || findModal('fiducial-modal'));
  if (closesModal || belongsToFocusedControl(key)) return undefined;
  // The physical code counts just for plain Shift combinations, so Ctrl+Shift+2 cannot set off a
  // filter meant for Shift+2.
  const isShiftAlone = event.shiftKey && !event.ctrlKey && !event.altKey && !event.metaKey;
  const route = routeKey(key, currentView(), isShiftAlone ? event.code : undefined);
  if (route?.row?.leavesToView?.(key)) return undefined;
  return route && (!isModalOpen() || COMMANDS_OVER_MODALS.has(route.command)) ? route : undefined;
}

function run(event: KeyboardEvent): void {
  const route = routeOf(event);
  if (!route) return;
  take(event);
  void (route.row ? route.row.run() : perform(route.command));
}

function dispatch(event: KeyboardEvent): void {
  const { recordingId } = ShortcutManager;
  // Recording comes before the field test because the search box may still have the focus. A
  // leftover id does nothing once the editor is gone from the page.
  if (recordingId && isEditorShown()) record(event, recordingId);
  else if (isField(document.activeElement)) watchSearchBox(event);
  else run(event);
}

export function initKeyboardNavigation(): void {
  // Capturing on the window comes before any listener on the document or an element.
  window.addEventListener('keydown', dispatch, { capture: true });
}
