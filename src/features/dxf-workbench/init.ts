import { clearDXFCaches } from '#engines/dxf';
import { camPaneSections, updateCAMSidebarPane } from '#features/cam-workbench';
import { CMP, type DocumentChange, documentsChanged, hasNativeDXF, slotGuards, slotsSwapped } from '#features/compare';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { currentView, viewLeaving } from '#ui/views';
import { registerDXFCommands } from './commands';
import { dxfPaneSection } from './dialogs/pane-section';
import { routeOpenedFiles } from './intake/router';
import { showsOtherDocuments } from './sheet/doc-proxy';
import { provideSheetServices } from './sheet/providers';
import { reRenderActiveDXFLayers } from './sheet/render';
import { type DXFChange, dxfChanged, dxfRendered, dxfSlotReplaced } from './state/events';
import { exchangeDrawings, placeDrawings } from './state/slots';
import { DXFState, drawingIn } from './state/state';
import { hasUnsavedDrawing, mayReplaceDXFSlots } from './state/unsaved-guard';

/** Long enough for whoever switched the view to start a render of their own. */
const CATCH_UP_DELAY_MS = 10;

/** A drawing leaves its slot when the user closes that slot or opens another kind of document into it. */
function followCompareSlot({ slot, newSources, skipStart }: DocumentChange): void {
  const document = CMP[slot];
  const wasClosed = !document && !skipStart;
  const wasReplaced = document !== null && !document.isNativeDXF && newSources;
  if (!wasClosed && !wasReplaced) return;
  if (drawingIn(slot)) placeDrawings({ [slot]: null });
  if (wasClosed && hasNativeDXF()) return;
  Object.assign(DXFState, { _isActiveDXFSession: false, _studioDirty: false, lastRenderMeta: null });
  updateCAMSidebarPane();
}

function joinCAMPane(): void {
  camPaneSections.add(dxfPaneSection);
  dxfRendered.on(updateCAMSidebarPane);
  // Edits in DXF Studio come many a second, and the render on the way back brings the pane up to date.
  dxfChanged.on(() => currentView() === 'compare' && updateCAMSidebarPane());
}

/** A drawing that has only been opened in the editor must not take the place of the PDFs or boards under review. */
function spareOtherDocuments(change: DXFChange): void {
  if (change === 'slot' && showsOtherDocuments()) DXFState._studioDirty = false;
}

function catchUpWithEdits(): void {
  const isStale = DXFState._isActiveDXFSession && DXFState._studioDirty;
  if (currentView() === 'compare' && isStale) void reRenderActiveDXFLayers();
}

export function initDxfWorkbench(): void {
  unsavedWorkTests.add(hasUnsavedDrawing);
  slotGuards.add(mayReplaceDXFSlots);
  documentsChanged.on(followCompareSlot);
  slotsSwapped.on(exchangeDrawings);
  dxfSlotReplaced.on(clearDXFCaches);
  dxfChanged.on(spareOtherDocuments);
  viewLeaving.on(() => setTimeout(catchUpWithEdits, CATCH_UP_DELAY_MS));
  provideSheetServices();
  routeOpenedFiles();
  joinCAMPane();
  registerDXFCommands();
}
