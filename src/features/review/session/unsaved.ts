import { autoAligned, CMP, compareEdited, describeAlignment } from '#features/compare';
import { markupsForSession, QV_MEASURE } from '#features/markup';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { holdsReview } from '../checklist/record';
import { everyRecord, reviewEdited } from '../checklist/state';

let edits = 0;
let setupEdits = 0;
/** Where the program has laid the revisions by itself. */
let foundAlignment = '';
let saved = { edits, setupEdits, markups: '' };

/** These follow the drawings and their pages, which is no edit: the reviewer cannot move a markup. */
const PLACE_FIELDS = new Set(['page', 'x', 'y', 'dpi', 'pts', 'circle', 'anchor', 'covers']);

type Markups = Pick<ReturnType<typeof markupsForSession>, 'annotations' | 'tallyItems'>;

export function markupsText({ annotations, tallyItems }: Markups = markupsForSession()): string {
  return JSON.stringify([annotations, tallyItems], (key, value) => (PLACE_FIELDS.has(key) ? undefined : value));
}

/** Notes the review as it is now. Call the answer once that is on disk: what changes meanwhile stays unsaved. */
export function beginSavingReview(): () => void {
  const state = { edits, setupEdits, markups: markupsText() };
  return () => {
    saved = state;
  };
}

export const markReviewSaved = (): void => beginSavingReview()();

export function markChecklistSaved(): void {
  saved = { ...saved, edits };
}

export function markMarkupsSaved(): void {
  saved = { ...saved, markups: markupsText() };
}

export const hasUnsavedEdits = (): boolean => edits !== saved.edits;

export const hasUnsavedChecklist = (): boolean => hasUnsavedEdits() && everyRecord().some(holdsReview);

const alignmentText = (): string => describeAlignment().join();

const holdsSetup = (): boolean =>
  CMP.ignore.length > 0 || QV_MEASURE.calibrator.calibrated || !['', foundAlignment].includes(alignmentText());

export function hasUnsavedFindings(markups: Markups = markupsForSession()): boolean {
  const hasMarkups = markups.annotations.length + markups.tallyItems.length > 0;
  return hasUnsavedChecklist() || (hasMarkups && markupsText(markups) !== saved.markups);
}

export const hasUnsavedReview = (): boolean =>
  hasUnsavedFindings() || (setupEdits !== saved.setupEdits && holdsSetup());

export function guardUnsavedReview(): void {
  reviewEdited.on(() => edits++);
  compareEdited.on(() => setupEdits++);
  autoAligned.on(() => {
    foundAlignment = alignmentText();
  });
  unsavedWorkTests.add(hasUnsavedReview);
}
