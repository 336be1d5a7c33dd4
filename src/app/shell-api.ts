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
import { inputPause } from '#ui/held-input';
import { showToast } from '#ui/toast';
import { setView } from '#ui/views';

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

/** What a later launch brings up takes the keys, so it waits for whoever is typing, and only then reads the file. */
export async function openExternal(request: HandedFile): Promise<void> {
  await inputPause();
  try {
    await openIncomingFile({ ...(await contentOf(request)), slot: request.slot ?? null });
  } catch (error) {
    showToast(`Could not open ${request.name}: ${messageOf(error)}`);
  }
}

export async function openExternalPair(revA: HandedFile, revB: HandedFile): Promise<void> {
  await inputPause();
  try {
    await openIncomingPair(await contentOf(revA), await contentOf(revB));
  } catch (error) {
    showToast(`Could not open ${revA.name} and ${revB.name}: ${messageOf(error)}`);
  }
}

const shellApi: PageCalls = {
  async setView(view) {
    await inputPause();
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
