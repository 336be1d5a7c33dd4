/** A slot can show more than the file that it is named after: a drawing that was edited since, or pages not yet saved. */
import type { NativeFile } from '#bridge/native';
import { sameBytes } from '#core/bytes';
import { createRegistry } from '#core/events';
import { isImageName, isPdfName } from '#core/file-kinds';
import { SLOTS, type Slot } from '#core/slots';
import { hasPdfSignature } from '#platform/image-pdf';
import { native } from '#platform/native';
import { compareChanged } from '../events';
import { CMP } from '../state';

/** Whoever lets the user compare what they are editing joins here. */
export const unsavedSourceTests = createRegistry<(slot: Slot) => boolean>();

/** By what was read of each file: when that file had been changed last. */
const timesWhenRead = new WeakMap<Uint8Array, Promise<number>>();

/** Contents whose file has been changed since, by whatever program. */
const overtaken = new WeakSet<Uint8Array>();

/** Comes before the file is opened, which takes seconds in which another program may write it again. */
export function noteFileTime({ path, bytes }: NativeFile): void {
  if (path && !timesWhenRead.has(bytes)) timesWhenRead.set(bytes, native.mtime(path));
}

async function holds(path: string, bytes: Uint8Array): Promise<boolean> {
  const file = await native.readFile(path).catch(() => null);
  return file !== null && sameBytes(file.bytes, bytes);
}

async function checkFile(slot: Slot): Promise<void> {
  const [path, bytes] = [CMP.paths[slot], CMP.rawBytes[slot]];
  // The pages that are drawn of a board or a picture are no copy of the file that they are named after.
  if (!path || !bytes || !(hasPdfSignature(bytes) ? isPdfName(path) : isImageName(path))) return;
  const time = await native.mtime(path);
  // A file that is gone tells nothing new.
  if (time === 0) return;
  const isAsRead = time === (await timesWhenRead.get(bytes)) || (await holds(path, bytes));
  if (isAsRead) overtaken.delete(bytes);
  else overtaken.add(bytes);
}

/** Comes before a report is written, which speaks for the files as they are on disk. */
export const checkSourceFiles = (): Promise<unknown> => Promise.all(SLOTS.map(checkFile));

export const showsUnsavedWork = (slot: Slot): boolean =>
  CMP[slot] !== null && unsavedSourceTests.all().some((test) => test(slot));

function isUnsavedSource(slot: Slot): boolean {
  const bytes = CMP.rawBytes[slot];
  return (CMP[slot] !== null && bytes !== null && overtaken.has(bytes)) || showsUnsavedWork(slot);
}

/** For every report: it speaks for files, and these are not what was compared. */
export const describeUnsavedSources = (): string[] =>
  SLOTS.filter(isUnsavedSource).map((slot) => `Rev ${slot} is not what is saved in ${CMP.names[slot]}.`);

/** What the slot shows has been written to this file, which is what a report now has to name. */
export function nameSourceFile(slot: Slot, name: string, path: string): void {
  CMP.names[slot] = name;
  CMP.paths[slot] = path;
  compareChanged.emit();
}
