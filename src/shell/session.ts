/** One run of the program, from opening its window to the exit code. */
import { constants } from 'node:os';
import { join } from 'node:path';
import { messageOf } from '#core/errors';
import { runBatch, runSelfTest } from './automation';
import { createCloseGuard } from './close-guard';
import { cancelledDialogs, type Dialogs } from './desktop/dialogs';
import { isWebAddress, openInBrowser } from './desktop/hand-off';
import { endPrograms } from './desktop/programs';
import { systemDialogs } from './desktop/system-dialogs';
import type { Diagnostics } from './diagnostics';
import { RecoveryFolder } from './files/recovery';
import { type CommandLine, parseCommandLine } from './launch/command-line';
import { createRouter } from './launch/routing';
import type { Settings } from './launch/settings';
import type { InstanceLock } from './launch/single-instance';
import { complain } from './output';
import { createRequests } from './requests';
import { createChannels } from './server/channels';
import { PageServer } from './server/page-server';
import { openBrowserHost } from './window/browser-host';
import type { Ending, Host } from './window/host';

/**
 * Limits the wait from loading the page to its ready notice; opening the window before that has
 * its own limit.
 */
const PAGE_START_LIMIT_MS = 60_000;
const STOP_SIGNALS = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;
/**
 * Follows the shell convention for a run ended by a signal: SIGTERM is 15, so the exit code is
 * 143.
 */
const SIGNAL_EXIT_BASE = 128;

export interface SessionOptions {
  browser: string;
  pageFolder: string;
  dataFolder: string;
  settings: Settings;
  commandLine: CommandLine;
  diagnostics: Diagnostics;
  /** Null in automated runs. */
  lock: InstanceLock | null;
}

interface Outcome {
  exitCode: number;
  /** Only when the user left knowingly: after any other end this run's recovery copies stay for the next start. */
  dropsRecovery?: boolean;
  problem?: string;
}

/**
 * Differs from DONE only in giving up the recovery copies, so use it just where the user has
 * agreed to leave.
 */
const USER_LEFT: Outcome = { exitCode: 0, dropsRecovery: true };
const DONE: Outcome = { exitCode: 0 };
const failure = (problem: string): Outcome => ({ exitCode: 1, problem });

class Session {
  private readonly dialogs: Dialogs;
  private readonly recovery: RecoveryFolder;
  private readonly mayClose: () => Promise<boolean>;
  /** The first call decides how the run ends. */
  private finish: (outcome: Outcome) => void = () => undefined;
  /**
   * The executor runs at once, so `finish` is the real resolver before the constructor body
   * starts. A promise settles once, so later calls to `finish` change nothing. This field must
   * stay below `finish`, whose initializer would otherwise overwrite the resolver.
   */
  private readonly outcome = new Promise<Outcome>((resolve) => {
    this.finish = resolve;
  });

  constructor(
    private readonly host: Host,
    private readonly options: SessionOptions,
  ) {
    this.dialogs = options.settings.hasDisplay ? systemDialogs() : cancelledDialogs;
    this.recovery = new RecoveryFolder(options.dataFolder);
    this.mayClose = createCloseGuard(host, this.dialogs);
  }

  async run(server: PageServer): Promise<number> {
    const { host, dialogs, recovery } = this;
    const { settings, lock, dataFolder } = this.options;
    server.answerWith(
      createChannels(createRequests({ host, dialogs, recovery, dataFolder, settings, quit: () => this.quit() })),
    );
    // Comes before the work starts, so a window that closes or a signal that arrives during the
    // page's start still ends the run.
    this.watchForTheEnd();
    host.linkFollowed.on((url) => {
      if (isWebAddress(url)) openInBrowser(url).catch((error) => complain(messageOf(error)));
    });
    const work = settings.automated ? this.runAutomated() : this.serveUser();
    // Only a rejection ends the run here. `serveUser` resolves as soon as the page is up, and the
    // run then waits for the window, a signal or `quit`.
    work.catch((error) => this.finish(failure(messageOf(error))));

    const { exitCode, dropsRecovery, problem } = await this.outcome;
    if (problem) complain(problem);
    endPrograms();
    await host.close();
    // The window is gone by now, so its page can no longer ask for new copies. The lock is
    // released last and so covers the whole clean-up.
    if (dropsRecovery) await recovery.dropOwnCopies();
    lock?.release();
    return exitCode;
  }

