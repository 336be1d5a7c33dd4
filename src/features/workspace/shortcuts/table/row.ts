import { type CommandRef, perform } from '#ui/commands';
import { currentView, type ViewName } from '#ui/views';
import { formatKeyCap } from '../key-string';

export type KeyScope = ViewName | 'all';

/** One command for every view, or each view's own. */
export type ScopedCommand = CommandRef | Readonly<Record<ViewName, CommandRef>>;

export interface ShortcutSpecItem {
  /** The name under which a rebinding is stored. */
  readonly id: string;
  readonly scope: KeyScope;
  readonly defaultKey: string;
  /** They reach the row only while it is not rebound, and yield to any row's active key. */
  readonly secondaryKeys: readonly string[];
  /** The factory binding as the editor shows it, with `sep` between the caps. */
  readonly keys: readonly string[];
  readonly sep?: string;
  readonly desc: string;
  readonly command: ScopedCommand;
  /** Whether the row leaves a press of this key to the view that is shown. */
  leavesToView?(key: string): boolean;
  run(): Promise<void>;
}

export const commandIn = (view: ViewName, command: ScopedCommand): CommandRef =>
  typeof command === 'object' && 'compare' in command ? command[view] : command;

export const appliesIn = (view: ViewName, scope: KeyScope): boolean => scope === 'all' || scope === view;

/** The first key is the default, the others are its aliases. */
const rowsOf =
  (scope: KeyScope) =>
  (id: string, [defaultKey, ...secondaryKeys]: string[], desc: string, command: ScopedCommand): ShortcutSpecItem => ({
    id,
    scope,
    defaultKey,
    secondaryKeys,
    keys: [formatKeyCap(defaultKey)],
    desc,
    command,
    run: () => perform(commandIn(currentView(), command), desc),
  });

export const everywhere = rowsOf('all');
export const inCompare = rowsOf('compare');
export const inPdfStudio = rowsOf('edit');
export const inDxfStudio = rowsOf('dxf');
