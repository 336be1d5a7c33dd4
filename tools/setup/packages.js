import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { doOnce } from './lock.js';
import { ROOT, run, say } from './project.js';

/**
 * @param {string} lockFile
 * @returns {Record<string, { version?: string, optional?: boolean }>}
 */
const packagesIn = (lockFile) => JSON.parse(readFileSync(lockFile, 'utf8')).packages;

function arePackagesStale() {
  // npm's own record, written last, of what it put into node_modules.
  const record = join(ROOT, 'node_modules', '.package-lock.json');
  if (!existsSync(record)) return true;
  const installed = packagesIn(record);
  return Object.entries(packagesIn(join(ROOT, 'package-lock.json'))).some(
    ([path, { version, optional }]) => path !== '' && !optional && installed[path]?.version !== version,
  );
}

function install() {
  say('Installing packages…');
  // On Windows npm is a batch file, which only a shell can start.
  const installed = run('npm', ['ci', '--include=dev'], { shell: process.platform === 'win32' });
  if (!installed) throw new Error('The packages could not be installed.');
}

export const ensurePackages = () => doOnce(arePackagesStale, install);
