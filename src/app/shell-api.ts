/** The calls that the shell makes into the page. */
import type { ExternalOpenRequest, NativeFile } from '#bridge/native';
import type { ExternalFile, LaunchView, PageCalls } from '#bridge/page';
import { messageOf } from '#core/errors';
import { loadPhraseCatalog } from '#features/workspace';
import { camViewRequested, compareInBatch, openIncomingFile, openIncomingPair } from '#platform/external-files';
import { dialogOverlooked } from '#platform/modal-requests';
import { native } from '#platform/native';
import { connectToShell } from '#platform/shell-window';
import { isDirty } from '#platform/unsaved-work';
import { hasGoneOn, leavingPause } from '#ui/held-input';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { setView, VIEW_TITLES } from '#ui/views';

type HandedFile = ExternalFile | ExternalOpenRequest;

export function showLaunchView(view: LaunchView): void {
  setView(view === 'cam' ? 'compare' : view);
  if (view === 'cam') camViewRequested.emit();
}

function decodeBase64(text: string): Uint8Array {
  const characters = atob(text);
  return new Uint8Array(characters.length).map((_, index) => characters.charCodeAt(index));
}

async function contentOf(request: HandedFile): Promise<NativeFile> {
  if ('b64' in request) return { name: request.name, path: request.path ?? '', bytes: decodeBase64(request.b64) };
  const file = await native.readFile(request.path);
  if (!file) throw new Error(`${request.path} cannot be read.`);
  return file;
}

const timeOf = async (request: HandedFile): Promise<number> => ('b64' in request ? 0 : native.mtime(request.path));

const timesOf = (requests: readonly HandedFile[]): Promise<number[]> => Promise.all(requests.map(timeOf));

/**
 * What a later launch brings up takes the page and the keys, so it waits for whoever is at work, also when reading has
 * taken long. Files that are written again meanwhile are read again.
 */
async function contentsInPause(requests: readonly HandedFile[]): Promise<NativeFile[]> {
  for (;;) {
    const times = await timesOf(requests);
    const files = await Promise.all(requests.map(contentOf));
    await leavingPause(requests[0].name);
    const timesNow = await whileBusy(() => timesOf(requests));
    if (times.every((time, index) => time === timesNow[index])) return files;
  }
}

/** Shows the first file. Of those that come with it, none draws a user away who has gone on meanwhile. */
export async function openExternal(...requests: HandedFile[]): Promise<void> {
  let shownAt = Infinity;
  for (const request of requests) {
    try {
      const [file] = await contentsInPause([request]);
      const isBehind = hasGoneOn(shownAt);
      if (!isBehind) shownAt = performance.now();
      await openIncomingFile({ ...file, slot: request.slot ?? null, isBehind });
    } catch (error) {
      showToast(`Could not open ${request.name}: ${messageOf(error)}`);
    }
  }
}

export async function openExternalPair(revA: HandedFile, revB: HandedFile): Promise<void> {
  try {
    const [fileA, fileB] = await contentsInPause([revA, revB]);
    await openIncomingPair(fileA, fileB);
  } catch (error) {
    showToast(`Could not open ${revA.name} and ${revB.name}: ${messageOf(error)}`);
  }
}

const shellApi: PageCalls = {
  async setView(view) {
    await leavingPause(VIEW_TITLES[view === 'cam' ? 'compare' : view]);
    showLaunchView(view);
  },
  openExternal,
  openPair: openExternalPair,
  isDirty,
  prepareForScript: loadPhraseCatalog,
  async runBatch(revA, revB) {
    setView('compare');
    return compareInBatch(await contentOf(revA), await contentOf(revB));
  },
};

/** Comes last in start-up, because the shell calls in at once. */
export function initShellApi(): void {
  dialogOverlooked.on(() => showToast('A file dialog is still open. It may be behind this window.'));
  connectToShell(shellApi);
}
