import type { NamedBytes, NativeFile } from '#bridge/native';
import { asBytes } from '#core/bytes';
import { isPdfName } from '#core/file-kinds';
import { createQueue } from '#core/queue';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import { counted } from '#core/text';
import { hasPdfSignature, isImageName, pictureToPdf } from '#platform/image-pdf';
import { PasswordRefused } from '#platform/pdf-renderer';
import { addRecent, addRecentSet } from '#platform/recent-files';
import { whileBusy } from '#ui/progress';
import { showEncryptedPdfNotice } from '#ui/protected-pdf';
import { showToast } from '#ui/toast';
import { loadErrors, tracked } from '../analysis/activity';
import { startPainters } from '../analysis/painters';
import { adviceOnScale } from '../sheet-scale';
import { CMP, hasPair } from '../state';
import { setCompareStatus } from '../status';
import type { CompareSlotDocument } from './document';
import { mayReplaceSlots } from './guards';
import { installInSlot, type LoadOptions, start } from './install';
import { openPdfDocument } from './pdf-document';
import { type FileRoute, routeFor } from './routes';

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

const inTurn = <T>(work: () => Promise<T>): Promise<T> => loads(() => whileBusy(work));

/** Bytes that are a PDF load as one whatever their name: CAM pages come under the names of their layers. */
const routeOf = ({ name, bytes }: NativeFile): FileRoute | undefined =>
  hasPdfSignature(bytes) ? undefined : routeFor(name);

function reportFailure(slot: Slot, name: string, error: unknown): void {
  const locked = error instanceof PasswordRefused;
  const notice = locked ? showEncryptedPdfNotice(name) : `Could not open ${name}: not a valid PDF or drawing.`;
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
  try {
    startPainters();
    return await (isImageName(name) && !hasPdfSignature(bytes) ? openPicture(file) : openPdfDocument(bytes, name));
  } catch (error) {
    reportFailure(slot, name, error);
    return null;
  }
}

function listAsRecent(slot: Slot, { name, path, bytes }: NativeFile, sourcePaths: readonly string[] = []): void {
  // The pages drawn of a board come under the names of its layers, and are no copy of them.
  const isOwnContent = isPdfName(name) || isImageName(name);
  if (sourcePaths.length > 1) addRecentSet(name, sourcePaths, slot);
  else addRecent(name, path, slot, isOwnContent ? bytes : undefined);
}

function install(
  slot: Slot,
  file: NativeFile,
  document: CompareSlotDocument,
  skipStart: boolean,
  options: LoadOptions,
): void {
  installInSlot(slot, { ...file, document: { ...document, ...options.ground } }, skipStart, options);
  if (!options.redrawn) listAsRecent(slot, file, options.sourcePaths?.[slot]);
  const loaded = `Loaded Rev ${slot}: ${file.name} (${counted(document.numPages, 'page')})`;
  const next = hasPair() || skipStart ? loaded : `${loaded} — Open ${OTHER_SLOT_NAMES[slot]} to compare.`;
  setCompareStatus([next, adviceOnScale()].filter(Boolean).join(' '));
}

/**
 * Two pictures with the same pixels to a side are one sheet, though an editor may have dropped or overwritten what one
 * of them states. Both then get the finer resolution.
 */
async function matchPictureSizes(): Promise<void> {
  const [a, b] = [CMP.A?.picture, CMP.B?.picture];
  if (!a || !b || a.dpi === b.dpi) return;
  if (a.pixels.width !== b.pixels.width || a.pixels.height !== b.pixels.height) return;
  const slot = (a.dpi ?? 0) < (b.dpi ?? 0) ? 'A' : 'B';
  const [name, path, bytes] = [CMP.names[slot], CMP.paths[slot], CMP.rawBytes[slot]];
  if (!bytes) return;
  const document = await openPicture({ name, bytes }, CMP[otherSlot(slot)]?.picture?.dpi);
  installInSlot(slot, { document, name, path, bytes }, true, { redrawn: true });
}

async function loadFile(slot: Slot, file: NativeFile, skipStart: boolean, options: LoadOptions): Promise<void> {
  const route = routeOf(file);
  if (route) {
    await route.open(file, slot, skipStart);
    return;
  }
  if (!options.redrawn && !(await mayReplaceSlots([slot]))) return;
  const loaded = await inTurn(async () => {
    if (CMP.rawBytes[slot] === file.bytes && CMP.names[slot] === file.name) return true;
    const document = await openDocument(slot, file);
    if (document) install(slot, file, document, skipStart, options);
    await matchPictureSizes();
    return document !== null;
  });
  // A failed load also starts when an earlier one, held back for its sake, is still waiting to be shown.
  if (!skipStart && (loaded || (!CMP.cur && !CMP.preview && (CMP.A || CMP.B)))) await start(options);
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
  options: LoadOptions = {},
): Promise<void> {
  const file = { name, path: path ?? '', bytes: asBytes(bytes) };
  return tracked(expecting([slot], loadFile(slot, file, skipStart, options)));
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

async function loadPair(revA: NativeFile, revB: NativeFile, options: LoadOptions, skipStart: boolean): Promise<void> {
  if (!options.redrawn && !(await mayReplaceSlots(SLOTS))) return;
  if (routeOf(revA) || routeOf(revB)) {
    if (!(await canOpenPair(revA, revB))) return;
    await loadFile('A', revA, true, options);
    return loadFile('B', revB, skipStart, options);
  }
  const loaded = await inTurn(async () => {
    const [a, b] = await Promise.all([openDocument('A', revA), openDocument('B', revB)]);
    if (a && b) {
      install('A', revA, a, true, options);
      install('B', revB, b, skipStart, options);
      await matchPictureSizes();
      return true;
    }
    await Promise.all([a?.destroy(), b?.destroy()]);
    return false;
  });
  if (loaded && !skipStart) await start(options);
}

/** Loads both slots or neither: half of a new pair beside half of the old one would be compared as if they belonged. */
export const compareLoadPair = (
  revA: NativeFile,
  revB: NativeFile,
  options: LoadOptions = {},
  skipStart = false,
): Promise<void> => tracked(expecting(SLOTS, loadPair(revA, revB, options, skipStart)));

/** Installs a document that draws a DXF drawing itself. */
export async function compareLoadNativeDXF(
  slot: Slot,
  document: CompareSlotDocument,
  name: string,
  path: string | null = '',
  skipStart = false,
  options: LoadOptions = {},
): Promise<void> {
  const shownName = name || `Rev${slot}.dxf`;
  installInSlot(slot, { document, name: shownName, path: path ?? '', bytes: null }, skipStart, options);
  setCompareStatus(`Loaded Native DXF Vector ${slot}: ${shownName}`);
  if (skipStart) return;
  await start(options);
  if (CMP.preview?.problem === null) {
    setCompareStatus(`Loaded Native DXF ${slot}: ${shownName} — Open ${OTHER_SLOT_NAMES[slot]} to compare DXF layers.`);
  }
}
