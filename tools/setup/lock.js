import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { ROOT } from './project.js';

const LOCK_FILE = join(ROOT, '.cache', 'setup.lock');
const RETRY_MS = 200;

function takeLock() {
  try {
    writeFileSync(LOCK_FILE, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error instanceof Error && 'code' in error && error.code === 'EEXIST') return false;
    throw error;
  }
}

function holderIsAlive() {
  try {
    const holder = Number(readFileSync(LOCK_FILE, 'utf8'));
    return holder > 0 && process.kill(holder, 0);
  } catch {
    return false;
  }
}

/**
 * Does the work if it is needed. Of several launches at once, one does it and the others wait and find it done.
 * @param {() => boolean} isNeeded
 * @param {() => void} work
 */
export async function doOnce(isNeeded, work) {
  if (!isNeeded()) return;
  mkdirSync(dirname(LOCK_FILE), { recursive: true });
  while (!takeLock()) {
    await delay(RETRY_MS);
    if (!holderIsAlive()) rmSync(LOCK_FILE, { force: true });
  }
  try {
    if (isNeeded()) work();
  } finally {
    rmSync(LOCK_FILE, { force: true });
  }
}
