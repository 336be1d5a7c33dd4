import type { PDFDocument } from '@cantoo/pdf-lib';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { clamp } from '#core/geometry';
import { confirmGuarded } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { lossesOnBurnIn } from '../commit/losses';
import { blankMovedCards } from '../view/thumbnail-painter';
import { rebuildThumbnails } from '../view/thumbnails';
import { offerEditableCopy } from './editable-copy';
import { pagesReplaced, pagesReshaped, recordsReplaced } from './events';
import { type HistoryStep, pushVersion, stepBack, stepForward } from './history';
import { commitInlineEditor, editsFinished } from './inline-editor';
import { adoptRenderer, reloadDocument, rendererOf } from './reload';
import { destroyRenderer } from './renderer-life';
import { openWithAllComments } from './shown-comments';
import { countPending, currentDocument, isCalibrated, type StudioDocument } from './state';
import { CANCELLED, OPEN_A_PDF_FIRST, reportError, st } from './status';
import { isOpen } from './tabs';
import { enqueue, enqueueVeiled } from './task-queue';
import { finishWork, whileChanging } from './unfinished-work';
import { factsOf, isKnownEncrypted, loadWriter, saveWriter } from './writer';

/** Changes the writer's document. It may answer a new one to take its place, or by how much all drawings in it grew. */
export type PdfChange = (writer: PDFDocument, document: StudioDocument) => unknown;

/** Queues a task for the document now on screen. It is dropped when that tab is closed before its turn. */
export function enqueueForCurrent<T>(
  task: (document: StudioDocument) => Promise<T>,
  queue = enqueueVeiled,
): Promise<T | undefined> {
  const document = currentDocument();
  return queue(async () => (isOpen(document) ? task(document) : undefined));
}

/** The document's present version. Refuses a protected one, and offers an editable copy of it. */
export async function writerFor(document: StudioDocument): Promise<PDFDocument> {
  const { bytes } = document;
  if (!bytes) throw new Error(OPEN_A_PDF_FIRST);
  if (!isKnownEncrypted(bytes)) return loadWriter(bytes, (await rendererOf(document, bytes)).numPages);
  void offerEditableCopy({ again: true });
  throw new Error('This PDF is protected against changes. Work on an editable copy instead.');
}

interface Change {
  result: PDFDocument;
  /** Where each page of the version before stands now, if it is still there. */
  newIndexes: (number | undefined)[];
  growth: number;
}

async function applyChange(document: StudioDocument, writer: PDFDocument, change: PdfChange): Promise<Change> {
  const pagesBefore = [...writer.getPages()];
  const result = await change(writer, document);
  const { PDFDocument } = await import('@cantoo/pdf-lib');
  const indexNow = new Map(writer.getPages().map(({ ref }, index) => [ref, index]));
  return {
    result: result instanceof PDFDocument ? result : writer,
    newIndexes: pagesBefore.map(({ ref }) => indexNow.get(ref)),
    growth: typeof result === 'number' ? result : 1,
  };
}

/** The new bytes are opened before they count, so a version that cannot be shown never replaces a sound one. */
async function openVersion(writer: PDFDocument) {
  const bytes = await saveWriter(writer);
  return { bytes, renderer: await openWithAllComments(bytes) };
}

/** The present version with the pending records drawn into its pages. */
async function drawnWriter(document: StudioDocument): Promise<PDFDocument> {
  const writer = await writerFor(document);
  const { bytes, ann, meas, calPtsPerInch } = document;
  if (!bytes || countPending(document) === 0) return writer;
  const { drawRecords } = await import('../commit/burn-in');
  await drawRecords({ writer, renderer: await rendererOf(document, bytes), ann, meas, calPtsPerInch });
  return writer;
}

/** What the document becomes: its pending records drawn into the pages, and whatever else was planned. */
interface NextVersion {
  bytes: Uint8Array;
  renderer: PDFDocumentProxy;
  changed?: Change;
}

