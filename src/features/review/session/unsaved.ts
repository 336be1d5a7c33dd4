import { hasMarkups, markupsForSession } from '#features/markup';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { holdsReview } from '../checklist/record';
import { everyRecord, reviewEdited } from '../checklist/state';

let edits = 0;
let saved = { edits: 0, markups: '' };

function markupsText(): string {
  const { annotations, tallyItems } = markupsForSession();
  return JSON.stringify([annotations, tallyItems]);
}

/** Notes the review as it is now. Call the answer once that is on disk: what changes meanwhile stays unsaved. */
export function beginSavingReview(): () => void {
  const state = { edits, markups: markupsText() };
  return () => {
    saved = state;
  };
}

export const markReviewSaved = (): void => beginSavingReview()();

export function markChecklistSaved(): void {
  saved = { ...saved, edits };
}

export const hasUnsavedEdits = (): boolean => edits !== saved.edits;

export const hasUnsavedChecklist = (): boolean => hasUnsavedEdits() && everyRecord().some(holdsReview);

const hasUnsavedReview = (): boolean => hasUnsavedChecklist() || (hasMarkups() && markupsText() !== saved.markups);

export function guardUnsavedReview(): void {
  reviewEdited.on(() => edits++);
  unsavedWorkTests.add(hasUnsavedReview);
}
