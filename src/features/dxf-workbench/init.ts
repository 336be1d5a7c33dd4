import { clearDXFCaches } from '#engines/dxf';
import { CMP, type DocumentChange, documentsChanged, slotGuards, slotsSwapped } from '#features/compare';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { currentView, viewLeaving } from '#ui/views';
import { registerDXFCommands } from './commands';
import { routeOpenedFiles } from './intake/router';
import { provideSheetServices } from './sheet/providers';
import { reRenderActiveDXFLayers } from './sheet/render';
import { dxfSlotReplaced } from './state/events';
import { exchangeDrawings, placeDrawings } from './state/slots';
import { DXFState, drawingIn } from './state/state';
import { hasUnsavedDrawing, mayReplaceDXFSlots } from './state/unsaved-guard';

/** Long enough for whoever switched the view to start a render of their own. */
const CATCH_UP_DELAY_MS = 10;

function yieldToOtherDocument({ slot, newSources }: DocumentChange): void {
  if (!newSources || !CMP[slot] || CMP[slot].isNativeDXF) return;
  if (drawingIn(slot)) placeDrawings({ [slot]: null });
  Object.assign(DXFState, { _isActiveDXFSession: false, _studioDirty: false, lastRenderMeta: null });
}

function catchUpWithEdits(): void {
  const isStale = DXFState._isActiveDXFSession && DXFState._studioDirty;
  if (currentView() === 'compare' && isStale) void reRenderActiveDXFLayers();
}

export function initDxfWorkbench(): void {
  unsavedWorkTests.add(hasUnsavedDrawing);
  slotGuards.add(mayReplaceDXFSlots);
  documentsChanged.on(yieldToOtherDocument);
  slotsSwapped.on(exchangeDrawings);
  dxfSlotReplaced.on(clearDXFCaches);
  viewLeaving.on(() => setTimeout(catchUpWithEdits, CATCH_UP_DELAY_MS));
  provideSheetServices();
  routeOpenedFiles();
  registerDXFCommands();
}
