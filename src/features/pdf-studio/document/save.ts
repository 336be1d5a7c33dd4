import type { FileFilter } from '#bridge/native';
import { isCancellation, messageOf } from '#core/errors';
import { baseName as lastStepOf } from '#core/file-names';
import { native } from '#platform/native';
import { PREF } from '#platform/preferences';
import { addRecent } from '#platform/recent-files';
import { confirmDialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { saveFile } from '#ui/save-file';
import { enqueueForCurrent, writeDrawn } from './changes';
import { followSavedVersion } from './compared-versions';
import { isConvertedKind } from './conversion';
import { documentSettled, studioChanged } from './events';
import { isOvertakenOnDisk, noteFileTime } from './file-times';
import { commitInlineEditor } from './inline-editor';
import { baseName, hasDocument, type StudioDocument } from './state';
import { CANCELLED, OPEN_A_PDF_FIRST, reportFailure, st } from './status';

const COULD_NOT_SAVE = 'Could not save: ';

const PDFF: readonly FileFilter[] = [{ name: 'PDF', extensions: ['pdf'] }];
export const TEXT_FILTER: readonly FileFilter[] = [{ name: 'Text', extensions: ['txt'] }];

/** Offers the bytes in the save dialog. Answers the path once they are written, else null; a failure is reported. */
export const save = (name: string, bytes: Uint8Array, filters = PDFF): Promise<string | null> =>
  saveFile({ name, bytes, filters }, { saved: (path) => `Saved ${path}`, failed: COULD_NOT_SAVE, report: st });

async function mayOverwrite(document: StudioDocument, path: string): Promise<boolean> {
  // What is begun from here on is no part of the file.
  const isOvertaken = await whileBusy(() => isOvertakenOnDisk(document));
  if (!isOvertaken && (document.confirmed || !PREF.confirmSave)) return true;
  const warning = isOvertaken ? 'The file on disk has changed since it was opened or saved here. ' : '';
  const text = `${path}\n\n${warning}The file will be replaced with the edited version. Use Save as to keep the original.`;
  document.confirmed = await confirmDialog('Save over the original?', text, 'Save');
  return document.confirmed;
}

async function markSaved(document: StudioDocument, written: Uint8Array): Promise<void> {
  document.savedBytes = written;
  followSavedVersion(document, written);
  documentSettled.emit();
  studioChanged.emit();
  await noteFileTime(document);
}

async function saveInPlace(document: StudioDocument, path: string): Promise<Uint8Array | null> {
  if (!(await mayOverwrite(document, path))) return null;
  return writeDrawn(document, async (bytes) => {
    await native.writeFile(path, bytes);
    st(`Saved ${path}`);
    return true;
  });
}

const saveAsNew = (document: StudioDocument): Promise<Uint8Array | null> =>
  writeDrawn(document, async (bytes) => {
    const path = await save(`${baseName(document).replace(/_edited$/, '')}_edited.pdf`, bytes);
    if (!path) return false;
    Object.assign(document, { path, name: lastStepOf(path), confirmed: true });
    addRecent(document.name, path);
    return true;
  });

export async function doSave(asNew = false): Promise<void> {
  if (!hasDocument()) return st(OPEN_A_PDF_FIRST);
  commitInlineEditor();
  await enqueueForCurrent(async (document) => {
    try {
      const { path } = document;
      const isNew = asNew || !path || isConvertedKind(path);
      const written = await (isNew ? saveAsNew(document) : saveInPlace(document, path));
      if (written) await markSaved(document, written);
    } catch (error) {
      if (isCancellation(error)) st(CANCELLED);
      else reportFailure(COULD_NOT_SAVE + messageOf(error));
    }
  });
}
