/** Starting the editor, entering it, and following what the rest of the program does to its drawings. */

import { isDxfName } from '#core/file-kinds';
import type { Slot } from '#core/slots';
import { colorsChanged, setDropHandler } from '#features/compare';
import {
  type DXFChange,
  drawingName,
  dxfChanged,
  dxfRendered,
  dxfSlotReplaced,
  isUnsaved,
  loadedDrawings,
  unfinishedWorkTests,
} from '#features/dxf-workbench';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { halfDoneTests } from '#ui/held-input';
import { fontsArrived } from '#ui/symbol-fonts';
import { showToast } from '#ui/toast';
import { currentView, describeViewDocument, describeViewSight, updateTitle, viewShown } from '#ui/views';
import { dropPicks, ensureActiveParser, getActiveParser } from './document/active-drawing';
import { refreshAllUI, slotLeaving, statusChanged, studioChanged } from './document/events';
import { followLayerActions, forgetStepsOf } from './document/history';
import { handleDroppedFiles, type OpenedFile } from './document/open';
import { StudioState } from './document/state';
import { initDXFKeys } from './input/keys';
import { attachCanvasInput } from './input/pointer';
import { initTypedWords } from './input/typed-words';
import { syncToPDFStudioIfNeeded } from './output/handover';
import { discardPictures, requestRender } from './render/frame';
import { initDXFTools } from './tools/commands';
import { finishOpenPart, hasUnfinishedPart } from './tools/dispatch';
import { registerFrameCommands } from './ui/commands';
import { mountStudio } from './ui/layout';
import { canvasElements } from './view/canvas';
import { keepFitted, zoomExtents } from './view/zoom';

/** Builds the view, once. */
export function init(): void {
  // `onShow` calls this on each visit. The flag is set before the work begins, so the canvas
  // listeners are attached a single time.
  if (StudioState.initialized) return;
  StudioState.initialized = true;
  const { wrap, canvas } = canvasElements();
  mountStudio();
  attachCanvasInput(canvas);
  // The observer also reports once when it starts, which asks for a first picture without any
  // resize.
  new ResizeObserver(requestRender).observe(wrap);
  addEventListener('resize', keepFitted);
}

export function onShow(): void {
  init();
  const drawing = ensureActiveParser();
  refreshAllUI();
  // Once the docks have been rendered, the canvas has the size to fit to.
  if (StudioState._needsZoomExtents || StudioState._fittedParserRef !== drawing) queueMicrotask(zoomExtents);
}

/** Follows a change that Compare has made to the drawings. */
export function syncFromDXFState(): void {
  // A change that arrives before the view is built needs no work here.
  if (!StudioState.initialized) return;
  ensureActiveParser();
  if (loadedDrawings().length === 1) StudioState.viewMode = 'single';
  // Set before the view is checked: if the editor is hidden, the flag stays and the next `onShow`
  // does the fitting, when the canvas has a size.
  StudioState._needsZoomExtents = true;
  if (currentView() !== 'dxf') return;
  refreshAllUI();
  zoomExtents();
}

/**
 * Saving does not alter how a drawing looks, so its pictures are kept. Any other change discards
 * them, and a swap also drops the picks, which were made before the drawings changed places.
 */
function followDrawings(change: DXFChange): void {
  if (change === 'swap') dropPicks();
  if (change !== 'saved') discardPictures();
  refreshAllUI();
}

function shownDocument() {
  const drawing = getActiveParser();
  return drawing ? { name: drawingName(StudioState.activeSlot), unsaved: isUnsaved(drawing) } : undefined;
}

/**
 * Of a mixed drop such as plan.dxf and notes.txt, only plan.dxf is passed on. The notice appears
 * only when no file has a DXF name.
 */
async function openDropped(files: readonly (OpenedFile & { name: string })[], slot?: Slot | null): Promise<void> {
  const drawings = files.filter(({ name }) => isDxfName(name));
  if (drawings.length > 0) await handleDroppedFiles(drawings, slot);
  else showToast('DXF Studio opens .dxf files only.');
}

/**
 * Connects the editor to the rest of the program. Call it once, since each call would add another
 * set of listeners and tests.
 */
export function initDxfStudio(): void {
  for (const event of [studioChanged, statusChanged]) event.on(requestRender);
  colorsChanged.on(discardPictures);
  fontsArrived.on(discardPictures);
  studioChanged.on(updateTitle);
  dxfChanged.on(followDrawings);
  dxfRendered.on(syncFromDXFState);
  // Picks are dropped only when the replaced drawing was in the active slot, but the undo steps of
  // the previous drawing go in either slot, as they refer to a drawing that has left.
  dxfSlotReplaced.on(({ slot, previous }) => {
    if (slot === StudioState.activeSlot) dropPicks();
    if (previous) forgetStepsOf(previous);
  });
  followLayerActions();
  viewShown.on((view) => view === 'dxf' && onShow());
  // Entering PDF Studio brings its copy of the drawing up to date. The work goes on in the
  // background, and `syncToPDFStudioIfNeeded` does nothing when the copy is current.
  viewShown.on((view) => view === 'edit' && void syncToPDFStudioIfNeeded());
  describeViewDocument('dxf', shownDocument);
  describeViewSight('dxf', () => ({ documents: loadedDrawings() }));
  // Points already set count as half done only while this view is showing, whereas the
  // unsaved-work test below asks about the unfinished part in any view.
  halfDoneTests.add(() => currentView() === 'dxf' && (StudioState.tempPoints.length > 0 || hasUnfinishedPart()));
  // An open part is finished before its slot is left, so that it ends up in the drawing it was
  // begun in.
  slotLeaving.on(finishOpenPart);
  unsavedWorkTests.add(hasUnfinishedPart);
  // The unfinished part belongs to the active drawing, so a question about the other drawing gets
  // false.
  unfinishedWorkTests.add((drawing) => drawing === getActiveParser() && hasUnfinishedPart());
  setDropHandler('dxf', openDropped);
  registerFrameCommands();
  initDXFTools();
  initDXFKeys();
  initTypedWords();
  // Builds the view at the start instead of on the first visit; the `init` within `onShow` then
  // returns at once.
  init();
}
