import {
  CMP,
  documentsChanged,
  historyParticipants,
  marksChanged,
  pageCompared,
  pageListed,
  pagesRenumbered,
  provideDifferenceNavigator,
  regionSelected,
  slotsSwapped,
} from '#features/compare';
import { clearAllPages, followRenumbering, followSwap, listPage } from './listing';
import { followRegion, selectByRegion, stepDefect } from './navigation';
import { buildChecklistPane } from './panel';
import { DefectState } from './state';
import { followMarks, reviewOfStep } from './statuses';

const listedCount = (): number =>
  DefectState._activePage === CMP.cur?.n ? DefectState.defects.length : (CMP.cur?.regions.length ?? 0);

export function initChecklist(): void {
  pageCompared.on(listPage);
  pageListed.on(listPage);
  documentsChanged.on(({ newSources }) => newSources && clearAllPages());
  slotsSwapped.on(followSwap);
  pagesRenumbered.on(followRenumbering);
  marksChanged.on(followMarks);
  regionSelected.on(({ index, by }) => (by === 'click' ? selectByRegion(index) : followRegion(index)));
  historyParticipants.add(reviewOfStep);
  provideDifferenceNavigator({ count: listedCount, step: stepDefect });
  buildChecklistPane();
}
