import { messageOf } from '#core/errors';
import type { Slot } from '#core/slots';
import { counted } from '#core/text';
import { tracked } from '#features/compare';
import { native } from '#platform/native';
import { showToast, showToastWithCaveat } from '#ui/toast';
import { setView } from '#ui/views';
import { showDXFPreCompareModal } from '../dialogs/precompare-dialog';
import { reRenderActiveDXFLayers } from '../sheet/render';
import { notShownNotice } from '../state/left-out';
import type { DXFFile } from '../state/slots';
import { drawingIn, hasDrawingPair } from '../state/state';
import { awaitsRevB, DXF_FILTER, loadDXFFiles, placeOneFile } from './load';

/** "12 entities, 3 layers". */
export function sizeOfDrawingIn(slot: Slot): string {
  const drawing = drawingIn(slot);
  return `${counted(drawing?.entities.length ?? 0, 'entity', 'entities')}, ${counted(drawing?.layers.size ?? 0, 'layer')}`;
}

function announceImport(slot: Slot): void {
  const imported = `Imported DXF drawing (${sizeOfDrawingIn(slot)}) into Slot ${slot}.`;
  showToastWithCaveat(imported, notShownNotice(drawingIn(slot)));
}

/** Loads one file into a slot or the first two into both, and asks for the layers once there is a pair. */
export async function stageAndPromptDXFFiles(files: readonly DXFFile[], targetSlot: Slot | null = null): Promise<void> {
  if (!files?.length) return;
  const [first, second] = files;
  const single = placeOneFile(first, targetSlot);
  const placed = second ? { A: first, B: second } : single.files;
  const asks = !awaitsRevB(placed);
  if (!(await tracked(loadDXFFiles(placed)))) return;
  const shown = await reRenderActiveDXFLayers();
  if (asks && hasDrawingPair()) showDXFPreCompareModal();
  else if (shown) announceImport(single.slot);
}

export async function promptDXFImport(): Promise<void> {
  try {
    const title = 'Import DXF Drawings — Select 1 File or 2 Files (Rev A & Rev B)';
    const files = await native.openFiles({ title, multi: true, filters: [DXF_FILTER] });
    if (files.length === 0) return;
    setView('compare');
    await stageAndPromptDXFFiles(files);
  } catch (error) {
    showToast(`Could not parse DXF: ${messageOf(error)}`);
  }
}
