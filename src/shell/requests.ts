/*
 * Binds the requests of the page to the parts of the shell that carry them out. The helpers for
 * files, progress and power are made once per call of `createRequests` and shared by the functions
 * it returns, so what they remember lasts from one request to the next. `createChannels` puts its
 * argument checks in front of these functions, which is why they do not check types again.
 */
import type { BridgeRequests } from '#bridge/page';
import { createPowerLock, createTaskbarProgress } from './desktop/activity';
import type { Dialogs } from './desktop/dialogs';
import { openInBrowser, revealFile } from './desktop/hand-off';
import { FileRequests } from './files/file-requests';
import { cleanPath } from './files/paths';
import { modifiedAt } from './files/reading';
import type { RecoveryFolder } from './files/recovery';
import { replaceFile } from './files/writing';
import type { Settings } from './launch/settings';
import { checkUpdate } from './update-check';
import type { Host } from './window/host';

interface Services {
  host: Host;
  dialogs: Dialogs;
  recovery: RecoveryFolder;
  dataFolder: string;
  settings: Settings;
  quit(): Promise<void>;
}

/** What the shell does for each request of the page. */
export function createRequests({ host, dialogs, recovery, dataFolder, settings, quit }: Services): BridgeRequests {
  const files = new FileRequests(dialogs, settings.saveFolder, dataFolder);
  const showProgress = createTaskbarProgress();
  const holdPowerLock = createPowerLock();
  return {
    // Calls go through arrow functions so that `this` stays the helper object even when a request
    // is passed on as a bare function.
    openFiles: (request) => files.openFiles(request),
    pickFolder: (request) => files.pickFolder(request),
    saveFile: (request) => files.saveFile(request),
    saveMany: (request) => files.saveMany(request),
    readFile: (path) => files.readFile(path),
    // Answers the cleaned path, which may differ from the given one, so that the page knows where
    // the bytes went.
    async writeFile(given, bytes) {
      const path = cleanPath(given);
      await replaceFile(path, bytes);
      return path;
    },
    mtime: modifiedAt,
    reveal: (path) => revealFile(cleanPath(path)),
    recWrite: (documents) => recovery.write(documents),
    recList: () => recovery.list(),
    recClear: () => recovery.clear(),
    // `async` turns a plain call into the promise that the bridge expects, and a throw into a
    // rejection.
    setProgress: async (fraction) => showProgress(fraction),
    setBusyLock: async (busy) => holdPowerLock(busy),
    openUrl: openInBrowser,
    checkUpdate: () => checkUpdate(settings.updateAddress),
    copyText: (text) => host.copyText(text),
    pathOfHeldFile: (ticket) => host.pathOfHeldFile(ticket),
    quit,
  };
}
