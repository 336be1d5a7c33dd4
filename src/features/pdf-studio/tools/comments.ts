/** The pointer's dealings with the PDF's own comments. */
import { boxesOverlap, distance, type Point, rectContains, rectToBox } from '#core/geometry';
import { dialog } from '#ui/dialog/dialog';
import { authorName, setAuthorName } from '../annotations/author';
import { grown } from '../annotations/geometry';
import { liesOn } from '../annotations/hit-test';
import { commentBox, commentsOnPage, isSticky, markedLines, noteOfComment } from '../annotations/notes';
import { here, recordUnder, screenPixels } from '../annotations/page-records';
import { refresh } from '../annotations/store';
import { addNote, editC, moveNote, selectAdded } from '../comments/actions';
import type { PdfComment } from '../document/comment';
import { currentDocument } from '../document/state';
import { scheduleOverlay } from '../paint/overlay';
import { isOnLetters, itemAt } from '../text/page/readable';
import { boundsOfRun } from '../text/page/runs';
import type { Gesture, ToolHandler } from './handler';
import { showEditorNoteHover } from './note-hover';
import { pointerState } from './state';

/** In screen pixels. */
const SELECT_REACH = 12;
const EDIT_REACH = 14;
const DRAG_THRESHOLD = 2;
/** The box of a mark may reach over the edges of the rows above and below. */
const MIDDLE_OF_LETTERS = { above: 0.4, below: -0.2 };

/** In a table other text lies close to a marked one, and a press on its letters, or nearest to them, is meant for that. */
function isForOtherText(comment: PdfComment, at: Point): boolean {
  const lines = markedLines(comment);
  if (lines.length === 0 || lines.some((line) => rectContains(line, at))) return false;
  const text = itemAt(at.x, at.y);
  if (!text) return false;
  const letters = rectToBox(boundsOfRun(text, MIDDLE_OF_LETTERS));
  return isOnLetters(at) || !lines.some((line) => boxesOverlap(rectToBox(line), letters));
}

/** A sticky note always beats a highlight under it. */
export function hitComment(x: number, y: number, radius = screenPixels(10)): PdfComment | null {
  const at = { x, y };
  const isWithin = (reach: number) => (comment: PdfComment) => {
    const box = commentBox(comment);
    return box !== undefined && rectContains(grown(box, reach), at);
  };
  const near = commentsOnPage().filter((comment) => isWithin(radius)(comment) && !isForOtherText(comment, at));
  const notes = near.filter(isSticky);
  return notes.findLast(isWithin(0)) ?? notes.at(-1) ?? near.findLast(isWithin(0)) ?? near.at(-1) ?? null;
}

/** A markup that is clicked itself comes before a comment that is only near. */
function commentWithin(at: Point, reach: number): PdfComment | null {
  const near = hitComment(at.x, at.y, screenPixels(reach));
  const box = near && commentBox(near);
  const under = box && !rectContains(box, at) && recordUnder(at);
  return under && !liesOn(box, under) ? null : near;
}

export const commentToSelect = (at: Point): PdfComment | null => commentWithin(at, SELECT_REACH);
export const commentToEdit = (at: Point): PdfComment | null => commentWithin(at, EDIT_REACH);

export function selectComment(comment: PdfComment): void {
  Object.assign(currentDocument(), { sel: null, selC: comment.key });
  refresh();
}

export async function editComment(comment: PdfComment): Promise<void> {
  selectComment(comment);
  await editC(comment);
}

/** The badge stays where it was dropped until the rewritten PDF has it there too. */
export function dragNote(note: PdfComment, from: Point): Gesture {
  let moved = false;
  let dragged: typeof pointerState.draggedNote = null;
  const end = (): void => {
    // By now the next note may be under way.
    if (pointerState.draggedNote === dragged) pointerState.draggedNote = null;
    scheduleOverlay();
  };
  return {
    move({ at }) {
      moved ||= distance(from, at) > screenPixels(DRAG_THRESHOLD);
      dragged = { note, dx: at.x - from.x, dy: at.y - from.y };
      pointerState.draggedNote = dragged;
      scheduleOverlay();
    },
    async release() {
      pointerState.draggedNote = dragged;
      const box = commentBox(note);
      if (moved && box) await moveNote(note, box);
      end();
    },
    abort: end,
  };
}

async function addStickyNote({ x, y }: Point): Promise<void> {
  const { document, page } = here();
  const answer = await dialog(
    'Add Sticky Note',
    [
      { id: 'text', type: 'textarea', rows: 4, label: 'Note Content (shown when cursor moves near note):' },
      { type: 'symbols' },
      { id: 'author', label: 'Reviewer / Author', value: authorName() },
      {
        type: 'note',
        text: 'Saved inside the PDF as a standard sticky note annotation. Move your cursor near the note icon at any time to view or edit what you wrote.',
      },
    ],
    'Save Note',
  );
  if (!answer?.text.trim() || document !== currentDocument()) return;
  if (answer.author.trim()) setAuthorName(answer.author);
  const added = await selectAdded(page, () => addNote(page, x, y, answer.text));
  if (added && document.cur === page) showEditorNoteHover(noteOfComment(added));
}

export const stickyNoteTool: ToolHandler = {
  click({ at }) {
    // Close beside a note the paper is free for the next.
    const comment = hitComment(at.x, at.y, 0);
    return comment ? editComment(comment) : addStickyNote(at);
  },
};
