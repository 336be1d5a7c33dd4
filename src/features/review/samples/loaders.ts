/*
 * Generates the sample drawings and puts them into the compare view. The inner loaders only bring
 * up the drawings, and throw when the open ones were kept; showSampleNamed calls them directly, so
 * a sample can come back without any change to its checklist. The exported load functions run the
 * same loaders through presenting, which switches the view and reports failures, and only then
 * select, flag and announce what was found.
 */
import { messageOf } from '#core/errors';
import { generateSampleMechanicalDXF } from '#engines/dxf';
import {
  generateSampleExcellonDrill,
  generateSampleGerberCopper,
  generateSampleIPCD356Netlist,
  loadSampleBoard,
} from '#features/cam-workbench';
import { activateComparePane, CMP, compareLoadPair, fit, markers } from '#features/compare';
import { compareDXFPair, DXFState } from '#features/dxf-workbench';
import { showToast } from '#ui/toast';
import { unitSystem } from '#ui/unit-system';
import { setView } from '#ui/views';
import { highlightItem } from '../checklist/navigation';
import { DefectState } from '../checklist/state';
import { setOwnWords, setStatus } from '../checklist/statuses';
import { markChecklistSaved } from '../session/unsaved';
import { verifyClearanceViolation } from './clearance';
import { type SampleName, sampleNamed } from './names';
import { getSchematicSpec } from './schematic-spec';

const KEPT = 'the open drawings were kept.';

async function generateSampleSchematicPDF(isRevB = false): Promise<Uint8Array> {
  // Imported on demand, so the PDF drawing code is fetched only when a schematic is first
  // generated.
  const { drawSampleSchematic } = await import('./schematic-pdf');
  return drawSampleSchematic(isRevB);
}

export const SampleGenerator = {
  getSchematicSpec,
  generateSampleSchematicPDF,
  generateSampleGerberCopper,
  generateSampleExcellonDrill,
  generateSampleIPCD356Netlist,
  verifyClearanceViolation,
};

async function showSchematic() {
  const [bytesA, bytesB] = [await generateSampleSchematicPDF(false), await generateSampleSchematicPDF(true)];
  await compareLoadPair(
    { name: 'Sample_Schematic_RevA.pdf', path: '', bytes: bytesA },
    { name: 'Sample_Schematic_RevB.pdf', path: '', bytes: bytesB },
  );
  // The result of compareLoadPair is not used. Whether the pair was taken shows in slot A: it must
  // hold the very array made above, compared by identity and not by content.
  if (CMP.rawBytes.A !== bytesA) throw new Error(KEPT);
  return { bytesA, bytesB };
}

async function showBoard(): Promise<void> {
  if (!(await loadSampleBoard())) throw new Error(KEPT);
}

async function showEnclosure() {
  const unit = unitSystem() === 'metric' ? 'mm' : 'mils';
  // The order of the flags decides the order of the texts: false gives Rev A, true gives Rev B.
  const [dxfA, dxfB] = [false, true].map((isRevB) => generateSampleMechanicalDXF(isRevB, unit));
  const diff = await compareDXFPair(
    { name: 'Enclosure_Carrier_RevA.dxf', text: dxfA },
    { name: 'Enclosure_Carrier_RevB.dxf', text: dxfB },
  );
  // Set only once the comparison has resolved, so a load that throws leaves the flag as it was.
  DXFState._isSampleDXF = true;
  return { dxfA, dxfB, diff };
}

/**
 * The Record type makes the compiler demand a loader for each sample name, so a name added to the
 * list cannot be forgotten here.
 */
const SAMPLES: Record<SampleName, () => Promise<unknown>> = {
  Sample_Schematic: showSchematic,
  Sample_Top_Copper: showBoard,
  Enclosure_Carrier: showEnclosure,
};

/** Brings back the sample that a file name belongs to, if any, with an untouched checklist. */
export async function showSampleNamed(fileName: string): Promise<void> {
  const name = sampleNamed(fileName);
  if (name) await SAMPLES[name]();
}

/**
 * Rethrows after the toast, so a caller's later steps never run on drawings that did not load.
 */
async function presenting<T>(kind: string, progress: string, load: () => Promise<T>): Promise<T> {
  setView('compare');
  showToast(progress);
  try {
    return await load();
  } catch (error) {
    showToast(`Sample ${kind} Error: ${messageOf(error)}`);
    throw error;
  }
}

export async function loadSampleSchematic() {
  const files = await presenting(
    'Schematic',
    'Generating 2-page vector circuit schematics (Rev A vs Rev B)...',
    showSchematic,
  );
  const { defects } = DefectState;
  // With an empty checklist the selection becomes -1, which stands for no region.
  CMP.sel = defects.at(0)?.regionIndex ?? -1;
  activateComparePane('diffs');
  highlightItem(0);
  fit();
  markers();
  showToast(`Loaded Sample Schematic (Rev A vs Rev B): ${defects.length || 'Multiple'} differences found.`);
  return files;
}

export async function loadSampleGerber() {
  const progress = 'Generating synthetic PCB Gerber RS-274X copper + Excellon drill + IPC-D-356 netlist...';
  await presenting('Gerber', progress, showBoard);
  const violation = verifyClearanceViolation();
  const newTrack = DefectState.defects.at(0);
  if (newTrack) setOwnWords(newTrack, violation.description);
  setStatus(0, 'Flagged');
  // Comes after the new wording and the flag, so that these two edits are not left counting as
  // unsaved work.
  markChecklistSaved();
  showToast(
    'PCB CAM Loaded (Gerber Rev A vs Rev B + Drill + IPC-D-356): 4.0 mil (0.102 mm) clearance violation flagged.',
  );
  // The texts are generated anew for the caller and not read back from the loaded board. The
  // netlist follows the unit setting, as the drawings themselves do not.
  return {
    gerberA: generateSampleGerberCopper(false),
    gerberB: generateSampleGerberCopper(true),
    drill: generateSampleExcellonDrill(),
    netlist: generateSampleIPCD356Netlist(unitSystem() === 'metric'),
    violation,
  };
}

/** Answers nothing after a failure, which it has reported. */
export async function loadSampleDXF() {
  const progress = 'Generating mechanical enclosure DXF drawings (Rev A vs Rev B)...';
  const loaded = await presenting('DXF', progress, showEnclosure).catch(() => undefined);
  if (!loaded) return undefined;
  const { added, removed } = loaded.diff;
  const layers = DXFState.parsedB?.layers.size;
  activateComparePane('diffs');
  showToast(
    `Native DXF Vector Compare (Rev A vs Rev B): +${added.length} added, −${removed.length} removed primitives across ${layers} CAD layers.`,
  );
  return loaded;
}
