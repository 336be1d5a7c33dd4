/** What a key runs in a view, decided without looking at the page. */
import type { CommandRef } from '#ui/commands';
import type { ViewName } from '#ui/views';
import { ShortcutManager } from './manager';
import { commandIn, type ScopedCommand, type ShortcutSpecItem } from './table/row';

export interface KeyRoute {
  command: CommandRef;
  /** Absent for a fixed key. */
  row?: ShortcutSpecItem;
}

const EDITOR_KEY = /^(alt\+)?(shift\+)?(f1|\?)$/;
const RIBBON_TAB_KEY = /^alt\+(?:shift\+)?([1-7])$/;
const RIBBON_TAB_COMMANDS = { compare: 'cRibbonTab', edit: 'eRibbonTab', dxf: 'dxfRibbonTab' } as const;

const NUDGE_KEYS = new Map<string, CommandRef>([
  ['alt+left', ['cNudge', 'x-1']],
  ['alt+right', ['cNudge', 'x1']],
  ['alt+up', ['cNudge', 'y-1']],
  ['alt+down', ['cNudge', 'y1']],
  ['alt+shift+left', ['cNudge', 'x-01']],
  ['alt+shift+right', ['cNudge', 'x01']],
  ['alt+shift+up', ['cNudge', 'y-01']],
  ['alt+shift+down', ['cNudge', 'y01']],
  ['alt+0', 'cResetAlign'],
  // Some layouts need Shift for their digits.
  ['alt+shift+0', 'cResetAlign'],
]);

/** With Shift, by the place of the key: what it types differs from layout to layout. */
const FILTER_KEYS = new Map<string | undefined, CommandRef>([
  ['Digit1', ['cEnhance', 'off']],
  ['Digit2', ['cEnhance', 'enh']],
  ['Digit3', ['cEnhance', 'dark']],
  ['Digit4', ['cEnhance', 'blue']],
]);

function fixedCommand(key: string, view: ViewName, shiftedCode?: string): CommandRef | undefined {
  if (EDITOR_KEY.test(key)) return 'shortcuts';
  const tabNumber = RIBBON_TAB_KEY.exec(key)?.[1];
  if (tabNumber) return [RIBBON_TAB_COMMANDS[view], Number(tabNumber) - 1];
  return view === 'compare' ? (NUDGE_KEYS.get(key) ?? FILTER_KEYS.get(shiftedCode)) : undefined;
}

/**
 * A key that the user chose comes first, then the fixed keys, then the factory bindings.
 * `shiftedCode` is the physical key, given when Shift is the only modifier.
 */
export function routeKey(key: string, view: ViewName, shiftedCode?: string): KeyRoute | undefined {
  const row = ShortcutManager.findMatchingAction(key, view);
  const isUsersChoice = row !== null && ShortcutManager.isCustomized(row.id);
  const fixed = isUsersChoice ? undefined : fixedCommand(key, view, shiftedCode);
  if (fixed) return { command: fixed };
  return row ? { command: commandIn(view, row.command), row } : undefined;
}

export const keyRuns = (key: string, command: ScopedCommand, view: ViewName): boolean =>
  String(routeKey(key, view)?.command) === String(commandIn(view, command));

/** Every key that may lead to a row in some view. */
export const tableKeys = (): string[] =>
  ShortcutManager.getAllItems().flatMap((row) => [ShortcutManager.getActiveKey(row.id), ...row.secondaryKeys]);
