import { createRegistry } from '#core/events';
import type { StudioDocument } from './state';

/** What is being drawn on a document's pages and is not yet among its records, such as a polygon clicked point by point. */
interface UnfinishedWork {
  isOn(document: StudioDocument): boolean;
  /** Adds it to the records, as far as it has come. */
  finish(document: StudioDocument): void;
}

export const unfinishedWork = createRegistry<UnfinishedWork>();

export const hasUnfinishedWork = (document: StudioDocument): boolean =>
  unfinishedWork.all().some((work) => work.isOn(document));

/** Before the pages are written as they are shown. */
export function finishWork(document: StudioDocument): void {
  for (const work of unfinishedWork.all()) work.finish(document);
}
