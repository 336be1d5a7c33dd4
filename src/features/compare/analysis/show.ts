import { messageOf } from '#core/errors';
import { clamp } from '#core/geometry';
import type { Slot } from '#core/slots';
import { counted } from '#core/text';
import { PREF } from '#platform/preferences';
import { busy, unlessCancelled } from '#ui/progress';
import { showToast } from '#ui/toast';
import { renderList } from '../differences/listing';
import { compareChanged } from '../events';
import { paint } from '../sheet/paint';
import { applyView, fit } from '../sheet/viewport';
import { adviceOnScale } from '../sheet-scale';
import { CMP, hasPair, pageCount, shownPage } from '../state';
import { setCompareStatus } from '../status';
import { tracked } from './activity';
import { againIfCalledOff, analysePage, drawPreview, isAnalysed } from './cache';
import { activeRegionProviders } from './providers';
import type { PageAnalysis, SlotPreview } from './results';
import { dropScanResults, recordFailure, recordResult, scanAllPages, stopComparing } from './scan';

const RERUN_DELAY_MS = 300;
/** Rasters of one sheet at two resolutions differ by their rounding. */
const SAME_SIZE_INCHES = 0.05;

/** The sheet that the pan and zoom were last set up for. */
let framed: { n: number; dpi: number; W: number; H: number } | null = null;

/** The next page shown is fitted, even if it has the number and size of the last. */
export function forgetFraming(): void {
  framed = null;
}

/** The same sheet stays where the reviewer has put it, also at another resolution; any other is fitted. */
function frame({ n, dpi, W, H }: PageAnalysis | SlotPreview): void {
  const before = framed;
  framed = { n, dpi, W, H };
  const sameInches = (a: number, b: number, dpiB: number) => Math.abs(a / dpi - b / dpiB) < SAME_SIZE_INCHES;
  if (before?.n === n && sameInches(W, before.W, before.dpi) && sameInches(H, before.H, before.dpi)) {
    CMP.view.k *= before.dpi / dpi;
    applyView();
  } else {
    fit();
  }
}

/** Takes the page off the screen, and drops whatever was on its way there. */
export function blankSheet(): void {
  CMP.showTok++;
  CMP.cur = null;
  CMP.preview = null;
  CMP.sel = -1;
  paint();
  renderList();
}

function report(message: string): void {
  setCompareStatus(message);
  showToast(message);
}

/** Runs `load` for page n, and `present` unless a newer request has overtaken it. */
async function request<T>(
  n: number,
  veiled: boolean,
  load: () => Promise<T>,
  present: (page: T) => void,
): Promise<void> {
  const token = ++CMP.showTok;
  const isWanted = () => token === CMP.showTok;
  CMP.n = n;
  compareChanged.emit();
  let isCancelled = false;
  const cancel = (): void => {
    isCancelled = true;
    stopComparing();
  };
  const loadUnlessCancelled = () => unlessCancelled(load(), cancel);
  if (veiled) busy(true);
  try {
    const page = await againIfCalledOff(veiled ? loadUnlessCancelled : load, isWanted);
    if (isWanted()) present(page);
  } catch (error) {
    if (!isWanted()) return;
    const onScreen = shownPage();
    if (isCancelled && onScreen) {
      CMP.n = onScreen.n;
      compareChanged.emit();
      return;
    }
    blankSheet();
    if (hasPair()) recordFailure(n, error);
    report(`Could not ${hasPair() ? 'compare' : 'show'} page ${n}: ${messageOf(error)}`);
  } finally {
    if (veiled) busy(false);
  }
}

function presentAnalysis(analysis: PageAnalysis): void {
  if (analysis !== CMP.cur) CMP.sel = -1;
  CMP.cur = analysis;
  CMP.preview = null;
  recordResult(analysis);
  paint();
  frame(analysis);
  renderList();
  const { n, regions, problem, dpi, notice = '' } = analysis;
  if (problem) report(`Page ${n} could not be compared whole: ${problem}`);
  else {
    const found = `Page ${n}: ${counted(regions.length, 'difference')} at ${Math.round(dpi)} dpi.`;
    setCompareStatus([found, notice, adviceOnScale(dpi)].filter(Boolean).join(' '));
  }
}

function presentPreview(preview: SlotPreview): void {
  CMP.cur = null;
  CMP.preview = preview;
  paint();
  frame(preview);
  renderList();
  if (preview.problem) report(`Page ${preview.n} could not be shown whole: ${preview.problem}`);
}

const existingPage = (n: number): number => clamp(Math.round(n) || 1, 1, Math.max(1, pageCount()));

/** Shows a page of one slot alone. */
export async function previewSingleSlot(slot: Slot, n = CMP.n): Promise<void> {
  if (!CMP[slot]) return;
  const page = existingPage(n);
  await tracked(request(page, true, () => drawPreview(slot, page), presentPreview));
}

async function showCompared(n: number, veiled: boolean): Promise<void> {
  const page = existingPage(n);
  await tracked(request(page, veiled && !isAnalysed(page), () => analysePage(page), presentAnalysis));
}

/** Makes page n current and shows it: compared when both slots are loaded, else as a preview. */
export function show(n: number): Promise<void> {
  return hasPair() ? showCompared(n, true) : previewSingleSlot(CMP.A ? 'A' : 'B', n);
}

/** A board is judged as a whole, and its equal layers need not be drawn for that. */
const isScannedAtOnce = (): boolean =>
  pageCount() <= PREF.scanMax || activeRegionProviders().some(({ isKnownEqual }) => isKnownEqual);

async function rerun(awaitsScan: boolean): Promise<void> {
  dropScanResults();
  if (!hasPair()) return show(CMP.n);
  const token = CMP.scanTok;
  // A page that is only being adjusted stays in view, and in reach, while it is compared again.
  await showCompared(CMP.n, shownPage() === null);
  if (token !== CMP.scanTok || !isScannedAtOnce()) return;
  const scan = scanAllPages();
  if (awaitsScan) await scan;
}

let delayed: { timer: number; settle(): void } | null = null;

export const isRefreshRequested = (): boolean => delayed !== null;

function cancelDelayedRefresh(): void {
  clearTimeout(delayed?.timer);
  delayed?.settle();
  delayed = null;
}

function startRerun(awaitsScan: boolean): Promise<void> {
  const run = tracked(rerun(awaitsScan));
  cancelDelayedRefresh();
  return run;
}

/** Compares again with the present settings: the page on screen, then all pages of a short document. */
export const refresh = (): Promise<void> => startRerun(true);

/** The same, but settles once the page is on screen: the next file to be opened must not wait for the others. */
export const refreshPage = (): Promise<void> => startRerun(false);

/** Several requests within the delay give one `refresh`. */
export function requestRefresh(delayMs = RERUN_DELAY_MS): void {
  cancelDelayedRefresh();
  // A scan that went on would mix pages of the old settings with pages of the new.
  CMP.scanTok++;
  void tracked(
    new Promise<void>((settle) => {
      delayed = { timer: window.setTimeout(refresh, delayMs), settle };
    }),
  );
}
