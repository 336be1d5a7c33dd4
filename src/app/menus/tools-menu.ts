/*
 * Describes the Tools menu as nested lists of rows, built once when the module loads. Small
 * builders fill in the view and the disabling test, so most entries state just a label, an icon
 * and a command. Tests are handed over as functions, not as results, and `entriesOf` calls them
 * each time it builds the entries. The submenu lists stand above `TOOLS_MENU` because it reads
 * these constants while loading.
 */
import type { StampType } from '#engines/measure';
import type { ToolName } from '#features/markup';
import type { ToolId } from '#features/pdf-studio';
import type { IconName } from '#ui/icons/icon';
import { noDrawing, noPair, noSheet, nothingToMarkUp } from './conditions';
import { pageOperation } from './edit-menu';
import { type CommandRow, inView, type MenuRow, type PerViewRow } from './rows';

/** A tool of Compare, and PDF Studio's own while that view is shown. */
const tool = (label: string, icon: IconName, inCompare: ToolName, inStudio: ToolId): PerViewRow => ({
  label,
  icon,
  commands: { compare: ['cTool', inCompare], edit: ['tool', inStudio] },
  home: 'compare',
  disabled: nothingToMarkUp,
});

/**
 * Unlike `tool`, this has one command and a fixed view. Choosing such a row in PDF Studio
 * therefore first shows Compare and then runs the command there, where a `tool` row would stay in
 * PDF Studio.
 */
const sheetRow = (label: string, icon: IconName, command: CommandRow['command']): CommandRow => ({
  label,
  icon,
  command,
  view: 'compare',
  disabled: noSheet,
});

/**
 * The label is only what the menu shows, while `type` is the argument that `cStamp` receives. The
 * two may differ: the row "REVISED" sends "REVISED & RESUBMIT".
 */
const stamp = (label: string, icon: IconName, type: StampType) => sheetRow(label, icon, ['cStamp', type]);

/**
 * The last two arguments of `tool` are the names for Compare and for PDF Studio, in that order,
 * and they need not match. Distance runs `['cTool', 'dist']` in Compare but `['tool', 'measure']`
 * in PDF Studio. DXF Studio has no command of its own, so there the `home` applies and the row
 * switches to Compare first.
 */
const MEASURE_ROWS: readonly MenuRow[] = [
  tool('Calibrate Scale', 'calibrate', 'calibrate', 'calibrate'),
  '-',
  tool('Distance', 'dist', 'dist', 'measure'),
  sheetRow('Polyline Run', 'polyline', ['cTool', 'poly']),
  tool('Polygon Area', 'area', 'area', 'area'),
  tool('Angle (°)', 'angle', 'angle', 'angle'),
  tool('3-Pt ⌀/R', 'rad3', 'rad3', 'rad3'),
  '-',
  sheetRow('Tally / BOM Badge', 'tally', ['cTool', 'tally']),
  tool('FAI Balloon', 'faiBalloon', 'fai', 'fai'),
  { label: 'GD&T', icon: 'gdt', command: 'eGdt' },
  sheetRow('Schedule & BOM', 'bomTable', 'markupSchedule'),
];

/**
 * Clear All has no `home`, unlike the `tool` rows. In DXF Studio it is therefore disabled instead
 * of jumping to Compare and clearing the markups there. `behaviourOf` supplies that `dis: true`,
 * which is spread last and so wins over the answer of `nothingToMarkUp`.
 */
const MARKUP_ROWS: readonly MenuRow[] = [
  tool('Revision Cloud', 'revCloud', 'cloud', 'cloud'),
  tool('Leader Callout', 'leader', 'leader', 'leader'),
  tool('Freehand Pen', 'pen', 'pen', 'draw'),
  tool('Pin Marker', 'pin', 'pin', 'pin'),
  '-',
  stamp('APPROVED', 'stampApp', 'APPROVED'),
  stamp('REJECTED', 'stampRej', 'REJECTED'),
  stamp('REVISED', 'stampRev', 'REVISED & RESUBMIT'),
  stamp('SHA-256 Stamp', 'stampSha', 'FOR REVIEW ONLY'),
  { label: 'Title Block', icon: 'titleBlock', command: ['studioOp', 'titleblock'] },
  { label: 'Symbols', icon: 'blockLib', command: 'eBlockLibrary' },
  '-',
  tool('Eraser', 'eraser', 'eraser', 'eraser'),
  tool('Redact Box', 'redact', 'redact', 'redact'),
  {
    label: 'Clear All',
    icon: 'trash',
    commands: { compare: 'cClearMarkups', edit: 'eClearPage' },
    disabled: nothingToMarkUp,
  },
];

