import { counted } from '#core/text';
import { type HistoryStep, type MarksChange, markers } from '#features/compare';
import { showToast } from '#ui/toast';
import { carriedStatus, matchRecords } from './carry-over';
import { isNoise } from './classify';
import { passesFilter } from './filter';
import { fitOf, locatorFor } from './listing';
import { rewriteMarks, writeMark } from './marks';
import type { DefectRecord, DefectStatus } from './record';
import { onFit } from './refit';
import {
  checklistChanged,
  DefectState,
  flagsOffTheSheets,
  hiddenFlagsOn,
  recordsEverOn,
  renderChecklist,
  reviewEdited,
} from './state';

const OVERRULED_NOTICE_MS = 8000;

let decisions = 0;

function announceStatuses(): void {
  reviewEdited.emit();
  markers();
  renderChecklist();
}

/** A status is given to the difference as it stands now, so that is where it is looked for from then on. */
function assign(page: number, records: readonly DefectRecord[], status: DefectStatus): void {
  const locate = locatorFor(page);
  for (const record of records) {
    record.status = status;
    record._place = locate(record);
    record._clearedPixels = undefined;
    record._lapsedStatus = undefined;
    writeMark(page, record);
  }
  announceStatuses();
}

export function setStatus(position: number, status: DefectStatus): void {
  const record = DefectState.defects[position];
  if (!record) return;
  record._decision = ++decisions;
  assign(DefectState._activePage, [record], status);
}

export const positionOfRegion = (index: number): number =>
  DefectState.defects.findIndex(({ regionIndex }) => regionIndex === index);

export const setStatusByRegion = (index: number, status: DefectStatus): void =>
  setStatus(positionOfRegion(index), status);

export const markAllApproved = (): void => assign(DefectState._activePage, DefectState.defects, 'Approved');

/** Ignores the small open records of the page, and answers how many there were. */
export function autoDismissCosmeticNoise(): number {
  const noise = DefectState.defects.filter((record) => record.status === 'Open' && isNoise(record));
  if (noise.length > 0) assign(DefectState._activePage, noise, 'Ignored');
  return noise.length;
}

/** What "All" takes in that the reviewer may not have meant; empty when there is nothing of the kind. */
function describeOverruled(records: readonly DefectRecord[]): string {
  const flags = records.filter(({ status }) => status === 'Flagged').length;
  const hidden = records.filter((record) => record.status === 'Open' && !passesFilter(record)).length;
  return [
    flags > 0 ? counted(flags, 'flagged difference') : [],
    hidden > 0 ? `${counted(hidden, 'open difference')} that the filter hides` : [],
  ]
    .flat()
    .join(' and ');
}

export function followMarks(change: MarksChange): void {
  const indices = new Set(change.indices);
  const records = DefectState.byPage.get(change.page)?.filter(({ regionIndex }) => indices.has(regionIndex)) ?? [];
  const overruled = change.isWholePage ? describeOverruled(records) : '';
  assign(change.page, records, change.reviewed ? 'Approved' : 'Open');
  if (overruled) showToast(`This also approved ${overruled}. Undo takes it back.`, OVERRULED_NOTICE_MS);
}

export function setNote(record: DefectRecord, note: string): void {
  record.note = note;
  reviewEdited.emit();
  checklistChanged.emit();
}

/** The flags that the active page answers for, though their differences do not show. */
export const hiddenFlags = (): DefectRecord[] => [...hiddenFlagsOn(DefectState._activePage), ...flagsOffTheSheets()];

export function dismissHiddenFlags(): void {
  for (const record of hiddenFlags()) record.status = 'Open';
  announceStatuses();
}

/** Undo takes back what its step did to the statuses. Notes, and statuses chosen by hand since, are no part of it. */
export function statusesOfStep({ reviewedPage: page }: HistoryStep): (() => void) | undefined {
  if (page === undefined) return undefined;
  const kept = structuredClone(recordsEverOn(page));
  const decisionsThen = decisions;
  return () => {
    const records = recordsEverOn(page);
    const [earlier, present] = [kept, records].map((list) => list.map((record) => onFit(record, fitOf(page))));
    const matches = matchRecords(earlier, present, locatorFor(page));
    for (const [position, record] of records.entries()) {
      const match = matches.get(present[position]);
      if ((record._decision ?? 0) > decisionsThen) continue;
      record.status = match ? carriedStatus(match) : 'Open';
      record._lapsedStatus = undefined;
    }
    rewriteMarks(page, DefectState.byPage.get(page) ?? []);
    reviewEdited.emit();
  };
}
