/** How each kind of record is opened for editing. */

import { createEvent } from '#core/events';
import type { Point } from '#core/geometry';
import { dialog } from '#ui/dialog/dialog';
import type { NoteAnn } from '../annotations/notes';
import { here, type Place } from '../annotations/page-records';
import { updateAnn } from '../annotations/store';
import { type Ann, type AnnKind, type AnnOf, DEFAULT_CALLOUT, DEFAULT_REVISION_TAG } from '../annotations/types';
import { editInsert } from '../inserts/editing';
import { PIN_COLOUR } from '../paint/badges';
import { editTextRecord } from '../text/editing/text-editor';

/** The words of an edit dialog, which differ by where it was opened from. */
interface Wording {
  readonly label: string;
  /** Whether the text has a field of several lines. */
  readonly tall?: boolean;
}

/** A text of several lines always gets a tall field: the other would run its lines together. */
const textField = ({ label, tall }: Wording, value: string) =>
  tall || value.includes('\n')
    ? ({ id: 'text', type: 'textarea', rows: 3, label, value } as const)
    : ({ id: 'text', label, value } as const);

/** A dialog that is confirmed as it stood is no action, and takes no undo step. */
function applyAnswer<A extends Ann>(ann: A, answer: Partial<A>, step: string, place: Place): void {
  if (Object.entries(answer).some(([field, value]) => Reflect.get(ann, field) !== value)) {
    updateAnn(ann, answer, step, place);
  }
}

export async function editPin(pin: AnnOf<'pin'>, wording: Wording & { ok?: string; step?: string }): Promise<void> {
  const place = here();
  const answer = await dialog(
    `Edit Inspection Pin #${pin.pinNum ?? 1}`,
    [
      textField(wording, pin.text ?? ''),
      { type: 'symbols' },
      { id: 'color', type: 'color', label: 'Pin Colour', value: pin.color || PIN_COLOUR },
    ],
    wording.ok ?? 'Update Pin',
  );
  if (answer) applyAnswer(pin, { text: answer.text, color: answer.color }, wording.step ?? 'Edit pin', place);
}

async function editLeader(leader: AnnOf<'leader'>, wording: Wording): Promise<void> {
  const place = here();
  const field = textField(wording, leader.text || DEFAULT_CALLOUT);
  const answer = await dialog('Edit Leader Callout', [field, { type: 'symbols' }], 'Update');
  if (answer?.text) applyAnswer(leader, { text: answer.text }, 'Edit callout', place);
}

async function editCloud(cloud: AnnOf<'cloud'>, wording: Wording): Promise<void> {
  const place = here();
  const field = textField(wording, cloud.revText || DEFAULT_REVISION_TAG);
  const answer = await dialog('Edit Revision Cloud Label', [field, { type: 'symbols' }], 'Update');
  if (answer) applyAnswer(cloud, { revText: answer.text }, 'Edit revision cloud', place);
}

async function editStamp(stamp: AnnOf<'stamp'>): Promise<void> {
  const place = here();
  const field = textField({ label: 'Stamp Label' }, stamp.text || 'APPROVED');
  const answer = await dialog('Edit Stamp Text', [field], 'Update');
  if (answer?.text) applyAnswer(stamp, { text: answer.text }, 'Edit stamp', place);
}

export const askForBalloon = ({ reqText = '', zone = '', actual = '' }: Partial<AnnOf<'fai'>>, ok: string) =>
  dialog(
    'AS9102 First Article Inspection (FAI) Balloon',
    [
      { id: 'req', label: 'Drawing Requirement / Dimension Text', value: reqText },
      { id: 'zone', label: 'Drawing Zone (e.g. B2, C4)', value: zone },
      { id: 'actual', label: 'Actual Measured Value (optional)', value: actual },
    ],
    ok,
  );

async function editBalloon(balloon: AnnOf<'fai'>): Promise<void> {
  const place = here();
  const answer = await askForBalloon(balloon, 'Update');
  if (!answer) return;
  const { req, zone, actual } = answer;
  applyAnswer(balloon, { reqText: req.trim() || balloon.reqText, zone, actual }, 'Edit balloon', place);
}

/** "Edit Note" on a record's hover card. */
export function editNote(ann: NoteAnn): Promise<void> {
  switch (ann.t) {
    case 'pin':
      return editPin(ann, { label: 'Pin Note / Callout Text', tall: true, ok: 'Save Note', step: 'Edit pin note' });
    case 'leader':
      return editLeader(ann, { label: 'Callout Note Text', tall: true });
    case 'cloud':
      return editCloud(ann, { label: 'Delta Tag / Note' });
    case 'fai':
      return editBalloon(ann);
  }
}

type Editor<K extends AnnKind> = (ann: AnnOf<K>, at: Point) => unknown;

/** What a double click on a record opens. */
const EDITORS: { readonly [K in AnnKind]?: Editor<K> } = {
  text: editTextRecord,
  pin: (pin) => editPin(pin, { label: 'Pin Callout Tag / Note' }),
  leader: (leader) => editLeader(leader, { label: 'Callout Text' }),
  cloud: (cloud) => editCloud(cloud, { label: 'Delta Tag' }),
  stamp: editStamp,
  image: editInsert,
};

export const openEditor = <K extends AnnKind>(ann: AnnOf<K>, at: Point): unknown => EDITORS[ann.t]?.(ann, at);

/** A record was pressed and let go without being moved. */
export const recordClicked = createEvent<{ ann: Ann; at: Point }>();

/** A handle was let go. The undo step is taken already, so a listener may adjust the record without one. */
export const recordResized = createEvent<{ before: Ann; after: Ann }>();
