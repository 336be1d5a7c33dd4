/** The keys of the canvas. Undo, redo and save are the frame's, and a workspace binding goes before all of these. */
import { type CommandRef, perform } from '#ui/commands';
import { isField, keyOf } from '#ui/keys';
import { isMenuOpen } from '#ui/menu';
import { isModalOpen } from '#ui/modal';
import { currentView } from '#ui/views';
import { dropPicks } from '../document/active-drawing';
import { isDragUnderWay, undo } from '../document/history';
import { isSelectionInHand } from '../document/selection';
import { StudioState } from '../document/state';
import { setActiveTool } from '../tools/activate';
import { copySelection, pasteClipboard } from '../tools/clipboard';
import { selectAll } from '../tools/selection-edits';

/**
 * Without a `when` the key acts at once, since `onKeyDown` holds back only on a strict `false`.
 */
interface KeyAction {
  /**
   * `run` takes the three shapes that `perform` is given here: a command name such as 'dxfErase',
   * a name with its argument such as ['dxfTool', 'line'], or a plain function.
   */
  run: CommandRef | (() => unknown);
  when?(): boolean;
  /** The browser does what it does with this key as well. */
  passesOn?: boolean;
}

function leaveTool(): void {
  // This has to come before the tool changes: a drag that is still moving has its step taken back,
  // so Escape does not leave the drawing half moved.
  if (isDragUnderWay()) undo();
  dropPicks();
  setActiveTool('select');
}

/** By the key's name without Shift, which makes no difference to any of them. */
const KEY_ACTIONS: Readonly<Partial<Record<string, KeyAction>>> = {
  escape: { run: leaveTool, passesOn: true },
  enter: { run: 'dxfToolDone', when: () => StudioState.activeTool !== 'select' },
  delete: { run: 'dxfErase', when: () => StudioState.selectedIds.size > 0 },
  backspace: { run: 'dxfErase', when: isSelectionInHand },
  f3: { run: ['dxfToggleAid', 'osnap'] },
  f7: { run: ['dxfToggleAid', 'grid'] },
  f8: { run: ['dxfToggleAid', 'ortho'] },
  f10: { run: ['dxfToggleAid', 'polar'] },
  'ctrl+a': { run: selectAll },
  'ctrl+d': { run: 'dxfDuplicate' },
  'ctrl+c': { run: copySelection, passesOn: true },
  'ctrl+v': { run: pasteClipboard, passesOn: true },
  v: { run: ['dxfTool', 'select'] },
  h: { run: ['dxfTool', 'pan'] },
  l: { run: ['dxfTool', 'line'] },
  p: { run: ['dxfTool', 'polyline'] },
  b: { run: ['dxfTool', 'rect'] },
  c: { run: ['dxfTool', 'circle'] },
  a: { run: ['dxfTool', 'arc'] },
  t: { run: ['dxfTool', 'text'] },
  d: { run: ['dxfTool', 'dim'] },
  i: { run: ['dxfTool', 'insert'] },
  m: { run: ['dxfTool', 'move'] },
  o: { run: ['dxfTool', 'offset'] },
  f: { run: ['dxfTool', 'fillet'] },
  r: { run: ['dxfTool', 'rotate'] },
  s: { run: ['dxfTool', 'scale'] },
  e: { run: 'dxfErase' },
  x: { run: 'dxfExplode' },
  z: { run: 'dxfZoomExtents' },
};

/**
 * Dropping 'shift+' lets 'shift+l' find the entry for 'l'. A key that is not in the table gives
 * undefined.
 */
const actionOf = (event: KeyboardEvent): KeyAction | undefined => KEY_ACTIONS[keyOf(event).replace('shift+', '')];

/**
 * Tells the typed words whether a digit that follows can be a coordinate. 'l' runs ['dxfTool',
 * 'line'] and gives true. 'e' runs the bare string 'dxfErase' and gives false, so 'e' followed by
 * '5' becomes the word "e5".
 */
export const startsTool = (event: KeyboardEvent): boolean => {
  const run = actionOf(event)?.run;
  return Array.isArray(run) && run[0] === 'dxfTool';
};

function onKeyDown(event: KeyboardEvent): void {
  if (currentView() !== 'dxf' || isField(event.target) || isModalOpen() || isMenuOpen()) return;
  const action = actionOf(event);
  // A key without an action, or one whose `when` refuses, returns before `preventDefault`. That
  // matters beyond the browser: `pressAgain` in the typed words reads an unprevented event as a
  // key that means nothing by itself, and then hands it to the command line.
  if (!action || action.when?.() === false) return;
  if (!action.passesOn) event.preventDefault();
  void perform(action.run);
}

/**
 * Listens in the bubbling phase, so the capturing listener of the typed words gets each key first
 * and can hold it back.
 */
export function initDXFKeys(): void {
  addEventListener('keydown', onKeyDown);
}
