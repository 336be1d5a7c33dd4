import { otherSlot, SLOTS, type Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, isGeneric, type LayerMeta } from '#engines/cam';
import { shownSheets } from '../sheets/sheets';
import { hasStacks, heldLayers, kindOf, type SetAsideFile, setFilesAside, setStacks, stackOf } from '../state/layers';
import { markUnreadable } from '../state/readability';
import { CAMState, perSlot } from '../state/state';
import { type Expansion, expandFiles, type LeftOutFile } from './expand';
import type { IntakeFile } from './intake-file';
import {
  type Arrival,
  revisionNamedBy,
  type Stacks,
  splitByArchive,
  splitByWords,
  splitTwoOfAKind,
  withoutRevision,
} from './revisions';

export interface StagingResult {
  countA: number;
  countB: number;
  pairedCount: number;
  /** The names of the files that hold no CAM data. */
  leftOut: string[];
}

type AsideFiles = Record<Slot, SetAsideFile[]>;

/** Says which stacks the arrivals make; a stack that it does not name stays. */
type Placement = (arrivals: readonly Arrival[]) => Partial<Stacks>;

const layersOf = (arrivals: readonly Arrival[]): CAMLayerEntry[] => arrivals.map(({ layer }) => layer);

function arrivalOf(file: IntakeFile, index: number): Arrival {
  // A path inside an archive cannot be opened again; the archive's own can. Without one, its name tells the revision.
  const path = file.archive ? file.archive.path || file.archive.name : file.path;
  const layer = CAMJobStack.createLayerEntry({ ...file, path }, index);
  if (file.problem) markUnreadable(layer, file.problem);
  return { file, layer };
}

function mergedInto(slot: Slot, layers: readonly CAMLayerEntry[]): Partial<Stacks> {
  const names = new Set(layers.map(({ name }) => name));
  return { [slot]: [...heldLayers(slot).filter(({ name }) => !names.has(name)), ...layers] };
}

const FACES = ['top', 'bottom'] as const;

const copperIn = (layers: readonly CAMLayerEntry[]): LayerMeta[] =>
  layers.flatMap(({ layerMeta }) => (layerMeta.category === 'copper' ? layerMeta : []));

/**
 * Whether files opened for a slot are a board of their own, though perhaps not a complete one. Merged, what it lacks would
 * be taken from the revision before, and pass for unchanged. Files that are to be added bring other layers, or a few.
 */
function isNewRevision(slot: Slot, arrivals: readonly Arrival[]): boolean {
  const held = copperIn(heldLayers(slot));
  const arriving = copperIn(layersOf(arrivals));
  if (arrivals.length < 2 || held.length === 0 || arriving.length === 0) return false;
  // Copper alone may be a correction of the outer layers; with masks or holes it is a board, perhaps of fewer layers.
  const isBoard =
    arriving.length < arrivals.length &&
    FACES.every((face) => [held, arriving].every((copper) => copper.some(({ side }) => side === face)));
  // An archive is a whole job, even when its program calls the layers by other names.
  const isArchive = arrivals.every(({ file }) => file.archive);
  const renewed = held.filter(({ pairKey }) => arriving.some((meta) => meta.pairKey === pairKey));
  return isBoard || 2 * (isArchive ? arriving : renewed).length >= held.length;
}

/** Whether a corrected layer takes the place of an earlier one. Its file may have moved on with the revision's name. */
function succeeds(layer: CAMLayerEntry, earlier: CAMLayerEntry, held: readonly CAMLayerEntry[]): boolean {
  if (withoutRevision(layer.name) === withoutRevision(earlier.name)) return true;
  // A layer that nothing tells the role of, and that is compared by itself, gives way as any other document does.
  if (isGeneric(layer.layerMeta) && isGeneric(earlier.layerMeta)) return held.length === 1;
  // A board has any number of drill files and planes, but one of each layer on a face.
  const { pairKey, category, side } = layer.layerMeta;
  const isSingle = category === 'netlist' || side === 'top' || side === 'bottom';
  const sameRole = held.filter(({ layerMeta }) => layerMeta.pairKey === pairKey);
  return isSingle && sameRole.length === 1 && sameRole.includes(earlier);
}

function correctedBy(slot: Slot, layers: readonly CAMLayerEntry[]): Partial<Stacks> {
  const held = heldLayers(slot);
  const kept = held.filter((earlier) => !layers.some((layer) => succeeds(layer, earlier, held)));
  return { [slot]: [...kept, ...layers] };
}

function openedIn(slot: Slot, arrivals: readonly Arrival[]): Partial<Stacks> {
  const layers = layersOf(arrivals);
  return isNewRevision(slot, arrivals) ? { [slot]: layers } : correctedBy(slot, layers);
}

/** Whether the revision is the one on screen, while the next board has come into the other slot. */
function isLeftBehind(slot: Slot): boolean {
  const shown = new Set(shownSheets()?.pages.flatMap((page) => [...page.A, ...page.B].map(({ id }) => id)));
  const isShown = (layers: readonly CAMLayerEntry[]): boolean => layers.some(({ id }) => shown.has(id));
  const partner = heldLayers(otherSlot(slot));
  return isShown(heldLayers(slot)) && partner.length > 0 && !isShown(partner);
}

