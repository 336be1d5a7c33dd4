import { createRegistry } from '#core/events';

/** A workbench that fills the slots with pages of its own drawing: a CAM stack, or native DXF. */
export interface SheetSession {
  isActive(): boolean;
  /** Its pages are on a dark ground, so the dark overlay is their natural view. */
  isDark(): boolean;
  /** Draws the slots again and compares them. When given, it runs after a swap in place of the plain comparison. */
  redraw?(): Promise<void>;
}

export const sheetSessions = createRegistry<SheetSession>();

export const showsDarkSheets = (): boolean =>
  sheetSessions.all().some((session) => session.isActive() && session.isDark());
