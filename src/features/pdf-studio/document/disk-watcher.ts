import { native } from '#platform/native';
import { confirmUnbidden } from '#ui/dialog/dialog';
import { inputPause } from '#ui/held-input';
import { whileBusy } from '#ui/progress';
import { enqueueForCurrent } from './changes';
import { hasChangedOnDisk } from './file-times';
import { openDocument } from './open';
import { currentDocument, type StudioDocument } from './state';
import { reportFailure } from './status';
import { hasUnsavedWork } from './tabs';
import { enqueue } from './task-queue';

const CHECK_EVERY_MS = 4000;

async function offerReload(document: StudioDocument, path: string): Promise<void> {
  // The text that is being typed may be the first unsaved change.
  await inputPause();
  const warning = hasUnsavedWork(document) ? ' Reloading discards your unsaved changes here.' : '';
  const text = `${document.name} was changed by another program.${warning}`;
  if (!(await confirmUnbidden('File changed', text, 'Reload'))) return;
  const file = await whileBusy(() => native.readFile(path));
  if (file) await openDocument({ ...file, replaces: document });
  else reportFailure(`Could not open ${document.name}: the file cannot be read`);
}

async function checkFileOnDisk(): Promise<void> {
  const document = currentDocument();
  const { path } = document;
  // In the queue, so that the check cannot fall between a save and the noting of its time.
  if (path && (await enqueueForCurrent(hasChangedOnDisk, enqueue))) await offerReload(document, path);
}

/** The next check is timed from the end of the last, so there is never a second question under the first. */
export function watchFileOnDisk(): void {
  setTimeout(() => checkFileOnDisk().finally(watchFileOnDisk), CHECK_EVERY_MS);
}
