/** How the shell and the page find each other, and the calls the shell makes into the page. Types only. */
import type { Slot } from '#core/slots';
import type { ExternalOpenRequest, NativeRequests } from './native';

/** "cam" is the Compare view with its CAM tab in front. */
export type LaunchView = 'compare' | 'edit' | 'dxf' | 'cam';

/** A file by its path alone: the page fetches the bytes with `readFile`, so they never travel as text. */
export interface ExternalFile {
  name: string;
  path: string;
  slot?: Slot | null;
}

export interface PageCalls {
  setView(view: LaunchView): Promise<void>;
  /** Opens files that were handed over together, one after another. */
  openExternal(...requests: (ExternalFile | ExternalOpenRequest)[]): Promise<void>;
  /** Opens both files in Compare, or neither. */
  openPair(revA: ExternalFile, revB: ExternalFile): Promise<void>;
  isDirty(): boolean;
  /** Loads what the page otherwise fetches on first use, so that an automation script finds every name filled. */
  prepareForScript(): Promise<void>;
  /** Compares Rev A with Rev B and answers the path of the QA package. Rejects, having written none, on any failure. */
  runBatch(revA: ExternalFile, revB: ExternalFile): Promise<string>;
}

/** What the shell puts on the window before any script of the page runs. */
export interface ShellLink {
  /** Proves to the shell that a request comes from its own window. */
  secret: string;
  /** As Node names it: "linux", "darwin", "win32". */
  platform: string;
  /** False in automated runs, which close without asking. */
  guardsClose: boolean;
}

/** Sent one way and at once, so that a page about to unload can still say it. */
export type PageNotice =
  /** Start-up is over and `orvanePage` may be called. */
  | { kind: 'ready' }
  /** The window is closing with nothing unsaved. */
  | { kind: 'closing' }
  | { kind: 'resized' }
  | { kind: 'link'; url: string };

/** The names that the two sides share on the page's window. */
export interface BridgeGlobals {
  orvaneShell?: ShellLink;
  /** Takes a `PageNotice` as JSON. */
  orvaneNotify?: (notice: string) => void;
  orvanePage?: PageCalls;
  /** The files whose paths the page is asking for, by ticket. */
  orvaneHeldFiles?: Map<string, File>;
}

/** Everything that crosses the bridge: the requests of `native`, and the one behind `getPathForFile`. */
export interface BridgeRequests extends NativeRequests {
  pathOfHeldFile(ticket: string): Promise<string>;
}

export type SecretHeader = 'x-orvane-secret';
