import { isTextField } from '#ui/keys';

/** The fields of the ribbon and the docks apply what is typed when they are left. This leaves the one that has the focus. */
export function commitTyping(): void {
  const field = document.activeElement;
  if (field instanceof HTMLElement && field.closest('#view-dxf .field')) field.blur();
}

/** Enter commits what is typed, and from then on the keys are meant for the drawing. */
export function commitByEnter({ key, target, isComposing }: KeyboardEvent): void {
  if (key === 'Enter' && !isComposing && isTextField(target)) commitTyping();
}
