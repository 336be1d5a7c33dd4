/*
 * Wires the annotation tools to the studio at start: `initAnnotating` takes up the tool state of
 * the current document, subscribes to document, page and unit events, and then sets up the dock,
 * the pickers and the input handlers. Tool state is kept per document and pending shapes per page,
 * so a switch or a page turn first ends the running gesture and hides the note card, and only then
 * changes the state over. Changes of pictures or units merely ask for a redraw of the overlay.
 */
import { QVNotePreview } from '#ui/note-card';
import { unitSystemChanged } from '#ui/unit-system';
import { viewLeaving } from '#ui/views';
import { refresh } from '../annotations/store';
import {
  documentSwitched,
  pageRendered,
  pagesReplaced,
  pagesReshaped,
  pageTurned,
  recordsReplaced,
} from '../document/events';
import { currentDocument, type StudioDocument } from '../document/state';
import { unfinishedWork } from '../document/unfinished-work';
import { overlay, scheduleOverlay } from '../paint/overlay';
import { pictureDecoded } from '../paint/pictures';
import { registerToolCommands } from './commands';
import { initDock, updateContextualToolDock } from './dock';
import { initAnnotationKeys } from './keys';
import { initNoteHover } from './note-hover';
import { initPickers } from './placing';
import { abortGesture, initPointerRouter } from './pointer-router';
import { finishPolygons, holdsPolygon } from './polygon';
import { forgetReturned } from './session';
import { activeTool, dropPendingShapes, handOverToolState, toolState, turnToPage } from './state';
import { followActiveTool, routePointer } from './switching';
import { initTypingOnPage } from './typing-on-page';

/** A card or a gesture belongs to the page it began on. */
function leavePage(): void {
  abortGesture();
  QVNotePreview.hide(true);
}

function onDocumentSwitched(): void {
  leavePage();
  // Needed once per switch and before the comparison: it returns the earlier document's tool and
  // records the present state as last shown.
  const left = handOverToolState();
  // With the same tool in both documents the style fields can stay; otherwise they are stored for
  // the old tool and loaded for the new one.
  if (left === activeTool()) updateContextualToolDock();
  else followActiveTool(left);
  if (!currentDocument().doc) overlay();
}

/** Page indexes and places mean something else now, and what was burnt in is no longer a part to take back. */
function forgetParts(document: StudioDocument): void {
  Object.assign(toolState(document), { uncommittedAnns: [], addedComments: [], rewindBuffer: [] });
}

/** At once: a click that follows closely is meant for the new page already. */
function followPage(): void {
  const { cur } = currentDocument();
  // A turn and the render after it both call this. The second call stops here, so a gesture begun
  // in between goes on.
  if (cur === toolState().page) return;
  // Comes before `turnToPage`, which files the pending shape under the old page.
  leavePage();
  turnToPage(cur);
}

function followDocument(): void {
  pageTurned.on(followPage);
  pageRendered.on(() => {
    followPage();
    overlay();
  });
  documentSwitched.on(onDocumentSwitched);
  pagesReplaced.on(forgetParts);
  pagesReshaped.on(dropPendingShapes);
  recordsReplaced.on((document) => {
    forgetReturned(document);
    QVNotePreview.hide(true);
    refresh();
  });
  pictureDecoded.on(scheduleOverlay);
  unitSystemChanged.on(scheduleOverlay);
  viewLeaving.on(() => QVNotePreview.hide(true));
}

export function initAnnotating(): void {
  registerToolCommands();
  // The answer is not needed here; the call makes this state the one that the first switch
  // compares with.
  handOverToolState();
  followDocument();
  unfinishedWork.add({ isOn: holdsPolygon, finish: finishPolygons });
  initDock();
  initPickers();
  initNoteHover();
  initPointerRouter();
  initTypingOnPage();
  initAnnotationKeys();
  routePointer();
}
