import { perform } from '#ui/commands';
import { MENU_OUTDATED, type MenuEntry, showCtx } from '#ui/menu';
import { showToast } from '#ui/toast';
import { currentDocument, targets } from '../document/state';
import { goto } from '../view/navigation';

/** Names the pages that the entries below it act on. */
export function pagesHeading(): string {
  const pages = targets();
  return pages.length > 1 ? `${pages.length} pages selected` : `Page ${pages[0] + 1}`;
}

/** Deletes none that was not shown when the menu was opened. */
export function deletePagesEntry(): MenuEntry {
  const { length } = targets();
  const { rearrangements } = currentDocument();
  const isOutdated = (): boolean => currentDocument().rearrangements !== rearrangements;
  const a = () => (isOutdated() ? showToast(MENU_OUTDATED) : perform(['op', 'del']));
  return { l: length > 1 ? `Delete ${length} pages` : 'Delete page', ic: 'trash', a };
}

/** A right click on one of several selected pages is about all of them; on any other page, about that one alone. */
export function showThumbnailMenu(event: MouseEvent, index: number): void {
  event.preventDefault();
  if (!currentDocument().pages.has(index)) void goto(index);
  showCtx(event.clientX, event.clientY, [
    { h: pagesHeading() },
    { l: 'Rotate right', ic: 'rotR', a: ['op', 'rotR'] },
    { l: 'Rotate left', ic: 'rotL', a: ['op', 'rotL'] },
    { l: 'Rotate 180', ic: 'refresh', a: ['op', 'rot180'] },
    { l: 'Duplicate', ic: 'copy', a: ['op', 'dup'] },
    { l: 'Insert blank page after', ic: 'blank', a: ['op', 'blank'] },
    { l: 'Insert PDF after...', ic: 'merge', a: ['op', 'insertpdf'] },
    { l: 'Extract to new file...', ic: 'extract', a: ['op', 'extract'] },
    { l: 'Save as image (PNG)...', ic: 'png', a: ['op', 'png'] },
    '-',
    { l: 'Select all pages', a: ['op', 'selAll'] },
    { l: 'Select odd pages', a: ['op', 'selOdd'] },
    { l: 'Select even pages', a: ['op', 'selEven'] },
    '-',
    deletePagesEntry(),
  ]);
}
