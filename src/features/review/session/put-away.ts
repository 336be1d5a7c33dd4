/**
 * The reviews that are off the screen. The review of a pair is either in the checklist or here, and goes back there when its
 * drawings are opened again, whichever way round. So what was taken back or discarded is nowhere left to return from.
 */
import { fnv1a } from '#core/hash';
import { SLOTS, type Slot } from '#core/slots';
import { boardText } from '#features/cam-workbench';
import { CMP } from '#features/compare';
import { DXFState } from '#features/dxf-workbench';
import { clearAllPages, followSwap, restoreRecords } from '../checklist/listing';
import { type DefectRecord, holdsReview, isCleared } from '../checklist/record';
import { checklistChanged, DefectState, everyRecord, hiddenFlagsOn, recordsEverOn } from '../checklist/state';
import { stampedAs } from '../exports/disposition';
import { stampsOn } from '../exports/sheet-markups';
import type { CapturedSession } from './capture';
import { checksumOf } from './checksum';

/** The content of Rev A and of Rev B. */
type Pair = readonly [a: number, b: number];

/** What a file would hold of a review that was not saved. */
export interface UnsavedReview {
  session: CapturedSession;
  /** Nothing for drawings that have no content of their own, or when only the file can bring the review back. */
  pair?: Pair;
}

interface PutAwayReview extends Partial<UnsavedReview> {
  /** By page. */
  records: ReadonlyMap<number, readonly DefectRecord[]>;
  /** The pages that nothing but their stamp refused. */
  refused?: readonly number[];
  /** Its markups have left the sheets as well, and only the file can bring them back. */
  hasLostMarkups?: boolean;
}

let reviews: readonly PutAwayReview[] = [];

/** What the slots hold. */
let shown: Pair | undefined;

export const shownPair = (): Pair | undefined => shown;

export function swapShownPair(): void {
  shown = shown && [shown[1], shown[0]];
}

function contentOf(slot: Slot): number | undefined {
  const text = CMP[slot]?.isNativeDXF ? DXFState[`raw${slot}`] : boardText(slot);
  return text ? fnv1a(text) : checksumOf(slot);
}

const isTurnedAround = ([a, b]: Pair, other: Pair): boolean => a !== b && a === other[1] && b === other[0];

export const isSamePair = (pair?: Pair, other?: Pair): boolean =>
  pair !== undefined &&
  other !== undefined &&
  (isTurnedAround(pair, other) || (pair[0] === other[0] && pair[1] === other[1]));

const reviewOf = (wanted?: Pair): PutAwayReview | undefined => reviews.find(({ pair }) => isSamePair(pair, wanted));

/** Whether its file holds more than its decisions, which the sheets no longer show. */
const leavesMore = ({ records, session, hasLostMarkups }: PutAwayReview): boolean =>
  session !== undefined &&
  hasLostMarkups === true &&
  (records.size === 0 || session.annotations.length + session.tallyItems.length > 0);

const isRefused = (page: number): boolean => stampedAs({ stamps: stampsOn(page) }) !== 'APPROVED';

const isAllCleared = (page: number): boolean =>
  hiddenFlagsOn(page).length === 0 && (DefectState.byPage.get(page) ?? []).every(({ status }) => isCleared(status));

let refusedPages: readonly number[] = [];

/** Call it at every change: the stamps may leave before the review is put away. */
export function noteRefusals(): void {
  refusedPages = [...DefectState.byPage.keys()].filter(isRefused);
}

/** Empties the checklist. Call it as soon as the drawings have left. */
export function putAway(): void {
  if (shown && everyRecord().some(holdsReview)) {
    const records = new Map([...DefectState.byPage.keys()].map((page) => [page, recordsEverOn(page)]));
    reviews = [...reviews, { pair: shown, records, refused: refusedPages.filter(isAllCleared) }];
  }
  clearAllPages();
}

const reopened = (record: DefectRecord): DefectRecord => ({ ...record, status: 'Open', _reviewed: undefined });

/** Fills the checklist with what is known of the drawings that have come. Answers whether any of it is unsaved. */
export function takeOut(): boolean {
  const [a, b] = SLOTS.map(contentOf);
  shown = a === undefined || b === undefined ? undefined : [a, b];
  const review = reviewOf(shown);
  if (!shown || !review?.pair) return false;
  const { pair, records, session, refused = [] } = review;
  const rest: PutAwayReview[] = leavesMore(review) ? [{ session, records: new Map() }] : [];
  reviews = reviews.flatMap((other) => (other === review ? rest : other));
  for (const [page, kept] of records) {
    // Without the stamp, its approvals would release what was refused.
    const hasLostStamp = refused.includes(page) && !isRefused(page);
    restoreRecords(page, [], structuredClone(hasLostStamp ? kept.map(reopened) : [...kept]));
  }
  if (isTurnedAround(pair, shown)) followSwap();
  return session !== undefined && records.size > 0;
}

/** Lets a review be saved from here. Answers whether that is new. */
export function offerToSave({ session, pair }: UnsavedReview, hasLostMarkups: boolean): boolean {
  const known = reviews.find((review) => review.session === session) ?? reviewOf(pair);
  const review = { pair, records: new Map(), ...known, session, hasLostMarkups };
  reviews = [...reviews.filter((other) => other !== known), review];
  checklistChanged.emit();
  return known?.session !== session;
}

/** For a review whose place another one takes. Its drawings may be on screen still, and show that one from now on. */
export const offerReplaced = ({ session, pair }: UnsavedReview): boolean =>
  offerToSave({ session, pair: isSamePair(pair, shown) ? undefined : pair }, true);

/** The latest comes last. */
export const offeredToSave = (): CapturedSession[] => reviews.flatMap(({ session }) => session ?? []);

export function noteSaved(session: CapturedSession): void {
  reviews = reviews.map((review) => (review.session === session ? { ...review, session: undefined } : review));
  checklistChanged.emit();
}

export function discard(session: CapturedSession): void {
  reviews = reviews.filter((review) => review.session !== session);
  checklistChanged.emit();
}
