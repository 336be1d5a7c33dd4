import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { text } from 'node:stream/consumers';

const running = new Set<ChildProcess>();

export const isInstalled = (program: string): boolean =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => folder !== '' && existsSync(join(folder, program)));

interface Outcome {
  /** Null when a signal ended the program. */
  code: number | null;
  output: string;
}

/** Runs a program of the desktop. The arguments reach it as a list: no shell ever reads them. */
export async function runProgram(program: string, args: string[], env: NodeJS.ProcessEnv = {}): Promise<Outcome> {
  const child = spawn(program, args, {
    stdio: ['ignore', 'pipe', 'ignore'],
    env: { ...process.env, ...env },
    windowsHide: true,
  });
  running.add(child);
  try {
    const [output] = await Promise.all([text(child.stdout), once(child, 'close')]);
    return { code: child.exitCode, output };
  } finally {
    running.delete(child);
  }
}

/** A dialog must not outlive the window that asked for it. */
export function endPrograms(): void {
  for (const child of running) child.kill();
}
