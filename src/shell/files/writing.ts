import { randomBytes } from 'node:crypto';
import type { Stats } from 'node:fs';
import { access, constants, open, readlink, realpath, rename, rm } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { sameBytes } from '#core/bytes';
import { readRegularFile, statOrNull } from './reading';

const MOST_LINK_HOPS = 40;
const PERMISSION_BITS = 0o7777;

/** The end of a chain of links. Unlike `realpath`, it may be a file that does not exist yet. */
async function followLinks(path: string): Promise<string> {
  let current = path;
  for (let hop = 0; hop < MOST_LINK_HOPS; hop++) {
    const target = await readlink(current).catch(() => null);
    if (target === null) return current;
    current = resolve(await realpath(dirname(current)), target);
  }
  throw new Error(`${path} is a loop of links.`);
}

/** Creates a file and waits until it is on the disk. With `like`, it takes that file's mode and owner. */
export async function writeNewFile(path: string, bytes: Uint8Array, like: Stats | null = null): Promise<void> {
  const file = await open(path, 'wx', like ? like.mode & PERMISSION_BITS : undefined);
  try {
    await file.writeFile(bytes);
    if (like) {
      // Only root may give a file away, and some file systems know neither owners nor modes.
      await file.chown(like.uid, like.gid).catch(() => undefined);
      await file.chmod(like.mode & PERMISSION_BITS).catch(() => undefined);
    }
    await file.sync();
  } finally {
    await file.close();
  }
}

const REFUSALS = ['EACCES', 'EPERM', 'EROFS'];
const ABSENCES = ['ENOENT', 'ENOTDIR'];

const hasCode = (error: unknown, codes: readonly string[]): boolean =>
  error instanceof Error && 'code' in error && codes.includes(String(error.code));

const cannotWrite = (reason: string): Error => new Error(`${reason}. Use Save As to save elsewhere.`);

/** The system's message names the temporary file, which means nothing to the user. */
function folderProblem(error: unknown, folder: string): unknown {
  if (hasCode(error, REFUSALS)) return cannotWrite(`The folder ${folder} is read-only`);
  return hasCode(error, ABSENCES) ? cannotWrite(`There is no folder ${folder}`) : error;
}

/** Writes beside the file and renames, so that a kill or a full disk leaves the old content whole. */
export async function replaceFile(path: string, bytes: Uint8Array): Promise<void> {
  const target = await followLinks(path);
  const existing = await statOrNull(target);
  if (existing) {
    if (!existing.isFile()) throw new Error(`${path} is not a regular file.`);
    // A rename asks only the folder's permission, and would replace a file that was made read-only.
    await access(target, constants.W_OK).catch((error) => {
      throw hasCode(error, REFUSALS) ? cannotWrite(`${target} is read-only`) : error;
    });
  }
  const temporary = join(dirname(target), `.orvane-${randomBytes(6).toString('hex')}.tmp`);
  try {
    await writeNewFile(temporary, bytes, existing);
    await rename(temporary, target);
  } catch (error) {
    await rm(temporary, { force: true });
    throw folderProblem(error, dirname(target));
  }
}

/** Replaces only a file that ends in the same mark. Beside any other it gets a number. Answers where it was written. */
export async function saveBesideOthers(wanted: string, bytes: Uint8Array, mark: Uint8Array): Promise<string> {
  for (let number = 1; ; number++) {
    const path = number === 1 ? wanted : wanted.replace(/(\.[^.]+)?$/, `_${number}$1`);
    // Holds the name against a run at the same time.
    const isNew = await writeNewFile(path, mark).then(
      () => true,
      () => false,
    );
    const present = isNew ? null : await readRegularFile(path);
    if (present && !sameBytes(present.bytes.subarray(-mark.length), mark)) continue;
    try {
      await replaceFile(path, bytes);
      return path;
    } catch (error) {
      if (isNew) await rm(path, { force: true });
      throw error;
    }
  }
}
