/**
 * A result speaks only for the files, settings and alignment that it was computed from. It carries them as its basis,
 * and is held against the present ones here, so whoever changes one of them need not think of the results.
 */
import { outdatedSession } from '../slots/sessions';
import { CMP } from '../state';
import { comparisonSettled } from './activity';
import { presentKeys } from './job';
import type { PageResult } from './results';
import { unlessCalledOff } from './scan';
import { isRefreshRequested, refresh, requestRefresh } from './show';

function matchPresentJobs(results: readonly PageResult[]): boolean {
  const keyOf = presentKeys();
  return results.every(({ n, basis }) => basis === keyOf(n));
}

/** Has the pages compared again when a result no longer holds. */
export function followChanges(): void {
  if (!isRefreshRequested() && !matchPresentJobs([...CMP.scans.values()])) requestRefresh();
}

/** Whether the results hold, and were made from pages that show their sources as these are now. */
const areUpToDate = (results: readonly PageResult[]): boolean => !outdatedSession() && matchPresentJobs(results);

export function requireUpToDate(results: readonly PageResult[]): void {
  if (!areUpToDate(results)) throw new Error('The comparison is not up to date.');
}

/** The page on screen stays there while it is compared again. */
const knownResults = (): PageResult[] => [...CMP.scans.values(), ...(CMP.cur ? [CMP.cur] : [])];

/** Comes before anything about the comparison is written to a file. Once it settles, every known result holds. */
export async function bringUpToDate(): Promise<void> {
  if (areUpToDate(knownResults())) return;
  await unlessCalledOff(async (signal) => {
    await comparisonSettled();
    signal.throwIfAborted();
    await outdatedSession()?.redraw();
    if (!matchPresentJobs(knownResults())) await refresh();
    requireUpToDate(knownResults());
  });
}
