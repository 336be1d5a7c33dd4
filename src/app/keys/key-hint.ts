import { commandIn, formatKeyCap, routeKey, tableKeys } from '#features/workspace';
import type { CommandRef } from '#ui/commands';
import { currentView, type ViewName } from '#ui/views';
import { frameKeyFor } from './dispatch';
import { KEYS } from './table';

function commandOfKey(key: string, view: ViewName = currentView()): CommandRef | undefined {
  const command = (routeKey(key, view) ?? frameKeyFor(key, view))?.command;
  return command && commandIn(view, command);
}

/**
 * The key to print beside a command: one that really runs it in that view, with the user's bindings as they are.
 * Of several, the frame's is preferred, which is the one people know from other programs.
 */
export function keyHint(command: CommandRef, view: ViewName = currentView()): string | undefined {
  const candidates = [...KEYS.map(({ key }) => key), ...tableKeys()];
  const key = candidates.find((candidate) => String(commandOfKey(candidate, view)) === String(command));
  return key && formatKeyCap(key);
}
