import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { doOnce } from './lock.js';
import { ROOT, run, say } from './project.js';

export const PAGE_FOLDER = join(ROOT, 'dist', 'page');
export const SHELL_MODULE = join(ROOT, 'dist', 'shell', 'main.js');

const STAMP = join(ROOT, 'dist', 'sources.stamp');
const VITE = join(ROOT, 'node_modules', 'vite', 'bin', 'vite.js');
const CONFIGS = ['vite.config.ts', 'vite.shell.config.ts'];
const SOURCES = ['src', 'public', 'index.html', 'package.json', 'package-lock.json', ...CONFIGS];
const TEST_ONLY = /\.(test|e2e)\.ts$|^fixtures$/;

/**
 * A line for each source file at or under the path, which changes when the file does.
 * @param {string} path
 * @returns {string[]}
 */
function describeSources(path) {
  const stats = statSync(join(ROOT, path), { throwIfNoEntry: false });
  if (!stats?.isDirectory()) return [`${path} ${stats?.size} ${stats?.mtimeMs}`];
  const names = readdirSync(join(ROOT, path)).filter((name) => !TEST_ONLY.test(name));
  return names.flatMap((name) => describeSources(join(path, name)));
}

const fingerprint = () => createHash('sha256').update(SOURCES.flatMap(describeSources).join('\n')).digest('hex');

function isBuildStale() {
  const isComplete = [STAMP, SHELL_MODULE, join(PAGE_FOLDER, 'index.html')].every((path) => existsSync(path));
  return !isComplete || readFileSync(STAMP, 'utf8') !== fingerprint();
}

function build() {
  say('Building…');
  // Taken first, so that a file edited during the build makes the next start build again.
  const sources = fingerprint();
  rmSync(STAMP, { force: true });
  const env = { ...process.env, NODE_ENV: 'production' };
  for (const config of CONFIGS) {
    const built = run(process.execPath, [VITE, 'build', '--config', config, '--logLevel', 'error'], { env });
    if (!built) throw new Error('The build failed.');
  }
  writeFileSync(STAMP, sources);
}

export const ensureBuild = () => doOnce(isBuildStale, build);
