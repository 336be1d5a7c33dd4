/*
 * Makes the export functions reachable from the user interface. initExports registers each
 * function under a command name, and the ribbon buttons, the launch card and the context menu
 * refer to those names as strings, without holding the functions themselves. A renamed command
 * therefore has to be renamed in the Commands interface, the registration and the entries that
 * name it.
 */
import { registerCommands } from '#ui/commands';
import type { MenuEntry } from '#ui/menu';
import type { RibbonButton } from '#ui/ribbon';
import { addToCompareRibbon } from '../ribbon/layout';
import { CMP, hasPair } from '../state';
import { contextMenuSources } from '../view/context-menu';
import { addLaunchCard, type LaunchCard } from '../view/launchpad';
import { compareFolders } from './batch';
import { saveComparisonReport } from './comparison-report';
import { saveDifferenceCsv } from './difference-csv';
import { savePng } from './png';
import { showTextDifferences } from './text-compare';

/**
 * Merges these names into the shared Commands type. This adds types alone; the functions arrive
 * when initExports runs.
 */
declare module '#ui/commands' {
  interface Commands {
    savePng(): Promise<void>;
    saveCsv(): Promise<void>;
    report(): Promise<void>;
    textDiff(): Promise<void>;
    batch(): Promise<void>;
  }
}

const EXPORT_BUTTONS: readonly RibbonButton[] = [
  {
    id: 'rib-export-pdf',
    icon: 'report',
    label: 'Comparison PDF',
    phrase: 'compPdf',
    command: 'report',
    title: 'Export Visual Comparison Report PDF',
  },
  {
    id: 'rib-export-img',
    icon: 'png',
    label: 'High-Res PNG',
    phrase: 'highResPng',
    command: 'savePng',
    title: 'Export High-Resolution Composite Overlay PNG',
  },
];

const TEXT_DIFF_BUTTON: RibbonButton = {
  id: 'rib-text-diff',
  icon: 'textDiff',
  label: 'Text Diff',
  phrase: 'textDiff',
  command: 'textDiff',
  title: 'Run Line-by-Line LCS Text & BOM String Diff (Shortcut: Ctrl+T)',
};

const BATCH_CARD: LaunchCard = {
  id: 'qv-cmp-launch-batch',
  row: 'operations',
  position: 4,
  icon: 'copy',
  title: 'Batch Folder Audit',
  titlePhrase: 'cardBatch',
  line: 'Automated Folder A vs Folder B',
  tooltip: 'Batch compare two folders',
  command: 'batch',
};

/**
 * Built by a function, so CMP.cur and hasPair() are read at each call and not once at start-up.
 * The report entry has no such condition, as saveComparisonReport itself tells the user what has
 * to be opened first.
 */
const menuEntries = (): MenuEntry[] => [
  { l: 'Comparison report (PDF)...', ic: 'report', a: 'report' },
  { l: 'Comparison image (PNG)...', ic: 'png', a: 'savePng', dis: !CMP.cur },
  { l: 'Difference list (CSV)...', ic: 'csv', a: 'saveCsv', dis: !hasPair() },
];

export function initExports(): void {
  registerCommands({
    savePng,
    saveCsv: saveDifferenceCsv,
    report: saveComparisonReport,
    textDiff: showTextDifferences,
    batch: compareFolders,
  });
  addToCompareRibbon('export', 1, EXPORT_BUTTONS);
  addToCompareRibbon('navigation', 4, [TEXT_DIFF_BUTTON]);
  addLaunchCard(BATCH_CARD);
  contextMenuSources.add({ section: 'export', entries: menuEntries });
}
