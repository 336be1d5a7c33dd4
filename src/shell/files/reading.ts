import { constants, open, readdir, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { NativeFile } from '#bridge/native';
import { compareNatural } from '#core/text';
import { cleanPath } from './paths';

/** Null for anything but a readable regular file: a device or a pipe could be read for ever. */
export async function readRegularFile(given: string): Promise<NativeFile | null> {
  try {
    const path = cleanPath(given);
    // Opening a pipe would otherwise wait for its writer.
    const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
    try {
      if (!(await file.stat()).isFile()) return null;
      const content = await file.readFile();
      return { name: basename(path), path, bytes: new Uint8Array(content.buffer, content.byteOffset, content.length) };
    } finally {
      await file.close();
    }
  } catch {
    return null;
  }
}

export const statOrNull = (path: string) => stat(path).catch(() => null);

/** Milliseconds since 1970; 0 when the file cannot be read. */
export const modifiedAt = async (path: string): Promise<number> => (await statOrNull(cleanPath(path)))?.mtimeMs ?? 0;

/** The full paths of the folder's regular files with a wanted name, in natural order. */
export async function listFiles(folder: string, isWanted: (name: string) => boolean): Promise<string[]> {
  const names = (await readdir(folder)).filter(isWanted).sort(compareNatural);
  const paths = names.map((name) => join(folder, name));
  const stats = await Promise.all(paths.map(statOrNull));
  return paths.filter((_, index) => stats[index]?.isFile());
}
