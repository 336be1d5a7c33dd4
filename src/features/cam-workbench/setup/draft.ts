/** What the setup dialog shows and edits until it is applied. */
import { SLOTS } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, type CAMLayerPair } from '#engines/cam';
import { setUnitSystem, type UnitSystem } from '#ui/unit-system';
import { layersIn, stackOf } from '../state/layers';
import { copySettings, perSlot, setCAMSettings } from '../state/state';
import { headerUnits, suggestedUnitSystem } from './header-units';

const SETUP_SETTINGS = [
  'unitsOverrideA',
  'unitsOverrideB',
  'zeroSuppression',
  'coordFormat',
  'coordMode',
  'stackCompareMode',
  'alignmentMode',
  'ipcClass',
  'autoMirrorBottom',
  'mirrorX',
  'invertPolarity',
  'runDFMOnCompare',
  'customRules',
] as const;

export interface PairRow extends CAMLayerPair {
  ticked: boolean;
}

export interface SetupDraft {
  settings: ReturnType<typeof copySettings<(typeof SETUP_SETTINGS)[number]>>;
  /** The user's own choice, which the headers' suggestion then gives way to. */
  chosenUnits?: UnitSystem;
  rows: PairRow[];
}

const layersOf = (pair: CAMLayerPair): CAMLayerEntry[] => SLOTS.flatMap((slot) => layersIn(pair, slot));

/**
 * Pairs the unticked layers too, so that they can be ticked again. A pair whose one layer has been replaced since is
 * ticked: what was left out of the former comparison may have changed in this one.
 */
function pairRows(): PairRow[] {
  const copies = perSlot((slot) => stackOf(slot).map((layer) => ({ ...layer, enabled: true })));
  const originals = new Map([...stackOf('A'), ...stackOf('B')].map((layer) => [layer.id, layer]));
  const original = (copy: CAMLayerEntry) => originals.get(copy.id) ?? copy;
  return CAMJobStack.pairLayerStacks(copies.A, copies.B).map((pair) => {
    const [layerA, layerB] = [pair.layerA, pair.layerB].map((layer) => layer && original(layer));
    const row = { ...pair, layerA, layerB, moreA: pair.moreA.map(original), moreB: pair.moreB.map(original) };
    return { ...row, ticked: layersOf(row).some(({ enabled }) => enabled) };
  });
}

export function createDraft(chosenUnits?: UnitSystem): SetupDraft {
  return { settings: copySettings(SETUP_SETTINGS), chosenUnits, rows: pairRows() };
}

export const unitsOf = (draft: SetupDraft): UnitSystem => draft.chosenUnits ?? suggestedUnitSystem(headerUnits());

export function applyDraft(draft: SetupDraft): void {
  setUnitSystem(unitsOf(draft), true);
  for (const row of draft.rows) for (const layer of layersOf(row)) layer.enabled = row.ticked;
  setCAMSettings(structuredClone(draft.settings));
}
