import type { PageCalls } from '#bridge/page';
import type { Signal } from '#core/events';

export type Ending =
  /** The user closed the window with nothing unsaved. */
  | 'closed'
  /** It went without the page's consent: the session ended, or `close` was called. */
  | 'terminated'
  | 'crashed';

/** The application window. Nothing outside this folder knows that a browser provides it. */
export interface Host {
  /** The page has started; again after every reload. */
  readonly pageReady: Signal;
  /** The user tried to close the window over unsaved work, and it has been kept open. */
  readonly closeRefused: Signal;
  /** The page tried to go to this address, or to open it in a new window. */
  readonly linkFollowed: Signal<string>;
  readonly consoleError: Signal<string>;
  readonly ended: Promise<Ending>;

  loadPage(): Promise<void>;
  /** Awaits a promise and answers a copy of the value; rejects with what the expression threw. */
  evaluate(expression: string): Promise<unknown>;
  pathOfHeldFile(ticket: string): Promise<string>;
  copyText(text: string): Promise<void>;
  /** As PNG. */
  screenshot(): Promise<Uint8Array>;
  /** Restores the window and brings it to the front. */
  focus(): Promise<void>;
  /** Without asking the page. */
  close(): Promise<void>;
}

export function callPage<Name extends keyof PageCalls>(
  host: Pick<Host, 'evaluate'>,
  name: Name,
  ...args: Parameters<PageCalls[Name]>
): Promise<unknown> {
  return host.evaluate(`orvanePage.${name}(...${JSON.stringify(args)})`);
}
