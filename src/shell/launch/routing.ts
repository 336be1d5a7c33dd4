import { basename } from 'node:path';
import type { ExternalFile } from '#bridge/page';
import { isSessionName } from '#core/file-kinds';
import { createQueue } from '#core/queue';
import type { Slot } from '#core/slots';
import { callPage, type Host } from '../window/host';
import type { CommandLine } from './command-line';

/** A file manager may start the program once for each selected file; launches this close together make one pair. */
const PAIRING_MS = 5000;

export const externalFile = (path: string, slot: Slot | null): ExternalFile => ({ name: basename(path), path, slot });

/** Takes command lines into the page: the view first, then the files, as a pair or one after another. */
export function createRouter(
  host: Pick<Host, 'evaluate'>,
  onFailure: (error: unknown) => void,
): (commandLine: Pick<CommandLine, 'view' | 'files'>) => Promise<void> {
  const inTurn = createQueue();
  let last: { slot: Slot; at: number } | null = null;

  function nextSlot(): Slot {
    const slot = last?.slot === 'A' && Date.now() - last.at < PAIRING_MS ? 'B' : 'A';
    last = { slot, at: Date.now() };
    return slot;
  }

  return ({ view, files }) => {
    const isPair = view === 'compare' && files.length === 2 && !files.some(isSessionName);
    if (isPair) last = null;
    const requests = files.map((path) =>
      externalFile(path, view === 'compare' && !isSessionName(path) ? nextSlot() : null),
    );
    return inTurn(async () => {
      if (view) await callPage(host, 'setView', view).catch(onFailure);
      if (isPair) await callPage(host, 'openPair', requests[0], requests[1]).catch(onFailure);
      else if (requests.length > 0) await callPage(host, 'openExternal', ...requests).catch(onFailure);
    });
  };
}
