import { createEvent } from '#core/events';
import type { Slot } from '#core/slots';
import type { DXFParser } from '#engines/dxf';

export type DXFChange = 'slot' | 'swap' | 'edit' | 'layers' | 'settings' | 'saved';

/** Anything in `DXFState` changed. */
export const dxfChanged = createEvent<DXFChange>();

/** An action on the layers is about to begin, and has ended. The first names it; an undo history takes its step here. */
export const layerActionBegun = createEvent<string>();
export const layerActionEnded = createEvent();

/** A slot took another drawing, or none. Whatever refers to `previous` is void. Raised before `dxfChanged`. */
export const dxfSlotReplaced = createEvent<{ slot: Slot; previous: DXFParser | null }>();

/** The drawings were put on the Compare sheet. */
export const dxfRendered = createEvent();
