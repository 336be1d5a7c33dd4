/** The layers of the two revisions: staged as stacks, or opened one by one outside them. */

import { baseName } from '#core/file-names';
import { clamp } from '#core/geometry';
import { SLOTS, type Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, type CAMLayerPair } from '#engines/cam';
import { JobWatch, jobSettings, SETTING_OWNERS } from '#features/compare';
import { crossPairs } from './pairs';
import { type CAMSettings, CAMState, camChanged, INITIAL_CAM_SETTINGS, NO_LOOKUPS, perSlot } from './state';

export type LayerKind = 'gerber' | 'drill' | 'netlist';

export type LooseLayers = Partial<Record<LayerKind, CAMLayerEntry>>;

/** Layers drawn directly, without the setup dialog. Staging takes their place. */
export const looseLayers: Record<Slot, LooseLayers> = { A: {}, B: {} };

/** A file that came with a revision, or was one of its layers, and takes no part in the comparison. */
export interface SetAsideFile {
  name: string;
  /** Where it lies, unless in an archive. */
  path?: string;
  /** What both revisions hold alike is no loss. */
  crc32: number;
  /** The user has taken it out of the layers. */
  wasLayer?: boolean;
}

export const setAside: Record<Slot, readonly SetAsideFile[]> = { A: [], B: [] };

export const kindOf = ({ layerMeta: { category } }: CAMLayerEntry): LayerKind =>
  category === 'drill' || category === 'netlist' ? category : 'gerber';

/** The archive that a layer came out of, whose path it has, or else its name. */
export function archiveOf({ name, path }: CAMLayerEntry): string | undefined {
  const source = baseName(path);
  return source && source !== name ? source : undefined;
}

/** Where the layer can be opened again; empty for a mere name. */
export const pathOf = ({ path }: CAMLayerEntry): string => (path === baseName(path) ? '' : path);

export const stackOf = (slot: Slot): CAMLayerEntry[] => CAMState[`layers${slot}`];

export const enabledLayers = (slot: Slot): CAMLayerEntry[] => stackOf(slot).filter(({ enabled }) => enabled);

export const hasStacks = (): boolean => SLOTS.some((slot) => stackOf(slot).length > 0);

export const hasLooseLayer = (slot: Slot): boolean => Object.keys(looseLayers[slot]).length > 0;

export const firstLayerOf = (slot: Slot, kind: LayerKind): CAMLayerEntry | undefined =>
  stackOf(slot).find((layer) => kindOf(layer) === kind) ?? looseLayers[slot][kind];

export function activePair(): CAMLayerPair | undefined {
  const { pairedLayers, activeLayerIndex } = CAMState;
  return pairedLayers.at(clamp(activeLayerIndex, 0, pairedLayers.length - 1));
}

/** Mostly one; none where the revision lacks the layer. */
export function layersIn(pair: CAMLayerPair, slot: Slot): CAMLayerEntry[] {
  const layer = pair[`layer${slot}`];
  return layer ? [layer, ...pair[`more${slot}`]] : [];
}

/** A layer opened by itself counts as its revision's stack, so that adding to it does not lose it. */
export const heldLayers = (slot: Slot): CAMLayerEntry[] => [...stackOf(slot), ...Object.values(looseLayers[slot])];

export function setFilesAside(slot: Slot, files: readonly SetAsideFile[]): void {
  const names = new Set(files.map(({ name }) => name));
  setAside[slot] = [...setAside[slot].filter(({ name }) => !names.has(name)), ...files];
}

/** Its settings are chosen in the setup, before the boards reach the Compare slots. */
const job = new JobWatch();

/** A forced unit was chosen for certain files. On the next ones it would hide a wrong scale. */
function followReplaced(slots: readonly Slot[]): void {
  for (const slot of slots) CAMState[`unitsOverride${slot}`] = 'AUTO';
  if (job.follow(SLOTS.map(heldLayers)))
    Object.assign(CAMState, jobSettings<CAMSettings>(SETTING_OWNERS.boards, INITIAL_CAM_SETTINGS), NO_LOOKUPS);
}

export function placeLooseLayer(slot: Slot, layer: CAMLayerEntry): void {
  const kind = kindOf(layer);
  const isReplaced = looseLayers[slot][kind] !== undefined;
  looseLayers[slot][kind] = layer;
  followReplaced(isReplaced ? [slot] : []);
}

/** Replaces the stacks that are given. */
export function setStacks(
  stacks: Partial<Record<Slot, readonly CAMLayerEntry[]>>,
  loose: Readonly<Partial<Record<Slot, LooseLayers>>> = {},
): void {
  const replaced = SLOTS.filter((slot) => {
    const held = heldLayers(slot);
    return held.length > 0 && stacks[slot] && !held.some((layer) => stacks[slot]?.includes(layer));
  });
  for (const slot of SLOTS) {
    const layers = stacks[slot];
    if (!layers) continue;
    const names = new Set(layers.map(({ name }) => name));
    const isSameBoard = !replaced.includes(slot) && heldLayers(slot).length > 0;
    setAside[slot] = isSameBoard ? setAside[slot].filter(({ name }) => !names.has(name)) : [];
    CAMState[`layers${slot}`] = CAMJobStack.sortLayers(layers);
    looseLayers[slot] = { ...loose[slot] };
  }
  followReplaced(replaced);
  camChanged.emit();
}

function exchange<Holder, Key extends keyof Holder>(holder: Holder, first: Key, second: Key): void {
  [holder[first], holder[second]] = [holder[second], holder[first]];
}

/** Lets the revisions change sides, each with the way it is read. */
export function exchangeRevisions(): void {
  crossPairs(perSlot(stackOf));
  for (const field of ['layers', 'unitsOverride'] as const) exchange(CAMState, `${field}A`, `${field}B`);
  exchange(looseLayers, 'A', 'B');
  exchange(setAside, 'A', 'B');
  camChanged.emit();
}
