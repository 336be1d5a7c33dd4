import { createInterface } from 'node:readline/promises';
import { run, say, which } from './project.js';

/** @param {string} question */
async function userAgrees(question) {
  if (!process.stdin.isTTY) return false;
  const terminal = createInterface({ input: process.stdin, output: process.stderr });
  const answer = await terminal.question(`orvane-pro: ${question} [y/N] `);
  terminal.close();
  return /^y/i.test(answer);
}

/**
 * Installs Debian packages: as root at once, otherwise through sudo after asking. Answers whether they are there now.
 * @param {string[]} names
 */
export async function installSystemPackages(names) {
  if (!which('apt-get')) return false;
  const isRoot = process.getuid?.() === 0;
  if (!isRoot && !(which('sudo') && (await userAgrees(`Install ${names.join(', ')} with sudo apt-get?`)))) return false;

  /** @param {string[]} args */
  function aptGet(...args) {
    const command = ['DEBIAN_FRONTEND=noninteractive', 'apt-get', '-qq', '-o', 'DPkg::Lock::Timeout=300', ...args];
    return isRoot ? run('env', command) : run('sudo', ['env', ...command]);
  }
  say(`Installing ${names.join(', ')}…`);
  // One unreachable source fails the update, while the others may well have the packages.
  aptGet('update');
  return aptGet('install', '--yes', '--no-install-recommends', ...names);
}
