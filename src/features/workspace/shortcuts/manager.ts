/** The user's own keys, and the state that the editor shares between its modal and the settings page. */
import * as v from 'valibot';
import { createEvent } from '#core/events';
import { readStoredJson, writeStoredJson } from '#platform/storage';
import { showToast } from '#ui/toast';
import type { ViewName } from '#ui/views';
import { activeKeyOf, type CustomKeys, indexKeys, isRebound, rivalsFor, withKey } from './bindings';
import { eventToKeyStr, formatPretty, normalizeKeyStr } from './key-string';
import { appliesIn, type ShortcutSpecItem } from './table/row';
import { ALL_ROWS, ROWS_BY_ID, type Section } from './table/sections';

const STORAGE_KEY = 'qv_custom_shortcuts';

/** One damaged entry does not cost the others. */
const StoredKeys = v.pipe(
  v.unknown(),
  v.check((stored) => !Array.isArray(stored)),
  v.record(v.string(), v.fallback(v.string(), '')),
);

interface ShortcutState {
  /** Replaced whole on every change. */
  customMap: CustomKeys;
  /** The row that the next key will be bound to. */
  recordingId: string | null;
  activeCategory: Section['category'] | 'all';
  /**
   * Kept as typed; the editor trims and lowers it when it compares.
   */
  searchQuery: string;
}

const INITIAL_STATE: ShortcutState = { customMap: {}, recordingId: null, activeCategory: 'all', searchQuery: '' };

export const shortcutsChanged = createEvent();

/**
 * Keyed by the map object itself, so a new map gets new indexes and those of a dropped one can be
 * collected. Changing a map in place would leave its old indexes in use.
 */
const keyIndexes = new WeakMap<CustomKeys, Record<ViewName, ReadonlyMap<string, ShortcutSpecItem>>>();

function findMatchingAction(key: string, view: ViewName): ShortcutSpecItem | null {
  const custom = ShortcutManager.customMap;
  let indexes = keyIndexes.get(custom);
  if (!indexes) {
    // Built for all three views on the first lookup after a change; later key presses just read
    // them.
    indexes = { compare: indexKeys('compare', custom), edit: indexKeys('edit', custom), dxf: indexKeys('dxf', custom) };
    keyIndexes.set(custom, indexes);
  }
  return indexes[view].get(key) ?? null;
}

function getActiveKey(id: string): string {
  const row = ROWS_BY_ID.get(id);
  return row ? activeKeyOf(row, ShortcutManager.customMap) : '';
}

function isCustomized(id: string): boolean {
  const row = ROWS_BY_ID.get(id);
  return row !== undefined && isRebound(row, ShortcutManager.customMap);
}

/** Whether the user has moved a row away from this key; nothing else should then pick the key up. */
export const isVacatedKey = (key: string, view: ViewName): boolean =>
  ALL_ROWS.some((row) => row.defaultKey === key && appliesIn(view, row.scope) && isCustomized(row.id));

/**
 * Emits no change, so an editor already on the page is not drawn again by this. If nothing usable
 * is read, the map is empty and the defaults hold.
 */
function loadCustom(): void {
  ShortcutManager.customMap = readStoredJson(STORAGE_KEY, StoredKeys) ?? {};
}

function saveCustom(): void {
  writeStoredJson(STORAGE_KEY, ShortcutManager.customMap);
}

export function stopRecording(): void {
  ShortcutManager.recordingId = null;
  shortcutsChanged.emit();
}

/**
 * Setting and resetting keys both end here. The event comes last, inside stopRecording, so
 * listeners find the new map in place and the recording over.
 */
function adopt(custom: CustomKeys): void {
  ShortcutManager.customMap = custom;
  saveCustom();
  stopRecording();
}

/** Rows that held the key get this row's old one in exchange. */
function setCustomKey(id: string, keyText: string): boolean {
  const row = ROWS_BY_ID.get(id);
  const key = normalizeKeyStr(keyText);
  if (!row || !key) return false;
  // Read before anything changes, since this is the key that the rivals receive. With Alt+S on
  // this row and Alt+K on the rival, the rival ends up with Alt+S.
  const oldKey = getActiveKey(id);
  let custom = ShortcutManager.customMap;
  for (const rival of rivalsFor(row, key, custom)) {
    custom = withKey(custom, rival, oldKey);
    showToast(`Reassigned "${formatPretty(key)}" from "${rival.desc}" to "${row.desc}"`);
  }
  adopt(withKey(custom, row, key));
  return true;
}

function resetKey(id: string): void {
  // Copies the map without this id and leaves the old object untouched, as the cached indexes
  // need. Rows that got a key in an exchange with this one keep it.
  const { [id]: _dropped, ...others } = ShortcutManager.customMap;
  adopt(others);
  const row = ROWS_BY_ID.get(id);
  if (row) showToast(`Reset "${row.desc}" to default (${formatPretty(row.defaultKey)})`);
}

function resetAll(): void {
  adopt({});
  showToast('Restored all keyboard shortcuts to factory defaults.');
}

/**
 * The state fields live on this object, and the functions above read and write them here; the
 * initial state just supplies the first values. None of those functions uses "this", so they can
 * be handed over bare, for instance as a button's command.
 */
export const ShortcutManager = {
  STORAGE_KEY,
  ...INITIAL_STATE,
  init: loadCustom,
  loadCustom,
  saveCustom,
  // A fresh array, so a caller may sort or cut it without touching the table.
  getAllItems: (): ShortcutSpecItem[] => [...ALL_ROWS],
  getItemById: (id: string): ShortcutSpecItem | null => ROWS_BY_ID.get(id) ?? null,
  normalizeKeyStr,
  eventToKeyStr,
  formatPretty,
  getDefaultKey: (id: string): string => ROWS_BY_ID.get(id)?.defaultKey ?? '',
  getActiveKey,
  isCustomized,
  setCustomKey,
  resetKey,
  resetAll,
  findMatchingAction,
  refreshHUDModal: (): void => shortcutsChanged.emit(),
};
