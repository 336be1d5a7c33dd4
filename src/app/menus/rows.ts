import { type CommandRef, callCommand } from '#ui/commands';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import type { MenuEntry, MenuItem } from '#ui/menu';
import { currentView, setView, type ViewName } from '#ui/views';
import { keyHint } from '../keys/key-hint';

interface Row {
  /** English; translated when the menu opens. */
  label: string;
  icon?: IconName;
  checked?(): boolean;
  disabled?(): boolean;
}

export interface CommandRow extends Row {
  command: CommandRef;
  /** The view that the command works in; it is shown first. */
  view?: ViewName;
}

/** Does the same thing in each view's own way. In a view without a command it is disabled, unless it has a `home`. */
export interface PerViewRow extends Row {
  commands: Partial<Record<ViewName, CommandRef>>;
  home?: ViewName;
}

interface SubmenuRow extends Row {
  rows: readonly MenuRow[];
}

/** A function supplies entries that depend on the moment. */
export type MenuRow = CommandRow | PerViewRow | SubmenuRow | { heading: string } | '-' | (() => MenuEntry[]);

/** Rows that all work in one view. */
export const inView = (view: ViewName, rows: readonly (CommandRow | '-')[]): MenuRow[] =>
  rows.map((row) => (row === '-' ? row : { ...row, view }));

function actionOf(command: CommandRef, view = currentView()): Pick<MenuItem, 'a' | 'key'> {
  const key = keyHint(command);
  if (view === currentView()) return { key, a: command };
  return {
    key,
    a() {
      setView(view);
      return callCommand(command);
    },
  };
}

function behaviourOf(row: CommandRow | PerViewRow | SubmenuRow): Partial<MenuItem> {
  if ('rows' in row) return { sub: entriesOf(row.rows) };
  if ('command' in row) return actionOf(row.command, row.view);
  const view = row.commands[currentView()] ? currentView() : row.home;
  const command = view && row.commands[view];
  return command ? actionOf(command, view) : { dis: true };
}

/** The rows as they stand at this moment: in the current language, for the view on screen. */
export function entriesOf(rows: readonly MenuRow[]): MenuEntry[] {
  return rows.flatMap((row): MenuEntry[] => {
    if (row === '-') return [row];
    if (typeof row === 'function') return row();
    if ('heading' in row) return [{ h: t(row.heading) }];
    const { label, icon, checked, disabled } = row;
    return [{ l: t(label), ic: icon, checked: checked?.(), dis: disabled?.(), ...behaviourOf(row) }];
  });
}
