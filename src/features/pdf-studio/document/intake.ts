import type { FileFilter, NativeFile } from '#bridge/native';
import { messageOf } from '#core/errors';
import { isCamName, isDxfName, isPdfName } from '#core/file-kinds';
import { counted } from '#core/text';
import { type IncomingFile, openIncomingFile } from '#platform/external-files';
import { isImageName } from '#platform/image-pdf';
import { native, readDroppedFile } from '#platform/native';
import { whileBusy } from '#ui/progress';
import { showCaveats, showToastNext } from '#ui/toast';
import { currentView, setView } from '#ui/views';
import { images, merge } from '../pages/assembling';
import { asPdf, drawingAsPdf } from './conversion';
import { openBytes, openDocument } from './open';
import { hasDocument } from './state';
import { reportError, reportFailure, st } from './status';

const PICTURES = ['png', 'jpg', 'jpeg', 'webp', 'bmp'];

const OPEN_FILTERS: readonly FileFilter[] = [
  { name: 'PDF, AutoCAD DXF & Images', extensions: ['pdf', 'dxf', ...PICTURES] },
  { name: 'PDF Documents', extensions: ['pdf'] },
  { name: 'AutoCAD DXF Drawings', extensions: ['dxf'] },
  { name: 'Images (Auto-Convert to PDF)', extensions: PICTURES },
];

const DRAWING_SHEET = {
  background: '#ffffff',
  lineWidth: 1,
  showGrid: false,
  canvasW: 2200,
  canvasH: 1600,
  padding: 48,
};

const openFile = ({ bytes, name, path }: NativeFile): Promise<void> => openBytes(bytes, name, path);

/** A file from the command line, a later launch or the recent list. */
export async function showAndOpen({ bytes, name, path, isBehind }: Omit<IncomingFile, 'slot'>): Promise<void> {
  const staysBehind = isBehind && hasDocument();
  if (!staysBehind) setView('edit');
  await openDocument({ bytes, name, path, isBehind: staysBehind });
}

async function openDrawing(file: NativeFile): Promise<void> {
  try {
    const pdf = await whileBusy(() => drawingAsPdf(file, DRAWING_SHEET));
    await openDocument({ ...pdf, path: file.path });
  } catch (error) {
    reportFailure(`Could not open DXF (${file.name}): ${messageOf(error)}`);
  }
}

export async function pickEditor(): Promise<void> {
  const title = 'Open PDF, AutoCAD DXF, or Image in Studio';
  const [file] = await native.openFiles({ title, multi: false, filters: OPEN_FILTERS });
  if (!file) return;
  if (isDxfName(file.name) && currentView() === 'edit') await openDrawing(file);
  else if (isDxfName(file.name) || isCamName(file.name)) await openIncomingFile({ ...file, slot: null });
  else await openFile(file);
}

const converted = (file: NativeFile) =>
  asPdf(file).catch((cause: unknown) => {
    throw new Error(`Could not read ${file.name}: ${messageOf(cause)}`, { cause });
  });

/**
 * In the empty studio the first file opens; onto an open document all of them are appended. The veil is up from the drop
 * on, so that they land in the document they were dropped on, and a save that follows has them.
 */
async function takeDocuments(files: readonly NativeFile[]): Promise<void> {
  if (!hasDocument()) return openFile(files[0]);
  const pdfs = await whileBusy(() => Promise.all(files.map(converted)));
  await merge(pdfs);
  showCaveats(pdfs.filter(({ caveat }) => caveat).map(({ name, caveat }) => `Added ${name}. ${caveat}`));
}

/** Pictures count only when no PDF or drawing came with them. */
export async function takeDroppedFiles(files: readonly NativeFile[]): Promise<void> {
  const documents = files.filter(({ name }) => isPdfName(name) || isDxfName(name));
  const pictures = files.filter(({ name }) => isImageName(name));
  const extraDocuments = hasDocument() ? 0 : documents.length - 1;
  const leftOut = documents.length > 0 ? extraDocuments + pictures.length : 0;
  try {
    if (documents.length > 0) await takeDocuments(documents);
    else if (pictures.length > 0) await images(pictures);
    else if (files.length > 0) st('Drop a PDF, a DXF drawing or an image here.');
  } catch (error) {
    reportError(error);
  }
  if (leftOut > 0) showToastNext(`Not opened: ${counted(leftOut, 'more file')}. Drop again to append.`);
}

export const editorDrop = async (dropped: readonly File[]): Promise<void> =>
  takeDroppedFiles(await whileBusy(() => Promise.all(dropped.map(readDroppedFile))));
