import { isMarkupInHand } from '#features/pdf-studio';
import type { CommandName } from '#ui/commands';
import type { Outlasted } from '#ui/held-input';
import { type KeyPress, keyOf } from '#ui/keys';
import { currentView } from '#ui/views';
import { commandOfKey } from './key-hint';

/** They act on the whole document, or only on how it is shown or worked on. */
const OUTLASTING = new Set<CommandName>([
  ...(['cUndo', 'cRedo', 'eUndo', 'eRedo', 'dxfUndo', 'dxfRedo'] as const),
  ...(['cPage', 'cFirst', 'cLast', 'ePage', 'eFirst', 'eLast', 'nextDefect', 'prevDefect', 'findStep'] as const),
  ...(['saveSession', 'eSave', 'eSaveAs', 'dxfSave', 'eCloseTab', 'eStepTab', 'find', 'commandPalette'] as const),
  ...(['cTool', 'tool', 'eToggleTool', 'dxfTool', 'dxfToggleTool', 'cMode', 'cFit', 'eFit', 'dxfZoomExtents'] as const),
]);

const ARROW_KEYS = ['left', 'right', 'up', 'down'];

/** With a markup selected they act on it, else on the page. */
const MARKUP_KEYS = new Set([...ARROW_KEYS, 'delete', 'backspace', 'ctrl+d']);

const nameOfCommand = (key: string): CommandName | undefined => {
  const command = commandOfKey(key);
  return typeof command === 'object' ? command[0] : command;
};

/** What may have changed since a key was pressed that had to wait, without a change to what it means. */
export function outlastedBy(event: KeyPress): Outlasted | undefined {
  const key = keyOf(event);
  if (key === 'escape') return 'page';
  if (MARKUP_KEYS.has(key) && currentView() === 'edit' && isMarkupInHand()) return 'nothing';
  const name = nameOfCommand(key);
  if (name === undefined || ARROW_KEYS.includes(key)) return undefined;
  if (name === 'showView') return 'view';
  return OUTLASTING.has(name) ? 'page' : undefined;
}
