import { createEvent } from '#core/events';
import type { Slot } from '#core/slots';
import type { DXFParser } from '#engines/dxf';

export type DXFChange = 'slot' | 'swap' | 'edit' | 'layers' | 'settings' | 'saved';

/** Anything in `DXFState` changed. */
export const dxfChanged = createEvent<DXFChange>();

/** A slot took another drawing, or none. Whatever refers to `previous` is void. Raised before `dxfChanged`. */
export const dxfSlotReplaced = createEvent<{ slot: Slot; previous: DXFParser | null }>();

/** The drawings were put on the Compare sheet. */
export const dxfRendered = createEvent();
