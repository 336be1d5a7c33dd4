import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable, Writable } from 'node:stream';
import { HOLDING_PATH, PAGE_HOST, PAGE_ORIGIN, START_SIZE } from './appearance';
import { DebuggingPipe } from './debugging-pipe';

const KEPT_LOG_CHARACTERS = 1500;

export interface BrowserOptions {
  executable: string;
  profileFolder: string;
  port: number;
  headless: boolean;
}

export interface BrowserProcess {
  child: ChildProcess;
  pipe: DebuggingPipe;
  /** The end of what it has printed, which is noise unless it failed to start. */
  lastOutput(): string;
}

/** The browser must not offer to keep a PDF's password, fill in a form or translate the page. */
const PREFERENCES = {
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
};

async function prepareProfile(profileFolder: string): Promise<void> {
  const folder = join(profileFolder, 'Default');
  const preferences = join(folder, 'Preferences');
  await mkdir(folder, { recursive: true, mode: 0o700 });
  if (!existsSync(preferences)) await writeFile(preferences, JSON.stringify(PREFERENCES));
}

function switchesFor({ profileFolder, port, headless }: BrowserOptions): string[] {
  const address = PAGE_ORIGIN + HOLDING_PATH;
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${profileFolder}`,
    `--window-size=${START_SIZE.width},${START_SIZE.height}`,
    '--class=orvane-pro',
    // The page reaches the shell and nothing else.
    `--host-resolver-rules=MAP ${PAGE_HOST} 127.0.0.1:${port}, MAP * ~NOTFOUND`,
    '--no-proxy-server',
    // Long comparisons go on behind other windows, and the memory purge collects garbage itself.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    '--js-flags=--expose-gc',
    // Letters are drawn alike on every screen: a scaled one would place them between pixels, and list other differences.
    '--disable-font-subpixel-positioning',
    // None of the browser's own prompts, services and gestures.
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-extensions',
    '--disable-sync',
    '--disable-pinch',
    // The address bar's pop-ups are preloaded even for a window without one, which doubles the work of starting.
    '--disable-features=Translate,MediaRouter,OverscrollHistoryNavigation,WebUIOmniboxPopup,WebUIOmniboxAimPopup',
    '--password-store=basic',
    '--use-mock-keychain',
    // The sandbox refuses to run as root; the second switch keeps the warning bar about that out of the window.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ...(headless ? ['--headless', address] : [`--app=${address}`]),
  ];
}

/** The browser ends by itself when its pipe closes, so it cannot outlive the shell. */
export async function startBrowser(options: BrowserOptions): Promise<BrowserProcess> {
  await prepareProfile(options.profileFolder);
  const child = spawn(options.executable, switchesFor(options), {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
  });
  await once(child, 'spawn');
  const [, , log, toBrowser, fromBrowser] = child.stdio;
  if (!(toBrowser instanceof Writable && fromBrowser instanceof Readable)) throw new Error('The browser has no pipe.');
  let output = '';
  log?.on('data', (chunk) => {
    output = (output + chunk).slice(-KEPT_LOG_CHARACTERS);
  });
  return { child, pipe: new DebuggingPipe(toBrowser, fromBrowser), lastOutput: () => output.trim() };
}
