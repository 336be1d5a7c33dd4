import { isCancellation, messageOf } from '#core/errors';
import { MM_PER_INCH, roundTo } from '#core/numbers';
import { counted } from '#core/text';
import { findAlignment, fitScans, type SheetRaster } from '#engines/raster';
import { busy, qvProgress, unlessCancelled } from '#ui/progress';
import { showToast } from '#ui/toast';
import { tracked } from '../analysis/activity';
import { againIfCalledOff, drawUncompared, withPageAnalysis } from '../analysis/cache';
import type { DrawnPair, PageAnalysis } from '../analysis/results';
import { stopComparing } from '../analysis/scan';
import { refresh } from '../analysis/show';
import { autoAligned } from '../events';
import { CompareHistory } from '../history/history';
import type { HistoryParticipant } from '../history/snapshot';
import { compareParams } from '../params';
import { sheetSessions } from '../slots/sessions';
import { CMP, pageCount } from '../state';
import { setCompareStatus } from '../status';
import { nudgeAt } from './resolution';
import { SCAN_THRESHOLDS, stepForScan } from './scan-settings';
import { describeScannedPage, isScan, lieApart, moveScannedPage } from './scanned-pages';

/** Feeders and glass plates leave a sheet this far from its place. */
const REACH_MM = 25;
/** A picture that states no resolution lies on a page of many times its paper's size. */
const REACH_SHARE = 0.05;
/** A first answer is off by less than a pixel. */
const REFINING_REACH_PX = 1;

/** Other sheets, and those upside down or of another size, reach up to 0.31 by chance; scans of one sheet, 0.57 or more. */
const LEAST_LIKENESS = 0.42;
/**
 * Below this, lines miss each other on much of the sheet. Other sheets stay below it too, while a scan with fainter lines
 * reaches 0.5, however unlike it looks from afar.
 */
const FAIR_MATCH = 0.45;

/** Close copper traces of two boards reach 0.25 one pitch apart; scans of one sheet, 0.6 or more. */
const LEAST_AGREEMENT = 0.4;

const REMEDY = 'Turn them, or put them in the order of Rev A in PDF Studio.';
const NOT_FOUND =
  'Auto-Align found no place where Rev B lies on Rev A. Turn it, or put its pages in the order of Rev A in PDF Studio.';
const POOR_MATCH = 'Much of the two pages still does not match. If one is turned, use 3-Pt Fiducial.';

const fullReach = ({ W, H, dpi }: SheetRaster): number =>
  Math.max((REACH_MM / MM_PER_INCH) * dpi, REACH_SHARE * Math.max(W, H));

/** By the user, while Rev B was being aligned. */
let isCancelled = false;

function cancel(): void {
  isCancelled = true;
  stopComparing();
}

function unlessStopped<T>(work: () => Promise<T>): Promise<T> {
  const { gen } = CMP;
  return againIfCalledOff(
    () => unlessCancelled(work(), cancel),
    () => gen === CMP.gen,
  );
}

/** Another setting has the page compared anew. */
const onPage = <T>(n: number, work: (page: PageAnalysis) => T): Promise<T> =>
  unlessStopped(() => withPageAnalysis(n, work));

/** The search starts from B as it lies now, so its answer adds to the nudge that put it there. */
const bestNudge = (n: number, reachOn: (sheet: SheetRaster) => number) =>
  onPage(n, ({ A, B, background, layout }) => {
    const { dx, dy, ...found } = findAlignment(A, B, background, reachOn(layout));
    const pose = layout.B?.pose ?? nudgeAt(layout.dpi);
    return { dx: roundTo(pose.dx + dx, 1) || 0, dy: roundTo(pose.dy + dy, 1) || 0, nudgeDpi: layout.dpi, ...found };
  });

/** Drawn pages are shifted as one. Answers what is left to say once they have been compared again. */
async function shiftPages(n: number): Promise<string | undefined> {
  const rough = await bestNudge(n, fullReach);
  if (rough.likeness < LEAST_LIKENESS && rough.match < FAIR_MATCH) return NOT_FOUND;
  const before = { dx: compareParams.dx, dy: compareParams.dy, nudgeDpi: compareParams.nudgeDpi };
  Object.assign(compareParams, { dx: rough.dx, dy: rough.dy, nudgeDpi: rough.nudgeDpi });
  // Only a nudged sheet has its images drawn to fractions of a pixel, so the tenths need a second look.
  const refined = bestNudge(n, () => REFINING_REACH_PX).finally(() => Object.assign(compareParams, before));
  const { dx, dy, nudgeDpi, match } = await refined;
  CompareHistory.push('Auto-align', { isAutomatic: true });
  Object.assign(compareParams, { dx, dy, nudgeDpi });
  autoAligned.emit();
  setCompareStatus(`Aligned: B shifted by (${dx}, ${dy}) px.`);
  showToast(`Auto-Aligned: Rev B shifted by (${dx}, ${dy}) px.`);
  return match < FAIR_MATCH ? POOR_MATCH : undefined;
}

