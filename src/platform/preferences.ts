import * as v from 'valibot';
import { createEvent } from '#core/events';
import { readStoredJson, writeStoredJson } from './storage';

const STORAGE_KEY = 'prefs';

/** How coarsely revisions are compared: how far each setting goes, also on its sliders, and where it begins. */
export const THRESHOLDS = {
  tol: { min: 0, max: 150, initial: 40, slider: { min: 5, max: 140 } },
  minpx: { min: 1, max: 50, initial: 2, slider: { min: 1, max: 15 } },
  edge: { min: 0, max: 4, initial: 0, slider: { min: 0, max: 4 } },
} as const;

const between = (min: number, max: number, fallback: number) =>
  v.fallback(v.pipe(v.number(), v.minValue(min), v.maxValue(max)), fallback);

const threshold = ({ min, max, initial }: (typeof THRESHOLDS)[keyof typeof THRESHOLDS]) => between(min, max, initial);

/** Each field falls back by itself, so one bad value does not cost the others. */
const PreferencesSchema = v.object({
  dpi: between(36, 1200, 300),
  tol: threshold(THRESHOLDS.tol),
  edge: threshold(THRESHOLDS.edge),
  minpx: threshold(THRESHOLDS.minpx),
  startView: v.fallback(v.picklist(['compare', 'edit', 'dxf']), 'compare'),
  confirmSave: v.fallback(v.boolean(), true),
  scanMax: between(0, Infinity, 12),
  perfMode: v.fallback(v.picklist(['auto', 'detail', 'perf']), 'auto'),
});

export type Preferences = v.InferOutput<typeof PreferencesSchema>;

export const FIRST_PREFS: Readonly<Preferences> = v.parse(PreferencesSchema, {});

export const PREF: Preferences = { ...FIRST_PREFS };

export const prefsChanged = createEvent();

export function loadPrefs(): void {
  Object.assign(PREF, readStoredJson(STORAGE_KEY, PreferencesSchema));
}

export function savePrefs(changes: Partial<Preferences> = {}): void {
  writeStoredJson(STORAGE_KEY, Object.assign(PREF, changes));
  prefsChanged.emit();
}