/** `plan` sees the document before its records are drawn. */
async function nextVersion(
  document: StudioDocument,
  plan?: (document: StudioDocument) => Promise<PdfChange>,
): Promise<NextVersion> {
  const { ann, meas } = document;
  const isDrawing = countPending(document) > 0;
  const change = await plan?.(document);
  const drawn = await drawnWriter(document);
  // What was drawn becomes readable for a change only once it is written.
  const writer = isDrawing && change ? await loadWriter(await saveWriter(drawn), document.n) : drawn;
  const changed = change && (await applyChange(document, writer, change));
  const { bytes, renderer } = await openVersion(changed?.result ?? writer);
  if (document.ann === ann && document.meas === meas) return { bytes, renderer, changed };
  // A markup was changed meanwhile. The file must get what the screen shows, and get it once.
  destroyRenderer(renderer);
  return nextVersion(document, plan);
}

function adoptVersion(document: StudioDocument, { bytes, renderer, changed }: NextVersion): void {
  pushVersion(document, bytes, changed ? 'pages' : 'drawing');
  adoptRenderer(document, renderer, bytes);
  Object.assign(document, { ann: {}, meas: {}, sel: null });
  if (changed && isCalibrated(document)) document.calPtsPerInch *= changed.growth;
  pagesReplaced.emit(document);
  if (changed) {
    if (changed.newIndexes[document.cur] !== document.cur) document.rearrangements++;
    pagesReshaped.emit(document);
    blankMovedCards(document, changed.newIndexes);
  }
  recordsReplaced.emit(document);
}

/** The drawing of the pending records and the planned change are one undo step, and a failure leaves everything as it was. */
async function changePages(document: StudioDocument, plan?: (document: StudioDocument) => Promise<PdfChange>) {
  adoptVersion(document, await nextVersion(document, plan));
}

/** Ends the typing and the drawing, and throws a cancellation when the user would rather not lose what burning in would. */
async function prepareBurnIn(document: StudioDocument, flattened: readonly number[] = []): Promise<void> {
  if (document === currentDocument()) commitInlineEditor();
  await whileBusy(editsFinished);
  finishWork(document);
  const { bytes } = document;
  if (!bytes || (countPending(document) === 0 && flattened.length === 0)) return;
  const losses = await whileBusy(async () => {
    const { overprints } = await factsOf(bytes);
    return lossesOnBurnIn(document, { renderer: await rendererOf(document, bytes), overprints, flattened });
  });
  if (losses.length === 0) return;
  const agreed = await confirmGuarded('The file will differ from the screen', losses.join('\n\n'), 'Continue anyway');
  if (!agreed) throw new DOMException(CANCELLED, 'AbortError');
}

async function commitNow(document: StudioDocument): Promise<void> {
  await prepareBurnIn(document);
  if (countPending(document) === 0) return;
  await whileBusy(async () => {
    await changePages(document);
    await reloadDocument(document);
  });
}

/**
 * Has `write` put the document into a file, for a task that already has its turn in the queue. Markups go into the file,
 * and into the pages here once `write` answers that they are in it. Answers what was written.
 */
export async function writeDrawn(
  document: StudioDocument,
  write: (bytes: Uint8Array) => Promise<boolean>,
): Promise<Uint8Array | null> {
  await prepareBurnIn(document);
  if (countPending(document) === 0) return document.bytes && (await write(document.bytes)) ? document.bytes : null;
  return whileBusy(async () => {
    const version = await nextVersion(document);
    let isWritten = false;
    try {
      isWritten = await write(version.bytes);
    } finally {
      if (!isWritten) destroyRenderer(version.renderer);
    }
    if (!isWritten) return null;
    adoptVersion(document, version);
    await reloadDocument(document);
    return version.bytes;
  });
}

/** Draws the pending markups and measurements into the pages, as one undo step. A failure reaches the caller. */
export const commit = (): Promise<void> => enqueueForCurrent(commitNow);

