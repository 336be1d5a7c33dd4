import { type MarksChange, marksChanged } from '../events';
import { CompareHistory } from '../history/history';
import { markers } from '../sheet/markers';
import { CMP, isReviewed } from '../state';
import { renderList } from './listing';

function mark(change: MarksChange): void {
  marksChanged.emit(change);
  markers();
  renderList();
}

/** Ticks or clears the review mark of a region of the page on screen. */
export function setReviewed(index: number, reviewed: boolean): void {
  if (!CMP.cur?.regions[index]) return;
  const { n } = CMP.cur;
  CompareHistory.push(reviewed ? 'Mark as reviewed' : 'Mark as open', { reviewedPages: [n] });
  mark({ page: n, indices: [index], reviewed });
}

export function toggleSelectedReviewed(): void {
  if (CMP.cur) setReviewed(CMP.sel, !isReviewed(CMP.cur.n, CMP.sel));
}

export function markAllReviewed(): void {
  if (!CMP.cur?.regions.length) return;
  const { n, regions } = CMP.cur;
  // A second press changes nothing, so one undo takes back both.
  CompareHistory.push('Mark all reviewed', { reviewedPages: [n], run: regions });
  mark({ page: n, indices: [...regions.keys()], reviewed: true, isWholePage: true });
}
