/**
 * Other drawings take the checklist's place without a question, by whichever road they come. A review that was not
 * saved by then is set aside, and can still be saved until the reviewer gives it up.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { CMP, documentsChanged, jobBegun, pageCompared } from '#features/compare';
import { markupsChanged, withdrawApprovals } from '#features/markup';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { button } from '#ui/controls';
import { showToast } from '#ui/toast';
import { checklistBars } from '../checklist/panel';
import { holdsReview } from '../checklist/record';
import { checklistChanged, everyRecord, reviewEdited } from '../checklist/state';
import { type CapturedSession, captureSession } from './capture';
import { areShown, describeDrawings } from './drawings';
import { writeSession } from './save';
import {
  hasUnsavedEdits,
  hasUnsavedFindings,
  hasUnsavedReview,
  markChecklistSaved,
  markMarkupsSaved,
  markupsText,
} from './unsaved';

const NOTICE_DURATION_MS = 8000;

/** Taken at every change: once other drawings have arrived, the ones that were reviewed are gone. */
let latest: CapturedSession | undefined;
const setAside = new Set<CapturedSession>();
/** The markups that came over from another pair. They belong to its review until the reviewer goes on with them. */
let carriedOver = '';

function remember(): void {
  const goesOn = hasUnsavedEdits() || markupsText() !== carriedOver;
  if (!hasUnsavedFindings()) latest = undefined;
  else if (!latest || goesOn) latest = captureSession();
}

const holdsChecklist = ({ defectsByPage, unmatchedDefects = {} }: CapturedSession): boolean =>
  [defectsByPage, unmatchedDefects].some((pages) => Object.values(pages).flat().some(holdsReview));

const notSaved = ({ files }: CapturedSession): string => `The review of ${describeDrawings(files)} was not saved.`;

/** Answers what the reviewer has to be told. */
function setReviewAside(session: CapturedSession): string {
  setAside.add(session);
  checklistChanged.emit();
  return `${notSaved(session)} You can still save it from the Diffs panel.`;
}

/**
 * A session takes the markups' place too. Call this while the drawings they were made on are still there, and the
 * answer when the session is applied: it sets the review aside, and says so, unless that was saved.
 */
export function beginReplacingReview(): () => string | undefined {
  const unsaved = hasUnsavedReview() ? captureSession() : undefined;
  // The session's drawings may set the same review aside on their way in.
  if (unsaved && latest) latest = unsaved;
  return () => unsaved && setReviewAside(unsaved);
}

function giveUp(session: CapturedSession): void {
  setAside.delete(session);
  checklistChanged.emit();
}

const displace = (session: CapturedSession): void => showToast(setReviewAside(session), NOTICE_DURATION_MS);

/** The markups stay with the revision that is left, and are remembered with it. */
function followNewDrawings(): void {
  if (latest && hasUnsavedEdits() && holdsChecklist(latest)) displace(latest);
  markChecklistSaved();
  const wereSaved = !hasUnsavedFindings();
  withdrawApprovals();
  // The program took them off, which leaves nothing to save.
  if (wereSaved) markMarkupsSaved();
  carriedOver = markupsText();
  remember();
  takeUpAgain();
}

/** The checklist has found its decisions again: they are unsaved as before, and no longer aside. */
function takeUpAgain(): void {
  const session = [...setAside].findLast(({ files }) => areShown(files));
  if (!session || !everyRecord().some(holdsReview)) return;
  giveUp(session);
  reviewEdited.emit();
}

async function saveSetAside(session: CapturedSession): Promise<void> {
  if (!(await writeSession(session))) return;
  if (session === latest) {
    // The file also holds what is left of it on the sheet.
    markMarkupsSaved();
    remember();
  }
  giveUp(session);
}

/** One at a time, the latest first, so that they never crowd the list out. */
function notice(): TemplateResult | typeof nothing {
  const session = [...setAside].at(-1);
  if (!session) return nothing;
  return html`
    <div class="notice tone-warning review-set-aside" role="status">
      <p>${notSaved(session)}</p>
      ${button({ label: 'Save...', icon: 'sessionSave', className: 'btn small', command: () => saveSetAside(session) })}
      ${button({ label: 'Discard', className: 'btn small', command: () => giveUp(session) })}
      ${setAside.size > 1 ? html`<span class="muted">1 of ${setAside.size}</span>` : nothing}
    </div>
  `;
}

export function keepDisplacedReviews(): void {
  reviewEdited.on(remember);
  pageCompared.on(remember);
  markupsChanged.on(() => CMP.cur && remember());
  // The markups are off the sheet by now, and the review may have been saved since it was noted.
  jobBegun.on(() => {
    if (latest && !setAside.has(latest) && hasUnsavedFindings(latest)) displace(latest);
    latest = undefined;
  });
  documentsChanged.on(({ newSources }) => newSources && followNewDrawings());
  checklistBars.add(notice);
  unsavedWorkTests.add(() => setAside.size > 0);
}
