/*
 * Asks for new wording of a text markup or a tally badge and writes the answer back to the record.
 * Balloons are handed on to their own dialog, while pins, leaders and clouds share one whose
 * wording comes from a table. When a dialog yields no answer, nothing is written.
 */
import type { TallyItem } from '#engines/measure';
import { dialog } from '#ui/dialog/dialog';
import { CALLOUT_COLOR, DEFAULT_CALLOUT, PIN_COLOR } from '../paint/markups';
import { type AnnotationOf, type CompareAnnotation, DEFAULT_REV_TEXT } from '../records/annotation';
import { updateAnnotation } from '../records/edits';
import { setBadgeText, withText } from '../records/typed-text';
import { balloonTitle, editBalloon } from './balloon';

/** The markups that carry a text of the reviewer's own. */
export type Note = AnnotationOf<'pin' | 'leader' | 'cloud' | 'fai'>;

/**
 * The compiler doesn't check this test against `Note`, so a kind added to one has to be added to
 * the other.
 */
export const isEditableNote = (annotation: CompareAnnotation): annotation is Note =>
  annotation.kind === 'fai' || annotation.kind === 'pin' || annotation.kind === 'leader' || annotation.kind === 'cloud';

/**
 * Balloons have no entry because `editCompareAnnotation` returns before it looks here. `color`
 * only fills in for a record that has none of its own.
 */
const WORDING = {
  pin: { noun: 'Pin', textLabel: 'Pin Callout Tag / Note', step: 'Edit pin marker', color: PIN_COLOR },
  leader: { noun: 'Callout', textLabel: 'Callout Annotation Text', step: 'Edit leader callout', color: CALLOUT_COLOR },
  cloud: { noun: 'Cloud', textLabel: 'Revision Delta Tag', step: 'Edit revision cloud', color: CALLOUT_COLOR },
};

export function noteTitle(note: Note): string {
  if (note.kind === 'fai') return balloonTitle(note);
  if (note.kind === 'pin') return `Inspection Pin #${note.pinNum ?? 1}`;
  return note.kind === 'leader' ? 'Leader Callout' : 'Revision Cloud';
}

/**
 * An empty text gets the default as well as a missing one, hence `||`: a pin numbered 3 with an
 * empty label opens with "Pin #3".
 */
function textToEdit(note: Exclude<Note, AnnotationOf<'fai'>>): string {
  if (note.kind === 'cloud') return note.revText || DEFAULT_REV_TEXT;
  return note.label || (note.kind === 'pin' ? `Pin #${note.pinNum ?? 1}` : DEFAULT_CALLOUT);
}

export async function editCompareAnnotation(annotation?: CompareAnnotation | null): Promise<void> {
  if (!annotation || !isEditableNote(annotation)) return;
  if (annotation.kind === 'fai') {
    await editBalloon(annotation);
    return;
  }
  const { noun, textLabel, step, color } = WORDING[annotation.kind];
  const text = { id: 'text', label: textLabel, value: textToEdit(annotation) } as const;
  const answer = await dialog(
    `Edit ${noteTitle(annotation)}`,
    [
      annotation.kind === 'pin' ? { ...text, type: 'textarea', rows: 3 } : text,
      { id: 'color', type: 'color', label: `${noun} Colour`, value: annotation.color ?? color },
    ],
    `Update ${noun}`,
  );
  // The changes go onto the record passed to the callback, not onto the one the dialog was filled
  // from.
  if (answer) updateAnnotation(step, annotation, (live) => ({ ...withText(live, answer.text), color: answer.color }));
}

export async function editBadge(badge: TallyItem): Promise<void> {
  const answer = await dialog(
    `Edit BOM Tally Badge #${badge.number}`,
    [{ id: 'text', type: 'textarea', rows: 3, label: 'Component / BOM Note', value: badge.label }],
    'Save Note',
  );
  // The test is on the answer object, not its text, so a note that was cleared is saved as empty.
  if (answer) setBadgeText(badge, answer.text.trim());
}
