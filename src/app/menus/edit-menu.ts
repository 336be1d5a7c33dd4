/*
 * Describes the Edit menu as data: each row names its command and a test that disables it. Rows
 * that mean something different in each view have a command per view, the others a single one. The
 * tests are passed as functions, not called here, so their answer can follow the current view and
 * document.
 */
import { ACT } from '#ui/commands';
import { currentView } from '#ui/views';
import { noPair, noPdf, noSheet, viewIsEmpty } from './conditions';
import type { CommandRow, MenuRow } from './rows';

/** An operation of PDF Studio on the document it has open. */
export const pageOperation = (id: string, label: string, icon: CommandRow['icon']): CommandRow => ({
  label,
  icon,
  command: ['op', id],
  view: 'edit',
  disabled: noPdf,
});

/**
 * Built by calling pageOperation while the module loads, so that helper has to be defined above.
 * New Page is written out by hand because it has no disabled test and stays available with no PDF
 * open.
 */
const PAGE_ROWS: readonly MenuRow[] = [
  { label: 'New Page', icon: 'blank', command: ['op', 'blank'], view: 'edit' },
  pageOperation('insertpdf', 'Insert PDF', 'plus'),
  pageOperation('dup', 'Duplicate', 'copy'),
  pageOperation('del', 'Delete Page', 'trash'),
  '-',
  pageOperation('rotL', 'Rotate Left', 'rotL'),
  pageOperation('rotR', 'Rotate Right', 'rotR'),
  pageOperation('flipH', 'Flip Horiz', 'flipH'),
  pageOperation('flipV', 'Flip Vert', 'flipV'),
  pageOperation('reverse', 'Reverse Order', 'reverse'),
  '-',
  pageOperation('selAll', 'Select All Pages', 'selectAll'),
];

export const EDIT_MENU: readonly MenuRow[] = [
  { label: 'Undo', icon: 'undo', commands: { compare: 'cUndo', edit: 'eUndo', dxf: 'dxfUndo' }, disabled: viewIsEmpty },
  { label: 'Redo', icon: 'redo', commands: { compare: 'cRedo', edit: 'eRedo', dxf: 'dxfRedo' }, disabled: viewIsEmpty },
  '-',
  {
    label: 'Delete Selection',
    icon: 'trash',
    commands: { edit: 'eDeleteAnn', dxf: 'dxfErase' },
    // viewIsEmpty comes first and covers both views. The selection is asked for in PDF Studio
    // only, so in DXF Studio the row stays enabled for any loaded drawing, whether or not
    // something is selected.
    disabled: () => viewIsEmpty() || (currentView() === 'edit' && !ACT.hasAnnSel()),
  },
  { label: 'Find', icon: 'search', commands: { edit: 'find' }, disabled: noPdf },
  { label: 'Edit Text', icon: 'edittext', commands: { edit: 'editText' }, disabled: noPdf },
  { label: 'Pages', icon: 'file', rows: PAGE_ROWS },
  '-',
  { label: 'Swap A↔B', icon: 'swap', command: 'swap', view: 'compare', disabled: noSheet },
  { label: 'Ignore Area', icon: 'ignore', command: 'ignore', view: 'compare', disabled: noPair },
  { label: 'Clear Ignore', icon: 'eraser', command: 'clearIgnore', view: 'compare', disabled: noSheet },
  '-',
  { label: 'Preferences...', icon: 'gear', command: 'prefs' },
];
