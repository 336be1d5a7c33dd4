/*
 * Adds the document commands to the shared command table and merges their signatures into its
 * `Commands` interface. An entry either hands on a function of the document, view or ribbon
 * modules as it stands, or wraps one to fix an argument or choose between two steps. The wrappers
 * ask for the current document when the command runs, not when it is registered, so they follow
 * the user from tab to tab.
 */
import { native } from '#platform/native';
import { registerCommands } from '#ui/commands';
import { redo, undo } from './document/changes';
import { pickEditor } from './document/intake';
import { doSave } from './document/save';
import { currentDocument } from './document/state';
import { closeCurrentTab, stepTab } from './document/tabs';
import { takeBackPoint } from './tools/session';
import { showRibbonTab } from './ui/ribbon/active-tab';
import { RIBBON_TABS } from './ui/ribbon/ribbon';
import { showPanel, togglePanel } from './ui/side-panel';
import { askForPage, goto, turnPage } from './view/navigation';
import { isNightOn, toggleNight } from './view/night';
import { toggleThumbs } from './view/thumbnails';
import { fit, showActualSize, zoomIn, zoomOut } from './view/zoom';

declare module '#ui/commands' {
  interface Commands {
    eOpen(): Promise<void>;
    eSave(): Promise<void>;
    eSaveAs(): Promise<void>;
    eUndo(): Promise<void>;
    eRedo(): Promise<void>;
    hasPath(): boolean;
    reveal(): Promise<void>;
    ePage(step: number): Promise<void>;
    eFirst(): Promise<void>;
    eLast(): Promise<void>;
    eGotoDialog(): Promise<void>;
    eFit(): Promise<void>;
    eFitWidth(): Promise<void>;
    eActual(): Promise<void>;
    eZoomIn(): void;
    eZoomOut(): void;
    night(): void;
    nightOn(): boolean;
    toggleThumbs(): Promise<void>;
    togglePanel(): void;
    eShowPanel(shown: boolean): void;
    eStepTab(step: 1 | -1): unknown;
    eCloseTab(): unknown;
    /** By position, from 0. */
    eRibbonTab(index: number): void;
  }
}

async function reveal(): Promise<void> {
  const { path } = currentDocument();
  // A document without a path has nothing to reveal, so the command then does nothing.
  if (path) await native.reveal(path);
}

export function registerDocumentCommands(): void {
  registerCommands({
    eOpen: pickEditor,
    eSave: () => doSave(false),
    eSaveAs: () => doSave(true),
    // A point taken back counts as the whole undo: when `takeBackPoint` answers true, the
    // document's own history stays untouched, so one press never takes back both.
    eUndo: async () => {
      if (!takeBackPoint()) await undo();
    },
    eRedo: redo,
    hasPath: () => currentDocument().path !== null,
    reveal,
    ePage: turnPage,
    eFirst: () => goto(0),
    // Pages count from 0, so in a document of 5 pages the last is 4.
    eLast: () => goto(currentDocument().n - 1),
    eGotoDialog: askForPage,
    eFit: () => fit('page'),
    eFitWidth: () => fit('width'),
    eActual: showActualSize,
    eZoomIn: zoomIn,
    eZoomOut: zoomOut,
    night: toggleNight,
    nightOn: isNightOn,
    toggleThumbs,
    togglePanel,
    eShowPanel: showPanel,
    eStepTab: stepTab,
    eCloseTab: closeCurrentTab,
    // The index must lie within `RIBBON_TABS`, as `key` is read from the entry without a check.
    eRibbonTab: (index) => showRibbonTab(RIBBON_TABS[index].key),
  });
}
