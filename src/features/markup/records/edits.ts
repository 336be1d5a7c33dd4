import type { TallyItem } from '#engines/measure';
import type { IgnoreZone } from '#engines/raster';
import {
  type Anchored,
  CompareHistory,
  onPresentFit,
  type SheetTurn,
  zonesOnSwappedSheet,
  zonesOnTurnedSheet,
} from '#features/compare';
import { showToastNext } from '#ui/toast';
import { shownDpi, shownPageNumber } from '../sheet';
import { markupsChanged, QV_MEASURE } from '../state';
import { type CompareAnnotation, DEFAULT_REV_TEXT, isSameAnnotation } from './annotation';
import { notePlaced } from './placed';
import {
  refittedAnnotation,
  refittedBadge,
  swappedAnnotation,
  swappedBadge,
  turnedAnnotation,
  turnedBadge,
} from './refit';

export type AnnotationChange = (annotation: CompareAnnotation) => CompareAnnotation;

/** Takes no undo step. */
export function setAnnotations(annotations: CompareAnnotation[]): void {
  QV_MEASURE.annotations = annotations;
  markupsChanged.emit();
}

/** Changes every record, also those that wait in the rewind buffer. Takes no undo step. */
export function rewriteAnnotations(change: AnnotationChange): void {
  QV_MEASURE.rewindBuffer = QV_MEASURE.rewindBuffer.map((entry) => ({ ...entry, anns: entry.anns.map(change) }));
  setAnnotations(QV_MEASURE.annotations.map(change));
}

/** Changes the page or the anchor of all that was put on the sheets, also in the rewind buffer. Takes no undo step. */
export function rewritePlaces(change: <Item extends Anchored>(item: Item) => Item): void {
  QV_MEASURE.tally.items = QV_MEASURE.tally.items.map(change);
  QV_MEASURE.rewindBuffer = QV_MEASURE.rewindBuffer.map((entry) => ({
    ...entry,
    tallies: entry.tallies.map(change),
    ignores: entry.ignores.map(change),
  }));
  rewriteAnnotations(change);
}

/** Brings the records and badges to where their drawing lies now. Those that are kept elsewhere follow on their return. */
export function followRefit(): void {
  QV_MEASURE.tally.items = QV_MEASURE.tally.items.map(refittedBadge);
  setAnnotations(QV_MEASURE.annotations.map(refittedAnnotation));
}

interface Motion {
  annotation: AnnotationChange;
  badge(badge: TallyItem): TallyItem;
  zones(zones: IgnoreZone[]): IgnoreZone[];
}

/** Keeps all that was put on the sheets with the drawings, also in the rewind buffer. */
function follow({ annotation, badge, zones }: Motion): void {
  QV_MEASURE.tally.items = QV_MEASURE.tally.items.map(badge);
  QV_MEASURE.rewindBuffer = QV_MEASURE.rewindBuffer.map((entry) => ({
    ...entry,
    tallies: entry.tallies.map(badge),
    ignores: zones(entry.ignores),
  }));
  rewriteAnnotations(annotation);
}

export const followSwap = (): void =>
  follow({ annotation: swappedAnnotation, badge: swappedBadge, zones: zonesOnSwappedSheet });

export const followTurn = (turn: SheetTurn): void =>
  follow({
    annotation: (annotation) => turnedAnnotation(annotation, turn),
    badge: (badge) => turnedBadge(badge, turn),
    zones: (zones) => zonesOnTurnedSheet(zones, turn),
  });

/** The page on screen, its resolution and its drawing's fit, for a record that is finished later. */
export const presentPlace = () => onPresentFit({ page: shownPageNumber(), dpi: shownDpi() }, (place) => place);

/** Puts a record on the page on screen, as one undo step. A stamp or balloon is final at once: Cancel leaves it. */
export function placeAnnotation(step: string, draft: CompareAnnotation): void {
  const isFinal = draft.kind === 'stamp' || draft.kind === 'fai';
  const placed = refittedAnnotation({ id: crypto.randomUUID(), page: shownPageNumber(), dpi: shownDpi(), ...draft });
  CompareHistory.push(step);
  notePlaced(placed);
  setAnnotations([...QV_MEASURE.annotations, isFinal ? placed : { ...placed, _uncommitted: true }]);
}

/** The record as it is now; nothing when it has left the sheet. */
const liveRecord = (annotation: CompareAnnotation): CompareAnnotation | undefined =>
  QV_MEASURE.annotations.find((other) => isSameAnnotation(other, annotation));

export function updateAnnotation(step: string, annotation: CompareAnnotation, change: AnnotationChange): void {
  const live = liveRecord(annotation);
  if (!live) return;
  CompareHistory.push(step);
  setAnnotations(QV_MEASURE.annotations.map((other) => (other === live ? change(live) : other)));
}

export function deleteAnnotation(annotation: CompareAnnotation): void {
  const live = liveRecord(annotation);
  if (!live) return;
  CompareHistory.push('Delete markup');
  setAnnotations(QV_MEASURE.annotations.filter((other) => other !== live));
}

export const hasMarkups = (): boolean => QV_MEASURE.annotations.length + QV_MEASURE.tally.items.length > 0;

export const hasRedactions = (annotations: readonly CompareAnnotation[] = QV_MEASURE.annotations): boolean =>
  annotations.some(({ kind }) => kind === 'redact');

/** Follows the notice of a file that cannot leave out what is redacted. */
export const NOT_REDACTED = 'Redactions do not apply to this file: it shows what they cover.';

const isApproval = (annotation: CompareAnnotation): boolean =>
  annotation.kind === 'stamp' && annotation.stampType === 'APPROVED';

/** What was approved is no longer what the sheet shows. */
export function withdrawApprovals(): void {
  if (!QV_MEASURE.annotations.some(isApproval)) return;
  CompareHistory.push('Take off the approval stamp', { isAutomatic: true });
  setAnnotations(QV_MEASURE.annotations.filter((annotation) => !isApproval(annotation)));
  // What else the change of drawings brought about is told first.
  setTimeout(() => showToastNext('The APPROVED stamp was set on other drawings, and is off the sheet.'));
}

/** Removes the markups and badges of all pages, as one undo step of that name. */
export function clearMarkups(step: string): void {
  if (hasMarkups()) CompareHistory.push(step);
  QV_MEASURE.tally.clear();
  setAnnotations([]);
}

/** No undo may put a mark, let alone an approval, on drawings that it was never set on. */
export function endMarkups(): void {
  QV_MEASURE.tally.clear();
  setAnnotations([]);
  QV_MEASURE.faiManager.clear();
  Object.assign(QV_MEASURE, { nextPinNum: 1, cloudRevText: DEFAULT_REV_TEXT });
}
