/*
 * Puts both revisions of the sample board through the same intake as opened files, then parses,
 * checks and shows them. The order matters: staging parses nothing, so parsing comes before the
 * check of the pairs, and the alerts wait until the page is shown.
 */
import { SLOTS } from '#core/slots';
import { tracked } from '#features/compare';
import { checkPairs, recordAlerts } from '../dfm/checks';
import { stageUploadedCAMFiles } from '../intake/staging';
import { showOnePage } from '../sheets/loose-layers';
import { beginRun } from '../stack/run';
import { kindOf, stackOf } from '../state/layers';
import { ensureParsed } from '../state/parsing';
import { CAMState, perSlot } from '../state/state';
import { sampleBoardFiles } from './board';

async function load(): Promise<boolean> {
  await stageUploadedCAMFiles(SLOTS.flatMap((slot) => sampleBoardFiles(slot, CAMState.unitSystem === 'metric')));
  CAMState.activeLayerIndex = 0;
  ensureParsed();
  const alerts = await checkPairs(CAMState.pairedLayers, beginRun());
  // Netlists are left off the page but stay in their stacks.
  const page = perSlot((slot) => stackOf(slot).filter((layer) => kindOf(layer) !== 'netlist'));
  const shown = await showOnePage(
    page,
    perSlot((slot) => ({ name: `Sample_Top_Copper_Rev${slot}.gbr`, path: '' })),
  );
  // If the page was not shown, the alerts are dropped, as they would describe a board that is not
  // on screen.
  if (shown) recordAlerts(alerts);
  return shown;
}

/** Stages the sample board and shows its drilled copper, compared and checked. Answers whether the slots took it. */
export const loadSampleBoard = (): Promise<boolean> => tracked(load());
