import type { PDFDocument } from '@cantoo/pdf-lib';
import { documentReloaded } from '../document/events';
import { provideServices } from '../document/services';
import { scheduleOverlay } from '../paint/overlay';
import { addMarkup, addNote, clearComments, delC, editC, finishMarkup, moveNote, replyTo, toggleRes } from './actions';
import { renderComments } from './panel';

/** Loaded with the first document that is opened, since it needs the writer. */
let reader: typeof import('./read') | undefined;

async function loadAndReadComments(writer: PDFDocument) {
  reader ??= await import('./read');
  return reader.readComments(writer);
}

export function initComments(): void {
  provideServices({
    readComments: loadAndReadComments,
    addMarkup,
    addNote,
    finishMarkup,
    moveNote,
    editC,
    replyTo,
    toggleRes,
    delC,
  });
  // The page is drawn before the comments are read again, so their markers would stay where they were.
  documentReloaded.on(() => scheduleOverlay());
  renderComments();
}

/** A script gets a writer's document only once a file is open, so the two readers can answer at once. */
export const commentOperations = () => ({
  addMarkup,
  addNote,
  clearComments,
  delC,
  editC,
  findAnnot: (writer: PDFDocument, key: string) => reader?.findAnnot(writer, key),
  readComments: (writer: PDFDocument) => reader?.readComments(writer) ?? [],
  renderComments,
  replyTo,
  toggleRes,
});
