/*
 * Wraps single keys of the platform's storage in get and set pairs that turn stored text into
 * typed values with a default. Reads go to `safeGet` each time, so nothing is cached here and no
 * loading step is needed.
 */
import { safeGet, safeSet } from '#platform/storage';

export interface StoredSetting<Value> {
  get(): Value;
  set(value: Value): void;
}

/** Whatever else the store holds counts as `fallback`. */
function choice<const Value extends string>(
  key: string,
  values: readonly Value[],
  fallback: NoInfer<Value>,
): StoredSetting<Value> {
  return {
    get: () => values.find((value) => value === safeGet(key)) ?? fallback,
    set: (value) => safeSet(key, value),
  };
}

/**
 * Only the text '0' means off, so a switch that was never stored is on.
 */
const onUnlessOff = (key: string): StoredSetting<boolean> => ({
  get: () => safeGet(key) !== '0',
  set: (on) => safeSet(key, on ? '1' : '0'),
});

/**
 * `||` makes an empty text count as unset: setting a few blanks stores an empty text, which reads
 * back as the fallback.
 */
const text = (key: string, fallback: string): StoredSetting<string> => ({
  get: () => safeGet(key) || fallback,
  set: (value) => safeSet(key, value.trim()),
});

export const stored = {
  /** In percent. */
  uiScale: choice('qv_ui_scale', ['95', '100', '106', '125', '150'], '100'),
  decimals: choice('qv_coord_prec', ['2', '3', '4'], '3'),
  autosaveMinutes: choice('qv_autosave_min', ['0', '2', '5', '10'], '5'),
  objectSnap: onUnlessOff('qv_osnap_def'),
  zoomSharpening: onUnlessOff('qv_aazoom_def'),
  organisation: text('qv_org_name', 'Orvane Engineering QA'),
};

export type UiScale = ReturnType<typeof stored.uiScale.get>;
