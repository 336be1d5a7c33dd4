import { PDFDict, type PDFDocument } from '@cantoo/pdf-lib';
import { textAt } from '../objects';

export type DocumentProperties = Record<'title' | 'author' | 'subject' | 'keywords', string>;

export function readProperties({ context }: PDFDocument): DocumentProperties {
  const info = context.lookup(context.trailerInfo.Info);
  const read = (key: string): string => (info instanceof PDFDict ? textAt(info, key) : '');
  return { title: read('Title'), author: read('Author'), subject: read('Subject'), keywords: read('Keywords') };
}

export function writeProperties(document: PDFDocument, { title, author, subject, keywords }: DocumentProperties): void {
  document.setTitle(title);
  document.setAuthor(author);
  document.setSubject(subject);
  const pieces = keywords.split(',').map((piece) => piece.trim());
  // The writer joins a list with blanks, which would run keywords of several words together.
  document.setKeywords([pieces.filter(Boolean).join(', ')]);
}