/** Answers whether the task succeeded; the status line then shows `message`, else the failure. */
async function reporting(
  task: (document: StudioDocument) => Promise<void>,
  message?: string,
  queue = enqueueVeiled,
): Promise<boolean> {
  const succeeded = await enqueueForCurrent(async (document) => {
    try {
      await task(document);
      if (message) st(message);
      return true;
    } catch (error) {
      reportError(error);
      return false;
    }
  }, queue);
  return succeeded === true;
}

const changing: typeof reporting = (...task) => whileChanging(currentDocument(), () => reporting(...task));

interface PageOperation {
  plan(document: StudioDocument): Promise<PdfChange>;
  message?: string;
  /** Those that become pictures. */
  flattened?: readonly number[];
  /** Becomes the current page only once the change has succeeded. */
  showPage?: number;
}

const operate = ({ plan, message, flattened, showPage }: PageOperation): Promise<boolean> =>
  changing(async (document) => {
    await prepareBurnIn(document, flattened);
    await whileBusy(async () => {
      await changePages(document, plan);
      document.cur = clamp(showPage ?? document.cur, 0, document.n - 1);
      await reloadDocument(document);
    });
  }, message);

/** The frame of every page operation. */
export async function edit(change: PdfChange, message?: string, showPage?: number): Promise<boolean> {
  if (currentDocument().bytes) return operate({ plan: async () => change, message, showPage });
  st(OPEN_A_PDF_FIRST);
  return false;
}

/** As `edit`, for a change that turns `pages` into pictures. `plan` sees the document before its records are burnt in. */
export const editIntoPictures = (
  pages: readonly number[],
  plan: PageOperation['plan'],
  message: string,
): Promise<boolean> => operate({ plan, message, flattened: pages });

/** The frame of every change of comments: pending records stay editable and the selections are kept. */
export function mutate(change: PdfChange, message?: string): Promise<boolean> {
  const askedAt = performance.now();
  return changing(
    async (document) => {
      const { result } = await applyChange(document, await writerFor(document), change);
      const { bytes, renderer } = await openVersion(result);
      pushVersion(document, bytes, 'comments', askedAt);
      adoptRenderer(document, renderer, bytes);
      await reloadDocument(document, true);
    },
    message,
    enqueue,
  );
}

export const reload = (light = false): Promise<void> =>
  enqueueForCurrent((document) => reloadDocument(document, light));

/** Such a step leaves the pages as they are, so the user goes on working on them, as while a comment is written. */
async function showOtherComments(document: StudioDocument): Promise<void> {
  Object.assign(document, { sel: null, selC: null });
  await reloadDocument(document, true);
  if (document === currentDocument()) rebuildThumbnails();
}

async function travel(
  step: (document: StudioDocument) => HistoryStep[],
  texts: { done: string; nothing: string },
): Promise<void> {
  if (!currentDocument().bytes) return st(texts.nothing);
  await reporting(async (document) => {
    if (document === currentDocument()) commitInlineEditor();
    // Without the veil, which would take the click on the next value.
    await editsFinished();
    const taken = step(document);
    const action = taken.at(-1);
    if (!action) return st(texts.nothing);
    if (taken.some(({ bytes, work }) => bytes && work)) {
      document.rearrangements++;
      pagesReplaced.emit(document);
      pagesReshaped.emit(document);
      blankMovedCards(document);
    }
    const changesRecords = taken.some(({ work }) => work);
    if (changesRecords) recordsReplaced.emit(document);
    // The thumbnails still show the other version; a page picked there would not be the one operated on.
    if (changesRecords && taken.some(({ bytes }) => bytes)) await whileBusy(() => reloadDocument(document));
    if (!changesRecords) await showOtherComments(document);
    if (action.isDrawing) st('The saved markups can be edited again');
    else st(action.bytes ? `${texts.done} page operation` : `${texts.done}: ${action.label}`);
  });
}

export const undo = (): Promise<void> => travel(stepBack, { done: 'Undone', nothing: 'Nothing to undo' });
export const redo = (): Promise<void> => travel(stepForward, { done: 'Redone', nothing: 'Nothing to redo' });
