import type { PDFDocumentProxy } from 'pdfjs-dist';
import { clamp } from '#core/geometry';
import { cancelRender, clearEditorPageCache, renderPage } from '../view/page-renderer';
import { rebuildThumbnails } from '../view/thumbnails';
import { commentsRead, studioChanged } from './events';
import { destroyRenderer } from './renderer-life';
import { openWithAllComments, withAllComments } from './shown-comments';
import { currentDocument, type StudioDocument } from './state';
import { factsOf, knownFactsOf, type VersionFacts } from './writer';

export function releaseRenderer(document: StudioDocument): void {
  if (document === currentDocument()) cancelRender();
  if (document.doc) destroyRenderer(document.doc);
  document.doc = null;
  document.docBytes = null;
}

export function adoptRenderer(document: StudioDocument, renderer: PDFDocumentProxy, bytes: Uint8Array): void {
  releaseRenderer(document);
  if (document === currentDocument()) clearEditorPageCache();
  document.doc = renderer;
  document.docBytes = bytes;
  document.n = renderer.numPages;
  document.cur = clamp(document.cur, 0, document.n - 1);
}

/** The renderer's document of exactly these bytes, never that of an earlier version. */
export async function rendererOf(document: StudioDocument, bytes: Uint8Array): Promise<PDFDocumentProxy> {
  if (document.doc && document.docBytes === bytes) return document.doc;
  const renderer = await openWithAllComments(bytes);
  adoptRenderer(document, renderer, bytes);
  return renderer;
}

async function showDocument(document: StudioDocument, light: boolean): Promise<void> {
  if (document !== currentDocument()) return;
  clearEditorPageCache();
  rebuildThumbnails(light ? document.cur : undefined);
  studioChanged.emit();
  await renderPage();
}

function showComments(document: StudioDocument, { comments, badges }: VersionFacts): void {
  Object.assign(document, { comments, badges });
  commentsRead.emit(document);
}

/** Brings everything that shows the document in step with its bytes. A light reload keeps the selections. */
export async function reloadDocument(document: StudioDocument, light = false): Promise<void> {
  const { bytes } = document;
  if (!bytes) return;
  const renderer = await rendererOf(document, bytes);
  if (!light) Object.assign(document, { pages: new Set([document.cur]), sel: null, selC: null });
  // A change made here tells the comments. Otherwise the page comes first, as reading them parses the whole file.
  const known = knownFactsOf(bytes);
  if (known) showComments(document, known);
  await showDocument(document, light);
  showComments(document, await factsOf(bytes));
  const complete = await withAllComments(renderer, bytes);
  if (complete !== renderer) {
    adoptRenderer(document, complete, bytes);
    await showDocument(document, light);
  }
  studioChanged.emit();
}
