import type { NamedBytes, NativeFile } from '#bridge/native';
import { asBytes } from '#core/bytes';
import { isPdfName } from '#core/file-kinds';
import { extensionOf } from '#core/file-names';
import { POINTS_PER_INCH } from '#core/numbers';
import { createQueue } from '#core/queue';
import { SLOTS, type Slot } from '#core/slots';
import { counted } from '#core/text';
import { hasPdfSignature, isImageName, pictureToPdf } from '#platform/image-pdf';
import { PasswordRefused } from '#platform/pdf-renderer';
import { addRecent, addRecentSet } from '#platform/recent-files';
import { whileBusy } from '#ui/progress';
import { showEncryptedPdfNotice } from '#ui/protected-pdf';
import { showToast } from '#ui/toast';
import { loadErrors, tracked } from '../analysis/activity';
import { startPainters } from '../analysis/painters';
import { pictureResized } from '../events';
import { adviceOnScale } from '../sheet-scale';
import { CMP, hasPair } from '../state';
import { setCompareStatus } from '../status';
import type { CompareSlotDocument } from './document';
import { mayReplaceSlots } from './guards';
import { fillSlots, type LoadOptions, type SlotContent, type SlotContents, start } from './install';
import { openPdfDocument } from './pdf-document';
import { type FileRoute, routeFor } from './routes';
import { noteFileTime } from './unsaved-sources';

/** `null` empties a slot; one that is not named stays as it is. */
type SlotFiles = Partial<Record<Slot, NativeFile | SlotContent | null>>;

const OTHER_SLOT_NAMES = { A: 'Revised (B)', B: 'Base (A)' };

/** Loads take their turn, so that a slow file cannot overwrite one that was opened after it. */
const loads = createQueue();

/** Where files are on their way to. */
const expected: Slot[] = [];

/** The slot for a file that was given none: the first that is neither filled nor about to be. */
export const freeSlot = (): Slot => (CMP.A || expected.includes('A') ? 'B' : 'A');

async function expecting<T>(slots: readonly Slot[], loading: Promise<T>): Promise<T> {
  expected.push(...slots);
  return loading.finally(() => {
    for (const slot of slots) expected.splice(expected.indexOf(slot), 1);
  });
}

const filledBy = (files: SlotFiles): Slot[] => SLOTS.filter((slot) => files[slot]);

const inTurn = <T>(work: () => Promise<T>): Promise<T> => loads(() => whileBusy(work));

/** Bytes that are a PDF load as one whatever their name: CAM pages come under the names of their layers. */
const routeOf = ({ name, bytes }: NativeFile): FileRoute | undefined =>
  hasPdfSignature(bytes) ? undefined : routeFor(name);

function reportFailure(slot: Slot, name: string, error: unknown): void {
  const locked = error instanceof PasswordRefused;
  const reason =
    extensionOf(name) === 'dwg' ? 'DWG drawings cannot be read. Save it as DXF' : 'not a valid PDF or drawing';
  const notice = locked ? showEncryptedPdfNotice(name) : `Could not open ${name}: ${reason}.`;
  if (!locked) showToast(notice);
  setCompareStatus(notice);
  loadErrors.set(slot, notice);
}

async function openPicture({ name, bytes }: NamedBytes, dpi?: number): Promise<CompareSlotDocument> {
  const { pdf, ...picture } = await pictureToPdf(bytes, name, dpi);
  return { ...(await openPdfDocument(pdf, name)), picture };
}

/** Answers nothing for a file that cannot be opened, having said so. */
async function openDocument(slot: Slot, file: NativeFile): Promise<CompareSlotDocument | null> {
  const { name, bytes } = file;
  // Revisions often have the same name.
  const label = `${name} (Rev ${slot})`;
  try {
    startPainters();
    return await (isImageName(name) && !hasPdfSignature(bytes) ? openPicture(file) : openPdfDocument(bytes, label));
  } catch (error) {
    reportFailure(slot, name, error);
    return null;
  }
}

function listAsRecent(slot: Slot, { name, path, bytes }: SlotContent, sourcePaths: readonly string[] = []): void {
  // The pages drawn of a board come under the names of its layers, and are no copy of them.
  const isOwnContent = isPdfName(name) || isImageName(name);
  if (sourcePaths.length > 1) addRecentSet(name, sourcePaths, slot);
  else addRecent(name, path, slot, isOwnContent ? bytes : undefined);
}

/** Answers nothing when a file cannot be opened, having said so: half of a new pair is no good beside half of the old. */
async function openAll(files: SlotFiles): Promise<SlotContents | undefined> {
  const contents: SlotContents = {};
  const openInto = async (slot: Slot): Promise<void> => {
    const file = files[slot];
    const document = file && ('document' in file ? file.document : await openDocument(slot, file));
    contents[slot] = document ? { ...file, document } : document;
  };
  await Promise.all(SLOTS.map(openInto));
  if (SLOTS.every((slot) => !files[slot] === !contents[slot])) return contents;
  await Promise.all(SLOTS.map((slot) => contents[slot]?.document.destroy()));
  return undefined;
}

function noteLoaded(slot: Slot, content: SlotContent, options: LoadOptions): void {
  if (!options.redrawn) listAsRecent(slot, content, options.sourcePaths?.[slot]);
  const loaded = `Loaded Rev ${slot}: ${content.name} (${counted(content.document.numPages, 'page')})`;
  const next = hasPair() || options.skipStart ? loaded : `${loaded} — Open ${OTHER_SLOT_NAMES[slot]} to compare.`;
  setCompareStatus([next, adviceOnScale()].filter(Boolean).join(' '));
}

