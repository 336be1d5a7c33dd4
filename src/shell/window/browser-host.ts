import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import type { PageNotice, ShellLink } from '#bridge/page';
import { messageOf } from '#core/errors';
import { createEvent } from '#core/events';
import { HOLDING_PATH, LEAST_SIZE, PAGE_ORIGIN, START_SIZE } from './appearance';
import { type BrowserOptions, type BrowserProcess, startBrowser } from './browser-process';
import type { DebuggingPipe } from './debugging-pipe';
import type { Ending, Host } from './host';

const START_LIMIT_MS = 60_000;
const START_POLL_MS = 20;
const CLOSE_LIMIT_MS = 5000;
/** An unloading that was called off must not vouch for some later end of the window. */
const CONSENT_LASTS_MS = 2 * CLOSE_LIMIT_MS;

const describeValue = (value: Protocol.Runtime.RemoteObject): string => value.description ?? String(value.value);

const describeException = ({ exception, text }: Protocol.Runtime.ExceptionDetails): string =>
  exception ? describeValue(exception) : text;

/** For commands whose only way to fail is that their window has gone. */
const ignore = (): void => undefined;

/** Unlike the asynchronous clipboard, a copy command also works while a dialog has the focus. */
const COPY_TEXT = `(text) => {
  addEventListener('copy', (event) => {
    event.stopImmediatePropagation();
    event.preventDefault();
    event.clipboardData.setData('text/plain', text);
  }, { capture: true, once: true });
  if (!document.execCommand('copy')) throw new Error('The clipboard refused the text.');
}`;

class BrowserHost implements Host {
  readonly pageReady = createEvent();
  readonly closeRefused = createEvent();
  readonly linkFollowed = createEvent<string>();
  readonly consoleError = createEvent<string>();
  readonly ended: Promise<Ending>;
  private readonly pipe: DebuggingPipe;
  private targetId = '';
  private sessionId = '';
  /** When the page last agreed to being closed. */
  private consentedAt = 0;
  private pageCrashed = false;

  constructor(
    private readonly browser: BrowserProcess,
    private readonly headless: boolean,
  ) {
    this.pipe = browser.pipe;
    this.ended = new Promise((resolve) => browser.child.once('exit', (code) => resolve(this.endingFor(code))));
  }

  async attach(link: ShellLink): Promise<void> {
    this.targetId = await this.findWindow();
    ({ sessionId: this.sessionId } = await this.pipe.send('Target.attachToTarget', {
      targetId: this.targetId,
      flatten: true,
    }));
    this.listen();
    const isOurPage = `window === top && location.origin === ${JSON.stringify(PAGE_ORIGIN)}`;
    await Promise.all([
      this.pipe.send('Target.setDiscoverTargets', { discover: true }),
      this.pipe.send('Browser.grantPermissions', {
        origin: PAGE_ORIGIN,
        permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
      }),
      this.toPage('Page.enable'),
      this.toPage('Runtime.enable'),
      this.toPage('Inspector.enable'),
      this.toPage('Runtime.addBinding', { name: 'orvaneNotify' }),
      this.toPage('Page.addScriptToEvaluateOnNewDocument', {
        source: `if (${isOurPage}) window.orvaneShell = ${JSON.stringify(link)};`,
      }),
    ]);
    // A headless window still leaves room for the browser's tool bars.
    if (this.headless) {
      await this.toPage('Emulation.setDeviceMetricsOverride', { ...START_SIZE, deviceScaleFactor: 1, mobile: false });
    }
  }

  async loadPage(): Promise<void> {
    const { errorText } = await this.toPage('Page.navigate', { url: `${PAGE_ORIGIN}/` });
    if (errorText) throw new Error(`The page did not load: ${errorText}`);
  }

  async evaluate(expression: string): Promise<unknown> {
    return (await this.run({ expression, awaitPromise: true, returnByValue: true, userGesture: true })).value;
  }

  async pathOfHeldFile(ticket: string): Promise<string> {
    const { objectId } = await this.run({ expression: `orvaneHeldFiles.get(${JSON.stringify(ticket)})` });
    if (!objectId) return '';
    const { path } = await this.toPage('DOM.getFileInfo', { objectId }).catch(() => ({ path: '' }));
    await this.toPage('Runtime.releaseObject', { objectId });
    return path;
  }

  async copyText(text: string): Promise<void> {
    await this.evaluate(`(${COPY_TEXT})(${JSON.stringify(text)})`);
  }

  async screenshot(): Promise<Uint8Array> {
    return Buffer.from((await this.toPage('Page.captureScreenshot', { format: 'png' })).data, 'base64');
  }

  async focus(): Promise<void> {
    const { windowId, bounds } = await this.pipe.send('Browser.getWindowForTarget', { targetId: this.targetId });
    if (bounds.windowState === 'minimized') {
      await this.pipe.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    }
    await this.toPage('Page.bringToFront');
  }

  async close(): Promise<void> {
    // An orderly close comes first, because it writes the stored settings out.
    this.pipe.send('Browser.close').catch(ignore);
    const lastResort = setTimeout(() => this.browser.child.kill('SIGKILL'), CLOSE_LIMIT_MS);
    await this.ended;
    clearTimeout(lastResort);
  }

