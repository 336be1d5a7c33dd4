/*
 * Writes comparison settings into the shared compareParams object and passes colours on to
 * applyColors. Values are stored before compareChanged is emitted, so listeners read the new ones.
 * Storing is kept apart from recomputing: storeAnalysisSettings and returnToPreferences ask for no
 * comparison, setAnalysisSettings requests one, and applyPerformanceMode starts one only when told
 * to.
 */
import { clamp } from '#core/geometry';
import { DEFAULT_COLORS, type InkColors } from '#engines/raster';
import { PREF, savePrefs, THRESHOLDS } from '#platform/preferences';
import { showToast } from '#ui/toast';
import { setShownNudge, shownNudge } from './alignment/shown-placement';
import { clearRenderCache } from './analysis/cache';
import { getComparePerfBounds, type PerformanceBounds } from './analysis/raster-ceiling';
import { refresh, requestRefresh } from './analysis/show';
import { compareChanged } from './events';
import { CompareHistory } from './history/history';
import { jobSettings, SETTING_OWNERS } from './new-job';
import {
  type AnalysisSettings,
  type CompareParams,
  compareParams,
  DPI_CHOICES,
  INITIAL_PARAMS,
  type LayerVisibility,
} from './params';
import { applyColors, PALETTES } from './sheet/colors';
import { markers } from './sheet/markers';
import { paint } from './sheet/paint';
import { hasDocument } from './state';

/** Takes the settings that are given and make sense, without asking for a comparison. */
export function storeAnalysisSettings(patch: Partial<AnalysisSettings>): void {
  if (patch.dpi !== undefined && DPI_CHOICES.includes(patch.dpi)) compareParams.dpi = patch.dpi;
  for (const key of ['tol', 'minpx', 'edge'] as const) {
    // An absent or null value becomes NaN and is skipped, so the stored one stays; a finite value
    // is rounded, then held to its THRESHOLDS range.
    const value = patch[key] ?? Number.NaN;
    if (Number.isFinite(value)) compareParams[key] = clamp(Math.round(value), THRESHOLDS[key].min, THRESHOLDS[key].max);
  }
  const { dx = Number.NaN, dy = Number.NaN } = patch;
  if (Number.isFinite(dx) || Number.isFinite(dy)) {
    // The shown nudge goes in first as the base, so a patch with only dx keeps the dy that is
    // shown. A nudgeDpi that comes without a finite dx or dy is ignored.
    Object.assign(compareParams, shownNudge());
    if (Number.isFinite(dx)) compareParams.dx = dx;
    if (Number.isFinite(dy)) compareParams.dy = dy;
    compareParams.nudgeDpi = patch.nudgeDpi ?? compareParams.nudgeDpi;
  }
  compareChanged.emit();
}

/** Has a new job begin as the program starts. */
export function returnToPreferences(): void {
  Object.assign(compareParams, jobSettings<CompareParams>(SETTING_OWNERS.comparison, INITIAL_PARAMS));
  applyColors(jobSettings<InkColors>(SETTING_OWNERS.colors, DEFAULT_COLORS));
  // Comes last so that preferences override the job's settings; a preference that is passed over
  // leaves the job's value in place.
  storeAnalysisSettings(PREF);
}

/**
 * Changes analysis settings; the comparison runs again once the changes pause. A resolution that the user chooses is a
 * preference too.
 */
export function setAnalysisSettings({ dx, dy, ...settings }: Partial<AnalysisSettings>): void {
  if (dx !== undefined || dy !== undefined) setShownNudge({ dx, dy });
  storeAnalysisSettings(settings);
  // Equality after storing shows that the resolution was accepted: one outside DPI_CHOICES leaves
  // compareParams.dpi different and is not saved.
  if (settings.dpi === compareParams.dpi && PREF.dpi !== settings.dpi) savePrefs({ dpi: settings.dpi });
  requestRefresh();
}

export function setLayerVisibility(patch: Partial<LayerVisibility>): void {
  const { lA, lB, lC } = compareParams;
  Object.assign(compareParams, patch);
  // The sheet is repainted only if one of these three really changed; lM is read while drawing the
  // markers, which are redrawn in any case.
  if (lA !== compareParams.lA || lB !== compareParams.lB || lC !== compareParams.lC) paint();
  markers();
  compareChanged.emit();
}

export function setIgnoreAllPages(on: boolean): void {
  compareParams.ignAll = on;
  compareChanged.emit();
}

export function setCompareColors(patch: Partial<InkColors>, pushHistory = false): void {
  // Has to precede applyColors, while CMP still holds the old colours.
  if (pushHistory) CompareHistory.push('Change compare colors', { recolors: true });
  applyColors(patch);
}

export function applyPalette(value: string): void {
  const palette = PALETTES.find((candidate) => candidate.value === value) ?? PALETTES[0];
  applyColors(palette.tints);
  showToast(`Applied palette: ${palette.label}`);
}

/** Chooses the raster ceiling: "perf", "detail", or by the machine's memory for anything else. */
export function applyPerformanceMode(mode: string, recompare = false): PerformanceBounds {
  savePrefs({ perfMode: mode === 'perf' || mode === 'detail' ? mode : 'auto' });
  if (recompare && hasDocument()) {
    // The cache is emptied before the new run, which is not awaited: the bounds are returned while
    // it may still be going.
    clearRenderCache();
    void refresh();
  }
  compareChanged.emit();
  return getComparePerfBounds();
}

const PERFORMANCE_NOTICES = {
  perf: 'Switched to High Performance (6144 px / 25 MP Low-Spec Safeguard)',
  detail: 'Switched to Maximum Detail (9000 px / 45 MP)',
  auto: "The raster ceiling now follows this computer's memory.",
};

export function choosePerformanceMode(mode: keyof typeof PERFORMANCE_NOTICES): void {
  applyPerformanceMode(mode, true);
  showToast(PERFORMANCE_NOTICES[mode]);
}
