import { appliesIn, commandIn, isVacatedKey } from '#features/workspace';
import { perform } from '#ui/commands';
import { isEditable, isShortcutWhileTyping, keyOf } from '#ui/keys';
import { isModalOpen } from '#ui/modal';
import { currentView, type ViewName } from '#ui/views';
import { type FrameKey, KEYS } from './table';

export const frameKeyFor = (key: string, view: ViewName): FrameKey | undefined =>
  isVacatedKey(key, view) ? undefined : KEYS.find((row) => row.key === key && appliesIn(view, row.scope));

export function dispatchShortcutKey(event: KeyboardEvent): void {
  if (!event.key || event.defaultPrevented || event.isComposing || isModalOpen()) return;
  if (isEditable(event.target) && !isShortcutWhileTyping(event)) return;
  const view = currentView();
  const row = frameKeyFor(keyOf(event), view);
  if (!row || row.when?.() === false) return;
  event.preventDefault();
  void perform(commandIn(view, row.command));
}

/** After the features, so that a key which a view has dealt with arrives here marked as handled. */
export function initFrameKeys(): void {
  window.addEventListener('keydown', dispatchShortcutKey);
}
