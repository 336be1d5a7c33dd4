/*
 * Stores one nudge on an A1 page, then changes the set dpi and the performance mode. The nudge
 * must read differently in pixels yet stay the same on paper, and come back unrounded at the end.
 */
import { expect, test } from 'vitest';
import type { SlotPreview } from '../analysis/results';
import { applyPerformanceMode, storeAnalysisSettings } from '../settings';
import { CMP } from '../state';
import { nudgeAt } from './pose';
import { shownNudge } from './shown-placement';

test('Rev B keeps its place on the paper, whatever resolution the raster gets and on pages of every size', () => {
  const a1 = { size: { width: 2384, height: 1684 } };
  CMP.preview = { layout: { A: a1, B: a1 } } as SlotPreview;
  applyPerformanceMode('detail');
  storeAnalysisSettings({ dpi: 300, dx: 100, dy: -40 });
  const nudge = () => [shownNudge().dx, shownNudge().dy];
  const onSmallPage = nudgeAt(300);
  // 100 pixels become 124.5, so the large page was measured at about 241 dpi: 100 × 300 / 241.
  expect(onSmallPage).toEqual({ dx: 124.5, dy: -49.8 });

  storeAnalysisSettings({ dpi: 400 });
  expect(nudge()).toEqual([100, -40]);
  applyPerformanceMode('perf');
  expect(nudge()).toEqual([74.3, -29.7]);
  storeAnalysisSettings({ dpi: 150 });
  expect(nudge()).toEqual([62.2, -24.9]);
  expect(nudgeAt(300)).toEqual(onSmallPage);
  applyPerformanceMode('detail');
  storeAnalysisSettings({ dpi: 300 });
  expect(nudge()).toEqual([100, -40]);
});
