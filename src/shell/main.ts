/** The shell process. `bin/orvane-pro.js` builds it and calls `main`. */
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import envPaths from 'env-paths';
import { messageOf } from '#core/errors';
import { Diagnostics } from './diagnostics';
import { parseCommandLine } from './launch/command-line';
import { readSettings } from './launch/settings';
import { lockOrHandOver } from './launch/single-instance';
import { complain } from './output';
import { runSession, type SessionOptions } from './session';

interface Installation {
  /** The executable of Chromium, Chrome or Edge. */
  browser: string;
  pageFolder: string;
}

type RunOptions = Omit<SessionOptions, 'dataFolder' | 'lock'>;

async function runAutomated(options: RunOptions): Promise<number> {
  // A browser profile serves one browser at a time, and batch runs go on beside each other and the open program.
  const dataFolder = options.commandLine.batch ? null : options.settings.dataFolder;
  if (dataFolder) return runSession({ ...options, dataFolder, lock: null });
  const throwAway = await mkdtemp(join(tmpdir(), 'orvane-pro-'));
  try {
    return await runSession({ ...options, dataFolder: throwAway, lock: null });
  } finally {
    // The browser's child processes may still be writing their last files.
    await rm(throwAway, { recursive: true, force: true, maxRetries: 5 }).catch((error) => complain(messageOf(error)));
  }
}

async function runForUser(options: RunOptions, args: string[]): Promise<number> {
  if (!options.settings.hasDisplay) {
    throw new Error('There is no display to open a window on. Without one, only --batch-ci and automated runs work.');
  }
  const dataFolder = options.settings.dataFolder ?? envPaths('orvane-pro', { suffix: '' }).data;
  await mkdir(dataFolder, { recursive: true, mode: 0o700 });
  const lock = await lockOrHandOver(dataFolder, { args, folder: process.cwd() });
  return lock ? runSession({ ...options, dataFolder, lock }) : 0;
}

/** Answers the exit code. */
export async function main(args: string[], installation: Installation): Promise<number> {
  const diagnostics = new Diagnostics();
  process.on('uncaughtException', (error) => diagnostics.record(error));
  // A closed terminal must not turn every message into a new error.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => undefined);

  const commandLine = parseCommandLine(args, process.cwd());
  for (const complaint of commandLine.complaints) complain(complaint);
  if (commandLine.batch && (commandLine.files.length !== 2 || commandLine.complaints.length > 0)) {
    complain('--batch-ci takes two readable files: Rev A, then Rev B.');
    return 1;
  }

  const settings = readSettings(process.env, commandLine.batch);
  const options = { ...installation, settings, commandLine, diagnostics };
  try {
    return await (settings.automated ? runAutomated(options) : runForUser(options, args));
  } catch (error) {
    complain(messageOf(error));
    return 1;
  }
}
