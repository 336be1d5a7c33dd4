import type { PDFDocument } from '@cantoo/pdf-lib';
import { clamp } from '#core/geometry';
import { openPdf } from '#platform/pdf-renderer';
import { confirmDialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import type { Ann, AnnMap } from '../annotations/types';
import { lossesOnBurnIn } from '../commit/losses';
import { offerEditableCopy } from './editable-copy';
import { pagesMoved, pagesReplaced, pagesReshaped, recordsBurntIn, recordsReplaced } from './events';
import { type ByteChange, type HistoryStep, pushVersion, stepBack, stepForward } from './history';
import { commitInlineEditor } from './inline-editor';
import { adoptRenderer, reloadDocument, rendererOf } from './reload';
import { countPending, currentDocument, type StudioDocument } from './state';
import { CANCELLED, OPEN_A_PDF_FIRST, reportError, st } from './status';
import { isOpen } from './tabs';
import { enqueue } from './task-queue';
import { factsOf, isKnownEncrypted, loadWriter, saveWriter } from './writer';

/** Changes the writer's document, or answers a new one to take its place. */
export type PdfChange = (writer: PDFDocument, document: StudioDocument) => unknown;

/** Queues a task for the document now on screen. It is dropped when that tab is closed before its turn. */
export function enqueueForCurrent<T>(task: (document: StudioDocument) => Promise<T>): Promise<T | undefined> {
  const document = currentDocument();
  return enqueue(async () => (isOpen(document) ? task(document) : undefined));
}

/** The document's present version. Refuses a protected one, and offers an editable copy of it. */
export async function writerFor(document: StudioDocument): Promise<PDFDocument> {
  const { bytes } = document;
  if (!bytes) throw new Error(OPEN_A_PDF_FIRST);
  if (!isKnownEncrypted(bytes)) return loadWriter(bytes, (await rendererOf(document, bytes)).numPages);
  void offerEditableCopy({ again: true });
  throw new Error('This PDF is protected against changes. Work on an editable copy instead.');
}

/** The new bytes are opened before they count, so a version that cannot be shown never replaces a sound one. */
async function recordVersion(document: StudioDocument, writer: PDFDocument, kind: ByteChange): Promise<void> {
  const bytes = await saveWriter(writer);
  const renderer = await openPdf(bytes);
  pushVersion(document, bytes, kind);
  adoptRenderer(document, renderer, bytes);
  if (kind === 'pages') pagesReplaced.emit(document);
}

function without(map: AnnMap, burnt: AnnMap): AnnMap {
  const gone = new Set<Ann>(Object.values(burnt).flat());
  const pages = Object.entries(map).map(([page, records]) => [page, records.filter((ann) => !gone.has(ann))] as const);
  return Object.fromEntries(pages.filter(([, records]) => records.length > 0));
}

async function burnIn(document: StudioDocument): Promise<void> {
  const { bytes, ann, meas, calPtsPerInch } = document;
  if (!bytes || countPending(document) === 0) return;
  const writer = await writerFor(document);
  const { drawRecords } = await import('../commit/burn-in');
  await drawRecords({ writer, renderer: await rendererOf(document, bytes), ann, meas, calPtsPerInch });
  await recordVersion(document, writer, 'pages');
  Object.assign(document, { ann: without(document.ann, ann), meas: without(document.meas, meas), sel: null });
  recordsBurntIn.emit({ document, ann, meas });
  recordsReplaced.emit(document);
}

/** Ends the typing, and throws a cancellation when the user would rather not lose what burning in would. */
async function prepareBurnIn(document: StudioDocument, flattened: readonly number[] = []): Promise<void> {
  if (document === currentDocument()) commitInlineEditor();
  const { bytes } = document;
  if (!bytes || countPending(document) === 0) return;
  const losses = await whileBusy(async () => {
    const { overprints } = await factsOf(bytes);
    return lossesOnBurnIn(document, { renderer: await rendererOf(document, bytes), overprints, flattened });
  });
  if (losses.length === 0) return;
  const agreed = await confirmDialog('The file will differ from the screen', losses.join('\n\n'), 'Continue anyway');
  if (!agreed) throw new DOMException(CANCELLED, 'AbortError');
}

/** For a task that already has its turn in the queue. */
export async function commitNow(document: StudioDocument): Promise<void> {
  await prepareBurnIn(document);
  if (countPending(document) === 0) return;
  await whileBusy(async () => {
    await burnIn(document);
    await reloadDocument(document);
  });
}

/** Draws the pending markups and measurements into the pages, as one undo step. A failure reaches the caller. */
export const commit = (): Promise<void> => enqueueForCurrent(commitNow);

async function applyChange(document: StudioDocument, change: PdfChange, kind: ByteChange): Promise<void> {
  const writer = await writerFor(document);
  const pagesBefore = [...writer.getPages()];
  const result = await change(writer, document);
  const { PDFDocument } = await import('@cantoo/pdf-lib');
  await recordVersion(document, result instanceof PDFDocument ? result : writer, kind);
  const indexNow = new Map(writer.getPages().map(({ ref }, index) => [ref, index]));
  pagesMoved.emit({ document, newIndexes: pagesBefore.map(({ ref }) => indexNow.get(ref)) });
}

/** Answers whether the task succeeded; the status line then shows `message`, else the failure. */
async function reporting(task: (document: StudioDocument) => Promise<void>, message?: string): Promise<boolean> {
  const succeeded = await enqueueForCurrent(async (document) => {
    try {
      await task(document);
      if (message) st(message);
      return true;
    } catch (error) {
      reportError(error);
      return false;
    }
  });
  return succeeded === true;
}

async function changePages(document: StudioDocument, change: PdfChange, showPage = document.cur): Promise<void> {
  const before = document.bytes;
  try {
    await burnIn(document);
    await applyChange(document, change, 'pages');
    pagesReshaped.emit(document);
    document.cur = clamp(showPage, 0, document.n - 1);
  } finally {
    if (document.bytes !== before) await reloadDocument(document);
  }
}

/** The frame of every page operation. `showPage` becomes the current page only once the change has succeeded. */
export async function edit(change: PdfChange, message?: string, showPage?: number): Promise<boolean> {
  if (!currentDocument().bytes) {
    st(OPEN_A_PDF_FIRST);
    return false;
  }
  return reporting(async (document) => {
    await prepareBurnIn(document);
    await whileBusy(() => changePages(document, change, showPage));
  }, message);
}

/** As `edit`, for a change that turns `pages` into pictures. `plan` sees the document before its records are burnt in. */
export const editIntoPictures = (
  pages: readonly number[],
  plan: (document: StudioDocument) => Promise<PdfChange>,
  message: string,
): Promise<boolean> =>
  reporting(async (document) => {
    await prepareBurnIn(document, pages);
    await whileBusy(async () => changePages(document, await plan(document)));
  }, message);

/** The frame of every change of comments: pending records stay editable and the selections are kept. */
export const mutate = (change: PdfChange, message?: string): Promise<boolean> =>
  reporting(async (document) => {
    await applyChange(document, change, 'comments');
    await reloadDocument(document, true);
  }, message);

export const reload = (light = false): Promise<void> =>
  enqueueForCurrent((document) => reloadDocument(document, light));

async function travel(
  step: (document: StudioDocument) => HistoryStep | undefined,
  texts: { done: string; nothing: string },
): Promise<void> {
  if (!currentDocument().bytes) return st(texts.nothing);
  await reporting(async (document) => {
    if (document === currentDocument()) commitInlineEditor();
    const taken = step(document);
    if (!taken) return st(texts.nothing);
    if (taken.kind === 'pages') {
      pagesReplaced.emit(document);
      pagesReshaped.emit(document);
    }
    if (taken.kind !== 'comments') recordsReplaced.emit(document);
    if (taken.kind === 'records') return st(`${texts.done}: ${taken.label}`);
    // The thumbnails still show the other version; a page picked there would not be the one operated on.
    await whileBusy(() => reloadDocument(document));
    st(`${texts.done} page operation`);
  });
}

export const undo = (): Promise<void> => travel(stepBack, { done: 'Undone', nothing: 'Nothing to undo' });
export const redo = (): Promise<void> => travel(stepForward, { done: 'Redone', nothing: 'Nothing to redo' });
