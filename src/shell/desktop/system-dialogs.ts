/*
 * Chooses the dialogs for the running platform and puts its three file choosers behind one shared
 * queue, so an open dialog also holds back a save or folder dialog. Confirmations bypass the queue
 * and can appear at once.
 */
import { createQueue } from '#core/queue';
import type { Dialogs } from './dialogs';
import { linuxDialogs } from './linux-dialogs';
import { macDialogs } from './mac-dialogs';
import { windowsDialogs } from './windows-dialogs';

function dialogsOfPlatform(): Dialogs {
  if (process.platform === 'darwin') return macDialogs;
  return process.platform === 'win32' ? windowsDialogs : linuxDialogs();
}

/** File choosers wait their turn instead of piling up. */
export function systemDialogs(): Dialogs {
  const dialogs = dialogsOfPlatform();
  const inTurn = createQueue();
  return {
    open: (request) => inTurn(() => dialogs.open(request)),
    save: (request) => inTurn(() => dialogs.save(request)),
    folder: (request) => inTurn(() => dialogs.folder(request)),
    confirm: dialogs.confirm,
  };
}
