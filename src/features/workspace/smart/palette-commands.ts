import { type CommandRef, callCommand } from '#ui/commands';
import { setView } from '#ui/views';

export interface PaletteCommand {
  id: string;
  title: string;
  category: string;
  /** Only shown; the keys are bound elsewhere. */
  shortcut: string;
  action(): unknown;
}

const run = (command: CommandRef) => () => callCommand(command);

export const PALETTE_COMMANDS: readonly PaletteCommand[] = [
  {
    id: 'cmd_smart_purge',
    title: 'Smart Memory Purge: Evict Unpinned Pages & Drain Slab Pool',
    category: 'Memory Management',
    shortcut: 'Ctrl+Shift+M',
    action: run('smartPurge'),
  },
  {
    id: 'cmd_dismiss_cosmetic',
    title: 'Auto-Triage: Dismiss Cosmetic Noise Defects',
    category: 'Smart Triage',
    shortcut: 'Ctrl+Shift+T',
    action: run('triageNoise'),
  },
  {
    id: 'cmd_run_ipc_dfm',
    title: 'Run IPC-6012 Spatial-Hash DFM Check on Active CAM Stack',
    category: 'CAM Workbench',
    shortcut: 'F8',
    action: run('camScan'),
  },
  {
    id: 'cmd_auto_align',
    title: 'Auto-Align Pages (Coarse-to-Fine SAD + 3-Point Procrustes)',
    category: 'Compare Engine',
    shortcut: 'Ctrl+A',
    action: run('align'),
  },
  {
    id: 'cmd_export_qa_zip',
    title: 'Export 1-Click QA Audit Package (.zip with PDF + CSV + DXF)',
    category: 'Export & Sign-Off',
    shortcut: 'Ctrl+Shift+Q',
    action: run('exportQAPackage'),
  },
  {
    id: 'cmd_checkpoint',
    title: 'Create Instant Workspace Checkpoint Snapshot',
    category: 'Smart Management',
    shortcut: 'Ctrl+Alt+S',
    action: run('checkpoint'),
  },
  {
    id: 'cmd_view_compare',
    title: 'Switch to Compare Workspace',
    category: 'Navigation',
    shortcut: 'Ctrl+1',
    action: () => setView('compare'),
  },
  {
    id: 'cmd_view_edit',
    title: 'Switch to PDF Markup & Redact Studio',
    category: 'Navigation',
    shortcut: 'Ctrl+2',
    action: () => setView('edit'),
  },
  {
    id: 'cmd_view_dxf',
    title: 'Switch to DXF Studio',
    category: 'Navigation',
    shortcut: 'Ctrl+3',
    action: () => setView('dxf'),
  },
  {
    id: 'cmd_cam_workbench',
    title: 'Open PCB CAM & IPC-D-356 Netlist Workbench',
    category: 'CAM Workbench',
    shortcut: 'Alt+C',
    action: run(['camWorkbench', 'format']),
  },
];
