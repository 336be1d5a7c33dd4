/*
 * Connects the compare feature to the rest of the program: settings, change listeners, commands,
 * the view, dropped files and the window title. What it registers is mostly callbacks that read
 * CMP when they are called, so names and unsaved marks are looked up afresh each time. Files reach
 * the slots through openInCompare, whether one arrives for a given slot or two arrive as a pair.
 */
import { SLOTS } from '#core/slots';
import { camViewRequested, setFileOpener, setPairOpener } from '#platform/external-files';
import { startPixelWorker } from '#platform/pixel-diff';
import { PREF } from '#platform/preferences';
import { describeViewDocument, describeViewSight, updateTitle } from '#ui/views';
import { followChanges } from './analysis/up-to-date';
import { registerCompareCommands } from './commands';
import { compareChanged, documentsChanged, slotsSwapped } from './events';
import { initExports } from './exports/commands';
import { ignoreTool } from './ignore/editing';
import { keepZonesOnDrawings } from './ignore/zones';
import { showCompareTab } from './ribbon/layout';
import { storeAnalysisSettings } from './settings';
import { wireSheet } from './sheet/wiring';
import { listenToDrops } from './slots/drop';
import { openInCompare } from './slots/open';
import { showsUnsavedWork } from './slots/unsaved-sources';
import { CMP, hasDocument } from './state';
import { pointerTools } from './tool-session';
import { buildCompareView } from './view/compare-view';

/**
 * An empty slot adds nothing, so two drawings give "a.pdf vs b.pdf" and a single one gives "a.pdf"
 * without the "vs".
 */
const loadedNames = (): string => SLOTS.flatMap((slot) => CMP.names[slot] || []).join(' vs ');

export function initCompare(): void {
  storeAnalysisSettings(PREF);
  compareChanged.on(followChanges);
  pointerTools.add(ignoreTool);
  registerCompareCommands();
  initExports();
  buildCompareView();
  wireSheet();
  keepZonesOnDrawings();
  listenToDrops();
  // The slot is split off because openInCompare takes it among its options, apart from the file
  // itself.
  setFileOpener('compareSlot', ({ slot, ...file }) => openInCompare([file], { slot, road: 'drop' }));
  setPairOpener((revA, revB) => openInCompare([revA, revB], { slot: null, road: 'launch' }));
  camViewRequested.on(() => showCompareTab('cam'));

  describeViewDocument('compare', () =>
    hasDocument() ? { name: loadedNames(), unsaved: SLOTS.some(showsUnsavedWork) } : undefined,
  );
  describeViewSight('compare', () => ({
    documents: SLOTS.flatMap((slot) => (CMP[slot] ? `${CMP.names[slot]} ${CMP.paths[slot]}` : [])),
  }));
  // The name puts Rev A's drawing first, so a swap changes the title although the same drawings
  // stay open.
  documentsChanged.on(updateTitle);
  slotsSwapped.on(updateTitle);
  // Not awaited: initCompare returns without waiting for the worker.
  void startPixelWorker();
}
