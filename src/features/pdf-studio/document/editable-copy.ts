import { messageOf } from '#core/errors';
import { passwordOf } from '#platform/pdf-renderer';
import { confirmDialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { historyOf } from './history';
import { commitInlineEditor } from './inline-editor';
import { openDocument } from './open';
import { baseName, currentDocument, type StudioDocument } from './state';
import { reportFailure } from './status';
import { factsOf, loadWriter, saveWriter } from './writer';

const EXPLANATION =
  'This PDF is encrypted, so changes cannot be saved into it. The copy has no password and no restrictions, and takes your markups along. The original file is not changed.';

const offered = new WeakSet<StudioDocument>();

async function openCopy(document: StudioDocument, encrypted: Uint8Array): Promise<void> {
  // A file that only restricts editing opens with the empty password.
  const bytes = await saveWriter(await loadWriter(encrypted, document.n, passwordOf(encrypted) ?? ''));
  commitInlineEditor();
  const { ann, meas, calPtsPerInch } = document;
  const name = `${baseName(document)}_unlocked.pdf`;
  const carried = { ann, meas, calPtsPerInch };
  const copy = await openDocument({ bytes, name, replaces: document, unsaved: true, carried });
  // The protected file itself was never changed, so every step is one of the markups.
  if (copy) Object.assign(historyOf(copy), historyOf(document));
}

/** Asks once for each encrypted document, and `again` whenever a change to it has to be refused. */
export async function offerEditableCopy({ again = false } = {}): Promise<void> {
  const document = currentDocument();
  const { bytes } = document;
  if (!bytes || (offered.has(document) && !again)) return;
  offered.add(document);
  if (!(await factsOf(bytes)).encrypted) return;
  if (!(await confirmDialog('Make an editable copy?', EXPLANATION, 'Make copy'))) return;
  try {
    await whileBusy(() => openCopy(document, bytes));
  } catch (error) {
    reportFailure(`Could not make an editable copy: ${messageOf(error)}`);
  }
}
