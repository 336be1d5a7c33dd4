import type { NativeFile } from '#bridge/native';
import { isCamName } from '#core/file-kinds';
import { otherSlot, type Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, GerberParser } from '#engines/cam';
import { type FileRoute, freeSlot } from '#features/compare';
import { hasPdfSignature } from '#platform/image-pdf';
import { showToast } from '#ui/toast';
import { setUnitSystem } from '#ui/unit-system';
import { noteReviewedLayers } from '../setup/reviewed-layers';
import { showLooseLayers } from '../sheets/loose-layers';
import { inexactLayers } from '../sheets/sheets';
import { stacksReleased } from '../stack/run';
import { hasLooseLayer, hasStacks, kindOf, placeLooseLayer, setStacks } from '../state/layers';
import { parsed } from '../state/parsing';
import { holdsCAMData, problemOf } from '../state/readability';
import { isCAMFile, isZipName } from './expand';
import { CAM_DIALOG_EXTENSIONS } from './pickers';
import { stageAndPromptCAMFiles, stageAndPromptCAMPair } from './prompts';
import { stageUploadedCAMFiles } from './staging';

/** Set by scripts that want a CAM file drawn at once, without the setup dialog. */
export const camSwitches = { __autoConfirmCAM: false };

function readLayer(file: NativeFile, slot: Slot): CAMLayerEntry {
  const layer = CAMJobStack.createLayerEntry(file);
  if (!holdsCAMData(layer.text)) {
    // The strict reader has the words for a foreign file; it lets some pass that hold nothing to draw.
    if (kindOf(layer) === 'gerber') new GerberParser(layer.text).parse();
    throw new Error('It holds no Gerber, drill or netlist data.');
  }
  const problem = problemOf(parsed(layer, slot));
  if (problem) throw new Error(problem);
  return layer;
}

const isMetric = ({ parsedGbr, parsedDrl, parsedIPC }: CAMLayerEntry): boolean =>
  ['MM', 'METRIC'].includes((parsedGbr ?? parsedDrl ?? parsedIPC)?.units ?? '');

async function openDirectly(file: NativeFile, slot: Slot, skipStart: boolean): Promise<void> {
  const layer = readLayer(file, slot);
  if (hasStacks()) setStacks({ A: [], B: [] });
  placeLooseLayer(slot, layer);
  parsed(layer, slot);
  setUnitSystem(isMetric(layer) ? 'metric' : 'english', true);
  if (skipStart) return;
  const hasPartner = hasLooseLayer(otherSlot(slot));
  const shown = await showLooseLayers({ mirrorBottom: !hasPartner });
  if (!shown) return;
  const opened = `${hasPartner ? 'Opened & aligned' : 'Opened'} ${layer.layerMeta.name}: ${file.name}`;
  showToast([opened, inexactLayers()].filter(Boolean).join('. '));
}

/**
 * Takes one CAM file or archive into a revision, by way of the setup dialog. With `skipStart` it is only kept, for the
 * other revision is about to follow. Throws when a file that is to be drawn at once cannot be read.
 */
export async function openCAMFile(file: NativeFile, slot: Slot | null = null, skipStart = false): Promise<void> {
  await stacksReleased();
  const target = slot ?? freeSlot();
  const isLayer = !isZipName(file.name);
  if (isLayer && (skipStart || camSwitches.__autoConfirmCAM)) await openDirectly(file, target, skipStart);
  else if (skipStart) {
    noteReviewedLayers();
    await stageUploadedCAMFiles([file], target, true);
  } else await stageAndPromptCAMFiles([file], isLayer ? target : slot);
}

export const camFileRoute: FileRoute = {
  filter: { name: 'Gerber, drill, netlist or ZIP', extensions: CAM_DIALOG_EXTENSIONS },
  accepts: (name) => isCamName(name) || isZipName(name),
  open: openCAMFile,
  openTogether(files, { slot, road }) {
    const [first, second] = files.filter((file) => !hasPdfSignature(file.bytes) && isCAMFile(file));
    if (road === 'launch' && second) return stageAndPromptCAMPair(first, second);
    return first && stageAndPromptCAMFiles(files, slot);
  },
};
