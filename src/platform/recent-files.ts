import * as v from 'valibot';
import type { Slot } from '#core/slots';
import { native } from './native';
import { readStoredJson, writeStoredJson } from './storage';

const STORAGE_KEY = 'recent';
export const MOST_RECENT_FILES = 8;
const MOST_COPIES = 6;
const LARGEST_COPY = 4 * 1024 * 1024;
const SAMPLE_PREFIX = 'Sample_';

const RecentEntrySchema = v.object({
  name: v.string(),
  path: v.string(),
  /** The other files of a set that was opened as one, such as the layers of a board. */
  morePaths: v.optional(v.array(v.string())),
  slot: v.nullish(v.picklist(['A', 'B'])),
  at: v.number(),
});

export type RecentEntry = v.InferOutput<typeof RecentEntrySchema>;

/** The content of files that have no path, by name and oldest first. It lasts for this run. */
const copies = new Map<string, Uint8Array>();

const store = (entries: readonly RecentEntry[]): void => writeStoredJson(STORAGE_KEY, entries);

/** Newest first, and only those that there is a way to open again. */
export function recentFiles(): RecentEntry[] {
  const stored = readStoredJson(STORAGE_KEY, v.array(RecentEntrySchema)) ?? [];
  return stored.filter(({ name, path }) => path || copies.has(name));
}

function keepCopy(name: string, bytes: Uint8Array | undefined): void {
  copies.delete(name);
  if (bytes && bytes.length <= LARGEST_COPY) copies.set(name, bytes.slice());
  for (const oldest of [...copies.keys()].slice(0, -MOST_COPIES)) copies.delete(oldest);
}

function putFirst(newest: Omit<RecentEntry, 'at'>): void {
  const { name, path } = newest;
  const others = recentFiles().filter((entry) => (path ? entry.path !== path : entry.path || entry.name !== name));
  store([{ ...newest, at: Date.now() }, ...others].slice(0, MOST_RECENT_FILES));
}

/** `slot` is the side of the comparison that the file went to; `bytes` are kept only for a file without a path. */
export function addRecent(name: string, path?: string | null, slot?: Slot | null, bytes?: Uint8Array): void {
  if (!name || (!path && name.startsWith(SAMPLE_PREFIX))) return;
  if (!path) keepCopy(name, bytes);
  if (!path && !copies.has(name)) return;
  putFirst({ name, path: path ?? '', slot });
}

export function addRecentSet(name: string, [path, ...morePaths]: readonly string[], slot: Slot): void {
  putFirst({ name, path, morePaths, slot });
}

/** Nothing when the file has gone. */
export async function readRecent({ name, path }: RecentEntry): Promise<Uint8Array | undefined> {
  return path ? (await native.readFile(path))?.bytes : copies.get(name)?.slice();
}

export function clearRecent(): void {
  copies.clear();
  store([]);
}
