/** The busy veil stops the pointer by lying on top; this stops the keys, so that none starts a second command. */
import { isEditable, isShortcutWhileTyping, keyOf } from './keys';
import { isQuestionOpen } from './modal';
import { isBusy } from './progress';

/** One cancels, the other belongs to the desktop. */
const NEVER_HELD = new Set(['escape', 'alt+f4']);

/** In a field these hand its value in. */
const COMMITTING_KEYS = new Set(['Enter', 'Tab']);

/** Typing is not cut short, and a search that raised the veil can be changed and stepped through. */
function isTyping(event: KeyboardEvent): boolean {
  const { target, key } = event;
  if (!(target instanceof Element) || !isEditable(target) || target.matches('select')) return false;
  if (isShortcutWhileTyping(event)) return false;
  return !COMMITTING_KEYS.has(key) || target.closest('[role=search]') !== null;
}

/** A script's keys pass, as its clicks do. */
function holdBack(event: KeyboardEvent): void {
  if (!isBusy() || !event.isTrusted || !event.key || isQuestionOpen()) return;
  if (NEVER_HELD.has(keyOf(event)) || isTyping(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

export function initBusyKeys(): void {
  window.addEventListener('keydown', holdBack, { capture: true });
}
