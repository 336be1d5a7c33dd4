import { marksChanged } from '../events';
import { CompareHistory } from '../history/history';
import { markers } from '../sheet/markers';
import { CMP, isReviewed, markKey } from '../state';
import { renderList } from './listing';

function mark(page: number, indices: readonly number[], reviewed: boolean): void {
  for (const index of indices) {
    if (reviewed) CMP.done[markKey(page, index)] = true;
    else delete CMP.done[markKey(page, index)];
  }
  marksChanged.emit({ page, indices, reviewed });
  markers();
  renderList();
}

/** Ticks or clears the review mark of a region of the page on screen. */
export function setReviewed(index: number, reviewed: boolean): void {
  if (CMP.cur?.regions[index]) mark(CMP.cur.n, [index], reviewed);
}

export function toggleSelectedReviewed(): void {
  if (CMP.cur) setReviewed(CMP.sel, !isReviewed(CMP.cur.n, CMP.sel));
}

export function markAllReviewed(): void {
  if (!CMP.cur) return;
  const { n, regions } = CMP.cur;
  CompareHistory.push('Mark all reviewed', { reviewedPage: n });
  mark(n, [...regions.keys()], true);
}
