import { isCancellation, messageOf } from '#core/errors';
import { createEvent } from '#core/events';
import { showToast } from './toast';

/**
 * Every command by name. A feature declares its own beside the table it registers:
 *
 *     declare module '#ui/commands' {
 *       interface Commands { cPage(step: number): void }
 *     }
 */
export interface Commands {
  toggleTheme(): void;
  showTheme(theme: 'dark' | 'light'): void;
}

export type CommandName = keyof Commands;

/** How a table names a command: `'cFit'`, or with its one argument, `['cPage', 1]`. */
export type CommandRef = {
  [Name in CommandName]:
    | ([] extends Parameters<Commands[Name]> ? Name : never)
    | readonly [Name, Parameters<Commands[Name]>[0]];
}[CommandName];

/** Complete once start-up has run every `init…`. */
export const ACT: Commands = Object.create(null);

/** Views draw themselves again after every command, so a plain toggle needs no event of its own. */
export const commandRan = createEvent();

export function registerCommands(commands: Partial<Commands>): void {
  const taken = Object.keys(commands).find((name) => name in ACT);
  if (taken) throw new Error(`The command "${taken}" is declared twice.`);
  Object.assign(ACT, commands);
}

let running = 0;

/** For scripts: a command can be at work without the busy veil, as while it loads the code of its dialog. */
export const isCommandRunning = (): boolean => running > 0;

/** Runs what a control does. A failure that the action did not report itself is shown under `label`. */
export async function perform(action: CommandRef | (() => unknown), label = 'The command'): Promise<void> {
  running++;
  try {
    const result = typeof action === 'function' ? action() : callCommand(action);
    commandRan.emit();
    await result;
  } catch (error) {
    if (isCancellation(error)) return;
    showToast(`${label} failed: ${messageOf(error)}`);
    reportError(error);
  } finally {
    running--;
  }
  commandRan.emit();
}

/** Calls a command and hands back its answer or its failure. */
export function callCommand(command: CommandRef): unknown {
  const [name, ...args] = typeof command === 'string' ? [command] : command;
  return Reflect.apply(ACT[name], undefined, args);
}
