import { messageOf } from '#core/errors';
import { roundTo } from '#core/numbers';
import { findAlignment, type Shift } from '#engines/raster';
import { busy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { tracked } from '../analysis/activity';
import { withPageAnalysis } from '../analysis/cache';
import { refresh } from '../analysis/show';
import { CompareHistory } from '../history/history';
import { compareParams } from '../params';
import { CMP } from '../state';
import { setCompareStatus } from '../status';

/** The search starts from B as it lies now, so its answer adds to the nudge that put it there. */
const bestNudge = (n: number): Promise<Shift> =>
  withPageAnalysis(n, ({ A, B, background, layout }) => {
    const further = findAlignment(A, B, background);
    const pose = layout.B?.pose ?? compareParams;
    return { dx: roundTo(pose.dx + further.dx, 1) || 0, dy: roundTo(pose.dy + further.dy, 1) || 0 };
  });

async function alignPage(n: number): Promise<void> {
  let failure: string | undefined;
  busy(true);
  try {
    const rough = await bestNudge(n);
    CompareHistory.push('Auto-align');
    Object.assign(compareParams, rough);
    // Only a nudged sheet has its images drawn to fractions of a pixel, so the tenths need a second look.
    const { dx, dy } = await bestNudge(n);
    Object.assign(compareParams, { dx, dy });
    setCompareStatus(`Aligned: B shifted by (${dx}, ${dy}) px.`);
    showToast(`Auto-Aligned: Rev B shifted by (${dx}, ${dy}) px.`);
  } catch (error) {
    failure = `Auto-align stopped: ${messageOf(error)}`;
  } finally {
    busy(false);
  }
  await refresh();
  if (failure) setCompareStatus(failure);
}

/** Finds the nudge that lays Rev B on Rev A on the page on screen, and compares again. */
export async function autoAlign(): Promise<void> {
  if (CMP.cur) return tracked(alignPage(CMP.cur.n));
  setCompareStatus('Open both drawings (Rev A and Rev B) first to auto-align.');
  showToast('Open both Base (A) and Revised (B) drawings first to run Auto-Align.');
}
