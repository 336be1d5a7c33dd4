/*
 * Holds the commands that the palette offers and finds the key to show beside each. The rows are
 * plain data; the exported list adds an `action` that calls the row's command. Keys are not bound
 * here: a row's shortcut is a first guess, checked against the live routing before it is shown.
 */
import { type CommandRef, callCommand } from '#ui/commands';
import type { ViewName } from '#ui/views';
import { formatKeyCap, normalizeKeyStr } from '../shortcuts/key-string';
import { keyRuns, tableKeys } from '../shortcuts/route-key';

export interface PaletteCommand {
  /**
   * Must be unique, as the palette also builds the option's DOM id from it.
   */
  id: string;
  title: string;
  category: string;
  /** The key to show while it runs the command; the keys are bound elsewhere. */
  shortcut: string;
  command: CommandRef;
  action(): unknown;
}

/**
 * The order shows: it is the list before anything is typed, and it settles equal scores. Titles
 * and categories are also the text searched, so a title that starts with the query ranks above one
 * whose category merely contains it.
 */
const ROWS: readonly Omit<PaletteCommand, 'action'>[] = [
  {
    id: 'cmd_smart_purge',
    title: 'Smart Memory Purge: Evict Unpinned Pages & Drain Slab Pool',
    category: 'Memory Management',
    shortcut: 'Ctrl+Shift+M',
    command: 'smartPurge',
  },
  {
    id: 'cmd_dismiss_cosmetic',
    title: 'Auto-Triage: Dismiss Cosmetic Noise Defects',
    category: 'Smart Triage',
    shortcut: 'Ctrl+Shift+T',
    command: 'triageNoiseAsked',
  },
  {
    id: 'cmd_run_ipc_dfm',
    title: 'Run IPC-6012 Spatial-Hash DFM Check on Active CAM Stack',
    category: 'CAM Workbench',
    shortcut: '',
    command: 'camScan',
  },
  {
    id: 'cmd_auto_align',
    title: 'Auto-Align Pages (Coarse-to-Fine SAD + 3-Point Procrustes)',
    category: 'Compare Engine',
    shortcut: 'A',
    command: 'align',
  },
  {
    id: 'cmd_export_qa_zip',
    title: 'Export 1-Click QA Audit Package (.zip with PDF + CSV + DXF)',
    category: 'Export & Sign-Off',
    shortcut: 'Ctrl+Shift+Q',
    command: 'exportQAPackage',
  },
  {
    id: 'cmd_checkpoint',
    title: 'Create Instant Workspace Checkpoint Snapshot',
    category: 'Smart Management',
    shortcut: 'Ctrl+Alt+S',
    command: 'checkpoint',
  },
  {
    id: 'cmd_view_compare',
    title: 'Switch to Compare Workspace',
    category: 'Navigation',
    shortcut: 'Ctrl+1',
    command: ['showView', 'compare'],
  },
  {
    id: 'cmd_view_edit',
    title: 'Switch to PDF Markup & Redact Studio',
    category: 'Navigation',
    shortcut: 'Ctrl+2',
    command: ['showView', 'edit'],
  },
  {
    id: 'cmd_view_dxf',
    title: 'Switch to DXF Studio',
    category: 'Navigation',
    shortcut: 'Ctrl+3',
    command: ['showView', 'dxf'],
  },
  {
    id: 'cmd_cam_workbench',
    title: 'Open PCB CAM & IPC-D-356 Netlist Workbench',
    category: 'CAM Workbench',
    shortcut: 'Ctrl+Shift+W',
    command: 'camWorkbench',
  },
];

export const PALETTE_COMMANDS: readonly PaletteCommand[] = ROWS.map((row) => ({
  ...row,
  action: () => callCommand(row.command),
}));

/** A key that runs the command in that view, with the user's bindings as they are. */
export function paletteKey({ shortcut, command }: PaletteCommand, view: ViewName): string | undefined {
  // The row's own shortcut is tried first, then the table's keys, and the first that runs this
  // command in this view wins. For Auto-Align that is A in Compare; in DXF Studio `a` belongs to
  // the arc tool, so the search moves on. When no key fits, the result is undefined and the
  // palette draws no cap.
  const key = [normalizeKeyStr(shortcut), ...tableKeys()].find((candidate) => keyRuns(candidate, command, view));
  return key && formatKeyCap(key);
}
