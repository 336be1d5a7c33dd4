import { clamp } from '#core/geometry';
import { applyPerformanceMode, compareParams, setAnalysisSettings, storeAnalysisSettings } from '#features/compare';
import { PREF, type Preferences, savePrefs } from '#platform/preferences';

/** `blank` stands in for an entry that is empty, zero or no number. */
export const ENGINE_RANGES = {
  tol: { min: 0, max: 150, blank: 0 },
  edge: { min: 0, max: 4, blank: 0 },
  minpx: { min: 1, max: 50, blank: 1 },
  scanMax: { min: 1, max: 500, blank: 50 },
};

export type EngineNumber = keyof typeof ENGINE_RANGES;

export function readEngineNumber(name: EngineNumber, text: string): number {
  const { min, max, blank } = ENGINE_RANGES[name];
  return clamp(Number(text) || blank, min, max);
}

/** Stores the preferences and puts them in force. A new resolution has even a lone drawing drawn again. */
export function saveEnginePrefs(changes: Partial<Preferences>): void {
  savePrefs(changes);
  applyPerformanceMode(PREF.perfMode, false);
  if (PREF.dpi === compareParams.dpi) storeAnalysisSettings(PREF);
  else setAnalysisSettings(PREF);
}
