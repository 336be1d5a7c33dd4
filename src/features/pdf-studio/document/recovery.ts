import { html } from 'lit-html';
import type { RecoveryDocument, RecoveryEntry } from '#bridge/native';
import { POINTS_PER_INCH } from '#core/numbers';
import { createQueue } from '#core/queue';
import { native } from '#platform/native';
import { dialog } from '#ui/dialog/dialog';
import { PRODUCT_NAME, setView } from '#ui/views';
import { readAnnMap, storableAnnMap } from '../annotations/stored';
import { documentSettled } from './events';
import { inlineEditor } from './inline-editor';
import { openDocument } from './open';
import { currentDocument, dirtyOf, type PendingRecords, type StudioDocument } from './state';
import { st } from './status';
import { openDocuments } from './tabs';

const OFFER_AFTER_MS = 1200;
const AUTOSAVE_EVERY_MS = 60_000;

type UnsavedWork = Omit<RecoveryDocument, 'ann' | 'meas' | 'at'> & PendingRecords;

/** Until the user has answered, the folder may hold the only copy of an earlier run's work. */
let answered = false;
/** Work of an earlier run that was neither restored nor given up; every autosave writes it back. */
let unclaimed: readonly RecoveryEntry[] = [];
/** What the folder holds of this run; unknown before the first autosave. */
let written: readonly UnsavedWork[] | undefined;

/** An open editor's text is copied as it stands; the editor stays open. */
function workOf(document: StudioDocument): UnsavedWork[] {
  const { bytes, name, path, calPtsPerInch } = document;
  const draft = document === currentDocument() && inlineEditor()?.draft();
  if (!bytes || !(draft || dirtyOf(document))) return [];
  const { ann, meas } = draft || document;
  return [{ bytes, name, path, calPtsPerInch, ann, meas }];
}

const FIELDS = ['bytes', 'name', 'path', 'calPtsPerInch', 'ann', 'meas'] as const;

const isWritten = (work: readonly UnsavedWork[]): boolean =>
  work.length === written?.length && written.every((old, i) => FIELDS.every((field) => old[field] === work[i][field]));

async function writeCopies(): Promise<void> {
  const work = openDocuments().flatMap(workOf);
  if (!answered || isWritten(work)) return;
  const storable = work.map((one) => ({ ...one, ann: storableAnnMap(one.ann), meas: storableAnnMap(one.meas) }));
  try {
    await native.recWrite([...storable, ...unclaimed]);
    written = work;
  } catch {
    // The next tick tries again.
  }
}

/** A long write must not arrive after the short one that withdraws it. */
const inTurn = createQueue();

export const autosave = (): Promise<void> => inTurn(writeCopies);

/** A copy that was left for later can be overtaken, and saving it would undo what was done to the file since. */
async function describe({ name, path, at }: RecoveryEntry): Promise<string> {
  const savedAt = path ? await native.mtime(path) : 0;
  return savedAt > at ? `${name} (older than the saved file)` : name;
}

async function askToRestore(entries: readonly RecoveryEntry[]): Promise<'restore' | 'discard' | 'later'> {
  const lastSaved = new Date(Math.max(...entries.map(({ at }) => at))).toLocaleString();
  const names = await Promise.all(entries.map(describe));
  const content = html`
    <p>${PRODUCT_NAME} was closed before these files were saved (last auto-save ${lastSaved}):</p>
    <ul>${names.map((name) => html`<li>${name}</li>`)}</ul>
  `;
  let discarded = false;
  const restore = await dialog(
    'Restore unsaved work?',
    [
      { type: 'html', content },
      { type: 'note', text: 'Restored files open as unsaved tabs.' },
      { type: 'note', text: 'Cancel deletes these auto-saved copies.' },
    ],
    'Restore',
    () => {
      discarded = true;
    },
  );
  if (restore) return 'restore';
  return discarded ? 'discard' : 'later';
}

function reopen({ bytes, name, path, ann, meas, calPtsPerInch: scale, at }: RecoveryEntry) {
  const calPtsPerInch = typeof scale === 'number' && scale > 0 ? scale : POINTS_PER_INCH;
  const carried = { ann: readAnnMap(ann), meas: readAnnMap(meas), calPtsPerInch };
  return openDocument({ bytes, name, path, unsaved: true, carried, readAt: at });
}

/** Answers the entries that could not be opened. */
async function restore(entries: readonly RecoveryEntry[]): Promise<RecoveryEntry[]> {
  setView('edit');
  const failed: RecoveryEntry[] = [];
  for (const entry of entries) if (!(await reopen(entry))) failed.push(entry);
  const restored = entries.length - failed.length;
  if (restored > 0) st(`Restored ${restored} file(s). Save them with Ctrl+S.`);
  return failed;
}

async function offerRestore(): Promise<void> {
  const entries = await native.recList().catch(() => []);
  const choice = entries.length > 0 ? await askToRestore(entries) : 'later';
  if (choice === 'discard') await native.recClear().catch(() => undefined);
  else unclaimed = choice === 'restore' ? await restore(entries) : entries;
  answered = true;
  // What was restored is this run's work from now on, and goes when the user closes without saving.
  if (choice === 'restore') await autosave();
}

export function startRecovery(): void {
  setTimeout(offerRestore, OFFER_AFTER_MS);
  setInterval(autosave, AUTOSAVE_EVERY_MS);
  documentSettled.on(autosave);
}
