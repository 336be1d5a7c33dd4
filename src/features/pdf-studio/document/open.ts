import { messageOf } from '#core/errors';
import { POINTS_PER_INCH } from '#core/numbers';
import { openPdf } from '#platform/pdf-renderer';
import { addRecent } from '#platform/recent-files';
import { inputPause } from '#ui/held-input';
import { isAnswerAwaited } from '#ui/modal';
import { whileBusy } from '#ui/progress';
import { showEncryptedPdfNotice } from '#ui/protected-pdf';
import { showToastWithCaveat } from '#ui/toast';
import { asPdf } from './conversion';
import { documentOpened, studioChanged } from './events';
import { noteFileTime, timeOnDisk } from './file-times';
import { commitInlineEditor } from './inline-editor';
import { adoptRenderer } from './reload';
import { createDocument, currentDocument, DEFAULT_DOCUMENT_NAME, type PendingWork, type StudioDocument } from './state';
import { reportFailure, st } from './status';
import { addTab, addTabBehind, hasUnsavedWork } from './tabs';
import { enqueueVeiled } from './task-queue';

interface OpenRequest {
  bytes: Uint8Array;
  name: string;
  path?: string | null;
  /** What the file held and the PDF does not show. */
  caveat?: string;
  /** The tab to take over, in place of a new one. */
  replaces?: StudioDocument;
  /** An earlier copy, whose tab is taken over unless the user has made it a document of its own by then. */
  updates?: StudioDocument;
  /** It takes a tab, and the one on screen stays. */
  isBehind?: boolean;
  /** The document exists nowhere on disk in this form, so it counts as unsaved from the start. */
  unsaved?: boolean;
  /** The scale of the drawing that the PDF was made from. */
  calPtsPerInch?: number;
  /** Work that goes on in the opened document. */
  carried?: PendingWork;
  /** When the file was read that the bytes come from, if it was not now. */
  readAt?: number;
}

let openingNewTab = false;

/** The tab bar shows a placeholder meanwhile. */
export const isOpeningNewTab = (): boolean => openingNewTab;

function explainFailure(name: string, error: unknown): void {
  const message = messageOf(error);
  const locked = (error instanceof Error && error.name === 'PasswordException') || /password|encrypt/i.test(message);
  if (locked) st(showEncryptedPdfNotice(name));
  else reportFailure(`Could not open ${name}: ${message || 'invalid or encrypted PDF'}`);
}

const isMereCopy = (document: StudioDocument): boolean => document.path === null && !hasUnsavedWork(document);

/** The document is made ready off screen, so a failure leaves every tab as it was. */
async function load(request: OpenRequest, fileTime: Promise<number>): Promise<StudioDocument | undefined> {
  const path = request.path || null;
  let name = request.name || DEFAULT_DOCUMENT_NAME;
  try {
    const pdf = await asPdf({ name, bytes: request.bytes }, path);
    name = pdf.name;
    const savedBytes = request.unsaved ? null : pdf.bytes;
    const calPtsPerInch = pdf.calPtsPerInch ?? request.calPtsPerInch ?? POINTS_PER_INCH;
    const document = createDocument({ bytes: pdf.bytes, savedBytes, name, path, calPtsPerInch, ...request.carried });
    adoptRenderer(document, await openPdf(pdf.bytes, { fileName: name }), pdf.bytes);
    await noteFileTime(document, fileTime);
    // What is being answered concerns the document that is still on screen.
    if (isAnswerAwaited()) await inputPause();
    openingNewTab = false;
    const { replaces, updates, isBehind } = request;
    const report = isBehind ? `Opened ${name} in another tab` : `Opened ${name}`;
    if (isBehind) addTabBehind(document);
    else await addTab(document, replaces ?? (updates && isMereCopy(updates) ? updates : undefined));
    st(report);
    const caveat = request.caveat || pdf.caveat;
    if (caveat) showToastWithCaveat(report, caveat);
    addRecent(name, path, null, pdf.bytes);
    documentOpened.emit(document);
    return document;
  } catch (error) {
    explainFailure(name, error);
    return undefined;
  }
}

/** Answers the opened document; a failure is reported here. */
export function openDocument(request: OpenRequest): Promise<StudioDocument | undefined> {
  // While the request waits for its turn, or a large file is read, the file may be written again.
  const fileTime = request.readAt === undefined ? timeOnDisk(request.path) : Promise.resolve(request.readAt);
  // Now, rather than once the file is there: a text that is begun in it meanwhile would be cut short.
  if (!request.isBehind) commitInlineEditor();
  return enqueueVeiled(async () => {
    openingNewTab = !request.replaces;
    studioChanged.emit();
    const document = await whileBusy(() => load(request, fileTime));
    openingNewTab = false;
    studioChanged.emit();
    return document;
  });
}

/** The way in for every file: PDFs, DXF drawings and pictures. The caller keeps its own array. */
export async function openBytes(
  bytes: Uint8Array | ArrayBuffer,
  name = '',
  path?: string | null,
  keepTab = false,
): Promise<void> {
  await openDocument({ bytes: new Uint8Array(bytes), name, path, replaces: keepTab ? currentDocument() : undefined });
}
