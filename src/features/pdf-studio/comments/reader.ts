/** The reading of comments needs the writer, so it is loaded with the first document that is opened. */
import type { PDFDocument } from '@cantoo/pdf-lib';
import type { PdfComment } from '../document/comment';

let reader: typeof import('./read') | undefined;

export const loadedReader = () => reader;

export async function loadAndReadComments(writer: PDFDocument): Promise<PdfComment[]> {
  reader ??= await import('./read');
  return reader.readComments(writer);
}
