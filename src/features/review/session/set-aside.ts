/**
 * Other drawings take the checklist's place without a question, by whichever road they come. A review that was not
 * saved by then is put away all the same, and can still be saved until the reviewer gives it up.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import type { Slot } from '#core/slots';
import { counted } from '#core/text';
import { CMP, documentsChanged, jobBegun, pageCompared, slotsSwapped } from '#features/compare';
import { markupsChanged, withdrawApprovals } from '#features/markup';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { button } from '#ui/controls';
import { showToast } from '#ui/toast';
import { checklistBars } from '../checklist/panel';
import { reviewEdited } from '../checklist/state';
import { type CapturedSession, captureSession } from './capture';
import { describeDrawings } from './drawings';
import {
  discard,
  isSamePair,
  noteRefusals,
  noteSaved,
  offeredToSave,
  offerReplaced,
  offerToSave,
  putAway,
  shownPair,
  swapShownPair,
  takeOut,
  type UnsavedReview,
} from './put-away';
import { writeSession } from './save';
import {
  hasUnsavedChecklist,
  hasUnsavedEdits,
  hasUnsavedFindings,
  hasUnsavedReview,
  markChecklistSaved,
  markMarkupsSaved,
  markupsText,
} from './unsaved';

const NOTICE_DURATION_MS = 8000;

/** Taken at every change: once other drawings have arrived, the ones that were reviewed are gone. */
let latest: UnsavedReview | undefined;
/** The markups that came over from another pair. They belong to its review until the reviewer goes on with them. */
let carriedOver = '';

const captureReview = (): UnsavedReview => ({ session: captureSession(), pair: shownPair() });

function remember(): void {
  noteRefusals();
  const goesOn = hasUnsavedEdits() || markupsText() !== carriedOver;
  if (!hasUnsavedFindings()) latest = undefined;
  else if (!latest || goesOn) latest = captureReview();
}

/** Whichever way round. */
const namesIn = ({ A = '', B = '' }: Partial<Record<Slot, string>>): string => [A, B].sort().join('\n');

/** Who sees the same drawings must not take it for the review on screen, nor discard markups that are nowhere else. */
function notSaved({ files, annotations, tallyItems }: CapturedSession): string {
  const drawings = describeDrawings(files);
  if (namesIn(files) !== namesIn(CMP.names)) return `The review of ${drawings} was not saved.`;
  const markups = annotations.length + tallyItems.length;
  return `An earlier review of ${drawings}${markups > 0 ? ` with ${counted(markups, 'markup')}` : ''} was not saved.`;
}

const noticeOf = (session: CapturedSession): string =>
  `${notSaved(session)} You can still save it from the Diffs panel.`;

/**
 * A session takes the place of the checklist and the markups. Call this while the drawings they were made on are still
 * there, and the answer when the session is applied: it keeps what was not saved, and says so.
 */
export function beginReplacingReview(): () => string | undefined {
  const unsaved = hasUnsavedReview() ? captureReview() : undefined;
  // The session's drawings may have the same review put away on their way in.
  if (unsaved && latest) latest = unsaved;
  return () => {
    // They may also have brought back a review of their own.
    const isOther = latest && hasUnsavedFindings(latest.session) && !isSamePair(latest.pair, unsaved?.pair);
    const replaced = [isOther ? latest : undefined, unsaved].flatMap((review) => review ?? []);
    for (const review of replaced) offerReplaced(review);
    latest = undefined;
    return replaced.map(({ session }) => noticeOf(session)).at(-1);
  };
}

function offerLatest(hasLostMarkups: boolean): void {
  if (latest && offerToSave(latest, hasLostMarkups)) showToast(noticeOf(latest.session), NOTICE_DURATION_MS);
}

/** The markups are off the sheet by now, and the review may have been saved since it was noted. */
function endJob(): void {
  const isUnsaved = latest && hasUnsavedFindings(latest.session);
  putAway();
  if (isUnsaved) offerLatest(true);
  latest = undefined;
}

/** The markups stay with the revision that is left, and are remembered with it. */
function followNewDrawings(): void {
  const isUnsaved = hasUnsavedChecklist();
  putAway();
  if (isUnsaved) offerLatest(false);
  markChecklistSaved();
  const wereSaved = !hasUnsavedFindings();
  withdrawApprovals();
  // The program took them off, which leaves nothing to save.
  if (wereSaved) markMarkupsSaved();
  carriedOver = markupsText();
  const isUnsavedAgain = takeOut();
  if (isUnsavedAgain) reviewEdited.emit();
  else remember();
}

async function save(session: CapturedSession): Promise<void> {
  if (!(await writeSession(session))) return;
  noteSaved(session);
  if (session !== latest?.session) return;
  // The file also holds what is left of it on the sheet.
  markMarkupsSaved();
  remember();
}

function giveUp(session: CapturedSession): void {
  discard(session);
  if (session !== latest?.session) return;
  // What is left of it on the sheet belongs to the drawings there from now on.
  latest = undefined;
  remember();
}

/** One at a time, the latest first, so that they never crowd the list out. */
function notice(): TemplateResult | typeof nothing {
  const offered = offeredToSave();
  const session = offered.at(-1);
  if (!session) return nothing;
  return html`
    <div class="notice tone-warning review-set-aside" role="status">
      <p>${notSaved(session)}</p>
      ${button({ label: 'Save...', icon: 'sessionSave', className: 'btn small', command: () => save(session) })}
      ${button({ label: 'Discard', className: 'btn small', command: () => giveUp(session) })}
      ${offered.length > 1 ? html`<span class="muted">1 of ${offered.length}</span>` : nothing}
    </div>
  `;
}

export function keepDisplacedReviews(): void {
  reviewEdited.on(remember);
  pageCompared.on(remember);
  markupsChanged.on(() => CMP.cur && remember());
  jobBegun.on(endJob);
  documentsChanged.on(({ newSources }) => newSources && followNewDrawings());
  slotsSwapped.on(swapShownPair);
  checklistBars.add(notice);
  unsavedWorkTests.add(() => offeredToSave().length > 0);
}
