import { native } from '#platform/native';
import type { StudioDocument } from './state';

/** Each document's file as last seen, by its modification time. */
const seen = new WeakMap<StudioDocument, number>();

/** Those whose file has held another version since they were last read or written. */
const overtaken = new WeakSet<StudioDocument>();

export const timeOnDisk = async (path: string | null | undefined): Promise<number> => (path ? native.mtime(path) : 0);

/** After opening, as it was when the file was read, and after saving, so that the studio's own writes are never reported. */
export async function noteFileTime(document: StudioDocument, time = timeOnDisk(document.path)): Promise<void> {
  seen.set(document, await time);
  overtaken.delete(document);
}

/** True once for each change that another program makes to the document's file. */
export async function hasChangedOnDisk(document: StudioDocument): Promise<boolean> {
  const before = seen.get(document) ?? 0;
  const now = await timeOnDisk(document.path);
  if (now <= before) return false;
  seen.set(document, now);
  if (before > 0) overtaken.add(document);
  return before > 0;
}

/** Whether saving the document would destroy what somebody else has saved. */
export async function isOvertakenOnDisk(document: StudioDocument): Promise<boolean> {
  await hasChangedOnDisk(document);
  return overtaken.has(document);
}
