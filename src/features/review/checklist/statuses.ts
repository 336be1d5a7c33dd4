import { CompareHistory, type HistoryStep, markers } from '#features/compare';
import { keepReview } from './listing';
import { type DefectRecord, type DefectStatus, noteWith } from './record';
import { checklistChanged, DefectState, renderChecklist, reviewEdited } from './state';

/** Typing in a note is one step until the field is left. */
let noteRun = {};

function announceStatuses(): void {
  reviewEdited.emit();
  markers();
  renderChecklist();
}

/** A status is given to the difference as it stands now, so that is what it is held against from then on. */
export function assign(records: readonly DefectRecord[], status: DefectStatus): void {
  for (const record of records) Object.assign(record, { status, _reviewed: undefined });
  announceStatuses();
}

export const beginStep = (label: string, records: readonly DefectRecord[], run?: object): void =>
  CompareHistory.push(label, { reviewedPages: [...new Set(records.map(({ page }) => page))], run });

export function setStatusOf(record: DefectRecord, status: DefectStatus): void {
  if (record.status === status) return;
  beginStep(`Set status to ${status}`, [record]);
  assign([record], status);
}

export function setStatus(position: number, status: DefectStatus): void {
  const record = DefectState.defects[position];
  if (record) setStatusOf(record, status);
}

export const positionOfRegion = (index: number): number =>
  DefectState.defects.findIndex(({ regionIndex }) => regionIndex === index);

export const setStatusByRegion = (index: number, status: DefectStatus): void =>
  setStatus(positionOfRegion(index), status);

export function setOwnWords(record: DefectRecord, words: string): void {
  beginStep('Edit note', [record], noteRun);
  record.note = noteWith(words, record);
  reviewEdited.emit();
  checklistChanged.emit();
}

export function endNote(): void {
  noteRun = {};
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
