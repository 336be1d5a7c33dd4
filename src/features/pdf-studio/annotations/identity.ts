import type { Ann } from './types';

/** Edits and undo exchange a record for a copy of it. All its versions share one token here. */
const tokens = new WeakMap<Ann, symbol>();

function tokenOf(ann: Ann): symbol {
  const token = tokens.get(ann) ?? Symbol();
  tokens.set(ann, token);
  return token;
}

export function succeeds(next: Ann, previous: Ann): void {
  tokens.set(next, tokenOf(previous));
}

/** Whether two records are versions of one markup. */
export const sameRecord = (a: Ann | null | undefined, b: Ann | null | undefined): boolean =>
  Boolean(a && b && tokenOf(a) === tokenOf(b));

let edited: Ann | null = null;

/** While an on-page editor stands in for a record, the record is neither drawn nor framed. */
export function setEditedRecord(ann: Ann | null): void {
  edited = ann;
}

export const isBeingEdited = (ann: Ann): boolean => sameRecord(ann, edited);

/** The records of a text edit come and go together: without its text, the cover would leave a hole in the drawing. */
export const belongsTo = (ann: Ann, other: Ann): boolean =>
  sameRecord(ann, other) || (other.g !== undefined && ann.g === other.g);
