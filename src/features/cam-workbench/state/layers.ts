/** The layers of the two revisions: staged as stacks, or opened one by one outside them. */

import { clamp } from '#core/geometry';
import { SLOTS, type Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, type CAMLayerPair } from '#engines/cam';
import { CAMState, camChanged } from './state';

export type LayerKind = 'gerber' | 'drill' | 'netlist';

export type LooseLayers = Partial<Record<LayerKind, CAMLayerEntry>>;

/** Layers drawn directly, without the setup dialog. Staging takes their place. */
export const looseLayers: Record<Slot, LooseLayers> = { A: {}, B: {} };

export const kindOf = ({ layerMeta: { category } }: CAMLayerEntry): LayerKind =>
  category === 'drill' || category === 'netlist' ? category : 'gerber';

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

export function pairStacks(): void {
  CAMState.pairedLayers = CAMJobStack.pairLayerStacks(CAMState.layersA, CAMState.layersB);
}

/** Replaces the stacks that are given, and forgets what was parsed from the layers before. */
export function setStacks(stacks: Partial<Record<Slot, readonly CAMLayerEntry[]>>): void {
  for (const slot of SLOTS) {
    const layers = stacks[slot];
    if (!layers) continue;
    CAMState[`layers${slot}`] = CAMJobStack.sortLayers(layers);
    looseLayers[slot] = {};
    CAMState[`parsedGerber${slot}`] = null;
    CAMState[`parsedDrill${slot}`] = null;
    CAMState[`parsedIPC${slot}`] = null;
  }
  pairStacks();
  camChanged.emit();
}

function exchange<Holder, Key extends keyof Holder>(holder: Holder, first: Key, second: Key): void {
  [holder[first], holder[second]] = [holder[second], holder[first]];
}

/** Lets the revisions change sides, each with the way it is read. The pairs keep their order, which pages go by. */
export function exchangeRevisions(): void {
  for (const field of ['layers', 'unitsOverride', 'parsedGerber', 'parsedDrill', 'parsedIPC'] as const) {
    exchange(CAMState, `${field}A`, `${field}B`);
  }
  exchange(looseLayers, 'A', 'B');
  for (const pair of CAMState.pairedLayers) exchange(pair, 'layerA', 'layerB');
  camChanged.emit();
}
