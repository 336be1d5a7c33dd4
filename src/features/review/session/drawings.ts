/** Gets the drawings that a session was made for into the slots, or finds out that it cannot. */

import type { NativeFile } from '#bridge/native';
import { isImageName, isPdfName } from '#core/file-kinds';
import { SLOTS, type Slot } from '#core/slots';
import { restoreCAMSession } from '#features/cam-workbench';
import { CMP, fillSlots, hasDocument, loadSlots } from '#features/compare';
import { restoreDXFSession } from '#features/dxf-workbench';
import { native } from '#platform/native';
import { ACT } from '#ui/commands';
import { confirmDialog, confirmUnbidden } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import { showSampleNamed } from '../samples/loaders';
import { checksumOf } from './checksum';
import type { Session } from './format';

type Files = NonNullable<Session['files']>;

/** "changed" drawings bear the session's names but not its content; of "other" ones not even that is known. */
export type Footing = 'own' | 'changed' | 'other';

const NOTICE_DURATION_MS = 8000;

const isNetworkPath = (path: string): boolean => /^[\\/]{2}/.test(path.trim());

const namedSlots = (files: Files): Slot[] => SLOTS.filter((slot) => files[slot] !== '');

export const describeDrawings = (names: Partial<Record<Slot, string>>): string =>
  SLOTS.flatMap((slot) => names[slot] || []).join(' and ') || 'no drawing';

const bearsName = (files: Partial<Files>, slot: Slot): boolean => CMP.names[slot] === files[slot];

/** A file may have been renamed since, so its name decides only where the session has no checksum of it. */
const holdsOwn = (files: Partial<Files>, slot: Slot): boolean =>
  files[`crc${slot}`] === undefined ? bearsName(files, slot) : files[`crc${slot}`] === checksumOf(slot);

const otherSlots = (files: Partial<Files>): Slot[] => SLOTS.filter((slot) => !holdsOwn(files, slot));

/** Reaching a network share tells its owner who is asking, so the file's word is not enough. */
async function mayRead(paths: readonly string[]): Promise<boolean> {
  if (!paths.every((path) => isPdfName(path) || isImageName(path))) return false;
  const remote = paths.filter(isNetworkPath);
  return (
    remote.length === 0 ||
    confirmDialog('Open from the network?', `This session names ${remote.join(' and ')}.`, 'Open')
  );
}

async function readAll(files: Files, slots: readonly Slot[]): Promise<NativeFile[] | undefined> {
  const paths = slots.map((slot) => files[`path${slot}`]);
  if (!(await mayRead(paths))) return undefined;
  const read = (await Promise.all(paths.map((path) => native.readFile(path)))).flatMap((file) => file ?? []);
  return read.length === paths.length ? read : undefined;
}

/** Nothing is compared yet: the session's settings come first. */
async function loadByPath(files: Files, slots: readonly Slot[]): Promise<void> {
  const read = await readAll(files, slots);
  if (read) await loadSlots(Object.fromEntries(slots.map((slot, i) => [slot, read[i]])), { skipStart: true });
}

async function loadNamed(files: Files): Promise<void> {
  const slots = namedSlots(files);
  if (slots.length === 0) return;
  const { gen } = CMP;
  if (slots.every((slot) => files[`path${slot}`] !== '')) await loadByPath(files, slots);
  else await showSampleNamed(files.A);
  if (CMP.gen === gen) return;
  if (CMP.names.A === files.B && CMP.names.B === files.A && files.A !== files.B) await ACT.swap();
  if (slots.every((slot) => CMP.names[slot] === files[slot])) {
    for (const slot of SLOTS) if (!slots.includes(slot)) fillSlots({ [slot]: null });
  }
}

/** Answers false when the user keeps unsaved work instead. */
async function loadOwn({ files, dxf, cam }: Session): Promise<boolean> {
  if (cam) return restoreCAMSession(cam);
  if (!dxf?.rawA && !dxf?.rawB) {
    if (files && otherSlots(files).length > 0) await loadNamed(files);
    return true;
  }
  // A drawing can be compared with a PDF, which the file knows only by its path, and which may be open already.
  const document = files && namedSlots(files).find((slot) => !dxf[`raw${slot}`]);
  if (!document) return restoreDXFSession(dxf);
  const isOpen = () => holdsOwn(files, document) || bearsName(files, document);
  if (!holdsOwn(files, document)) await loadByPath(files, [document]);
  return restoreDXFSession(dxf, isOpen() ? document : undefined);
}

async function askAboutOthers(files: Files): Promise<boolean> {
  const madeFor = `This session was made for ${describeDrawings(files)}`;
  if (!hasDocument()) {
    showToast(`${madeFor}, which could not be opened. Open the drawings, then load it again.`, NOTICE_DURATION_MS);
    return false;
  }
  const question = `${madeFor}, but Compare shows ${describeDrawings(CMP.names)}. Apply its flags, notes, ignore areas and markups all the same? Approved differences will be open again.`;
  return confirmUnbidden('Session of other drawings', question, 'Apply');
}

function askAboutChanges(changed: readonly Slot[]): Promise<boolean> {
  const names = changed.map((slot) => CMP.names[slot]).join(' and ');
  const text = `The content of ${names} is not what this session was made for. Flags, notes and markups can be restored; approved differences will be open again.`;
  return confirmUnbidden('The drawings have changed', text, 'Restore');
}

/** Answers what the session would be applied to, or nothing when it is not to be applied. */
export async function bringUpDrawings(session: Session): Promise<Footing | undefined> {
  const { files, dxf, cam } = session;
  if (!(await loadOwn(session))) return undefined;
  if (cam || (dxf?.rawA && dxf.rawB)) return 'own';
  if (!files) return 'other';
  const others = otherSlots(files);
  if (others.length === 0) return 'own';
  if (!others.every((slot) => bearsName(files, slot))) return (await askAboutOthers(files)) ? 'other' : undefined;
  return (await askAboutChanges(others)) ? 'changed' : undefined;
}