  private readonly toPage: DebuggingPipe['send'] = (method, params) => this.pipe.send(method, params, this.sessionId);

  private async run(request: Protocol.Runtime.EvaluateRequest): Promise<Protocol.Runtime.RemoteObject> {
    const { result, exceptionDetails } = await this.toPage('Runtime.evaluate', request);
    if (exceptionDetails) throw new Error(describeException(exceptionDetails));
    return result;
  }

  private async findWindow(): Promise<string> {
    for (;;) {
      const { targetInfos } = await this.pipe.send('Target.getTargets');
      const window = targetInfos.find(({ type, url }) => type === 'page' && url === PAGE_ORIGIN + HOLDING_PATH);
      if (window) return window.targetId;
      await delay(START_POLL_MS);
    }
  }

  private listen(): void {
    const { pipe } = this;
    pipe.on('Runtime.bindingCalled', ({ payload }) => this.takeNotice(JSON.parse(payload)));
    pipe.on('Page.javascriptDialogOpening', ({ type }) => this.answerPageDialog(type).catch(ignore));
    pipe.on('Runtime.exceptionThrown', (event) => this.consoleError.emit(describeException(event.exceptionDetails)));
    pipe.on('Runtime.consoleAPICalled', ({ type, args }) => {
      if (type === 'error') this.consoleError.emit(args.map(describeValue).join(' '));
    });
    pipe.on('Page.windowOpen', ({ url }) => this.linkFollowed.emit(url));
    pipe.on('Target.targetCreated', ({ targetInfo }) => this.closeOtherWindow(targetInfo).catch(ignore));
    // On some systems the browser would run on without a window.
    pipe.on('Target.targetDestroyed', ({ targetId }) => {
      if (targetId === this.targetId) void this.close();
    });
    pipe.on('Inspector.targetCrashed', () => {
      this.pageCrashed = true;
      void this.close();
    });
  }

  /** While a drop-down list is open the page hears no keys, so it cannot keep the browser from opening windows. */
  private async closeOtherWindow({ type, targetId }: Protocol.Target.TargetInfo): Promise<void> {
    if (targetId === this.targetId || (type !== 'page' && type !== 'other')) return;
    // Fails for the print dialog, which has no window of its own and must stay.
    await this.pipe.send('Browser.getWindowForTarget', { targetId });
    await this.pipe.send('Target.closeTarget', { targetId });
  }

  private takeNotice(notice: PageNotice): void {
    switch (notice.kind) {
      case 'ready':
        this.consentedAt = 0;
        // Back must not lead to the holding page.
        this.toPage('Page.resetNavigationHistory').catch(ignore);
        // A browser lets only a page that has had a user's gesture object to closing, and evaluating counts as one.
        this.evaluate('undefined').catch(ignore);
        this.pageReady.emit();
        break;
      case 'closing':
        this.consentedAt = Date.now();
        break;
      case 'resized':
        this.keepLeastSize().catch(ignore);
        break;
      case 'link':
        this.linkFollowed.emit(notice.url);
        break;
    }
  }

  /** The browser's own question about leaving is declined, so that the shell can ask in the program's words. */
  private async answerPageDialog(type: Protocol.Page.DialogType): Promise<void> {
    const isLeaving = type === 'beforeunload';
    if (isLeaving || this.headless) await this.toPage('Page.handleJavaScriptDialog', { accept: false });
    if (isLeaving) this.closeRefused.emit();
  }

  /** A browser window cannot be given a least size, so one that was dragged too small is put back. */
  private async keepLeastSize(): Promise<void> {
    const { windowId, bounds } = await this.pipe.send('Browser.getWindowForTarget', { targetId: this.targetId });
    const width = Math.max(bounds.width ?? 0, LEAST_SIZE.width);
    const height = Math.max(bounds.height ?? 0, LEAST_SIZE.height);
    if (bounds.windowState === 'normal' && (width !== bounds.width || height !== bounds.height)) {
      await this.pipe.send('Browser.setWindowBounds', { windowId, bounds: { width, height } });
    }
  }

  private endingFor(exitCode: number | null): Ending {
    if (this.pageCrashed) return 'crashed';
    if (Date.now() - this.consentedAt < CONSENT_LASTS_MS) return 'closed';
    return exitCode === 0 ? 'terminated' : 'crashed';
  }
}

/** Opens the application window on the installed browser. It stays blank until `loadPage`. */
export async function openBrowserHost(options: BrowserOptions, link: ShellLink): Promise<Host> {
  const browser = await startBrowser(options);
  const host = new BrowserHost(browser, options.headless);
  const giveUp = setTimeout(() => host.close(), START_LIMIT_MS);
  try {
    await host.attach(link);
    return host;
  } catch (error) {
    await host.close();
    throw new Error(`${options.executable} did not open a window. ${messageOf(error)}\n${browser.lastOutput()}`.trim());
  } finally {
    clearTimeout(giveUp);
  }
}
