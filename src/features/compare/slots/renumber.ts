import { pagesRenumbered, type Renumbering } from '../events';
import { CompareHistory } from '../history/history';
import { CMP, pageCount } from '../state';

/** The item on the page that its own has become. One that lies on all pages stays so. */
export const renumbered = <Item extends { page?: number | null }>(item: Item, numberOf: Renumbering): Item =>
  item.page ? { ...item, page: numberOf(item.page) } : item;

/**
 * Lets everything that lies on a page go with it, when the slots have taken the pages in another order. A page that
 * they leave out gets a number beyond the last, where its review waits for it.
 */
export function renumberPages(numberOf: Renumbering): void {
  CMP.ignore = CMP.ignore.map((zone) => renumbered(zone, numberOf));
  CMP.n = numberOf(CMP.n) <= pageCount() ? numberOf(CMP.n) : 1;
  // Its steps know the pages by their old numbers.
  CompareHistory.clear();
  pagesRenumbered.emit(numberOf);
}
