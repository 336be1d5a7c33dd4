/*
 * Keeps the ordered list of open documents and moves the screen from one to another. The list is
 * replaced rather than changed in place, while the document on screen is held in the shared state,
 * so the two are matched by identity. Switching and closing take their turn in the task queue and
 * then do their work through unqueued helpers. The functions that add a tab do not queue
 * themselves.
 */
import { messageOf } from '#core/errors';
import { qvTileManager } from '#platform/memory/tile-grid';
import { confirmGuarded } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { cancelRender, releasePageView } from '../view/page-renderer';
import { rebuildThumbnails } from '../view/thumbnails';
import { documentSettled, documentSwitched, studioChanged } from './events';
import { commitInlineEditor, inlineEditor } from './inline-editor';
import { releaseRenderer, reloadDocument } from './reload';
import { createDocument, currentDocument, dirtyOf, type StudioDocument, setCurrentDocument } from './state';
import { st } from './status';
import { enqueueVeiled } from './task-queue';
import { hasUnfinishedWork } from './unfinished-work';

let tabs: readonly StudioDocument[] = [];

export const openDocuments = (): readonly StudioDocument[] => tabs;

export const isOpen = (document: StudioDocument): boolean => tabs.includes(document);

/** -1 in the empty studio. */
export const currentTab = (): number => tabs.indexOf(currentDocument());

/** Text typed into an editor that is still open counts too, and so does a polygon that is still being drawn. */
export const hasUnsavedWork = (document: StudioDocument): boolean =>
  dirtyOf(document) ||
  hasUnfinishedWork(document) ||
  (document === currentDocument() && Boolean(inlineEditor()?.draft()));

export const isDirty = (): boolean => tabs.some(hasUnsavedWork);

/**
 * The open editor is committed and the running render cancelled while the old document is still
 * the current one. Listeners hear of the switch before the new document has loaded.
 */
async function show(document: StudioDocument): Promise<void> {
  commitInlineEditor();
  cancelRender();
  setCurrentDocument(document);
  documentSwitched.emit();
  studioChanged.emit();
  await reloadDocument(document);
}

/** For a task that has its turn in the queue. The document takes a new tab, or that of `replaced`. */
export async function addTab(document: StudioDocument, replaced?: StudioDocument): Promise<void> {
  // The tab to be replaced may have been closed in the meantime; the document then goes to the end
  // of the list.
  if (replaced && isOpen(replaced)) {
    tabs = tabs.with(tabs.indexOf(replaced), document);
    releaseRenderer(replaced);
    documentSettled.emit();
  } else {
    tabs = [...tabs, document];
  }
  await show(document);
}

/**
 * The document on screen stays, and this one is loaded when its tab is first shown.
 */
export function addTabBehind(document: StudioDocument): void {
  tabs = [...tabs, document];
}

async function showTab(document: StudioDocument | undefined): Promise<void> {
  // Checked when the turn comes, since the tab may have been closed or shown during the wait.
  if (!document || document === currentDocument() || !isOpen(document)) return;
  try {
    await whileBusy(() => show(document));
  } catch (error) {
    st(`Could not show that tab: ${messageOf(error)}`);
  }
}

export const switchTo = (document: StudioDocument | undefined): Promise<void> => enqueueVeiled(() => showTab(document));

/**
 * Adding the length keeps the index from going negative: from tab 0 of 3, a step of -1 gives (0 -
 * 1 + 3) % 3 = 2. Without tabs the remainder is NaN, and nothing is shown.
 */
export const stepTab = (step: number): Promise<void> =>
  enqueueVeiled(() => showTab(tabs[(currentTab() + step + tabs.length) % tabs.length]));

async function mayClose(document: StudioDocument): Promise<boolean> {
  if (document === currentDocument()) commitInlineEditor();
  if (!hasUnsavedWork(document)) return true;
  const text = `${document.name || 'This file'} has unsaved changes. Close it anyway?`;
  // Enter must not lose the work of whoever presses it by habit.
  return confirmGuarded('Unsaved changes', text, 'Close without saving');
}

function showEmptyStudio(): void {
  setCurrentDocument(createDocument());
  releasePageView();
  qvTileManager.clear();
  rebuildThumbnails();
  documentSwitched.emit();
}

export const closeTab = (document: StudioDocument | undefined): Promise<void> =>
  enqueueVeiled(async () => {
    // The question is asked inside the task, so later tasks wait for the answer.
    if (!document || !isOpen(document) || !(await mayClose(document))) return;
    const index = tabs.indexOf(document);
    tabs = tabs.toSpliced(index, 1);
    releaseRenderer(document);
    documentSettled.emit();
    // The closed document is still the current one here. Closing B of A, B, C shows C, and closing
    // C shows B. This calls `showTab`, because waiting for `switchTo` inside a queued task would
    // never end.
    if (tabs.length === 0) showEmptyStudio();
    else if (document === currentDocument()) await showTab(tabs[Math.min(index, tabs.length - 1)]);
    studioChanged.emit();
  });

export const closeCurrentTab = (): Promise<void> => closeTab(currentDocument());

/**
 * With `kept` on screen first, closing the others switches no view. Each closing is a task of its
 * own, and a refusal leaves that tab open and goes on to the next.
 */
export async function closeOtherTabs(kept: StudioDocument): Promise<void> {
  await switchTo(kept);
  for (const other of tabs.toReversed()) if (other !== kept) await closeTab(other);
}
