import { SLOTS } from '#core/slots';
import { clearDXFCaches } from '#engines/dxf';
import { camPaneSections, updateCAMSidebarPane } from '#features/cam-workbench';
import {
  CMP,
  type DocumentChange,
  documentsChanged,
  hasDocument,
  hasNativeDXF,
  nameSourceFile,
  slotGuards,
  slotsSwapped,
} from '#features/compare';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { currentView, viewLeaving } from '#ui/views';
import { registerDXFCommands } from './commands';
import { dxfPaneSection } from './dialogs/pane-section';
import { routeOpenedFiles } from './intake/router';
import { isSheetOutdated, proxyIn } from './sheet/doc-proxy';
import { provideSheetServices } from './sheet/providers';
import { isRenderAwaited, reRenderActiveDXFLayers } from './sheet/render';
import { type DXFChange, dxfChanged, dxfRendered, dxfSlotReplaced } from './state/events';
import { exchangeDrawings, placeDrawings } from './state/slots';
import { DXFState, drawingIn, drawingName, loadedDrawings } from './state/state';
import { hasUnsavedDrawing, mayReplaceDXFSlots } from './state/unsaved-guard';

/** Long enough for whoever switched the view to start a render of their own. */
const CATCH_UP_DELAY_MS = 10;

/** A drawing leaves its slot when the user closes that slot or opens another kind of document into it. */
function followCompareSlots({ slots, newSources, isClosed }: DocumentChange): void {
  const left = slots.filter((slot) => isClosed || (newSources && CMP[slot] && !CMP[slot].isNativeDXF));
  if (left.length === 0) return;
  for (const slot of left) if (drawingIn(slot)) placeDrawings({ [slot]: null });
  if (isClosed && hasNativeDXF()) return;
  Object.assign(DXFState, { _isActiveDXFSession: false, lastRenderMeta: null });
  updateCAMSidebarPane();
}

function joinCAMPane(): void {
  camPaneSections.add(dxfPaneSection);
  dxfRendered.on(updateCAMSidebarPane);
  // Edits in DXF Studio come many a second, and the render on the way back brings the pane up to date.
  dxfChanged.on(() => currentView() === 'compare' && updateCAMSidebarPane());
}

/** What is opened or edited in DXF Studio takes no place from the PDFs or boards under review. */
const lacksDrawings = (): boolean =>
  isSheetOutdated() || (DXFState._isActiveDXFSession && !hasDocument() && loadedDrawings().length > 0);

function catchUpWithEdits(): void {
  if (currentView() === 'compare' && !isRenderAwaited() && lacksDrawings()) void reRenderActiveDXFLayers();
}

function followSavedNames(change: DXFChange): void {
  if (change !== 'saved') return;
  for (const slot of SLOTS) {
    const isShown = proxyIn(slot)?.dxfParser === drawingIn(slot);
    if (isShown && CMP.names[slot] !== drawingName(slot)) nameSourceFile(slot, drawingName(slot), '');
  }
}

export function initDxfWorkbench(): void {
  unsavedWorkTests.add(hasUnsavedDrawing);
  slotGuards.add(mayReplaceDXFSlots);
  documentsChanged.on(followCompareSlots);
  slotsSwapped.on(exchangeDrawings);
  dxfSlotReplaced.on(clearDXFCaches);
  dxfChanged.on(followSavedNames);
  viewLeaving.on(() => setTimeout(catchUpWithEdits, CATCH_UP_DELAY_MS));
  provideSheetServices();
  routeOpenedFiles();
  joinCAMPane();
  registerDXFCommands();
}
