import { counted } from '#core/text';
import { CompareHistory, type HistoryStep, type MarksChange, markers } from '#features/compare';
import { showToast } from '#ui/toast';
import { isNoise } from './classify';
import { passesFilter } from './filter';
import { keepReview, locatorFor } from './listing';
import { writeMark } from './marks';
import type { DefectRecord, DefectStatus } from './record';
import {
  checklistChanged,
  DefectState,
  flagsOffTheSheets,
  hiddenFlagsOn,
  renderChecklist,
  reviewEdited,
} from './state';

const OVERRULED_NOTICE_MS = 8000;

/** Typing in a note is one step until the field is left. */
let noteRun = {};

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
    record._clearedUnderlay = undefined;
    record._lapsedStatus = undefined;
    writeMark(page, record);
  }
  announceStatuses();
}

const beginStep = (label: string, records: readonly DefectRecord[], run?: object): void =>
  CompareHistory.push(label, { reviewedPages: [...new Set(records.map(({ page }) => page))], run });

export function setStatusOf(record: DefectRecord, status: DefectStatus): void {
  if (record.status === status) return;
  beginStep(`Set status to ${status}`, [record]);
  assign(record.page, [record], status);
}

export function setStatus(position: number, status: DefectStatus): void {
  const record = DefectState.defects[position];
  if (record) setStatusOf(record, status);
}

export const positionOfRegion = (index: number): number =>
  DefectState.defects.findIndex(({ regionIndex }) => regionIndex === index);

export const setStatusByRegion = (index: number, status: DefectStatus): void =>
  setStatus(positionOfRegion(index), status);

export function markAllApproved(): void {
  beginStep('Approve all', DefectState.defects);
  assign(DefectState._activePage, DefectState.defects, 'Approved');
}

/** Ignores the small open records of the page, and answers how many there were. */
export function autoDismissCosmeticNoise(): number {
  const noise = DefectState.defects.filter((record) => record.status === 'Open' && isNoise(record));
  if (noise.length > 0) {
    beginStep('Auto-triage', noise);
    assign(DefectState._activePage, noise, 'Ignored');
  }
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
  if (!change.isWholePage) return;
  const approved = `Approved ${counted(records.length, 'difference')}`;
  if (overruled) showToast(`${approved}, also ${overruled}. Undo takes it back.`, OVERRULED_NOTICE_MS);
  else showToast(`${approved} on this page. Undo takes it back.`);
}

export function setNote(record: DefectRecord, note: string): void {
  beginStep('Edit note', [record], noteRun);
  record.note = note;
  reviewEdited.emit();
  checklistChanged.emit();
}

export function endNote(): void {
  noteRun = {};
}

/** The flags that the active page answers for, though their differences do not show. */
export const hiddenFlags = (): DefectRecord[] => [...hiddenFlagsOn(DefectState._activePage), ...flagsOffTheSheets()];

export function dismissHiddenFlags(): void {
  const flags = hiddenFlags();
  beginStep('Unflag hidden differences', flags);
  for (const record of flags) record.status = 'Open';
  announceStatuses();
}

/** Undo gives the pages back the review that they had before the step. */
export function reviewOfStep({ reviewedPages }: HistoryStep): (() => void) | undefined {
  const kept = reviewedPages?.map(keepReview);
  return (
    kept &&
    (() => {
      for (const restore of kept) restore();
      reviewEdited.emit();
    })
  );
}