/**
 * `inView` copies each row with `view: 'compare'` and passes the separators through. It would also
 * replace a `view` written on a row here, so a row for another view has to stay outside this list.
 */
const CAM_ROWS = inView('compare', [
  { label: 'Open Gerber / Drill', icon: 'pcbCam', command: 'camOpen' },
  { label: 'IPC-D-356 Netlist', icon: 'list', command: 'camNetlist' },
  { label: 'CAM Tables', icon: 'table', command: 'camWorkbench' },
  { label: 'Run DFM / DRC', icon: 'clearance', command: 'camScan' },
  '-',
  { label: 'Net Tracer', icon: 'netTracer', command: 'netTracer' },
  { label: 'Stackup & Z₀', icon: 'pcbCalc', command: 'pcbCalculator' },
  { label: 'BOM Locator', icon: 'bomLoc', command: 'bomLocator' },
  '-',
  { label: 'Import DXF', icon: 'dxfIn', command: 'promptDXFImport' },
  { label: 'Compare Layers', icon: 'layers', command: 'showDXFPreCompareModal', disabled: noDrawing },
  { label: 'DXF Layers & Diff', icon: 'cadDxf', command: 'showDXFWorkbenchModal' },
]);

/**
 * `pageOperation` takes the operation first and the label second, whereas `tool` and `sheetRow`
 * begin with the label. Merge PDFs and Images→PDF are written out in full and carry no `disabled`
 * test, so they stay available whatever is open.
 */
const DOCUMENT_ROWS: readonly MenuRow[] = [
  { label: 'Merge PDFs', icon: 'merge', command: ['op', 'merge'], view: 'edit' },
  pageOperation('split', 'Split PDF', 'split'),
  { label: 'Images→PDF', icon: 'image', command: ['op', 'images'], view: 'edit' },
  '-',
  pageOperation('crop', 'Crop Margins', 'crop'),
  pageOperation('resize', 'Resize Page', 'scale'),
  pageOperation('wm', 'Watermark', 'watermark'),
  pageOperation('hf', 'Header/Footer', 'headerFooter'),
  pageOperation('nums', 'Page Numbers', 'number'),
  pageOperation('bates', 'Bates #', 'bates'),
  '-',
  pageOperation('flatten', 'Flatten PDF', 'flatten'),
  pageOperation('opt', 'Optimize', 'zap'),
  '-',
  pageOperation('toA', 'Send to A', 'openA'),
  pageOperation('toB', 'Send to B', 'openB'),
];

/**
 * The spread puts the Compare rows directly into this menu instead of a submenu. The submenu rows
 * have no `disabled` test, so they open even when all the rows inside are disabled. `entriesOf`
 * works through the nested rows in the same call, so their state dates from the same moment as
 * that of the outer rows.
 */
export const TOOLS_MENU: readonly MenuRow[] = [
  ...inView('compare', [
    { label: 'Auto-Align', icon: 'align', command: 'align', disabled: noPair },
    { label: '3-Pt Fiducial', icon: 'fiducial', command: 'cFiducialStart', disabled: noPair },
    { label: 'Scan / Re-scan All Pages', icon: 'refresh', command: 'rescan', disabled: noPair },
    { label: 'Text Diff', icon: 'textDiff', command: 'textDiff', disabled: noPair },
    { label: 'Batch Folder Compare', icon: 'batch', command: 'batch' },
  ]),
  '-',
  { label: 'Measure (OSNAP)', icon: 'tabMeasure', rows: MEASURE_ROWS },
  { label: 'Markup & Stamps', icon: 'tabMarkup', rows: MARKUP_ROWS },
  { label: 'CAD & CAM', icon: 'tabCad', rows: CAM_ROWS },
  { label: 'PDF Studio', icon: 'pdfStudio', rows: DOCUMENT_ROWS },
  '-',
  { label: 'Command Palette...', icon: 'search', command: 'commandPalette' },
  { label: 'Smart Memory Purge', icon: 'memory', command: 'smartPurge' },
];
