import type { PDFDocument } from '@cantoo/pdf-lib';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import type { NamedBytes } from '#bridge/native';
import type { PdfComment } from './comment';
import type { PendingRecords } from './state';

export interface BurnInJob extends PendingRecords {
  /** The same version, loaded into the writer and into the renderer. */
  writer: PDFDocument;
  renderer: PDFDocumentProxy;
  calPtsPerInch: number;
}

/** What the document and its view ask of the parts of the studio that are built on them. */
interface StudioServices {
  /** Draws every pending record into the writer's pages. */
  burnIn(job: BurnInJob): Promise<void>;
  readComments(writer: PDFDocument): PdfComment[] | Promise<PdfComment[]>;
  /** Moves the pages, given in ascending order, before the page `before`. */
  reorder(moved: readonly number[], before: number): Promise<void>;
  /** Appends the pages of these PDFs. */
  merge(files: readonly NamedBytes[]): Promise<void>;
  activeTool(): string;
  /** Appends one A4 page for each picture. */
  appendImages(files: readonly NamedBytes[]): Promise<void>;
}

export const services: Partial<StudioServices> = {};

export function provideServices(provided: Partial<StudioServices>): void {
  Object.assign(services, provided);
}
