/*
 * Gives each review action a command name and places the buttons and menu entries that refer to
 * those names. `addReviewCommands` is the entry point: it registers the command table, then adds
 * to the ribbon, the context menu and the reports for a single drawing. Work that reads the
 * comparison is preceded by bringing it up to date where the table says so.
 */
import { addToCompareRibbon, bringUpToDate, contextMenuSources, singleDrawingReports } from '#features/compare';
import { registerCommands } from '#ui/commands';
import type { MenuEntry } from '#ui/menu';
import { whileBusy } from '#ui/progress';
import type { RibbonButton } from '#ui/ribbon';
import { askToApproveAll, markAllApproved } from './checklist/many-at-once';
import { stepDefect } from './checklist/navigation';
import { generateExecutiveAuditReport } from './exports/audit-report';
import { exportDefectsCSV } from './exports/defect-csv';
import { exportQAPackageZip } from './exports/qa-package';
import { showBOMAndMeasurementsModal } from './markups/schedule-dialog';
import { promptSampleDrawings } from './samples/dialog';
import { loadSampleDXF, loadSampleGerber, loadSampleSchematic } from './samples/loaders';
import { loadSessionFile } from './session/restore';
import { saveSessionFile } from './session/save';

/** A sample that fails has said so in its own words. */
const reported = (loading: Promise<unknown>): Promise<unknown> => loading.catch(() => undefined);

/**
 * The keys are the names by which buttons and menu entries call, so renaming one means changing
 * every `command` and menu entry that uses it.
 */
const commands = {
  nextDefect: () => stepDefect(1),
  prevDefect: () => stepDefect(-1),
  // Wrapped, so that nothing a caller passes along reaches the function as an argument.
  markAll: () => markAllApproved(),
  markAllAsked: askToApproveAll,
  // Wrapped for a reason: the function's first parameter asks for the bytes alone, and any truthy
  // argument passed through would end it before the file is saved.
  auditReport: () => generateExecutiveAuditReport(),
  // With `then`, a comparison that cannot be brought up to date leaves no CSV and the command
  // rejects. Saving a session uses `finally` instead and goes ahead in that case.
  exportDefectsCsv: () => whileBusy(bringUpToDate).then(exportDefectsCSV),
  exportQAPackage: exportQAPackageZip,
  // A review is worth saving even when its drawings cannot be compared again.
  saveSession: () => whileBusy(bringUpToDate).finally(saveSessionFile),
  loadSession: loadSessionFile,
  markupSchedule: showBOMAndMeasurementsModal,
  sampleDrawings: promptSampleDrawings,
  // The rejection is turned into an undefined result, so whoever runs the command does not report
  // the same failure a second time.
  sampleSchematic: () => reported(loadSampleSchematic()),
  sampleGerber: () => reported(loadSampleGerber()),
  sampleDXF: loadSampleDXF,
};

/**
 * Derived from the table, so a new command is typed by adding its entry there and nowhere else.
 */
type ReviewCommands = typeof commands;

/**
 * Merges these commands into the interface that the command registry declares, which makes their
 * names and signatures known to code outside this feature.
 */
declare module '#ui/commands' {
  interface Commands extends ReviewCommands {}
}

const REPORT_BUTTONS: readonly RibbonButton[] = [
  {
    id: 'rib-export-qa-zip',
    icon: 'packageZip',
    label: 'Export QA Package',
    phrase: 'exportQaZip',
    command: 'exportQAPackage',
    title: 'Export the QA Package (.zip): Audit PDF, Defect CSV Schedule, High-Resolution Difference PNG & DXF Drawing',
  },
  {
    id: 'rib-export-audit',
    icon: 'auditPdf',
    label: 'Executive Audit PDF',
    phrase: 'execAuditPdf',
    command: 'auditReport',
    title: 'Generate Multi-Page Executive Sign-Off Audit PDF with Cloud Thumbnail',
  },
  {
    id: 'rib-export-csv',
    icon: 'csv',
    label: 'Defects CSV',
    phrase: 'defectsCsv',
    command: 'exportDefectsCsv',
    title: 'Export Defect Coordinates (IPC English mils & Metric mm), Statuses & Notes to CSV',
  },
];

const SESSION_BUTTONS: readonly RibbonButton[] = [
  {
    id: 'rib-session-save',
    icon: 'sessionSave',
    label: 'Save .tavrick',
    phrase: 'saveSession',
    command: 'saveSession',
    title: 'Save Complete Review Session, Markups & Defect Statuses (.tavrick)',
  },
  {
    id: 'rib-session-load',
    icon: 'sessionLoad',
    label: 'Load .tavrick',
    phrase: 'loadSession',
    command: 'loadSession',
    title: 'Restore Saved Review Session (.tavrick)',
  },
];

const SCHEDULE_BUTTON: RibbonButton = {
  id: 'rib-bom-list',
  icon: 'bomTable',
  label: 'Schedule & BOM',
  phrase: 'scheduleBom',
  command: 'markupSchedule',
  title: 'Open Engineering Measurement & BOM Tally Schedule Table',
};

/**
 * Passed on as a function, so the entries are built when the menu asks for them and each caller
 * gets a fresh array.
 */
const menuEntries = (): MenuEntry[] => [
  { l: 'Executive audit report (PDF)...', ic: 'auditPdf', a: 'auditReport' },
  { l: 'Export defect checklist (CSV)', ic: 'csv', a: 'exportDefectsCsv' },
];

export function addReviewCommands(): void {
  registerCommands(commands);
  addToCompareRibbon('reports', 1, REPORT_BUTTONS);
  addToCompareRibbon('session', 1, SESSION_BUTTONS);
  addToCompareRibbon('inspection', 4, [SCHEDULE_BUTTON]);
  contextMenuSources.add({ section: 'export', entries: menuEntries });
  // Takes the wrapped command from the table, not the report function itself, so an argument from
  // the caller cannot switch it to returning bytes only.
  singleDrawingReports.add(commands.auditReport);
}
