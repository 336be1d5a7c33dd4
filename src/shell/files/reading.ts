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

/** The full paths of the folder's regular files with a wanted name, in natural order, then those of its subfolders. */
export async function listFiles(folder: string, isWanted: (name: string) => boolean, levels = 0): Promise<string[]> {
  const names = (await readdir(folder)).sort(compareNatural);
  const entries = await Promise.all(
    names.map(async (name) => ({ name, path: join(folder, name), stats: await statOrNull(join(folder, name)) })),
  );
  const files = entries.filter(({ name, stats }) => stats?.isFile() && isWanted(name)).map(({ path }) => path);
  if (levels === 0) return files;
  const subfolders = entries.filter(({ stats }) => stats?.isDirectory());
  const listed = subfolders.map(({ path }) => listFiles(path, isWanted, levels - 1).catch(() => []));
  return [...files, ...(await Promise.all(listed)).flat()];
}
