import type { PDFDocument } from '@cantoo/pdf-lib';
import { commentsRead } from '../document/events';
import { scheduleOverlay } from '../paint/overlay';
import { addMarkup, addNote, clearComments, delC, editC, replyTo, toggleRes } from './actions';
import { renderComments } from './panel';
import { loadedReader } from './reader';

export function initComments(): void {
  // The page may have been drawn before, or be about to be: their markers do not wait for it.
  commentsRead.on(() => scheduleOverlay());
  renderComments();
}

/** A script gets a writer's document only once a file is open, so the two readers can answer at once. */
export const commentOperations = () => ({
  addMarkup,
  addNote,
  clearComments,
  delC,
  editC,
  findAnnot: (writer: PDFDocument, key: string) => loadedReader()?.findAnnot(writer, key),
  readComments: (writer: PDFDocument) => loadedReader()?.readComments(writer) ?? [],
  renderComments,
  replyTo,
  toggleRes,
});
