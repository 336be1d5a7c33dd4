import { createRegistry } from '#core/events';
import type { Slot } from '#core/slots';

/** A workbench that fills the slots with pages of its own drawing: a CAM stack, or native DXF. */
export interface SheetSession {
  isActive(): boolean;
  /** Its pages are on a dark ground, so the dark overlay is their natural view. */
  isDark(): boolean;
  /** Its pages are in the slots, but their sources or the settings they were drawn with have changed since. */
  isOutdated(): boolean;
  /** For a report: the settings of its own comparison, while the slots show one. */
  describeSettings(): string[];
  /** For a report: the files that a slot was made of, where it goes by the name of none of them. */
  comparedFiles?(slot: Slot): string[];
  /** Whether Rev B is known to lie elsewhere than Rev A, so that hardly anything can be compared. */
  needsAligning?(): boolean;
  /** Lays Rev B on Rev A by more than the pictures show. Answers false where only they can tell. */
  alignSources?(): Promise<boolean>;
  /** Draws the slots again and compares them. */
  redraw(): Promise<unknown>;
}

export const sheetSessions = createRegistry<SheetSession>();

export const outdatedSession = (): SheetSession | undefined =>
  sheetSessions.all().find((session) => session.isOutdated());

export const sourcesNeedAligning = (): boolean =>
  sheetSessions.all().some((session) => session.isActive() && session.needsAligning?.());

export const showsDarkSheets = (): boolean =>
  sheetSessions.all().some((session) => session.isActive() && session.isDark());
