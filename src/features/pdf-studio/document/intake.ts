import type { FileFilter, NativeFile } from '#bridge/native';
import { isCamName } from '#core/file-kinds';
import { openIncomingFile } from '#platform/external-files';
import { native, readDroppedFile } from '#platform/native';
import { currentView, setView } from '#ui/views';
import { asPdf, isDxfName } from './conversion';
import { openBytes } from './open';
import { services } from './services';
import { hasDocument } from './state';
import { reportError } from './status';

const PICTURES = ['png', 'jpg', 'jpeg', 'webp', 'bmp'];

const OPEN_FILTERS: readonly FileFilter[] = [
  { name: 'PDF, AutoCAD DXF & Images', extensions: ['pdf', 'dxf', ...PICTURES] },
  { name: 'PDF Documents', extensions: ['pdf'] },
  { name: 'AutoCAD DXF Drawings', extensions: ['dxf'] },
  { name: 'Images (Auto-Convert to PDF)', extensions: PICTURES },
];

const openFile = ({ bytes, name, path }: NativeFile): Promise<void> => openBytes(bytes, name, path);

/** A file from the command line, a later launch or the recent list. */
export function showAndOpen(file: NativeFile): Promise<void> {
  setView('edit');
  return openFile(file);
}

export async function pickEditor(): Promise<void> {
  const title = 'Open PDF, AutoCAD DXF, or Image in Studio';
  const [file] = await native.openFiles({ title, multi: false, filters: OPEN_FILTERS });
  if (!file) return;
  const isForCompare = isCamName(file.name) || (isDxfName(file.name) && currentView() !== 'edit');
  await (isForCompare ? openIncomingFile({ ...file, slot: null }) : openFile(file));
}

/** In the empty studio the first file opens; onto an open document all of them are appended. */
export async function editorDrop(dropped: readonly File[]): Promise<void> {
  if (dropped.length === 0) return;
  try {
    if (!hasDocument()) return await openFile(await readDroppedFile(dropped[0]));
    const files = await Promise.all(dropped.map(readDroppedFile));
    await services.merge?.(await Promise.all(files.map((file) => asPdf(file))));
  } catch (error) {
    reportError(error);
  }
}
