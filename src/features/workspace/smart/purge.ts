import { fixed } from '#core/numbers';
import { CMP } from '#features/compare';
import { trimMemory } from '#features/dxf-studio';
import { globalMemoryBudget, qvTileManager } from '#platform/memory';
import { showToast, showToastIfIdle } from '#ui/toast';
import { activePage } from './active-page';
import { KIB } from './memory-figures';
import { updateMemoryHud } from './memory-indicator';

export interface PurgeResult {
  evictedPages: number;
  freedBytes: number;
}

let collectionPending = false;

/** A full collection stalls the page, and a purge is part of every load; so it waits for a quiet moment. */
function collectGarbageWhenIdle(): void {
  // Only the shell's browser exposes the collector.
  const collect: unknown = Reflect.get(globalThis, 'gc');
  if (typeof collect !== 'function' || collectionPending) return;
  collectionPending = true;
  requestIdleCallback(() => {
    collectionPending = false;
    collect();
  });
}

function evictPagesBut(page: number): number {
  const cache = CMP.analysisCache;
  if (!cache) return 0;
  cache.setPinnedKey(page);
  return cache.purgeUnpinned();
}

/** Lets go of everything that can be made again; of DXF Studio's history only what the memory budget cannot hold. */
function purge(announce: (notice: string, result: PurgeResult) => void): PurgeResult {
  const page = activePage();
  const bytesBefore = globalMemoryBudget.allocatedBytes;
  const evictedPages = evictPagesBut(page);
  trimMemory();
  globalMemoryBudget.drainSlabPool();
  qvTileManager.clear();
  collectGarbageWhenIdle();

  const freedBytes = Math.max(0, bytesBefore - globalMemoryBudget.allocatedBytes);
  updateMemoryHud();
  const result = { evictedPages, freedBytes };
  announce(
    `Smart Memory Purge: Evicted ${evictedPages} unpinned page(s), freed ${fixed(freedBytes / KIB, 1)} KB (Active page #${page} pinned).`,
    result,
  );
  return result;
}

export const smartPurgeMemory = (): PurgeResult => purge((notice) => showToast(notice));

/** Nobody asked for this one, and the load that it is part of may just have reported a problem. */
export const purgeWithRenderCache = (): PurgeResult =>
  purge((notice, { evictedPages, freedBytes }) => evictedPages + freedBytes > 0 && showToastIfIdle(notice));