  private get hasScript(): boolean {
    return Boolean(this.options.settings.selfTest || this.options.settings.screenshot);
  }

  private watchForTheEnd(): void {
    // Also fires after `run` has closed the host itself, but by then the outcome is settled.
    void this.host.ended.then((ending) => this.finish(this.outcomeOf(ending)));
    for (const signal of STOP_SIGNALS) {
      // A handler replaces Node's default of dying at once, so a signal goes through the same
      // orderly end as any other outcome.
      process.on(signal, () => this.finish({ exitCode: SIGNAL_EXIT_BASE + constants.signals[signal] }));
    }
  }

  private outcomeOf(ending: Ending): Outcome {
    if (ending === 'crashed') return failure('The window ended unexpectedly.');
    // Scripted runs call `finish` themselves, so a window that ends first has cut the work short,
    // even if it closed normally.
    if (this.options.commandLine.batch || this.hasScript) return failure('The window closed before the run was over.');
    // 'terminated' also exits with 0 but keeps the recovery copies, since nobody agreed to lose
    // them.
    return ending === 'closed' ? USER_LEFT : DONE;
  }

  private async quit(): Promise<void> {
    if (this.options.settings.automated) this.finish(DONE);
    else if (await this.mayClose()) this.finish(USER_LEFT);
  }

  private startPage(): Promise<void> {
    return new Promise((resolve, reject) => {
      setTimeout(() => reject(new Error('The page did not start.')), PAGE_START_LIMIT_MS);
      // Listens before loading, so that the ready notice cannot be missed. Whichever comes first,
      // notice, failed load or time limit, settles the promise.
      this.host.pageReady.on(resolve);
      this.host.loadPage().catch(reject);
    });
  }

  private async serveUser(): Promise<void> {
    const { host } = this;
    const { commandLine, diagnostics, lock } = this.options;
    const report = (error: unknown) => complain(messageOf(error));
    const route = createRouter(host, report);
    diagnostics.offerThrough(this.dialogs, host);
    host.closeRefused.on(() => this.quit());
    // Registered before `startPage`, so the first ready notice already brings the files of the
    // command line.
    host.pageReady.on(() => route(commandLine));
    await this.startPage();
    // Later launches are taken only once the page runs. Their arguments are parsed against the
    // folder they were started in, not this process's own.
    lock?.onLaunch(({ args, folder }) => {
      host.focus().catch(report);
      void route(parseCommandLine(args, folder));
    });
  }

  /** With nothing to do but save without dialogs, the run goes on until its window closes. */
  private async runAutomated(): Promise<void> {
    const { commandLine, settings } = this.options;
    this.host.consoleError.on((message) => console.error(`page: ${message}`));
    await this.startPage();
    if (commandLine.batch) await runBatch(this.host, commandLine.files);
    if (this.hasScript) await runSelfTest(this.host, settings);
    if (commandLine.batch || this.hasScript) this.finish(DONE);
  }
}

/** Answers the exit code. */
export async function runSession(options: SessionOptions): Promise<number> {
  const { browser, pageFolder, dataFolder, settings } = options;
  const server = new PageServer(pageFolder);
  try {
    const host = await openBrowserHost(
      {
        executable: browser,
        profileFolder: join(dataFolder, 'profile'),
        port: await server.listen(),
        headless: !settings.hasDisplay,
      },
      { secret: server.secret, platform: process.platform, guardsClose: !settings.automated },
    );
    // The `await` matters: without it `finally` would close the server while the page still needs
    // it.
    return await new Session(host, options).run(server);
  } finally {
    server.close();
  }
}
