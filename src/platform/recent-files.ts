import * as v from 'valibot';
import type { Slot } from '#bridge/native';
import { readStoredJson, writeStoredJson } from './storage';

const STORAGE_KEY = 'recent';
const MOST_ENTRIES = 8;

const RecentEntrySchema = v.object({
  name: v.string(),
  path: v.string(),
  slot: v.nullish(v.picklist(['A', 'B'])),
  at: v.number(),
});

export type RecentEntry = v.InferOutput<typeof RecentEntrySchema>;

/** Newest first. */
export const recentFiles = (): RecentEntry[] => readStoredJson(STORAGE_KEY, v.array(RecentEntrySchema)) ?? [];

/** A file without a path cannot be opened again and is not listed. */
export function addRecent(name: string, path: string | null | undefined, slot?: Slot): void {
  if (!path) return;
  const others = recentFiles().filter((entry) => entry.path !== path);
  writeStoredJson(STORAGE_KEY, [{ name, path, slot, at: Date.now() }, ...others].slice(0, MOST_ENTRIES));
}

export const clearRecent = (): void => writeStoredJson(STORAGE_KEY, []);
