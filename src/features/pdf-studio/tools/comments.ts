/** The pointer's dealings with the PDF's own comments. */
import { distance, type Point } from '#core/geometry';
import { dialog } from '#ui/dialog/dialog';
import { authorName, setAuthorName } from '../annotations/author';
import { commentBox, hitComment, noteOfComment } from '../annotations/notes';
import { here, screenPixels } from '../annotations/page-records';
import { refresh } from '../annotations/store';
import { addNote, editC, moveNote } from '../comments/actions';
import type { PdfComment } from '../document/comment';
import { currentDocument } from '../document/state';
import { scheduleOverlay } from '../paint/overlay';
import type { Gesture, ToolHandler } from './handler';
import { showEditorNoteHover } from './note-hover';
import { pointerState } from './state';

/** In screen pixels. */
const SELECT_REACH = 12;
const EDIT_REACH = 14;
const DRAG_THRESHOLD = 2;

export const commentToSelect = ({ x, y }: Point): PdfComment | null => hitComment(x, y, screenPixels(SELECT_REACH));
export const commentToEdit = ({ x, y }: Point): PdfComment | null => hitComment(x, y, screenPixels(EDIT_REACH));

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
  const end = (): void => {
    pointerState.draggedNote = null;
    scheduleOverlay();
  };
  return {
    move({ at }) {
      moved ||= distance(from, at) > screenPixels(DRAG_THRESHOLD);
      pointerState.draggedNote = { note, dx: at.x - from.x, dy: at.y - from.y };
      scheduleOverlay();
    },
    async release() {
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
  const countBefore = document.comments.length;
  await addNote(page, x, y, answer.text);
  const added = document.comments.findLast((comment) => comment.page === page);
  if (!added || document.comments.length === countBefore || document !== currentDocument()) return;
  selectComment(added);
  if (document.cur === page) showEditorNoteHover(noteOfComment(added));
}

export const stickyNoteTool: ToolHandler = {
  click({ at }) {
    const comment = commentToEdit(at);
    return comment ? editComment(comment) : addStickyNote(at);
  },
};
