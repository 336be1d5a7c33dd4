import type { PageViewport, PDFPageProxy } from 'pdfjs-dist';
import { createEvent } from '#core/events';
import type { StudioDocument } from './state';

/** Something that the ribbon, the tabs, the panels or the footer show has changed: the view renders again. */
export const studioChanged = createEvent();

/** Another document, or none, is now on screen. Find, hover cards and half-made gestures end here. */
export const documentSwitched = createEvent();

/** The comments of this document match its bytes again. */
export const commentsRead = createEvent<StudioDocument>();

/** Pages were added, removed, moved or redrawn: whatever remembers a page index or a box on a page is void. */
export const pagesReplaced = createEvent<StudioDocument>();

/** Undo, redo, a burn-in or a restore exchanged the pending records wholesale. */
export const recordsReplaced = createEvent<StudioDocument>();

/** The user has turned to another page. Its picture follows. */
export const pageTurned = createEvent();

export interface RenderedPage {
  page: PDFPageProxy;
  /** At scale 1. */
  viewport: PageViewport;
}

/** The page canvas shows the current page at the current zoom: the layers over it follow. */
export const pageRendered = createEvent<RenderedPage>();

/** A zoom step stretched the page area; the sharp render follows after a pause. */
export const pageStretched = createEvent();

/** A file has been opened and is on screen. */
export const documentOpened = createEvent<StudioDocument>();

/** A document was saved, closed or replaced by another: a copy of its unsaved work is out of date. */
export const documentSettled = createEvent();

/** A page operation was done, undone or redone. Saving replaces the pages too, but leaves every place where it was. */
export const pagesReshaped = createEvent<StudioDocument>();
