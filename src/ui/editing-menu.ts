/** The context menu of every text field, in place of the browser's own. */
import type { IconName } from './icons/icon';
import { isEditable } from './keys';
import { type MenuEntry, openMenu } from './menu';

/** These commands, unlike a change of the field's value, raise its input events and can be undone. */
const entry = (l: string, command: IconName): MenuEntry => ({
  l,
  ic: command,
  dis: !document.queryCommandEnabled(command),
  a: () => document.execCommand(command),
});

/** A page is not allowed the paste command. */
async function paste(): Promise<void> {
  const text = await navigator.clipboard.readText();
  if (text) document.execCommand('insertText', false, text);
}

function showEditingMenu(event: MouseEvent): void {
  const field = event.target;
  if (!(field instanceof HTMLElement) || field instanceof HTMLSelectElement || !isEditable(field)) return;
  event.preventDefault();
  event.stopPropagation();
  field.focus();
  // The commands work on whatever has the focus, which a disabled field does not take.
  if (document.activeElement !== field) return;
  const entries: MenuEntry[] = [
    entry('Undo', 'undo'),
    entry('Redo', 'redo'),
    '-',
    entry('Cut', 'cut'),
    entry('Copy', 'copy'),
    { l: 'Paste', ic: 'paste', dis: !field.matches(':read-write'), a: paste },
    '-',
    entry('Select All', 'selectAll'),
  ];
  openMenu(event.clientX, event.clientY, entries, { id: 'ctxmenu', leavesFocus: true });
}

export function initEditingMenu(): void {
  window.addEventListener('contextmenu', showEditingMenu, { capture: true });
}
