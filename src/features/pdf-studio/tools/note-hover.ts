/*
 * Shows the hover card for a note, whether it is a comment stored in the PDF or an annotation
 * record of the editor. Both kinds are first turned into the same card description, then anchored
 * to the note's box in window coordinates. The highlighted comment is kept in
 * `pointerState.hoveredNote` and is cleared when the card reports itself hidden, so the two go
 * away together.
 */
import { type NoteCardSpec, noteCardHidden, QVNotePreview } from '#ui/note-card';
import { deleteSelection } from '../annotations/actions';
import { authorName } from '../annotations/author';
import { type BoxTuple, isResolved, isSticky, type Note, type NoteAnn, statusOf } from '../annotations/notes';
import { currentVersionOf } from '../annotations/page-records';
import { select } from '../annotations/store';
import { delC, editC, replyTo, toggleRes } from '../comments/actions';
import type { PdfComment } from '../document/comment';
import { currentDocument, K } from '../document/state';
import { st } from '../document/status';
import { scheduleOverlay } from '../paint/overlay';
import { pageCanvas } from '../view/page-layers';
import { editNote } from './editors';
import { activeTool, pointerState } from './state';
import { toolChosen } from './switching';

const NOTE_COLOUR = '#f59e0b';
const RESOLVED_COLOUR = '#10b981';
const STATUS_LENGTH = 90;
const HIDE_DELAY_MS = 150;

/**
 * Returns early for an unchanged key, which spares an overlay repaint on every pointer move over
 * the same note.
 */
function markHovered(key: string | null): void {
  if (pointerState.hoveredNote === key) return;
  pointerState.hoveredNote = key;
  scheduleOverlay();
}

const commentTitle = (comment: PdfComment): string =>
  isSticky(comment) ? 'Sticky Note' : `${comment.type || 'Markup'} Note`;

function commentCard(comment: PdfComment): NoteCardSpec {
  const resolved = isResolved(comment);
  // Used for sticky notes only; a markup keeps its own colour even when resolved.
  const stickyColour = resolved ? RESOLVED_COLOUR : NOTE_COLOUR;
  return {
    key: `cm_${comment.key}`,
    title: commentTitle(comment),
    color: isSticky(comment) ? stickyColour : comment.color,
    author: comment.author || 'Reviewer',
    date: comment.date,
    sub: `Page ${comment.page + 1}`,
    status: statusOf(comment),
    text: comment.contents,
    emptyHint: 'Empty note — click Edit to write note text.',
    replies: currentDocument().comments.filter(({ irt }) => irt === comment.key),
    actions: [
      { label: 'Edit Note', run: () => editC(comment) },
      { label: 'Reply', run: () => replyTo(comment) },
      { label: resolved ? 'Reopen' : 'Resolve', run: () => toggleRes(comment) },
      { label: 'Delete', danger: true, run: () => delC(comment) },
    ],
  };
}

/**
 * Supplies the parts of a card that differ by record kind.
 */
function wordsOf(ann: NoteAnn): NoteCardSpec {
  // Built from kind and position, or the number where there is one: pin 3 at y 120.4 gives
  // `ann_pin_3_120`. Moving a record by a point or more therefore changes its key.
  const keyAt = (first: number, y: number): string => `ann_${ann.t}_${Math.round(first)}_${Math.round(y)}`;
  switch (ann.t) {
    case 'pin': {
      const { pinNum, text, date } = ann;
      // A pin may carry its own author; the other kinds fall back on the one set in `recordCard`.
      const author = ann.author || authorName();
      return { key: keyAt(pinNum ?? ann.x, ann.y), title: `Inspection Pin #${pinNum ?? 1}`, text, date, author };
    }
    case 'fai':
      return { key: keyAt(ann.charNo ?? ann.x, ann.y), title: `FAI Balloon #${ann.charNo ?? 1}`, text: ann.reqText };
    case 'leader':
      return { key: keyAt(ann.x1, ann.y1), title: 'Leader Callout', text: ann.text };
    case 'cloud':
      return { key: keyAt(ann.x, ann.y), title: 'Revision Cloud', text: ann.revText };
  }
}

/**
 * The card can outlive the version of the record it was built from, so the current one is looked
 * up first, and nothing happens if it is gone. `deleteSelection` works on the selection, hence the
 * select before it.
 */
function deleteRecord(ann: NoteAnn): void {
  const current = currentVersionOf(ann);
  if (!current) return;
  select(current);
  deleteSelection();
}

/**
 * The spread comes after the default author so that a pin's author replaces it, and before the
 * fields that no kind may override.
 */
const recordCard = (ann: NoteAnn): NoteCardSpec => ({
  author: authorName(),
  ...wordsOf(ann),
  color: ann.color,
  sub: `Page ${currentDocument().cur + 1}`,
  emptyHint: 'No note text written yet — click Edit Note to write.',
  actions: [
    { label: 'Edit Note', run: () => editNote(ann) },
    { label: 'Delete', danger: true, run: () => deleteRecord(ann) },
  ],
});

/**
 * Scales a page box by the zoom and shifts it by the canvas position. With a factor of 1.5 and the
 * canvas at left 20, x 100 becomes 170.
 */
function inWindow([x, y, w, h]: BoxTuple): DOMRect {
  const { left, top } = pageCanvas().getBoundingClientRect();
  return new DOMRect(left + x * K(), top + y * K(), w * K(), h * K());
}

const hasToolInHand = (): boolean => activeTool() !== 'select' && activeTool() !== 'hand';

/**
 * Passing no note asks for the card to be hidden after a short delay. The highlight is not touched
 * here; it lasts until the card is really gone.
 */
export function showEditorNoteHover(note: Note | null | undefined, pinCard = false): void {
  if (!note) {
    QVNotePreview.scheduleHide(HIDE_DELAY_MS);
    return;
  }
  const card = note.kind === 'comment' ? commentCard(note.item) : recordCard(note.item);
  QVNotePreview.show({ ...card, anchorRect: inWindow(note.box), passive: hasToolInHand() }, pinCard);
  // Only comments are highlighted by key; showing a record's card clears the mark.
  markHovered(note.kind === 'comment' ? note.item.key : null);
  if (note.kind !== 'comment') return;
  const { author, contents } = note.item;
  // Whitespace is collapsed before the cut, so line breaks don't use up the 90 characters.
  const gist = (contents || '(empty)').replace(/\s+/g, ' ').slice(0, STATUS_LENGTH);
  st(`${commentTitle(note.item)} (${author || 'Reviewer'}): ${gist}`);
}

export function initNoteHover(): void {
  noteCardHidden.on(() => markHovered(null));
  // Select and hand leave an open card alone.
  toolChosen.on(() => hasToolInHand() && QVNotePreview.makeWay());
}
