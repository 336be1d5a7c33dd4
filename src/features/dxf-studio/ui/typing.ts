import { valueBeforeEdit } from '#ui/decimal-comma';
import { isTextField } from '#ui/keys';

/** The fields of the ribbon and the docks apply what is typed when they are left. This leaves the one that has the focus. */
export function commitTyping(): void {
  const field = document.activeElement;
  if (field instanceof HTMLElement && field.closest('#view-dxf .field')) field.blur();
}

/** Enter commits what is typed, Escape drops a number, and from then on the keys are meant for the drawing. */
export function endTyping({ key, target, isComposing }: KeyboardEvent): void {
  if (isComposing || !isTextField(target)) return;
  if (key === 'Enter') commitTyping();
  if (key === 'Escape' && target instanceof HTMLInputElement) {
    const held = valueBeforeEdit(target);
    if (held !== undefined) target.value = held;
  }
}
