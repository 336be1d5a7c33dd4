/** The page's side of the bridge to the shell. */
import type { BridgeGlobals, BridgeRequests, PageNotice, SecretHeader, ShellLink } from '#bridge/page';
import { packMessage, unpackMessage } from '#core/packed-message';
import { blobOf } from './blob';
import { initModalRequests, whileDialogIsOpen } from './modal-requests';
import { installBridge, type NativeBridge } from './native';

declare global {
  interface Window extends BridgeGlobals {}
}

const SECRET_HEADER: SecretHeader = 'x-orvane-secret';

export function notifyShell(notice: PageNotice): void {
  window.orvaneNotify?.(JSON.stringify(notice));
}

/** The shell is our own code and checks the arguments, so its answer is taken to have the type that was promised. */
async function ask<Answer>(link: ShellLink, channel: string, args: unknown[]): Promise<Answer> {
  const response = await fetch(`/bridge/${channel}`, {
    method: 'POST',
    headers: { [SECRET_HEADER]: link.secret },
    body: new Blob(packMessage(args).map((piece) => blobOf(piece))),
  });
  if (!response.ok) throw new Error(await response.text());
  return unpackMessage(new Uint8Array(await response.arrayBuffer())) as Answer;
}

/** A page is never told where a file lies, but the shell can find out from the object itself. */
async function pathOf(file: File, pathOfHeldFile: BridgeRequests['pathOfHeldFile']): Promise<string> {
  window.orvaneHeldFiles ??= new Map();
  const ticket = crypto.randomUUID();
  window.orvaneHeldFiles.set(ticket, file);
  try {
    return await pathOfHeldFile(ticket);
  } finally {
    window.orvaneHeldFiles.delete(ticket);
  }
}

function createShellBridge(link: ShellLink): NativeBridge {
  const channel =
    (name: string) =>
    <Answer>(...args: unknown[]) =>
      ask<Answer>(link, name, args);
  const dialogChannel =
    (name: string) =>
    <Answer>(...args: unknown[]) =>
      whileDialogIsOpen(ask<Answer>(link, name, args));
  const { pathOfHeldFile, ...requests }: BridgeRequests = {
    openFiles: dialogChannel('open-files'),
    readFile: channel('read-file'),
    writeFile: channel('write-file'),
    saveFile: dialogChannel('save-file'),
    saveMany: dialogChannel('save-many'),
    pickFolder: dialogChannel('pick-folder'),
    mtime: (path) => ask<number>(link, 'mtime', [path]).catch(() => 0),
    reveal: channel('reveal'),
    recWrite: channel('rec-write'),
    recList: channel('rec-list'),
    recClear: channel('rec-clear'),
    setProgress: channel('set-progress'),
    setBusyLock: channel('set-busy-lock'),
    openUrl: channel('open-url'),
    checkUpdate: channel('check-update'),
    copyText: channel('copy-text'),
    quit: channel('quit'),
    pathOfHeldFile: channel('path-of-held-file'),
  };
  return { ...requests, platform: link.platform, getPathForFile: (file: File) => pathOf(file, pathOfHeldFile) };
}

/** Without the shell, `native` stays the fallback bridge. */
export function initShellBridge(): void {
  if (!window.orvaneShell) return;
  initModalRequests();
  installBridge(createShellBridge(window.orvaneShell));
}
