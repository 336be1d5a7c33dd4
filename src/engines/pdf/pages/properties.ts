/*
 * Reads and writes four properties that a PDF may state twice, in its Info dictionary and in its
 * XMP packet. Reading takes each property from Info and falls back to the packet where Info has
 * none. Writing clears outdated statements first and then sets both places.
 */
import { PDFDict, type PDFDocument, PDFName } from '@cantoo/pdf-lib';
import { textAt } from '../objects';
import { formerAuthorTest, readFromPacket, removeFromParts, writeToPacket } from './xmp';

export type DocumentProperties = Record<'title' | 'author' | 'subject' | 'keywords', string>;

const infoOf = ({ context }: PDFDocument) => context.lookup(context.trailerInfo.Info);

export function readProperties(document: PDFDocument): DocumentProperties {
  const info = infoOf(document);
  const packet = readFromPacket(document);
  const read = (key: string): string => (info instanceof PDFDict ? textAt(info, key) : '');
  return {
    title: read('Title') || packet.title,
    author: read('Author') || packet.author,
    subject: read('Subject') || packet.subject,
    keywords: read('Keywords') || packet.keywords,
  };
}

export function writeProperties(document: PDFDocument, properties: DocumentProperties): void {
  const { title, author, subject, keywords } = properties;
  // Read before any change, because both clean-ups below compare the old values with the new ones.
  const old = readProperties(document);
  // This has to come before writeToPacket, as it still needs the old packet to learn what was
  // said.
  removeFromParts(document, old, properties);
  const info = infoOf(document);
  if (info instanceof PDFDict) {
    const isFormerAuthor = formerAuthorTest(old, properties);
    for (const key of info.keys().map((name) => name.decodeText())) {
      if (isFormerAuthor(key, textAt(info, key))) info.delete(PDFName.of(key));
    }
  }
  document.setTitle(title);
  document.setAuthor(author);
  document.setSubject(subject);
  // "a,, b c " becomes "a, b c": blanks around pieces and empty pieces go.
  const pieces = keywords.split(',').map((piece) => piece.trim());
  const listed = pieces.filter(Boolean).join(', ');
  // The writer joins a list with blanks, which would run keywords of several words together.
  document.setKeywords([listed]);
  writeToPacket(document, { title, author, subject, keywords: listed });
}