/** The files of one revision: a layer that lies beside its archive is a correction of the one inside. */
function layersOfRevision(arrivals: readonly Arrival[]): CAMLayerEntry[] {
  const members = layersOf(arrivals.filter(({ file }) => file.archive));
  const loose = layersOf(arrivals.filter(({ file }) => !file.archive));
  const isCorrected = (member: CAMLayerEntry) => loose.some((layer) => succeeds(layer, member, members));
  return [...members.filter((member) => !isCorrected(member)), ...loose];
}

/** The revision whose layers came with the file. Where both did, two copies of it are one of each. */
function ownerOf(
  { name, archive, crc32 }: LeftOutFile,
  arrivals: readonly Arrival[],
  placed: AsideFiles,
): Slot | undefined {
  const companions = arrivals.flatMap(({ file, layer }) => (!archive || file.archive === archive ? layer : []));
  const owners = SLOTS.filter((slot) => stackOf(slot).some((layer) => companions.includes(layer)));
  if (owners.length < 2) return owners[0];
  const taken = SLOTS.find((slot) => placed[slot].some((other) => other.crc32 === crc32));
  return taken ? otherSlot(taken) : (revisionNamedBy(name) ?? 'A');
}

function keepAside(files: readonly LeftOutFile[], arrivals: readonly Arrival[], named: Slot | null): void {
  const placed: AsideFiles = { A: [], B: [] };
  for (const file of files) {
    const slot = ownerOf(file, arrivals, placed) ?? named ?? freeSlot();
    const { name, path, archive, crc32 } = file;
    placed[slot].push({ name, path: archive ? undefined : path, crc32 });
  }
  for (const slot of SLOTS) setFilesAside(slot, placed[slot]);
}

/** `named` is the revision that the user has said they belong to. */
function stage(
  { files: expanded, leftOut }: Expansion,
  named: Slot | null,
  place: Placement,
): StagingResult | undefined {
  if (expanded.length + leftOut.length === 0) return undefined;
  const arrivals = expanded.map(arrivalOf);
  if (arrivals.length > 0) setStacks({ ...perSlot(heldLayers), ...place(arrivals) });
  keepAside(leftOut, arrivals, named);
  const { layersA, layersB, pairedLayers } = CAMState;
  return {
    countA: layersA.length,
    countB: layersB.length,
    pairedCount: pairedLayers.length,
    leftOut: leftOut.map(({ name }) => name),
  };
}

const bothRevisionsIn = (arrivals: readonly Arrival[]): Stacks | undefined =>
  splitByWords(arrivals) ?? splitByArchive(arrivals) ?? (hasStacks() ? undefined : splitTwoOfAKind(arrivals));

/** With both slots filled, what is opened for neither is a later Rev B, as any other document is. */
const freeSlot = (): Slot => (heldLayers('A').length > 0 ? 'B' : 'A');

/** Stages files that may hold one revision or both. Nothing is parsed yet. */
export function stageRevisions(
  expansion: Expansion,
  targetSlot: Slot | null,
  replaceSlot: boolean,
): StagingResult | undefined {
  return stage(expansion, targetSlot, (arrivals) => {
    const pair = replaceSlot ? undefined : bothRevisionsIn(arrivals);
    if (pair) return pair;
    const slot = targetSlot ?? freeSlot();
    return replaceSlot ? { [slot]: layersOfRevision(arrivals) } : openedIn(slot, arrivals);
  });
}

export const stageUploadedCAMFiles = async (
  files: readonly IntakeFile[],
  targetSlot: Slot | null = null,
  replaceSlot = false,
): Promise<StagingResult | undefined> => stageRevisions(expandFiles(files), targetSlot, replaceSlot);

/** Adds to the revision that the user named. Only a first set whose every name says otherwise is split. */
export function addToRevision(files: readonly IntakeFile[], slot: Slot): StagingResult | undefined {
  return stage(expandFiles(files), slot, (arrivals) => {
    const pair = hasStacks() ? undefined : splitByWords(arrivals);
    return pair ?? (isLeftBehind(slot) ? openedIn(slot, arrivals) : mergedInto(slot, layersOf(arrivals)));
  });
}

/** Netlists join the stacks, each in place of its revision's earlier one. Of two unmarked ones the second is Rev B's. */
export function stageNetlists(files: readonly IntakeFile[]): StagingResult | undefined {
  return stage(expandFiles(files), null, (arrivals) => {
    const layers = layersOf(arrivals);
    const isPlainPair = layers.length === 2 && !layers.some(({ name }) => revisionNamedBy(name));
    const slotOf = ({ name }: CAMLayerEntry, index: number) =>
      revisionNamedBy(name) ?? (isPlainPair && index === 1 ? 'B' : 'A');
    return perSlot((slot) => {
      const added = layers.filter((layer, index) => slotOf(layer, index) === slot);
      const replaces = added.some((layer) => kindOf(layer) === 'netlist');
      return [...heldLayers(slot).filter((layer) => !(replaces && kindOf(layer) === 'netlist')), ...added];
    });
  });
}
