import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import type { Browser } from '@playwright/test';

const rollupOf = (pid: number): string => `/proc/${pid}/smaps_rollup`;

/** A page that several processes share counts for each with its share. A process that has ended holds nothing. */
async function proportionalKilobytes(pid: number): Promise<number> {
  const rollup = await readFile(rollupOf(pid), 'utf8').catch(() => '');
  return Number(/^Pss:\s*(\d+)/m.exec(rollup)?.[1] ?? 0);
}

/** Counts a shared page once for every process. */
async function residentKilobytes(pids: number[]): Promise<number[]> {
  const { stdout } = await promisify(execFile)('ps', ['-o', 'rss=', '-p', pids.join(',')]);
  return stdout.split('\n').map(Number);
}

/** The memory that all of a browser's processes hold: proportional set size, where the system offers it. */
export async function residentMegabytes(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  const pids = processInfo.map(({ id }) => id);
  const sizes = existsSync(rollupOf(process.pid))
    ? await Promise.all(pids.map(proportionalKilobytes))
    : await residentKilobytes(pids);
  return sizes.reduce((sum, kilobytes) => sum + kilobytes, 0) / 1024;
}
