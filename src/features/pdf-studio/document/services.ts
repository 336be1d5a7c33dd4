import type { PDFDocument } from '@cantoo/pdf-lib';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import type { NamedBytes } from '#bridge/native';
import type { Rect } from '#core/geometry';
import type { AnnOf } from '../annotations/types';
import type { SelectionBox } from '../text/page/lines';
import type { PdfComment } from './comment';
import type { PendingRecords } from './state';

export interface BurnInJob extends PendingRecords {
  /** The same version, loaded into the writer and into the renderer. */
  writer: PDFDocument;
  renderer: PDFDocumentProxy;
  calPtsPerInch: number;
}

export type TextMarkupKind = 'Highlight' | 'Underline' | 'StrikeOut';

/** What the document and its view ask of the parts of the studio that are built on them. */
interface StudioServices {
  /** Draws every pending record into the writer's pages. */
  burnIn(job: BurnInJob): Promise<void>;
  readComments(writer: PDFDocument): PdfComment[] | Promise<PdfComment[]>;
  /** Moves the pages, given in ascending order, before the page `before`. */
  reorder(moved: readonly number[], before: number): Promise<void>;
  /** Appends the pages of these PDFs. */
  merge(files: readonly NamedBytes[]): Promise<void>;
  /** Appends one A4 page for each picture. */
  appendImages(files: readonly NamedBytes[]): Promise<void>;
  /** Opens a new document of one A4 page. */
  createBlankDocument(): Promise<unknown>;
  /** The equation builder, for a new formula. */
  openEquationStudio(): unknown;
  openTableStudio(table: AnnOf<'image'>): unknown;

  /** Writes a sticky note with its top left corner at a point of a page as shown. */
  addNote(page: number, x: number, y: number, text: string): Promise<unknown>;
  /** Writes a highlight, underline or strikeout over lines of text; `rect` spans them. */
  addMarkup(
    page: number,
    sub: TextMarkupKind,
    rect: Rect,
    text: string,
    color: string,
    boxes: readonly SelectionBox[],
  ): Promise<unknown>;
  /** Asks for the text of a highlight, underline or strikeout over an area of the page shown, and writes it. */
  finishMarkup(area: AnnOf<'crect'>): Promise<unknown>;
  /** `box` is in points of the page as shown. */
  moveNote(note: PdfComment, box: Rect): Promise<unknown>;
  editC(comment: PdfComment): Promise<unknown>;
  replyTo(comment: PdfComment): Promise<unknown>;
  toggleRes(comment: PdfComment): Promise<unknown>;
  delC(comment: PdfComment): Promise<unknown>;
}

export const services: Partial<StudioServices> = {};

export function provideServices(provided: Partial<StudioServices>): void {
  Object.assign(services, provided);
}
