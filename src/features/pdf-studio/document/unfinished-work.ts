import { createRegistry } from '#core/events';
import { studioChanged } from './events';
import { perDocument, type StudioDocument } from './state';

/** What is being drawn on a document's pages and is not yet among its records, such as a polygon clicked point by point. */
interface UnfinishedWork {
  isOn(document: StudioDocument): boolean;
  /** Adds it to the records, as far as it has come. */
  finish(document: StudioDocument): void;
}

export const unfinishedWork = createRegistry<UnfinishedWork>();

/** Changes of the file that were asked for and are not yet part of its bytes. */
const changesUnderWay = perDocument(() => ({ count: 0 }));

function countChange(document: StudioDocument, step: 1 | -1): void {
  changesUnderWay(document).count += step;
  studioChanged.emit();
}

/** The document counts as unsaved from the moment that the change is asked for. */
export async function whileChanging<T>(document: StudioDocument, change: () => Promise<T>): Promise<T> {
  countChange(document, 1);
  try {
    return await change();
  } finally {
    countChange(document, -1);
  }
}

export const hasUnfinishedWork = (document: StudioDocument): boolean =>
  changesUnderWay(document).count > 0 || unfinishedWork.all().some((work) => work.isOn(document));

/** Before the pages are written as they are shown. */
export function finishWork(document: StudioDocument): void {
  for (const work of unfinishedWork.all()) work.finish(document);
}
