import { createEvent } from '#core/events';

/** Anything the editor shows may have changed: docks, ribbon, status bar and canvas all follow. */
export const studioChanged = createEvent();

/** Only what the status bar, the command log or the view cube shows has changed; the docks need not follow. */
export const statusChanged = createEvent();

/** The undo history, and with it the memory budget, has changed. */
export const historyChanged = createEvent();

/** Another drawing is about to become the active one. */
export const slotLeaving = createEvent();

/** However often a command calls this, the view is drawn once, at its end. */
export const refreshAllUI = (): void => studioChanged.emit();
