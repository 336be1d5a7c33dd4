/**
 * What is typed while an editor is open on the page is meant for it. A press on a button, a tab or the status line leaves
 * it the keys, and a list gives them back once something was chosen. Only a text field keeps them.
 */
import { isTextField } from '#ui/keys';
import { isModalOpen } from '#ui/modal';
import { gaveKeysBack } from '#ui/pointer-focus';
import { inlineEditor } from '../document/inline-editor';
import { pageWrap } from '../view/page-layers';

/** The browser needs the press itself to open a list, to move a slider, and to drag a page. */
const NEEDS_PRESS = 'input, select, textarea, label, [draggable=true]';

/** The field of an editor on the page that was typed in last. */
let field: HTMLElement | undefined;

function giveKeysBack(): void {
  if (inlineEditor() && !isModalOpen()) field?.focus({ preventScroll: true });
}

function onPress(event: MouseEvent): void {
  if (!inlineEditor() || isModalOpen()) return;
  if (!(event.target instanceof Element) || event.target.closest(NEEDS_PRESS)) return;
  event.preventDefault();
  giveKeysBack();
}

export function initTypingOnPage(): void {
  pageWrap().addEventListener('focusin', ({ target }) => {
    if (isTextField(target)) field = target;
  });
  window.addEventListener('mousedown', onPress);
  window.addEventListener('change', ({ target }) => gaveKeysBack(target) && giveKeysBack());
}
