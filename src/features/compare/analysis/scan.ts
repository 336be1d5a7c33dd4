import { messageOf } from '#core/errors';
import { clamp } from '#core/geometry';
import { SLOTS } from '#core/slots';
import { counted } from '#core/text';
import type { SheetRaster } from '#engines/raster';
import { globalMemoryBudget } from '#platform/memory';
import { createTurns } from '#platform/scheduling';
import { unlessCancelled } from '#ui/progress';
import { showToast } from '#ui/toast';
import { compareChanged, pageCompared } from '../events';
import { adviceOnScale } from '../sheet-scale';
import { CMP, hasPair, pageCount } from '../state';
import { setCompareStatus } from '../status';
import { tracked } from './activity';
import { resultIfEqual } from './analyse';
import { againIfCalledOff, callOffAnalyses, listPage } from './cache';
import { presentJob } from './job';
import type { PageResult } from './results';

/** Of both pictures and of what became of each pixel. */
const BYTES_PER_PIXEL = 9;

const pictureBytes = ({ W, H }: SheetRaster): number => W * H * BYTES_PER_PIXEL;

/** One is drawn while the other is compared. More would get in each other's way. */
const MOST_AT_ONCE = 2;

/** So many pages tell how large the next one may be: those of one size mostly lie together. */
const LIKE_THE_NEXT = 3;

let runningToken: number | null = null;

export const isScanning = (): boolean => runningToken === CMP.scanTok;

export function recordResult({ n, basis, dpi, W, H, regions, onlyIn, problem, notice }: PageResult): void {
  const result = { n, basis, dpi, W, H, regions, onlyIn, problem, notice };
  CMP.scans.set(n, result);
  pageCompared.emit(result);
  compareChanged.emit();
}

export function recordFailure(n: number, error: unknown): void {
  const basis = presentJob(n).key;
  recordResult({ n, basis, dpi: 0, W: 0, H: 0, regions: [], onlyIn: null, problem: messageOf(error) });
}

/** Stops a running scan and forgets every page's result. */
export function dropScanResults(): void {
  CMP.scanTok++;
  CMP.scans.clear();
  compareChanged.emit();
}

/** Ends a scan and all other comparing that nobody waits for. Pages without a result are compared when next asked for. */
export function stopComparing(): void {
  CMP.scanTok++;
  callOffAnalyses();
  setCompareStatus(`Stopped. ${CMP.scans.size} of ${counted(pageCount(), 'page')} compared.`);
  compareChanged.emit();
}

/** For an export: Cancel ends the whole of it, so that nothing is written. */
export function unlessCalledOff<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const stop = new AbortController();
  const cancel = (): void => {
    stop.abort();
    stopComparing();
  };
  return unlessCancelled(work(stop.signal), cancel).catch((error) => {
    stop.signal.throwIfAborted();
    throw error;
  });
}

function reportScan(): void {
  const results = [...CMP.scans.values()].sort((a, b) => a.n - b.n);
  const differing = results.filter(({ regions }) => regions.length > 0);
  const failed = results.filter(({ problem }) => problem !== null).map(({ n }) => n);
  const total = differing.reduce((sum, { regions }) => sum + regions.length, 0);
  const pages = counted(results.length, 'page');
  const where = results.length > 1 ? ` on ${differing.length} of ${pages}` : '';
  const noted = results.find(({ notice }) => notice);
  const remark = noted ? ` ${results.length > 1 ? `Page ${noted.n}: ` : ''}${noted.notice}` : '';
  const found = `${counted(total, 'difference')}${where}.${remark}`;
  if (failed.length === 0) {
    setCompareStatus([total > 0 ? found : `No differences on ${pages}.`, adviceOnScale()].filter(Boolean).join(' '));
    return;
  }
  const warning = `${failed.length === 1 ? 'Page' : 'Pages'} ${failed.join(', ')} could not be compared whole.`;
  setCompareStatus(total > 0 ? `${found} ${warning}` : warning);
  showToast(warning);
}

async function scanPage(n: number, token: number): Promise<void> {
  const isWanted = () => token === CMP.scanTok;
  try {
    const equal = await resultIfEqual(n);
    if (!isWanted()) return;
    const result = equal ?? (await againIfCalledOff(() => listPage(n), isWanted));
    if (isWanted()) recordResult(result);
  } catch (error) {
    if (isWanted()) recordFailure(n, error);
  }
}

/** The page on screen and all that are being compared have to fit into the memory budget, each with both files. */
function pagesAtOnce(): number {
  const latest = [...CMP.scans.values()].slice(-LIKE_THE_NEXT);
  const largest = Math.max(...latest.map(pictureBytes));
  const fileBytes = SLOTS.reduce((sum, slot) => sum + (CMP.rawBytes[slot]?.length ?? 0), 0);
  const left = globalMemoryBudget.budgetBytes - fileBytes - (CMP.cur ? pictureBytes(CMP.cur) : 0);
  return clamp(Math.floor(left / (largest + fileBytes)), 1, MOST_AT_ONCE);
}

async function scan(token: number, retries: boolean): Promise<void> {
  const count = pageCount();
  const running = new Set<Promise<void>>();
  const letPageAnswer = createTurns();
  for (let n = 1; n <= count && token === CMP.scanTok; n++) {
    const known = CMP.scans.get(n);
    if (known && !(retries && known.problem !== null)) continue;
    setCompareStatus(`Scanning page ${n} of ${count}...`);
    const page = scanPage(n, token).finally(() => running.delete(page));
    running.add(page);
    while (running.size >= pagesAtOnce()) await Promise.race(running);
    await letPageAnswer();
  }
  await Promise.all(running);
  if (token !== CMP.scanTok) return;
  runningToken = null;
  compareChanged.emit();
  reportScan();
}

/**
 * Compares every page that has no result yet and, when it `retries`, those that could not be compared whole. The view
 * stays usable meanwhile.
 */
export async function scanAllPages({ retries = false } = {}): Promise<void> {
  if (!hasPair()) return;
  runningToken = ++CMP.scanTok;
  compareChanged.emit();
  await tracked(scan(runningToken, retries));
}
