/**
 * What is typed while an editor is open on the page is meant for it. A press on a button, a tab or the status line leaves
 * it the keys, and a list gives them back once something was chosen, or with the next key. Only a text field keeps them.
 */
import { pressAgain } from '#ui/held-input';
import { isTextField } from '#ui/keys';
import { isModalOpen } from '#ui/modal';
import { gaveKeysBack } from '#ui/pointer-focus';
import { inlineEditor } from '../document/inline-editor';
import { pageWrap } from '../view/page-layers';

/** The browser needs the press itself to open a list, to move a slider, and to drag a page. */
const NEEDS_PRESS = 'input, select, textarea, label, [draggable=true]';

/** The field of an editor on the page that was typed in last. */
let field: HTMLElement | undefined;

const openField = (): HTMLElement | undefined => (inlineEditor() && !isModalOpen() ? field : undefined);

const giveKeysBack = (): void => openField()?.focus({ preventScroll: true });

function onPress(event: MouseEvent): void {
  if (!openField()) return;
  if (!(event.target instanceof Element) || event.target.closest(NEEDS_PRESS)) return;
  event.preventDefault();
  giveKeysBack();
}

/** A list that was closed without a choice still has the focus. */
function onKey(event: KeyboardEvent): void {
  const meant = openField();
  if (!meant || !gaveKeysBack(event.target)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  giveKeysBack();
  pressAgain(event, meant);
}

export function initTypingOnPage(): void {
  pageWrap().addEventListener('focusin', ({ target }) => {
    if (isTextField(target)) field = target;
  });
  window.addEventListener('mousedown', onPress);
  window.addEventListener('keydown', onKey, { capture: true });
  window.addEventListener('change', ({ target }) => gaveKeysBack(target) && giveKeysBack());
}
