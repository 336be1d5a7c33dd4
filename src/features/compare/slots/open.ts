import type { FileFilter, NativeFile } from '#bridge/native';
import { isSessionName } from '#core/file-kinds';
import type { Slot } from '#core/slots';
import { IMAGE_EXTENSIONS } from '#platform/image-pdf';
import { native } from '#platform/native';
import { showToast } from '#ui/toast';
import { setView } from '#ui/views';
import { tracked } from '../analysis/activity';
import { CMP } from '../state';
import { compareLoadBytes, compareLoadPair, freeSlot } from './load';
import { fileRoutes, type OpenRequest } from './routes';

const DIALOG_TITLES = {
  A: 'Open Base (Rev A) — or select 2 files for Rev A and Rev B',
  B: 'Open Revised (Rev B) — or select 2 files for Rev A and Rev B',
};

function openFilters(): FileFilter[] {
  const kinds = [
    { name: 'PDF', extensions: ['pdf'] },
    { name: 'Images', extensions: IMAGE_EXTENSIONS },
    ...fileRoutes.all().map(({ filter }) => filter),
  ];
  const everything = { name: 'All supported files', extensions: kinds.flatMap(({ extensions }) => extensions) };
  return [everything, ...kinds, { name: 'All files', extensions: ['*'] }];
}

/**
 * Opens files that were picked or dropped together: two become Rev A and Rev B, one goes to its slot, and a session is
 * applied to the drawings that came with it.
 */
export async function openInCompare(files: readonly NativeFile[], request: OpenRequest): Promise<void> {
  if (files.length === 0) return;
  setView('compare');
  const session = files.find(({ name }) => isSessionName(name));
  if (session && files.length > 1) {
    await openInCompare(
      files.filter((file) => file !== session),
      request,
    );
    return openInCompare([session], request);
  }
  for (const route of fileRoutes.all()) {
    const taken = route.openTogether?.(files, request);
    if (taken) return void (await tracked(taken));
  }
  const [first, second] = files;
  const asPair = files.length > 1 && !(request.road === 'drop' && request.slot === 'B');
  const used = asPair ? 2 : 1;
  const { gen } = CMP;
  if (asPair) await compareLoadPair(first, second);
  else await compareLoadBytes(request.slot ?? freeSlot(), first.bytes, first.name, first.path);
  // Said last, or the notices of the load itself would cover it.
  if (files.length > used && CMP.gen !== gen) {
    showToast(`Opened ${used} of ${files.length} files: a comparison has two sides.`);
  }
}

export async function promptOpen(slot: Slot): Promise<void> {
  const files = await native.openFiles({ title: DIALOG_TITLES[slot], multi: true, filters: openFilters() });
  await openInCompare(files, { slot, road: 'dialog' });
}
