import { createEvent } from '#core/events';
import type { Matrix } from '#core/matrix';
import type { Slot } from '#core/slots';
import type { IgnoreZone } from '#engines/raster';
import type { PageAnalysis, PageResult } from './analysis/results';

export interface DocumentChange {
  /** Those that were filled or emptied together. */
  slots: readonly Slot[];
  /** False when the same source files were only drawn again, as after a change of CAM theme or DXF layers. */
  newSources: boolean;
  /** What Rev A held, or Rev B alone, has gone or lies on a page of another size: a scale taken from it has ended. */
  endsScale: boolean;
  /** The user has closed the slot. Otherwise an empty one has only made room for what comes next. */
  isClosed: boolean;
}

/** Something that the view's controls show has changed; they render again. Any feature may raise it. */
export const compareChanged = createEvent();

/**
 * Neither drawing of the last job is left. Whatever was drawn or decided for it goes. Raised before `documentsChanged`,
 * with the new drawings in their slots and the settings back at the preferences.
 */
export const jobBegun = createEvent();

/** Slots were loaded or emptied. Raised before anything is compared. */
export const documentsChanged = createEvent<DocumentChange>();

/** The picture that was there before has another size now: that which a newly opened one of the same sheet states. */
export const pictureResized = createEvent<{ growth: number }>();

/** The slots have changed sides, by the command or by its undo. Raised before they are compared again. */
export const slotsSwapped = createEvent();

/** Answers the way of what lies on a page, in points of its sheet. */
export type SheetTurn = (page: number) => Matrix;

/** The sheets were turned or mirrored, by a command or by its undo. Raised before they are compared again. */
export const sheetsTurned = createEvent<SheetTurn>();

/** Answers the new number of a page. */
export type Renumbering = (page: number) => number;

/** The pages have other numbers now. Raised before they are compared again. */
export const pagesRenumbered = createEvent<Renumbering>();

export const renderCacheCleared = createEvent();

/** The result of any page, shown or only scanned, was recorded. */
export const pageCompared = createEvent<PageResult>();

/** The differences of the page on screen were listed, for the first time or again. */
export const pageListed = createEvent<PageAnalysis>();

/** The sheet canvas was painted or blanked. */
export const painted = createEvent();

/** Pan, zoom or the size of the viewport changed. */
export const sheetMoved = createEvent();

export const modeChanged = createEvent();

export const colorsChanged = createEvent();

/** Lengths on the sheet read differently now: another unit system, calibration or sheet fit. */
export const scaleChanged = createEvent();

/** A region of the page on screen was selected: by a click on the drawing, or by zooming onto it. */
export const regionSelected = createEvent<{ index: number; by: 'click' | 'focus' }>();

/** The reviewer clears or opens a region of the page on screen. The checklist keeps what was decided. */
export const regionReviewed = createEvent<{ index: number; reviewed: boolean }>();

export const ignoreZoneDrawn = createEvent<IgnoreZone>();

/** The user has changed, undone or redone by hand what a session keeps of a comparison. */
export const compareEdited = createEvent();

/** Rev B lies where the program has put it, which one click does again. */
export const autoAligned = createEvent();

/** Both undo stacks were emptied. */
export const historyCleared = createEvent();
