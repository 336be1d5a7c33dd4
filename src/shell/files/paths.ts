import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { FileFilter } from '#bridge/native';
import { baseName, extensionOf } from '#core/file-names';

/** An absolute, normalised path. File managers may pass a file: address in place of one. */
export const cleanPath = (path: string, folder = process.cwd()): string =>
  resolve(folder, path.startsWith('file://') ? fileURLToPath(path) : path);

/** Where a file of this name goes in the folder. Names come from documents, so any folders in one are dropped. */
export function pathInside(folder: string, name: string): string {
  const ownName = baseName(name);
  if (['', '.', '..'].includes(ownName)) throw new Error(`"${name}" is not a file name.`);
  return join(folder, ownName);
}

/** Completes a path typed without an extension, from the suggested name or else the first filter. */
export function withExtension(path: string, suggestedName: string, filters: readonly FileFilter[]): string {
  if (extensionOf(path)) return path;
  const extension = extensionOf(suggestedName) || filters[0]?.extensions[0];
  return extension && extension !== '*' ? `${path}.${extension}` : path;
}
