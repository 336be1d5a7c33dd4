/** Every road by which a file named as a DXF drawing or a CAM layer reaches the Compare view ends here. */

import type { NativeFile } from '#bridge/native';
import { asBytes } from '#core/bytes';
import { messageOf } from '#core/errors';
import { isCadOrCamName, isDxfName } from '#core/file-kinds';
import { SLOTS, type Slot } from '#core/slots';
import { openCAMFile } from '#features/cam-workbench';
import {
  canOpenPair,
  compareLoadBytes,
  fileRoutes,
  fillSlots,
  freeSlot,
  type OpenRequest,
  tracked,
} from '#features/compare';
import { setFileOpener } from '#platform/external-files';
import { hasPdfSignature } from '#platform/image-pdf';
import { showToast, showToastWithCaveat } from '#ui/toast';
import { currentView, setView } from '#ui/views';
import { showDXFPreCompareModal } from '../dialogs/precompare-dialog';
import { reRenderActiveDXFLayers } from '../sheet/render';
import { notShownNotice } from '../state/left-out';
import { readDXFFile } from '../state/slots';
import { drawingIn, hasDrawingPair } from '../state/state';
import { mayReplaceDXFSlots } from '../state/unsaved-guard';
import { awaitsRevB, DXF_FILTER, loadDXFFiles, placeOneFile, UnreadableDXF } from './load';
import { sizeOfDrawingIn, stageAndPromptDXFFiles } from './stage';

/** Set by automation scripts only: a pair is compared without the layer dialog. */
export const dxfSwitches = { __autoConfirmDXF: false };

const isDXFFile = ({ name, bytes }: NativeFile): boolean => isDxfName(name) && !hasPdfSignature(bytes);

function reportFailure(name: string, error: unknown): false {
  const failed = error instanceof UnreadableDXF ? error.fileName : name;
  showToast(`Could not open ${failed || 'file'}: ${messageOf(error)}`);
  return false;
}

function canOpen(file: NativeFile): boolean {
  try {
    readDXFFile(file, 'A');
    return true;
  } catch (error) {
    return reportFailure(file.name, error);
  }
}

async function showOpened(name: string, slot: Slot, asks = true): Promise<void> {
  const shown = await reRenderActiveDXFLayers();
  if (asks && hasDrawingPair() && !dxfSwitches.__autoConfirmDXF) showDXFPreCompareModal();
  else if (shown)
    showToastWithCaveat(`Opened DXF: ${name} (${sizeOfDrawingIn(slot)})`, notShownNotice(drawingIn(slot)));
}

async function openDXF(file: NativeFile, named: Slot | null, skipStart: boolean): Promise<boolean> {
  const { slot, files } = placeOneFile(file, named);
  const asks = !awaitsRevB(files);
  if (!(await loadDXFFiles(files))) return false;
  if (skipStart) fillSlots({ [slot]: null });
  else await showOpened(file.name, slot, asks);
  return true;
}

async function route(file: NativeFile, slot: Slot | null, skipStart: boolean): Promise<boolean> {
  const { name, path, bytes } = file;
  if (!(currentView() === 'dxf' && isDxfName(name))) setView('compare');
  const compareSlot = slot ?? freeSlot();
  if (hasPdfSignature(bytes)) {
    await compareLoadBytes(compareSlot, bytes, name, path, skipStart);
    return true;
  }
  if (isDxfName(name)) return openDXF(file, slot, skipStart);
  if (!isCadOrCamName(name)) return false;
  await openCAMFile(file, slot, skipStart);
  return true;
}

/**
 * With `skipStart` the file is only stored, because the other slot is loaded next. Answers false when the file was not
 * taken: it is of another kind, the user kept unsaved work instead, or it failed, which has been reported.
 */
export function openExternalCADOrCAM(
  bytes: Uint8Array | ArrayBuffer,
  name: string,
  path: string | null = '',
  slot: Slot | null = null,
  skipStart = false,
): Promise<boolean> {
  const file = { name, path: path ?? '', bytes: asBytes(bytes) };
  return tracked(route(file, slot, skipStart).catch((error) => reportFailure(name, error)));
}

const openFile = ({ bytes, name, path }: NativeFile, slot: Slot | null, skipStart = false): Promise<boolean> =>
  openExternalCADOrCAM(bytes, name, path, slot, skipStart);

async function openDroppedPair(revA: NativeFile, revB: NativeFile): Promise<void> {
  if (await loadDXFFiles({ A: revA, B: revB })) await showOpened(revB.name, 'B');
}

/** A drawing is put on the sheet only when its comparison starts, so it goes last. */
async function openDrawingAgainstDocument(drawing: NativeFile, document: NativeFile): Promise<void> {
  if (!(await mayReplaceDXFSlots(SLOTS)) || !(await canOpenPair(drawing, document))) return;
  await compareLoadBytes('B', document.bytes, document.name, document.path, true);
  await openFile(drawing, 'A');
}

function openTogether(files: readonly NativeFile[], { slot, road }: OpenRequest): Promise<unknown> | undefined {
  if (files.length < 2 || (road === 'drop' && slot === 'B')) return undefined;
  const drawings = files.filter(isDXFFile);
  if (drawings.length < 2) return isDXFFile(files[0]) ? openDrawingAgainstDocument(files[0], files[1]) : undefined;
  const opening = road === 'dialog' ? stageAndPromptDXFFiles(drawings) : openDroppedPair(drawings[0], drawings[1]);
  return opening.catch((error) => reportFailure('', error));
}

export function routeOpenedFiles(): void {
  fileRoutes.add({ filter: DXF_FILTER, accepts: isDxfName, open: openFile, canOpen, openTogether });
  setFileOpener('cadOrCam', (file) => openFile(file, file.slot));
}
