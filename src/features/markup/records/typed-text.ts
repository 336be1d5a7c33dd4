/** Text typed straight into a pane or onto a badge takes no undo step, so no undo may take it away either. */
import type { TallyItem } from '#engines/measure';
import { markupsChanged, QV_MEASURE } from '../state';
import { type CompareAnnotation, isSameAnnotation } from './annotation';
import { rewriteAnnotations } from './edits';

const typed = new Map<string, { text: string; revision: number }>();
let revision = 0;

export const typedTextRevision = (): number => revision;

/** The text last typed for a record or badge, if that was after revision `since`. */
export function textTypedSince(id: string | undefined, since: number): string | undefined {
  const entry = id === undefined ? undefined : typed.get(id);
  return entry && entry.revision > since ? entry.text : undefined;
}

/** A cloud's text is its revision tag; a pin and a callout show theirs both on the sheet and on the note card. */
export function withText(annotation: CompareAnnotation, text: string): CompareAnnotation {
  if (annotation.kind === 'cloud') return { ...annotation, revText: text };
  if (annotation.kind === 'pin' || annotation.kind === 'leader') return { ...annotation, label: text, note: text };
  return { ...annotation, label: text };
}

export function setAnnotationText(annotation: CompareAnnotation, text: string): void {
  if (annotation.id !== undefined) typed.set(annotation.id, { text, revision: ++revision });
  rewriteAnnotations((other) => (isSameAnnotation(other, annotation) ? withText(other, text) : other));
}

export function setBadgeText({ id }: TallyItem, text: string): void {
  const { tally } = QV_MEASURE;
  typed.set(id, { text, revision: ++revision });
  tally.items = tally.items.map((badge) => (badge.id === id ? { ...badge, label: text } : badge));
  markupsChanged.emit();
}

export const forgetTypedText = (): void => typed.clear();
