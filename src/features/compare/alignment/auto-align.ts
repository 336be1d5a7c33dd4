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
import { CMP, type OwnPlace, pageCount } from '../state';
import { setCompareStatus } from '../status';
import { nudgeAt, type Trial } from './pose';
import { SCAN_THRESHOLDS, stepForScan } from './scan-settings';
import { describeScannedPage, isScan, lieApart, movedPlace } from './scanned-pages';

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

/** Compares the page, with what is tried in place of the present settings. */
const onPage = <T>(n: number, work: (page: PageAnalysis) => T, trial?: Trial): Promise<T> =>
  unlessStopped(() => withPageAnalysis(n, work, trial));

/** The search starts from B as it lies now, so its answer adds to the nudge that put it there. */
function bestNudge({ A, B, background, layout }: PageAnalysis, reach: number) {
  const { dx, dy, ...found } = findAlignment(A, B, background, reach);
  const pose = layout.B?.pose ?? nudgeAt(layout.dpi);
  const nudge = { dx: roundTo(pose.dx + dx, 1) || 0, dy: roundTo(pose.dy + dy, 1) || 0, nudgeDpi: layout.dpi };
  return { nudge, ...found };
}

/** Drawn pages are shifted as one. Answers what is left to say once they have been compared again. */
async function shiftPages(n: number): Promise<string | undefined> {
  const rough = await onPage(n, (page) => bestNudge(page, fullReach(page.layout)));
  if (rough.likeness < LEAST_LIKENESS && rough.match < FAIR_MATCH) {
    showToast(NOT_FOUND);
    return NOT_FOUND;
  }
  // Only a nudged sheet has its images drawn to fractions of a pixel, so the tenths need a second look.
  const { nudge, match } = await onPage(n, (page) => bestNudge(page, REFINING_REACH_PX), rough.nudge);
  CompareHistory.push('Auto-align', { isAutomatic: true });
  Object.assign(compareParams, nudge);
  autoAligned.emit();
  setCompareStatus(`Aligned: B shifted by (${nudge.dx}, ${nudge.dy}) px.`);
  showToast(`Auto-Aligned: Rev B shifted by (${nudge.dx}, ${nudge.dy}) px.`);
  return match < FAIR_MATCH ? POOR_MATCH : undefined;
}

/** Answers where Rev B lies on the scanned page, and how coarsely that must be compared. */
async function findPlace(n: number): Promise<{ place: OwnPlace; step: number } | undefined> {
  const fit = (page: DrawnPair, reach: number) => {
    const { toA, agreement } = fitScans(page.A, page.B, reach);
    return { place: movedPlace(page, toA), agreement };
  };
  const rough = await onPage(n, (page) => fit(page, fullReach(page)));
  if (!rough.place) return undefined;
  // As with a nudge, the first answer is off by a fraction of a pixel.
  const roughly = { ownPlaces: { [n]: rough.place } };
  const { place, agreement } = fit(await unlessStopped(() => drawUncompared(n, roughly)), 0);
  if (!place || agreement < LEAST_AGREEMENT) return undefined;
  // Mostly the finest step serves, and this comparison is the one that is shown.
  const finest = { ownPlaces: { [n]: place }, ...SCAN_THRESHOLDS[0] };
  const step = await onPage(n, (page) => (lieApart(page) ? undefined : stepForScan(page)), finest);
  return step === undefined ? undefined : { place, step };
}

const isScanned = (n: number): Promise<boolean> => onPage(n, (page) => isScan(page, 'A') || isScan(page, 'B'));

/** Each sheet went through the scanner in its own way, so each is placed by itself, the one on screen first. */
async function placeScans(shown: number): Promise<string | undefined> {
  if (!(await isScanned(shown))) return undefined;
  const others = Array.from({ length: pageCount() }, (_, i) => i + 1).filter((n) => n !== shown);
  const ownPlaces = { ...CMP.ownPlaces };
  const unplaced: number[] = [];
  let coarsest = 0;
  for (const [done, n] of [shown, ...others].entries()) {
    qvProgress(`Aligning page ${done + 1} of ${others.length + 1}`, done / (others.length + 1));
    if (!(await isScanned(n))) continue;
    const found = await findPlace(n);
    if (found) ownPlaces[n] = found.place;
    else if (n === shown) return undefined;
    else unplaced.push(n);
    coarsest = Math.max(coarsest, found?.step ?? 0);
  }
  CompareHistory.push('Auto-align', { isAutomatic: true, setsThresholds: true });
  CMP.ownPlaces = ownPlaces;
  const { tol, minpx, edge } = Object.assign(compareParams, SCAN_THRESHOLDS[coarsest]);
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
  isCancelled = false;
  // A scan that went on would take the pages back from the search.
  CMP.scanTok++;
  busy(true);
  try {
    // A small picture has too few marks to find more than a shift.
    notice = (await placeScans(n)) ?? (await shiftPages(n));
  } catch (error) {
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
