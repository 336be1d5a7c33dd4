import type { CommandName } from '#ui/commands';
import { type KeyPress, keyOf } from '#ui/keys';
import { commandOfKey } from './key-hint';

/** They act on the whole document, or only on how it is shown or worked on. */
const OUTLASTING = new Set<CommandName>([
  ...(['cUndo', 'cRedo', 'eUndo', 'eRedo', 'dxfUndo', 'dxfRedo'] as const),
  ...(['cPage', 'cFirst', 'cLast', 'ePage', 'eFirst', 'eLast', 'nextDefect', 'prevDefect', 'findStep'] as const),
  ...(['saveSession', 'eSave', 'eSaveAs', 'dxfSave', 'showView', 'find', 'commandPalette'] as const),
  ...(['cTool', 'tool', 'eToggleTool', 'dxfTool', 'dxfToggleTool', 'cMode', 'cFit', 'eFit', 'dxfZoomExtents'] as const),
]);

/** With a markup selected they move it, else they turn the page. */
const ARROW_KEYS = new Set(['left', 'right', 'up', 'down']);

/** Whether a key that had to wait still means the same when another page, or another selection, has come up since. */
export function outlastsPage(event: KeyPress): boolean {
  const key = keyOf(event);
  const command = commandOfKey(key);
  return (
    command !== undefined && !ARROW_KEYS.has(key) && OUTLASTING.has(typeof command === 'string' ? command : command[0])
  );
}
