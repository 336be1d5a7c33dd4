import { CMP, type DocumentChange, documentsChanged, slotGuards, slotsSwapped } from '#features/compare';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { exchangeDrawings, placeDrawings } from './state/slots';
import { DXFState, drawingIn } from './state/state';
import { hasUnsavedDrawing, mayReplaceDXFSlots } from './state/unsaved-guard';

function yieldToOtherDocument({ slot, newSources }: DocumentChange): void {
  if (!newSources || !CMP[slot] || CMP[slot].isNativeDXF) return;
  if (drawingIn(slot)) placeDrawings({ [slot]: null });
  Object.assign(DXFState, { _isActiveDXFSession: false, _studioDirty: false, lastRenderMeta: null });
}

export function initDxfWorkbench(): void {
  unsavedWorkTests.add(hasUnsavedDrawing);
  slotGuards.add(mayReplaceDXFSlots);
  documentsChanged.on(yieldToOtherDocument);
  slotsSwapped.on(exchangeDrawings);
}
