/** Which key a row answers to, given the user's own keys. */
import type { ViewName } from '#ui/views';
import { normalizeKeyStr } from './key-string';
import { appliesIn, type ShortcutSpecItem } from './table/row';
import { ALL_ROWS } from './table/sections';

/** Key strings by row id. It may name rows that this version does not have. */
export type CustomKeys = Readonly<Record<string, string>>;

export const activeKeyOf = (row: ShortcutSpecItem, custom: CustomKeys): string =>
  normalizeKeyStr(custom[row.id] ?? '') || row.defaultKey;

export const isRebound = (row: ShortcutSpecItem, custom: CustomKeys): boolean =>
  activeKeyOf(row, custom) !== row.defaultKey;

/** The row of every key in a view: active keys of the view's own rows, then of the general rows, then aliases. */
export function indexKeys(view: ViewName, custom: CustomKeys): ReadonlyMap<string, ShortcutSpecItem> {
  const index = new Map<string, ShortcutSpecItem>();
  const claim = (key: string, row: ShortcutSpecItem): void => {
    if (!index.has(key)) index.set(key, row);
  };
  const rows = ALL_ROWS.filter(({ scope }) => appliesIn(view, scope));
  for (const scope of [view, 'all']) {
    for (const row of rows) if (row.scope === scope) claim(activeKeyOf(row, custom), row);
  }
  for (const row of rows) {
    if (!isRebound(row, custom)) for (const key of row.secondaryKeys) claim(key, row);
  }
  return index;
}

/** A row on its default key has no entry. */
export function withKey(custom: CustomKeys, row: ShortcutSpecItem, key: string): CustomKeys {
  const changed = { ...custom, [row.id]: key };
  if (key === row.defaultKey) delete changed[row.id];
  return changed;
}

/** The other rows that hold `key` in a view where `row` applies. */
export const rivalsFor = (row: ShortcutSpecItem, key: string, custom: CustomKeys): ShortcutSpecItem[] =>
  ALL_ROWS.filter(
    (other) =>
      other !== row && (row.scope === 'all' || appliesIn(row.scope, other.scope)) && activeKeyOf(other, custom) === key,
  );
