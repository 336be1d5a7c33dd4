import type { PDFDocument } from '@cantoo/pdf-lib';
import { provideServices } from '../document/services';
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
