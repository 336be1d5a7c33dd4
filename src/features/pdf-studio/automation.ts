/*
 * Gathers the studio's operations and state into one object through which a script can drive it.
 * State is looked up at each access rather than held, so the same object goes on working after a
 * change of tab. Operations are mostly passed on as they are; the tab functions translate list
 * positions into documents first.
 */
import { v2u } from '#engines/pdf/page-frame';
import { dialog } from '#ui/dialog/dialog';
import { storableAnnMap } from './annotations/stored';
import { commentOperations } from './comments/start-up';
import { commit, mutate, redo, reload, undo } from './document/changes';
import { offerEditableCopy } from './document/editable-copy';
import { type HistoryStep, historyOf } from './document/history';
import { commitInlineEditor } from './document/inline-editor';
import { editorDrop } from './document/intake';
import { openBytes } from './document/open';
import { autosave } from './document/recovery';
import { doSave } from './document/save';
import { currentDocument, dirtyOf } from './document/state';
import { closeCurrentTab, closeTab, currentTab, openDocuments, stepTab, switchTo } from './document/tabs';
import { insertOperations } from './inserts/automation';
import { tableEditing } from './inserts/table/inline-editor';
import { editorShown } from './lifecycle';
import { reorder } from './pages/arranging';
import { ops, ui } from './pages/operations';
import { textOperations, textStateHolders } from './text/automation';
import { annotationOperations, toolAutomation, toolStateHolders } from './tools/automation';
import { renderStudio } from './ui/layout';
import { setTab } from './ui/side-panel';
import { goto } from './view/navigation';
import { clearEditorPageCache } from './view/page-renderer';
import { downsamplePreservingTrueColor } from './view/pictures';
import { applySmoothZoomStep } from './view/zoom';

/**
 * Splits the one history into the steps that carry file bytes and those that do not. The arrays
 * are built anew at each call, so changing one leaves the history itself as it was.
 */
function historyLists() {
  const { past, undone } = historyOf();
  const versionsIn = (steps: readonly HistoryStep[]) => steps.flatMap(({ bytes }) => bytes ?? []);
  const markupStepsIn = (steps: readonly HistoryStep[]) => steps.filter(({ bytes }) => !bytes);
  return {
    hist: versionsIn(past),
    redo: versionsIn(undone),
    annUndo: markupStepsIn(past),
    annRedo: markupStepsIn(undone),
  };
}

/** The objects that hold the fields of `QE.E`, for the tab now on screen. */
const stateHolders = () =>
  [currentDocument(), historyLists(), ...toolStateHolders(), ...textStateHolders(), tableEditing] as const;

/**
 * Intersects the types of all holders in the tuple, one by one, ending in unknown, which adds
 * nothing to an intersection.
 */
type Merged<Parts> = Parts extends readonly [infer First, ...infer Rest] ? First & Merged<Rest> : unknown;

/** One record for the whole run, through which a script reads and writes whichever tab is on screen. */
function stateRecord(): Merged<ReturnType<typeof stateHolders>> {
  // The first holder with the field wins, so the document goes before the tools. A field found in
  // none is read from, or written to, the document.
  const holderOf = (field: PropertyKey): object =>
    stateHolders().find((holder) => field in holder) ?? currentDocument();
  // The target is a copy made once, and shows a script which fields exist. Values bypass it: each
  // read and write goes to the holder of that moment.
  return new Proxy(Object.assign({}, ...stateHolders()), {
    get: (_record, field) => Reflect.get(holderOf(field), field),
    set: (_record, field, value) => Reflect.set(holderOf(field), field, value),
  });
}

/**
 * Names written out below the spread groups win over the same name within them.
 */
const operations = () => ({
  E: stateRecord(),
  ...annotationOperations(),
  ...commentOperations(),
  ...textOperations(),
  ...insertOperations(),
  applySmoothZoomStep,
  clearEditorPageCache,
  commit,
  dialog,
  doSave,
  downsamplePreservingTrueColor,
  goto,
  mutate,
  openBytes,
  ops,
  redo,
  reload,
  reorder,
  setTab,
  syncEditorFloatingBars: renderStudio,
  ui,
  undo,
  updateDocInspector: renderStudio,
  v2u,
});

const TABS = {
  // A getter, so that each read gives the documents open at that time.
  get list() {
    return openDocuments();
  },
  get cur() {
    return currentTab();
  },
  // The open inline editor is committed first, so that the copy has its result. The copy is
  // shallow: nested objects are shared with the document.
  snap() {
    commitInlineEditor();
    return { ...currentDocument() };
  },
  dirtyOf,
  serializeAnnMap: storableAnnMap,
  // The index is resolved at the call, so it must be counted in the list as it stands then.
  switchTo: (index: number) => switchTo(openDocuments()[index]),
  close: (index: number) => closeTab(openDocuments()[index]),
  closeCur: closeCurrentTab,
  step: stepTab,
  render: renderStudio,
};

export const pdfStudioAutomation = () => ({
  QE: operations(),
  ...toolAutomation(),
  TABS,
  autosave,
  editorDrop,
  editorShown,
  offerEditableCopy,
});