/** Answers how coarsely the scanned page must be compared, or nothing when B was not found to lie on A. */
async function placeScan(n: number): Promise<number | undefined> {
  const before = CMP.scanned;
  const place = (page: DrawnPair, reach: number): number => {
    const { toA, agreement } = fitScans(page.A, page.B, reach);
    moveScannedPage(page, toA);
    return agreement;
  };
  await onPage(n, (page) => place(page, fullReach(page)));
  // As with a nudge, the first answer is off by a fraction of a pixel.
  const agreement = place(await unlessStopped(() => drawUncompared(n)), 0);
  if (agreement < LEAST_AGREEMENT) {
    CMP.scanned = before;
    return undefined;
  }
  const { tol, minpx, edge } = compareParams;
  // Mostly the finest step serves, and this comparison is the one that is shown.
  Object.assign(compareParams, SCAN_THRESHOLDS[0]);
  const choosing = onPage(n, (page) => (lieApart(page) ? undefined : stepForScan(page)));
  const step = await choosing.finally(() => Object.assign(compareParams, { tol, minpx, edge }));
  if (step === undefined) CMP.scanned = before;
  return step;
}

const isScanned = (n: number): Promise<boolean> => onPage(n, (page) => isScan(page, 'A') || isScan(page, 'B'));

/** Each sheet went through the scanner in its own way, so each is placed by itself, the one on screen first. */
async function placeScans(shown: number): Promise<string | undefined> {
  const before = CMP.scanned;
  const others = Array.from({ length: pageCount() }, (_, i) => i + 1).filter((n) => n !== shown);
  const unplaced: number[] = [];
  let coarsest = 0;
  for (const [done, n] of [shown, ...others].entries()) {
    qvProgress(`Aligning page ${done + 1} of ${others.length + 1}`, done / (others.length + 1));
    const step = (await isScanned(n)) ? await placeScan(n) : 0;
    if (step === undefined) unplaced.push(n);
    else coarsest = Math.max(coarsest, step);
  }
  const found = CMP.scanned;
  CMP.scanned = before;
  if (unplaced.includes(shown)) return NOT_FOUND;
  CompareHistory.push('Auto-align', { isAutomatic: true, setsThresholds: true });
  CMP.scanned = found;
  const { tol, minpx, edge } = SCAN_THRESHOLDS[coarsest];
  Object.assign(compareParams, { tol, minpx, edge });
  autoAligned.emit();
  const settings = `Settings for scans: Tol ${tol}, Noise ${minpx}, Edge ${edge}.`;
  showToast(`Auto-Aligned: ${describeScannedPage(shown)}. ${settings}`);
  const left =
    unplaced.length > 0
      ? ` Not found on ${counted(unplaced.length, 'other page')}: ${unplaced.join(', ')}. ${REMEDY}`
      : '';
  return `Aligned: ${describeScannedPage(shown)}.${left} ${settings}`;
}

async function alignPage(n: number): Promise<void> {
  let notice: string | undefined;
  const before = CMP.scanned;
  isCancelled = false;
  busy(true);
  try {
    notice = (await isScanned(n)) ? await placeScans(n) : NOT_FOUND;
    // A small picture has too few marks to find more than a shift.
    if (notice === NOT_FOUND) notice = await shiftPages(n);
    if (notice === NOT_FOUND) showToast(notice);
  } catch (error) {
    CMP.scanned = before;
    if (isCancelled) notice = 'Auto-Align was cancelled.';
    else if (!isCancellation(error)) notice = `Auto-Align stopped: ${messageOf(error)}`;
  } finally {
    busy(false);
  }
  await refresh();
  if (notice) setCompareStatus(notice);
}

/**
 * Comes before a workbench lays its drawings on each other. A nudge was to bring together what then lies together by
 * itself.
 */
export function beginAligningSources(noteSources: HistoryParticipant): void {
  CompareHistory.push('Auto-align', { isAutomatic: true, noteSources });
  Object.assign(compareParams, { dx: 0, dy: 0 });
}

async function alignShown({ n }: PageAnalysis): Promise<void> {
  const session = sheetSessions.all().find((candidate) => candidate.isActive());
  if (!(await session?.alignSources?.())) await alignPage(n);
}

/** Lays Rev B on Rev A, and compares again. */
export async function autoAlign(): Promise<void> {
  if (CMP.cur) return tracked(alignShown(CMP.cur));
  setCompareStatus('Open both drawings (Rev A and Rev B) first to auto-align.');
  showToast('Open both Base (A) and Revised (B) drawings first to run Auto-Align.');
}
