/**
 * The renderer shows nothing for a text box, note, stamp or caret that brings no picture of itself. For such a document
 * it is given a copy in which they have one.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type LoadParameters, openPdf } from '#platform/pdf-renderer';
import { destroyRenderer } from './renderer-life';
import { factsOf, loadWriter, saveWriter } from './writer';

const complete = new WeakSet<PDFDocumentProxy>();

async function copyWithPictures(bytes: Uint8Array, shownPages: number): Promise<Uint8Array> {
  const { drawBareComments } = await import('../comments/bare');
  const writer = await loadWriter(bytes, shownPages);
  await drawBareComments(writer);
  return saveWriter(writer);
}

/** Answers the given renderer where nothing is missing, or where the file cannot be rewritten. */
export async function withAllComments(
  renderer: PDFDocumentProxy,
  bytes: Uint8Array,
  parameters?: LoadParameters,
): Promise<PDFDocumentProxy> {
  if (complete.has(renderer) || !(await factsOf(bytes)).hasBareComments) return renderer;
  const copy = await copyWithPictures(bytes, renderer.numPages).catch(() => undefined);
  const shown = copy ? await openPdf(copy, parameters) : renderer;
  complete.add(shown);
  return shown;
}

/** Answers nothing where the given renderer will do. The caller destroys the copy. */
export async function copyWithAllComments(
  renderer: PDFDocumentProxy,
  bytes: Uint8Array,
): Promise<PDFDocumentProxy | undefined> {
  const shown = await withAllComments(renderer, bytes);
  return shown === renderer ? undefined : shown;
}

export async function openWithAllComments(bytes: Uint8Array, parameters?: LoadParameters): Promise<PDFDocumentProxy> {
  const renderer = await openPdf(bytes, parameters);
  const shown = await withAllComments(renderer, bytes, parameters);
  if (shown !== renderer) destroyRenderer(renderer);
  return shown;
}
