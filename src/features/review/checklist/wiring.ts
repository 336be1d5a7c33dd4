/*
 * Joins the checklist to the comparison in both directions. The comparison's events drive the
 * list, its status changes and its selection, while the comparison asks back for the reviews of a
 * page, the number of differences and the step to the next one.
 */
import {
  CMP,
  historyParticipants,
  jobBegun,
  pageCompared,
  pageListed,
  pagesRenumbered,
  provideDifferenceNavigator,
  regionReviewed,
  regionReviewSources,
  regionSelected,
  slotsSwapped,
} from '#features/compare';
import { setChecklistFilter } from './filter';
import { followRenumbering, followSwap, listPage } from './listing';
import { followRegion, selectByRegion, stepDefect } from './navigation';
import { buildChecklistPane } from './panel';
import { isCleared } from './record';
import { DefectState } from './state';
import { reviewOfStep, setStatusByRegion } from './statuses';

/**
 * While the list still holds another page than the one shown, the count comes from the shown
 * page's regions, and is 0 with no page at all.
 */
const listedCount = (): number =>
  DefectState._activePage === CMP.cur?.n ? DefectState.defects.length : (CMP.cur?.regions.length ?? 0);

const reviewsOn = (page: number) =>
  (DefectState.byPage.get(page) ?? []).map(({ regionIndex, status, note = '' }) => ({
    index: regionIndex,
    status,
    note,
    isCleared: isCleared(status),
    isFlagged: status === 'Flagged',
  }));

export function initChecklist(): void {
  pageCompared.on(listPage);
  pageListed.on(listPage);
  jobBegun.on(() => setChecklistFilter({ filterStatus: 'ALL', filterSeverity: 'ALL', filterText: '' }));
  slotsSwapped.on(followSwap);
  pagesRenumbered.on(followRenumbering);
  // Taking a review back gives Open, whatever the status was before. A status that the record
  // already has is dropped further down, without a step in the history.
  regionReviewed.on(({ index, reviewed }) => setStatusByRegion(index, reviewed ? 'Approved' : 'Open'));
  regionReviewSources.add(reviewsOn);
  regionSelected.on(({ index, by }) => (by === 'click' ? selectByRegion(index) : followRegion(index)));
  historyParticipants.add(reviewOfStep);
  provideDifferenceNavigator({ count: listedCount, step: stepDefect });
  buildChecklistPane();
}
