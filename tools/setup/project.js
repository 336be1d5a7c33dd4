/** The set-up runs before any package is installed, so it is plain JavaScript on Node's own modules. */
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('../..', import.meta.url));

const STDERR = 2;

/**
 * Standard output belongs to the program's results.
 * @param {string} message
 */
export function say(message) {
  console.error(`orvane-pro: ${message}`);
}

/**
 * Runs a step of the set-up in the project's folder and answers whether it succeeded.
 * @param {string} program
 * @param {string[]} args
 * @param {import('node:child_process').SpawnSyncOptions} [options]
 */
export function run(program, args, options = {}) {
  return spawnSync(program, args, { cwd: ROOT, stdio: ['inherit', STDERR, STDERR], ...options }).status === 0;
}

/**
 * The program's full path, when it is on the search path.
 * @param {string} program
 */
export function which(program) {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return folders.map((folder) => join(folder, program)).find((path) => existsSync(path));
}
