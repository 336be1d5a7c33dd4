import type { CommandName } from '#ui/commands';
import type { Outlasted } from '#ui/held-input';
import { type KeyPress, keyOf } from '#ui/keys';
import { commandOfKey } from './key-hint';

/** They act on the whole document, or only on how it is shown or worked on. */
const OUTLASTING = new Set<CommandName>([
  ...(['cUndo', 'cRedo', 'eUndo', 'eRedo', 'dxfUndo', 'dxfRedo'] as const),
  ...(['cPage', 'cFirst', 'cLast', 'ePage', 'eFirst', 'eLast', 'nextDefect', 'prevDefect', 'findStep'] as const),
  ...(['saveSession', 'eSave', 'eSaveAs', 'dxfSave', 'eCloseTab', 'find', 'commandPalette'] as const),
  ...(['cTool', 'tool', 'eToggleTool', 'dxfTool', 'dxfToggleTool', 'cMode', 'cFit', 'eFit', 'dxfZoomExtents'] as const),
]);

/** With a markup selected they move it, else they turn the page. */
const ARROW_KEYS = new Set(['left', 'right', 'up', 'down']);

/** What may have changed since a key was pressed that had to wait, without a change to what it means. */
export function outlastedBy(event: KeyPress): Outlasted | undefined {
  const key = keyOf(event);
  const command = commandOfKey(key);
  if (command === undefined || ARROW_KEYS.has(key)) return undefined;
  const name = typeof command === 'string' ? command : command[0];
  // Pressed twice, they go on from where the first press has led.
  if (name === 'showView' || name === 'eStepTab') return 'view';
  return OUTLASTING.has(name) ? 'page' : undefined;
}
