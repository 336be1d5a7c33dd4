import { clamp } from '#core/geometry';
import { applyPerformanceMode, compareParams, setAnalysisSettings, storeAnalysisSettings } from '#features/compare';
import { PREF, type Preferences, savePrefs, THRESHOLDS } from '#platform/preferences';

export type EngineNumber = keyof typeof THRESHOLDS | 'scanMax';

interface EngineRange {
  min: number;
  max: number;
  /** Stands in for an entry that is empty, zero or no number. Without it the least does. */
  blank?: number;
}

export const ENGINE_RANGES: Readonly<Record<EngineNumber, EngineRange>> = {
  ...THRESHOLDS,
  scanMax: { min: 1, max: 500, blank: 50 },
};

export function readEngineNumber(name: EngineNumber, text: string): number {
  const { min, max, blank = min } = ENGINE_RANGES[name];
  return clamp(Number(text) || blank, min, max);
}

/** Stores the preferences and puts them in force. A new resolution has even a lone drawing drawn again. */
export function saveEnginePrefs(changes: Partial<Preferences>): void {
  savePrefs(changes);
  applyPerformanceMode(PREF.perfMode, false);
  if (PREF.dpi === compareParams.dpi) storeAnalysisSettings(PREF);
  else setAnalysisSettings(PREF);
}
