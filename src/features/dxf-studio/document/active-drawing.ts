import { otherSlot, type Slot } from '#core/slots';
import type { DXFParser } from '#engines/dxf';
import { drawingIn } from '#features/dxf-workbench';
import { ensureStandardBlocksOnParser } from './builtin-blocks';
import { slotLeaving } from './events';
import { StudioState } from './state';

const OUTLINE_LAYERS = ['BOARD_OUTLINE', 'OUTLINE'];

/** Lets go of everything that points at entities of the active drawing. */
export function dropPicks(): void {
  StudioState.selectedIds.clear();
  StudioState.hoveredId = null;
  StudioState.activeGrip = null;
  StudioState.matchSourceEnt = null;
}

/** Ids repeat in the two drawings and their coordinates may differ, so no pick or point outlives a switch. */
export function setActiveSlot(slot: Slot): void {
  if (slot === StudioState.activeSlot) return;
  if (drawingIn(StudioState.activeSlot)) slotLeaving.emit();
  StudioState.activeSlot = slot;
  StudioState.tempPoints = [];
  dropPicks();
}

/** An empty slot gives way to the other one, so `activeSlot` afterwards names the drawing that was answered. */
export function getActiveParser(): DXFParser | null {
  const { activeSlot } = StudioState;
  if (!drawingIn(activeSlot) && drawingIn(otherSlot(activeSlot))) setActiveSlot(otherSlot(activeSlot));
  return drawingIn(StudioState.activeSlot);
}

export function firstLayerInUse(drawing: DXFParser): string {
  const layers = [...drawing.layers.values()];
  return (layers.find(({ count, visible }) => count > 0 && visible) ?? layers[0])?.name ?? '0';
}

/** The active drawing, ready to be edited: it has the built-in blocks, and the current layer is one of its own. */
export function ensureActiveParser(): DXFParser | null {
  const drawing = getActiveParser();
  if (!drawing) return null;
  ensureStandardBlocksOnParser(drawing);
  if (!drawing.layers.has(StudioState.currentLayer)) {
    StudioState.currentLayer = OUTLINE_LAYERS.find((name) => drawing.layers.has(name)) ?? firstLayerInUse(drawing);
  }
  return drawing;
}
