/** The ways in that end at the setup dialog. */
import type { Slot } from '#core/slots';
import { counted } from '#core/text';
import { setCompareStatus } from '#features/compare';
import { native } from '#platform/native';
import { ACT } from '#ui/commands';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { setView } from '#ui/views';
import { showCAMPreCompareModal } from '../setup/dialog';
import { noteReviewedLayers } from '../setup/reviewed-layers';
import { recallBoards } from '../sheets/session';
import { stacksReleased } from '../stack/run';
import { firstLayerOf, hasStacks } from '../state/layers';
import { describeHopeless, type Expansion, expandFiles } from './expand';
import type { IntakeFile } from './intake-file';
import { pickCAMFiles, readFromDisk } from './pickers';
import { type StagingResult, stageNetlists, stageRevisions } from './staging';

const FAILURE_DURATION_MS = 7000;

/** Staged, such files would only take the place of the layers that are open. */
function refusesAll(expansion: Expansion): boolean {
  const problem = describeHopeless(expansion);
  if (problem) showToast(problem, FAILURE_DURATION_MS);
  return problem !== undefined;
}

async function stageAndPrompt(stage: () => StagingResult | undefined): Promise<void> {
  await stacksReleased();
  noteReviewedLayers();
  recallBoards();
  const result = stage();
  if (!result) return;
  const [inA, inB] = [result.countA, result.countB].map((count) => counted(count, 'layer file'));
  const notice = `Staged CAM Stackup (Rev A: ${inA}, Rev B: ${inB}) — Please confirm Metric (mm) or English (mils/in) and CAM parameters to compare.`;
  setCompareStatus(notice);
  showToast(notice);
  showCAMPreCompareModal(result.leftOut);
}

export async function stageAndPromptCAMFiles(
  files: readonly IntakeFile[],
  targetSlot: Slot | null = null,
  replaceSlot = false,
): Promise<void> {
  setView('compare');
  const expansion = expandFiles(files);
  if (!refusesAll(expansion)) await stageAndPrompt(() => stageRevisions(expansion, targetSlot, replaceSlot));
}

/** Each file or archive becomes its revision's whole stack, or neither does. */
export async function stageAndPromptCAMPair(revA: IntakeFile, revB: IntakeFile): Promise<void> {
  const [a, b] = [expandFiles([revA]), expandFiles([revB])];
  if (refusesAll(a) || refusesAll(b)) return;
  await stageAndPrompt(() => {
    stageRevisions(a, 'A', true);
    const result = stageRevisions(b, 'B', true);
    return result && { ...result, leftOut: [...a.leftOut, ...b.leftOut].map(({ name }) => name) };
  });
}

/** Makes the files a revision's whole stack again. One that has gone is staged as unreadable. */
export async function reopenCAMStack(paths: readonly string[], slot: Slot): Promise<void> {
  const files = await whileBusy(() => Promise.all(paths.map((path) => readFromDisk(path, true))));
  await stageAndPromptCAMFiles(files, slot, true);
}

export async function promptCAMCompare(targetSlot: Slot | null = null): Promise<void> {
  const files = await pickCAMFiles(
    'Select 1 to 100+ PCB CAM Layer Files (Gerber L1..L100, Excellon Drill, IPC-D-356, or .zip)',
    'PCB CAM & IPC Files (1 to 100+ Layers)',
  );
  if (files.length > 0) await stageAndPromptCAMFiles(files, targetSlot);
  else if (hasStacks()) showCAMPreCompareModal();
}

export async function importNetlist(): Promise<void> {
  const files = await native.openFiles({
    title: 'Select IPC-D-356 / IPC-D-356A Netlist File(s) (.ipc, .d356, .net)',
    multi: true,
    filters: [{ name: 'IPC-D-356 Netlist', extensions: ['ipc', 'd356', 'net', 'txt'] }],
  });
  if (files.length === 0) return ACT.camWorkbench('ipc');
  setView('compare');
  if (!refusesAll(expandFiles(files))) await stageAndPrompt(() => stageNetlists(files));
}

/** Shows the netlist that is loaded, or asks for one. */
export async function promptIPCD356Netlist(): Promise<void> {
  if (firstLayerOf('A', 'netlist')) ACT.camWorkbench('ipc');
  else await importNetlist();
}
