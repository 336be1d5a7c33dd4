/*
 * Shows a card with the text and actions of the note or tally badge near the cursor.
 * `scheduleNoteHover` decides how soon to look, and the check it schedules finds the target,
 * builds the card and places it in window coordinates, or lets the old card go. `isCardUp` ties
 * these together: it tells whether the next look may skip the wait for rest, and whether a hide
 * still has to be asked for.
 */
import { type Box, type Point, padBox } from '#core/geometry';
import { scaling, sequence, transformBox, translation } from '#core/matrix';
import { BADGE_RADIUS, badgeCentre, type TallyItem } from '#engines/measure';
import { activePointerTool, CMP, sheetElements } from '#features/compare';
import { debounce, oncePerFrame } from '#platform/scheduling';
import { type NoteCardSpec, QVNotePreview } from '#ui/note-card';
import { PIN_COLOR } from '../paint/markups';
import { cursorOnSheet } from '../pointer/cursor';
import { annotationAt, boundsOf, DEFAULT_PIN_SIZE } from '../records/annotation';
import { deleteAnnotation } from '../records/edits';
import { badgeNear } from '../records/hit-test';
import { findCompareAnnotationAt, screenToSheet, shownDpi, shownPageNumber, shownSheet } from '../sheet';
import { isCursorInViewport, QV_MEASURE } from '../state';
import { editBadge, editCompareAnnotation, isEditableNote, type Note, noteTitle } from './edit-dialogs';

/** In screen pixels. */
const REACH = { note: 26, badge: 24 };
const HIDE_DELAY_MS = 140;
const REST_MS = 350;
const BADGE_CARD_COLOR = '#10b981';

/** Where a box of the raster is in the window, on the copy of the page that the cursor is over. */
function imgRectToScreenRect(box: Box): NoteCardSpec['anchorRect'] {
  const { left, top } = sheetElements().vp.getBoundingClientRect();
  const { x, y, k } = CMP.view;
  // Both positions belong to the same cursor, one on the sheet and one on the raster, so their
  // difference is the shift of the copy under it: 1500 against 500 gives 1000.
  const copyOffset = cursorOnSheet().x - QV_MEASURE.cursorImg.x;
  // The copy's shift is in raster pixels, so it has to come before the zoom; pan and viewport
  // corner are in screen pixels and come after. With a shift of 1000, zoom 2, pan 30 and corner
  // 10, raster x 100 lands at 2240.
  const shown = transformBox(sequence(translation(copyOffset, 0), scaling(k), translation(left + x, top + y)), box);
  return { left: shown.minX, top: shown.minY, right: shown.maxX, bottom: shown.maxY };
}

/**
 * Pins and balloons are stored as a point, so their marker size is added here. A balloon is
 * centred on its point; a pin stands on it, so size 20 reaches 10 to either side, 20 up and
 * nothing down.
 */
function noteBounds(note: Note): Box {
  const bounds = boundsOf(annotationAt(note, shownDpi()));
  if (note.kind !== 'pin' && note.kind !== 'fai') return bounds;
  const size = screenToSheet(note.size ?? DEFAULT_PIN_SIZE);
  if (note.kind === 'fai') return padBox(bounds, size / 2);
  return { ...padBox(bounds, size / 2), minY: bounds.minY - size, maxY: bounds.maxY };
}

function noteCard(note: Note, index: number): NoteCardSpec {
  // Outside clouds, a `note` that isn't empty wins over the label.
  const text = (note.kind === 'cloud' ? note.revText : ('note' in note && note.note) || note.label) ?? '';
  // The text is part of the key, so an edited note gets a different key from the one it had
  // before.
  return {
    key: `cmp_ann_${index}_${text}`,
    title: noteTitle(note),
    color: note.color ?? PIN_COLOR,
    sub: `Sheet ${shownPageNumber()}`,
    text,
    emptyHint: 'No note text written yet — click Edit Note to write.',
    anchorRect: imgRectToScreenRect(noteBounds(note)),
    actions: [
      { label: 'Edit Note', run: () => editCompareAnnotation(note) },
      { label: 'Delete', danger: true, run: () => deleteAnnotation(note) },
    ],
  };
}

function badgeCard(badge: TallyItem): NoteCardSpec {
  const { x, y } = badgeCentre(badge, shownDpi());
  return {
    key: `cmp_tally_${badge.id}_${badge.label}`,
    title: `BOM Tally Badge #${badge.number}`,
    color: BADGE_CARD_COLOR,
    sub: `Sheet ${badge.page}`,
    text: badge.label,
    anchorRect: imgRectToScreenRect(padBox({ minX: x, minY: y, maxX: x, maxY: y }, screenToSheet(BADGE_RADIUS))),
    actions: [{ label: 'Edit Note', run: () => editBadge(badge) }],
  };
}

function cardAt(point: Point): NoteCardSpec | undefined {
  const found = findCompareAnnotationAt(point.x, point.y, shownPageNumber(), REACH.note);
  // An annotation that can't be edited as a note doesn't end the search: a badge near the same
  // point still gets its card.
  if (found && isEditableNote(found.ann)) return noteCard(found.ann, found.idx);
  const badge = badgeNear(QV_MEASURE.tally.items, point, REACH.badge, shownSheet());
  return badge && badgeCard(badge);
}

let isCardUp = false;

/** Asks once, since asking again would put off the hiding for as long as the pointer moves. */
export function dismissNoteCard(): void {
  if (isCardUp && !QVNotePreview.isPinned()) QVNotePreview.scheduleHide(HIDE_DELAY_MS);
  // Cleared for a pinned card too, though that card stays up.
  isCardUp = false;
}

/** A card would come between a half-drawn part and its next click, so there is none then. */
function checkCompareNoteHover(): void {
  const { points, cursorImg } = QV_MEASURE;
  const card = isCursorInViewport() && points.length === 0 ? cardAt(cursorImg) : undefined;
  if (!card) {
    dismissNoteCard();
    return;
  }
  isCardUp = true;
  QVNotePreview.show({ ...card, passive: activePointerTool() !== null });
}

const checkNextFrame = oncePerFrame(checkCompareNoteHover);
const checkAtRest = debounce(checkCompareNoteHover, REST_MS);

/** With a tool in hand the pointer has to rest on a note, or its card would cover the place of the next click. */
export function scheduleNoteHover(): void {
  // Once a card is up, it is checked by the frame even with a tool in hand, so that it goes as
  // soon as the pointer leaves the note.
  if (isCardUp || !activePointerTool()) checkNextFrame();
  else checkAtRest();
}

export function hideNoteCard(): void {
  // A check still waiting for the pointer to rest would otherwise bring the card back after it was
  // hidden.
  checkAtRest.cancel();
  isCardUp = false;
  QVNotePreview.hide();
}
