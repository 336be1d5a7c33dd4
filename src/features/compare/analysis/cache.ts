import { isCancellation } from '#core/errors';
import type { Slot } from '#core/slots';
import { BoundedLruCache, globalMemoryBudget, qvTileManager } from '#platform/memory';
import { discardPixels } from '#platform/pixel-diff';
import type { Trial } from '../alignment/pose';
import { renderCacheCleared } from '../events';
import { CMP } from '../state';
import { previewPage, runAnalysis } from './analyse';
import { drawPair } from './draw-pair';
import { presentJob } from './job';
import type { DrawnPair, PageAnalysis, PageResult, SlotPreview } from './results';
import { layOutSheet } from './sheet-layout';

const MAX_ENTRIES = 24;
const SHARE_OF_BUDGET = 0.75;

interface Run {
  key: string;
  result: Promise<PageAnalysis>;
  stop: AbortController;
}

/** By page. A request under other settings calls the page's running analysis off. */
const runs = new Map<number, Run>();
let previewStop: AbortController | undefined;

/** By page. Only a page's latest analysis is kept, so that a series of nudges cannot fill the memory. */
const cachedKeys = new Map<number, string>();

/** The pages whose pixels somebody is reading, once for each reader. */
const lentPages: number[] = [];

const isInUse = (analysis: PageAnalysis): boolean => analysis === CMP.cur || lentPages.includes(analysis.n);

const isPinned = (analysis: PageAnalysis): boolean => analysis.n === CMP.n || isInUse(analysis);

const bytesOf = ({ A, B, classes }: PageAnalysis): number => A.data.length + B.data.length + classes.length;

const MAX_BYTES = globalMemoryBudget.budgetBytes * SHARE_OF_BUDGET;

function cache(): BoundedLruCache<PageAnalysis> {
  CMP.analysisCache ??= new BoundedLruCache<PageAnalysis>({
    maxEntries: MAX_ENTRIES,
    maxBytes: MAX_BYTES,
    sizeOf: bytesOf,
    isPinned,
    onEvict(analysis) {
      if (!isInUse(analysis)) discardPixels(analysis);
    },
  });
  return CMP.analysisCache;
}

function store(key: string, analysis: PageAnalysis): PageAnalysis {
  const superseded = cachedKeys.get(analysis.n);
  if (superseded) cache().delete(superseded);
  cachedKeys.set(analysis.n, key);
  cache().set(key, analysis);
  return analysis;
}

/** A document that is closed in mid-request may never answer; so being called off must not wait for it. */
const unlessStopped = <T>(work: Promise<T>, signal: AbortSignal): Promise<T> =>
  new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    work.then(resolve, reject);
  });

/** Its pictures may serve again. While a page is being aligned, its latest analysis is not the one on screen. */
const latestAnalysis = (n: number): PageAnalysis | null =>
  CMP.cur?.n === n ? (cache().get(cachedKeys.get(n) ?? '') ?? CMP.cur) : null;

export const isAnalysed = (n: number): boolean => cache().has(presentJob(n).key);

/**
 * Page n under the present settings, or what is tried in place of them; concurrent requests share one run. Rejects with
 * a cancellation when the documents or settings change meanwhile. The pixels are wiped when the cache lets go of them: see `withPageAnalysis`.
 */
export function analysePage(n: number, trial?: Trial): Promise<PageAnalysis> {
  const job = presentJob(n, trial);
  const running = runs.get(n);
  if (running?.key === job.key) return running.result;
  running?.stop.abort();
  runs.delete(n);
  const cached = cache().get(job.key);
  if (cached) return Promise.resolve(cached);

  const stop = new AbortController();
  const run = unlessStopped(runAnalysis(job, latestAnalysis(n), stop.signal), stop.signal);
  const result = run
    .then((analysis) => store(job.key, analysis))
    .finally(() => {
      if (runs.get(n)?.stop === stop) runs.delete(n);
    });
  runs.set(n, { key: job.key, result, stop });
  return result;
}

/** Calls off every analysis and preview under way. */
export function callOffAnalyses(): void {
  for (const { stop } of runs.values()) stop.abort();
  runs.clear();
  previewStop?.abort();
}

/** Work that is called off may still be wanted by somebody else; it then gets a second run. */
export async function againIfCalledOff<T>(work: () => Promise<T>, isWanted: () => boolean): Promise<T> {
  try {
    return await work();
  } catch (error) {
    if (isCancellation(error) && isWanted()) return work();
    throw error;
  }
}

/** For a page that is only to be listed: once the cache is full, the next page gets its memory, and earlier pages stay. */
export async function listPage(n: number): Promise<PageResult> {
  const analysis = await analysePage(n);
  if (!isPinned(analysis) && cache().bytes + bytesOf(analysis) > MAX_BYTES) cache().delete(analysis.basis);
  return analysis;
}

/** Lends the analysis of any page: its pixels stay whole until `use` has settled. */
export async function withPageAnalysis<T>(
  n: number,
  use: (analysis: PageAnalysis) => T | Promise<T>,
  trial?: Trial,
): Promise<T> {
  lentPages.push(n);
  try {
    return await use(await analysePage(n, trial));
  } finally {
    lentPages.splice(lentPages.indexOf(n), 1);
  }
}

/** Calls off the drawing before it. */
function drawAlone<T>(draw: (signal: AbortSignal) => Promise<T>): Promise<T> {
  previewStop?.abort();
  const stop = new AbortController();
  previewStop = stop;
  return unlessStopped(draw(stop.signal), stop.signal);
}

export const drawPreview = (slot: Slot, n: number): Promise<SlotPreview> =>
  drawAlone((signal) => previewPage(slot, n, signal));

/** Page n as it would lie, not compared. */
export const drawUncompared = (n: number, trial: Trial): Promise<DrawnPair> =>
  drawAlone(async (signal) => drawPair(n, await layOutSheet(presentJob(n, trial)), signal));

/** Calls off every running analysis and forgets the finished ones. */
export function clearRenderCache(): void {
  callOffAnalyses();
  CMP.analysisCache?.clear();
  cachedKeys.clear();
  qvTileManager.clear();
  renderCacheCleared.emit();
}
