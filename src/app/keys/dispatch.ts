import { appliesIn, commandIn, isVacatedKey } from '#features/workspace';
import { perform } from '#ui/commands';
import { isEditable, isTextField, keyOf } from '#ui/keys';
import { isModalOpen } from '#ui/modal';
import { currentView, type ViewName } from '#ui/views';
import { type FrameKey, KEYS } from './table';

/** Ctrl+Delete, for one, takes a word out of the field; it must not take a page out of the document. */
const TEXT_EDITING_KEY = /^ctrl\+(shift\+)?([acvxyz]|delete|backspace|home|end)$/;

/** Some systems report AltGr, which types a character, as Ctrl with Alt. */
const worksWhileTyping = (event: KeyboardEvent, key: string): boolean =>
  key.startsWith('ctrl+') &&
  !(isTextField(event.target) && TEXT_EDITING_KEY.test(key)) &&
  !event.getModifierState('AltGraph');

/** Steps from hit to hit. It types nothing, and ends the typing as a click on the button would. */
const STEP_KEY = /^(shift\+)?f3$/;

export const frameKeyFor = (key: string, view: ViewName): FrameKey | undefined =>
  isVacatedKey(key, view) ? undefined : KEYS.find((row) => row.key === key && appliesIn(view, row.scope));

export function dispatchShortcutKey(event: KeyboardEvent): void {
  if (!event.key || event.defaultPrevented || event.isComposing || isModalOpen()) return;
  const key = keyOf(event);
  // What is typed next is meant for the drawing again.
  if (key === 'escape' && isTextField(event.target)) event.target.blur();
  const isStep = STEP_KEY.test(key);
  if (isEditable(event.target) && !isStep && !worksWhileTyping(event, key)) return;
  const view = currentView();
  const row = frameKeyFor(key, view);
  if (!row || row.when?.() === false) return;
  event.preventDefault();
  if (isStep && isTextField(event.target)) event.target.blur();
  void perform(commandIn(view, row.command));
}

/** After the features, so that a key which a view has dealt with arrives here marked as handled. */
export function initFrameKeys(): void {
  window.addEventListener('keydown', dispatchShortcutKey);
}
