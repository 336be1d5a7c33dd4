/**
 * The frame's fixed keys. They see only what the workspace's rebindable table lets through, so a key that stands in
 * both is here to go on working while a field has the focus or after its row has been rebound.
 */
import type { KeyScope, ScopedCommand } from '#features/workspace';
import type { Commands } from '#ui/commands';

/**
 * One row of the table. frameKeyFor takes the first row whose key is equal and whose scope applies
 * in the view, so position decides between duplicates.
 */
export interface FrameKey {
  /**
   * Compared by plain equality with what keyOf returns: lower case, ctrl before shift or alt,
   * joined by "+". A row spelt in another way would never match.
   */
  key: string;
  scope: KeyScope;
  /**
   * Either one command for the whole scope or an object with one per view, from which commandIn
   * picks. Ctrl+S, for one, is saveSession in Compare, eSave in PDF Studio and dxfSave in DXF
   * Studio.
   */
  command: ScopedCommand;
  /** Otherwise the key is left to the browser. */
  when?(): boolean;
}

type Binding = [key: string, command: ScopedCommand, when?: () => boolean];

/**
 * Turns the short tuples into rows of one scope: ['f1', 'shortcuts'] under 'all' becomes a row
 * with key 'f1', scope 'all' and no condition. An undefined condition lets the key act, because
 * dispatch stops only on an explicit false.
 */
const within = (scope: KeyScope, bindings: readonly Binding[]): FrameKey[] =>
  bindings.map(([key, command, when]) => ({ key, scope, command, when }));

const REDO: ScopedCommand = { compare: 'cRedo', edit: 'eRedo', dxf: 'dxfRedo' };
const ZOOM_IN: ScopedCommand = { compare: 'cZoomIn', edit: 'eZoomIn', dxf: 'dxfZoomIn' };

/**
 * Each letter becomes a ['tool', name] row of the 'edit' scope. Having no modifier, the letters
 * are ignored while an editable element has the focus. Compare uses n and p for other things,
 * which does not clash because the scopes differ. Only f and r are still free.
 */
const STUDIO_TOOLS: Record<string, Parameters<Commands['tool']>[0]> = {
  v: 'select',
  e: 'edittext',
  t: 'text',
  b: 'rect',
  o: 'circle',
  l: 'line',
  a: 'arrow',
  p: 'draw',
  q: 'pin',
  y: 'poly',
  c: 'cloud',
  d: 'leader',
  z: 'eraser',
  w: 'whiteout',
  x: 'redact',
  i: 'image',
  g: 'sign',
  s: 'stamp',
  h: 'hand',
  n: 'cnote',
  j: 'chl',
  u: 'cul',
  k: 'cst',
  m: 'measure',
};

/** Delete over selected page text must not take a markup that is still selected elsewhere. */
const hasNoTextSelection = (): boolean => !getSelection()?.toString();

/**
 * The 'all' rows come first, so a view's own row for the same key would never be reached. The
 * order also decides which key a menu prints, since keyHint takes the first that runs the command:
 * with the default bindings Redo shows Ctrl+Y, not Ctrl+Shift+Z.
 */
export const KEYS: readonly FrameKey[] = [
  ...within('all', [
    ['f1', 'shortcuts'],
    ['?', 'shortcuts'],
    ['f11', 'fullScreen'],
    ['ctrl+o', { compare: 'openA', edit: 'eOpen', dxf: 'dxfOpen' }],
    ['ctrl+shift+o', 'openBInCompare'],
    ['ctrl+s', { compare: 'saveSession', edit: 'eSave', dxf: 'dxfSave' }],
    ['ctrl+shift+s', { compare: 'loadSession', edit: 'eSaveAs', dxf: 'dxfSave' }],
    ['ctrl+z', { compare: 'cUndo', edit: 'eUndo', dxf: 'dxfUndo' }],
    ['ctrl+y', REDO],
    ['ctrl+shift+z', REDO],
    ['ctrl+0', { compare: 'cFit', edit: 'eFit', dxf: 'dxfZoomExtents' }],
    ['ctrl+=', ZOOM_IN],
    ['ctrl++', ZOOM_IN],
    ['ctrl+-', { compare: 'cZoomOut', edit: 'eZoomOut', dxf: 'dxfZoomOut' }],
    ['ctrl+b', 'collapseSidebar'],
    ['ctrl+1', ['showView', 'compare']],
    ['ctrl+2', ['showView', 'edit']],
    ['ctrl+3', ['showView', 'dxf']],
    ['ctrl+k', 'commandPalette'],
    ['ctrl+shift+m', 'smartPurge'],
    ['ctrl+,', 'prefs'],
  ]),
  ...within('compare', [
    ['escape', 'cEscape'],
    ['n', 'nextDefect'],
    ['f3', 'nextDefect'],
    ['p', 'prevDefect'],
    ['shift+f3', 'prevDefect'],
    ['shift+g', ['cTool', 'angle']],
    ['shift+c', ['cTool', 'rad3']],
    ['shift+f', ['cTool', 'fai']],
    ['ctrl+g', 'cGotoDialog'],
    ['ctrl+t', 'textDiff'],
    ['ctrl+shift+g', 'camOpen'],
    ['ctrl+shift+t', 'triageNoiseAsked'],
    ['ctrl+alt+s', 'checkpoint'],
  ]),
  ...within('edit', [
    ...Object.entries(STUDIO_TOOLS).map(([key, tool]): Binding => [key, ['tool', tool]]),
    ['escape', 'eEscape'],
    ['delete', 'eDeleteAnn', hasNoTextSelection],
    ['backspace', 'eDeleteAnn', hasNoTextSelection],
    ['ctrl+f', 'find'],
    ['f3', ['findStep', 1]],
    ['shift+f3', ['findStep', -1]],
    ['ctrl+home', 'eFirst'],
    ['ctrl+end', 'eLast'],
    ['ctrl+g', 'eGotoDialog'],
    ['ctrl+shift+n', 'night'],
    ['ctrl+tab', ['eStepTab', 1]],
    ['ctrl+shift+tab', ['eStepTab', -1]],
    ['ctrl+w', 'eCloseTab'],
    ['ctrl+p', ['op', 'print']],
    ['ctrl+delete', ['op', 'del']],
    ['ctrl+a', ['op', 'selAll']],
    ['ctrl+r', ['op', 'rotR']],
    ['ctrl+shift+r', ['op', 'rotL']],
    ['ctrl+d', ['op', 'dup']],
    ['ctrl+shift+b', ['op', 'blank']],
    ['ctrl+alt+m', ['op', 'merge']],
    ['ctrl+alt+s', ['op', 'split']],
    ['ctrl+alt+c', ['op', 'crop']],
    ['ctrl+alt+h', ['op', 'hf']],
    ['ctrl+alt+w', ['op', 'wm']],
  ]),
  ...within('dxf', [['ctrl+t', 'textDiff']]),
];
