import { type PressedKey, shortcutKey } from '#platform/shortcut-key';
import { gaveKeysBack } from './pointer-focus';

const KEY_NAMES = new Map([
  ['arrowleft', 'left'],
  ['arrowright', 'right'],
  ['arrowup', 'up'],
  ['arrowdown', 'down'],
  [' ', 'space'],
]);

const BUTTON_LIKE_INPUTS = new Set(['button', 'checkbox', 'radio', 'color', 'range', 'file']);

export type KeyPress = PressedKey & Pick<KeyboardEvent, 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** The normalised key string, such as "ctrl+shift+s". Shift is left out where it only chose the symbol ("?"). */
export function keyOf(event: KeyPress): string {
  const lower = shortcutKey(event);
  const key = KEY_NAMES.get(lower) ?? lower;
  const isSymbol = key.length === 1 && !/[a-z0-9]/.test(key);
  return [
    event.ctrlKey || event.metaKey ? 'ctrl+' : '',
    event.altKey ? 'alt+' : '',
    event.shiftKey && !isSymbol ? 'shift+' : '',
    key,
  ].join('');
}

/** Whether keys pressed on this element are typing, and so no shortcuts. */
export function isEditable(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) return !BUTTON_LIKE_INPUTS.has(target.type);
  if (target instanceof HTMLSelectElement) return !gaveKeysBack(target);
  return target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable);
}

/** Whether the keys write into this element. */
export const isTextField = (target: EventTarget | null): target is HTMLElement =>
  isEditable(target) && !(target instanceof HTMLSelectElement);

/** Whether the element is a form control that has the keys; check boxes and sliders have keys of their own too. */
export const isField = (target: EventTarget | null): boolean =>
  (target instanceof HTMLInputElement && !gaveKeysBack(target)) || isEditable(target);

/** Moves the focus among `items` by `step`, round the ends. */
export function stepFocus(items: readonly HTMLElement[], step: 1 | -1): HTMLElement | undefined {
  const index = items.findIndex((item) => item.matches(':focus'));
  const next = items.at(index < 0 && step < 0 ? -1 : (index + step) % items.length);
  next?.focus();
  return next;
}
