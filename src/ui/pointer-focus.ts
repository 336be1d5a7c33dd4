/**
 * A control that was used by pointer keeps the focus, so that Tab goes on from it, but not the keys: PageDown after
 * choosing a status turns the page, and Enter after picking a tool finishes it. Only a text field keeps them.
 */
import { cancelAfterPage } from '#platform/cancel-after-page';

const CONTROLS = 'button, a[href], summary, select, input, [role=slider]';
const CHOICES = 'select, [type=range], [type=checkbox], [type=radio], [type=color]';

/** What the browser steps or ticks a choice with; a list also jumps to the option that begins with a typed letter. */
const STEPPING_KEY = /^(Arrow|Page|Home$|End$)/;
const worksChoice = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  STEPPING_KEY.test(key) || (/^.$/.test(key) && !ctrlKey && !metaKey);

/** Since the last Tab. */
let pressed = new WeakSet<EventTarget>();

export const wasUsedByPointer = (control: EventTarget): boolean => pressed.has(control);

export const gaveKeysBack = (target: EventTarget | null): boolean =>
  target instanceof Element && target.matches(CHOICES) && wasUsedByPointer(target);

function notePress({ target }: PointerEvent): void {
  if (!(target instanceof Element)) return;
  const control = target.closest(CONTROLS) ?? target.closest('label')?.control;
  if (control) pressed.add(control);
}

function noteTab({ key, ctrlKey, altKey }: KeyboardEvent): void {
  if (key === 'Tab' && !ctrlKey && !altKey) pressed = new WeakSet();
}

export function initPointerFocus(): void {
  window.addEventListener('pointerdown', notePress, { capture: true });
  window.addEventListener('keydown', noteTab, { capture: true });
  cancelAfterPage('keydown', (event) => gaveKeysBack(event.target) && worksChoice(event));
}
