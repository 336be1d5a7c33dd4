/*
 * Describes the File menu and its Export submenu as data. A row has either one command, at times
 * tied to a view, or a separate command for each view in which it works. Conditions shared with
 * the other menus decide when a row is disabled; they are handed over as functions so that they
 * can be evaluated against the state of the moment. The recent files come from a function too, as
 * their list changes while the program runs.
 */
import { ACT } from '#ui/commands';
import { currentView } from '#ui/views';
import { noDrawing, noPair, noPdf, noSheet, viewIsEmpty } from './conditions';
import { recentEntries } from './recent';
import { inView, type MenuRow } from './rows';

/**
 * Each group is passed through inView with the view its commands belong to, and has a heading
 * because labels repeat: "Export PNG" is ['op', 'png'] for a PDF and dxfExportPNG for a drawing.
 * Difference CSV needs both sides loaded, while the other disabled tests in the Compare group ask
 * for a sheet only.
 */
const EXPORT_ROWS: readonly MenuRow[] = [
  { heading: 'Compare' },
  ...inView('compare', [
    { label: 'Export QA Package', icon: 'packageZip', command: 'exportQAPackage', disabled: noSheet },
    { label: 'Executive Audit PDF', icon: 'auditPdf', command: 'auditReport', disabled: noSheet },
    { label: 'Comparison PDF', icon: 'report', command: 'report', disabled: noSheet },
    { label: 'High-Res PNG', icon: 'png', command: 'savePng', disabled: noSheet },
    { label: 'Defects CSV', icon: 'csv', command: 'exportDefectsCsv', disabled: noSheet },
    { label: 'Difference CSV', icon: 'csv', command: 'saveCsv', disabled: noPair },
    { label: 'Export .dxf', icon: 'dxfOut', command: 'promptDXFExport' },
  ]),
  { heading: 'PDF Studio' },
  ...inView('edit', [
    { label: 'Export PNG', icon: 'png', command: ['op', 'png'], disabled: noPdf },
    { label: 'Extract Text', icon: 'text', command: ['op', 'text'], disabled: noPdf },
    { label: 'Extract PDF', icon: 'extract', command: ['op', 'extract'], disabled: noPdf },
  ]),
  { heading: 'DXF Studio' },
  ...inView('dxf', [
    { label: 'Export SVG', icon: 'download', command: 'dxfExportSVG', disabled: noDrawing },
    { label: 'Export PNG', icon: 'png', command: 'dxfExportPNG', disabled: noDrawing },
    { label: 'To PDF Studio', icon: 'pdfStudio', command: 'dxfSendToPDFStudio', disabled: noDrawing },
  ]),
];

/**
 * Save and Save As differ in PDF Studio alone; in Compare and DXF Studio both rows run the same
 * command. The two Open rows for PDF and DXF use the studio's own open command when it is already
 * showing, and otherwise one that opens the file in that studio. recentEntries is listed without
 * being called, so the entries are not fixed at load time.
 */
export const FILE_MENU: readonly MenuRow[] = [
  { label: 'Open Base (A)', icon: 'openA', command: 'openA', view: 'compare' },
  { label: 'Open Revised (B)', icon: 'openB', command: 'openBInCompare' },
  {
    label: 'Open PDF in Studio',
    icon: 'pdfStudio',
    commands: { compare: 'openInPdfStudio', edit: 'eOpen', dxf: 'openInPdfStudio' },
  },
  {
    label: 'Open DXF',
    icon: 'cadDxf',
    commands: { compare: 'openInDxfStudio', edit: 'openInDxfStudio', dxf: 'dxfOpen' },
  },
  { label: 'Open Gerber / Drill', icon: 'pcbCam', command: 'camOpen', view: 'compare' },
  { label: 'Open Recent', icon: 'history', rows: [recentEntries] },
  '-',
  { label: 'New DXF', icon: 'blank', command: 'dxfNew', view: 'dxf' },
  { label: 'Load .tavrick', icon: 'sessionLoad', command: 'loadSession', view: 'compare' },
  '-',
  {
    label: 'Save',
    icon: 'save',
    commands: { compare: 'saveSession', edit: 'eSave', dxf: 'dxfSave' },
    disabled: viewIsEmpty,
  },
  {
    label: 'Save As...',
    icon: 'saveAs',
    commands: { compare: 'saveSession', edit: 'eSaveAs', dxf: 'dxfSave' },
    disabled: viewIsEmpty,
  },
  { label: 'Export', icon: 'tabExport', rows: EXPORT_ROWS },
  { label: 'Print...', icon: 'print', commands: { edit: ['op', 'print'] }, disabled: noPdf },
  '-',
  { label: 'Properties', icon: 'info', commands: { edit: ['op', 'meta'] }, disabled: noPdf },
  {
    label: 'Show in Folder',
    icon: 'folder',
    command: 'reveal',
    // Outside PDF Studio the first half is already true and hasPath is not asked. Within it, the
    // row needs a document that has a path.
    disabled: () => currentView() !== 'edit' || !ACT.hasPath(),
  },
  '-',
  { label: 'Exit', icon: 'exit', command: 'quit' },
];
