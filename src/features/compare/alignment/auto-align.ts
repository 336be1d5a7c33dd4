import { isCancellation, messageOf } from '#core/errors';
import { MM_PER_INCH, roundTo } from '#core/numbers';
import { type Alignment, findAlignment, type SheetRaster } from '#engines/raster';
import { busy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { tracked } from '../analysis/activity';
import { againIfCalledOff, withPageAnalysis } from '../analysis/cache';
import type { PageAnalysis } from '../analysis/results';
import { refresh } from '../analysis/show';
import { autoAligned } from '../events';
import { CompareHistory } from '../history/history';
import { compareParams, type Nudge } from '../params';
import { sheetSessions } from '../slots/sessions';
import { CMP } from '../state';
import { setCompareStatus } from '../status';
import { nudgeAt } from './resolution';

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

const NO_SHIFT =
  'Auto-Align found no shift that lays Rev B on Rev A, and left it where it was. Is a page turned, or of another size?';
const POOR_MATCH = 'Much of the two pages still does not match. If one is turned, use 3-Pt Fiducial.';

const fullReach = ({ W, H, dpi }: SheetRaster): number =>
  Math.max((REACH_MM / MM_PER_INCH) * dpi, REACH_SHARE * Math.max(W, H));

/** The search starts from B as it lies now, so its answer adds to the nudge that put it there. */
function bestNudge(n: number, reachOn: (sheet: SheetRaster) => number): Promise<Alignment & Nudge> {
  const { gen } = CMP;
  const search = () =>
    withPageAnalysis(n, ({ A, B, background, layout }) => {
      const { dx, dy, ...found } = findAlignment(A, B, background, reachOn(layout));
      const pose = layout.B?.pose ?? nudgeAt(layout.dpi);
      return { dx: roundTo(pose.dx + dx, 1) || 0, dy: roundTo(pose.dy + dy, 1) || 0, nudgeDpi: layout.dpi, ...found };
    });
  // Another setting has the page compared anew.
  return againIfCalledOff(search, () => gen === CMP.gen);
}

/** Answers what is left to say once the page has been compared again. */
async function moveRevB(n: number): Promise<string | undefined> {
  const rough = await bestNudge(n, fullReach);
  if (rough.likeness < LEAST_LIKENESS && rough.match < FAIR_MATCH) return NO_SHIFT;
  CompareHistory.push('Auto-align', { isAutomatic: true });
  Object.assign(compareParams, { dx: rough.dx, dy: rough.dy, nudgeDpi: rough.nudgeDpi });
  // Only a nudged sheet has its images drawn to fractions of a pixel, so the tenths need a second look.
  const { dx, dy, nudgeDpi, match } = await bestNudge(n, () => REFINING_REACH_PX);
  Object.assign(compareParams, { dx, dy, nudgeDpi });
  autoAligned.emit();
  setCompareStatus(`Aligned: B shifted by (${dx}, ${dy}) px.`);
  showToast(`Auto-Aligned: Rev B shifted by (${dx}, ${dy}) px.`);
  return match < FAIR_MATCH ? POOR_MATCH : undefined;
}

async function alignPage(n: number): Promise<void> {
  let notice: string | undefined;
  busy(true);
  try {
    notice = await moveRevB(n);
    if (notice === NO_SHIFT) showToast(notice);
  } catch (error) {
    if (!isCancellation(error)) notice = `Auto-align stopped: ${messageOf(error)}`;
  } finally {
    busy(false);
  }
  await refresh();
  if (notice) setCompareStatus(notice);
}

async function alignShown({ n }: PageAnalysis): Promise<void> {
  const session = sheetSessions.all().find((candidate) => candidate.isActive());
  if (!(await session?.alignSources?.())) await alignPage(n);
}

/** Finds the place that lays Rev B on Rev A on the page on screen, and compares again. */
export async function autoAlign(): Promise<void> {
  if (CMP.cur) return tracked(alignShown(CMP.cur));
  setCompareStatus('Open both drawings (Rev A and Rev B) first to auto-align.');
  showToast('Open both Base (A) and Revised (B) drawings first to run Auto-Align.');
}
