import { native } from '#platform/native';
import type { StudioDocument } from './state';

/** Each document's file as last seen, by its modification time. */
const seen = new WeakMap<StudioDocument, number>();

/** Those whose file has held another version since they were last read or written. */
const overtaken = new WeakSet<StudioDocument>();

const timeOnDisk = async ({ path }: StudioDocument): Promise<number> => (path ? native.mtime(path) : 0);

/** After opening and after saving, so that the studio's own writes are never reported. */
export async function noteFileTime(document: StudioDocument): Promise<void> {
  seen.set(document, await timeOnDisk(document));
  overtaken.delete(document);
}

/** True once for each change that another program makes to the document's file. */
export async function hasChangedOnDisk(document: StudioDocument): Promise<boolean> {
  const before = seen.get(document) ?? 0;
  const now = await timeOnDisk(document);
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
