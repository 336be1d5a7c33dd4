import type { FileFilter, NativeFile } from '#bridge/native';
import { native, readDroppedFile } from '#platform/native';
import { asPdf } from './conversion';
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

export const openFile = ({ bytes, name, path }: NativeFile): Promise<void> => openBytes(bytes, name, path);

export async function pickEditor(): Promise<void> {
  const title = 'Open PDF, AutoCAD DXF, or Image in Studio';
  const [file] = await native.openFiles({ title, multi: false, filters: OPEN_FILTERS });
  if (file) await openFile(file);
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
