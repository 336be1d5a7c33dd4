import * as v from 'valibot';
import { createEvent } from '#core/events';
import { readStoredJson, writeStoredJson } from './storage';

const STORAGE_KEY = 'prefs';

const between = (min: number, max: number, fallback: number) =>
  v.fallback(v.pipe(v.number(), v.minValue(min), v.maxValue(max)), fallback);

/** Each field falls back by itself, so one bad value does not cost the others. */
const PreferencesSchema = v.object({
  dpi: between(36, 1200, 300),
  tol: between(0, 150, 40),
  edge: between(0, 4, 0),
  minpx: between(1, 50, 2),
  startView: v.fallback(v.picklist(['compare', 'edit', 'dxf']), 'compare'),
  confirmSave: v.fallback(v.boolean(), true),
  scanMax: between(0, Infinity, 12),
  perfMode: v.fallback(v.picklist(['auto', 'detail', 'perf']), 'auto'),
});

export type Preferences = v.InferOutput<typeof PreferencesSchema>;

export const PREF: Preferences = v.parse(PreferencesSchema, {});

export const prefsChanged = createEvent();

export function loadPrefs(): void {
  Object.assign(PREF, readStoredJson(STORAGE_KEY, PreferencesSchema));
}

export function savePrefs(changes: Partial<Preferences> = {}): void {
  writeStoredJson(STORAGE_KEY, Object.assign(PREF, changes));
  prefsChanged.emit();
}