/**
 * Two pictures with the same pixels to a side are one sheet, though an editor may have dropped or overwritten what one
 * of them states. Both then get the finer resolution.
 */
async function matchPictureSizes(loaded: readonly Slot[]): Promise<void> {
  const [a, b] = [CMP.A?.picture, CMP.B?.picture];
  if (!a || !b || a.dpi === b.dpi) return;
  if (a.pixels.width !== b.pixels.width || a.pixels.height !== b.pixels.height) return;
  const slot = (a.dpi ?? 0) < (b.dpi ?? 0) ? 'A' : 'B';
  const [name, path, bytes] = [CMP.names[slot], CMP.paths[slot], CMP.rawBytes[slot]];
  if (!bytes) return;
  const [coarse = POINTS_PER_INCH, fine = coarse] = slot === 'A' ? [a.dpi, b.dpi] : [b.dpi, a.dpi];
  const document = await openPicture({ name, bytes }, fine);
  fillSlots({ [slot]: { document, name, path, bytes } }, { redrawn: true });
  if (!loaded.includes(slot)) pictureResized.emit({ growth: coarse / fine });
}

/** The same pages can come under another name, which a report has to print. */
function isInSlot(slot: Slot, file: SlotFiles[Slot]): boolean {
  if (!file) return file === undefined || !CMP[slot];
  const showsTheSame =
    'document' in file ? CMP[slot]?.drawingKey === file.document.drawingKey : CMP.rawBytes[slot] === file.bytes;
  return showsTheSame && CMP.names[slot] === file.name;
}

async function load(files: SlotFiles, options: LoadOptions): Promise<void> {
  for (const file of Object.values(files)) if (file && !('document' in file)) noteFileTime(file);
  if (!options.redrawn && !(await mayReplaceSlots(filledBy(files)))) return;
  const isLoaded = await inTurn(async () => {
    const contents = SLOTS.every((slot) => isInSlot(slot, files[slot])) ? {} : await openAll(files);
    if (!contents) return false;
    fillSlots(contents, options);
    options.onFilled?.();
    for (const slot of SLOTS) if (contents[slot]) noteLoaded(slot, contents[slot], options);
    await matchPictureSizes(filledBy(files));
    return true;
  });
  // A failed load also starts when an earlier one, held back for its sake, is still waiting to be shown.
  const isDue = isLoaded || (!CMP.cur && !CMP.preview && (CMP.A || CMP.B));
  if (!options.skipStart && isDue) await start(options);
}

/** Loads documents into all these slots or into none, and compares or previews them. Failures are reported. */
export const loadSlots = (files: SlotFiles, options: LoadOptions = {}): Promise<void> =>
  tracked(expecting(filledBy(files), load(files, options)));

async function loadFile(slot: Slot, file: NativeFile, options: LoadOptions): Promise<void> {
  const route = routeOf(file);
  if (route) await route.open(file, slot, options.skipStart ?? false);
  else await load({ [slot]: file }, options);
}

/**
 * Loads a file into a slot and, unless `skipStart` holds that back for a second file, compares or previews. A file
 * that cannot be opened is reported and changes nothing.
 */
export function compareLoadBytes(
  slot: Slot,
  bytes: Uint8Array | ArrayBuffer,
  name: string,
  path: string | null = '',
  skipStart = false,
): Promise<void> {
  const file = { name, path: path ?? '', bytes: asBytes(bytes) };
  return tracked(expecting([slot], loadFile(slot, file, { skipStart })));
}

async function canOpen(slot: Slot, file: NativeFile): Promise<boolean> {
  const route = routeOf(file);
  if (route) return route.canOpen?.(file) ?? true;
  const document = await openDocument(slot, file);
  await document?.destroy();
  return document !== null;
}

/** Files of two kinds are loaded one after the other, so both are tried first. A failure is reported. */
export const canOpenPair = (revA: NativeFile, revB: NativeFile): Promise<boolean> =>
  inTurn(async () => (await canOpen('A', revA)) && canOpen('B', revB));

async function loadPair(revA: NativeFile, revB: NativeFile): Promise<void> {
  if (!routeOf(revA) && !routeOf(revB)) return load({ A: revA, B: revB }, {});
  if (!(await mayReplaceSlots(SLOTS)) || !(await canOpenPair(revA, revB))) return;
  await loadFile('A', revA, { skipStart: true });
  await loadFile('B', revB, {});
}

/** Loads both slots or neither, whatever kinds of file they are. */
export const compareLoadPair = (revA: NativeFile, revB: NativeFile): Promise<void> =>
  tracked(expecting(SLOTS, loadPair(revA, revB)));

/** Installs documents that draw their DXF drawings themselves. */
export async function loadDrawings(contents: SlotContents, options: LoadOptions = {}): Promise<void> {
  fillSlots(contents, options);
  const slot = contents.B ? 'B' : 'A';
  const loaded = `${slot}: ${CMP.names[slot]}`;
  setCompareStatus(`Loaded Native DXF Vector ${loaded}`);
  if (options.skipStart) return;
  await start(options);
  if (CMP.preview?.problem === null) {
    setCompareStatus(`Loaded Native DXF ${loaded} — Open ${OTHER_SLOT_NAMES[slot]} to compare DXF layers.`);
  }
}

export const compareLoadNativeDXF = (
  slot: Slot,
  document: CompareSlotDocument,
  name: string,
  path: string | null = '',
  skipStart = false,
): Promise<void> =>
  loadDrawings({ [slot]: { document, name: name || `Rev${slot}.dxf`, path: path ?? '' } }, { skipStart });
