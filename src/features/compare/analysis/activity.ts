import { CMP, hasPair, pageCount } from '../state';

export interface ComparisonOutcome {
  /** Both slots hold a document. */
  paired: boolean;
  pageCount: number;
  /** The pages that were compared whole, in order. A long document is not scanned unless someone asks. */
  compared: number[];
  failed: { page: number; problem: string }[];
  /** The notices of the files that could not be opened and whose slots have not been loaded since. */
  loadErrors: string[];
}

const running = new Set<Promise<unknown>>();

/** By slot. */
export const loadErrors = new Map<string, string>();

/** Makes `comparisonSettled` wait for this work as well. */
export function tracked<T>(work: Promise<T>): Promise<T> {
  const forget = () => running.delete(work);
  running.add(work);
  work.then(forget, forget);
  return work;
}

/** Settles once no load, comparison, scan or delayed re-run is left. */
export async function comparisonSettled(): Promise<ComparisonOutcome> {
  while (running.size > 0) await Promise.allSettled(running);
  const results = [...CMP.scans.values()].sort((a, b) => a.n - b.n);
  return {
    paired: hasPair(),
    pageCount: pageCount(),
    compared: results.filter(({ problem }) => problem === null).map(({ n }) => n),
    failed: results.flatMap(({ n, problem }) => (problem === null ? [] : [{ page: n, problem }])),
    loadErrors: [...loadErrors.values()],
  };
}
