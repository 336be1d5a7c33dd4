/** What the other files of a revision tell about one of them. */
import type { CAMLayerEntry } from './entries';
import { drillLayer, firstCopper, isGeneric, type LayerMeta, statedCopper } from './layer-meta';

/** By a word in its name, as "In1_Cu" is. */
const isNumberedInner = ({ mayBeOuter }: LayerMeta): boolean => mayBeOuter === false;

/**
 * Where all copper layers are numbered from 1 without a gap, the first and the last are the outer ones, and a drill file
 * from the one to the other goes through the board. Some programs always call the last one 16.
 */
export function metasInStack(entries: readonly CAMLayerEntry[]): Map<CAMLayerEntry, LayerMeta> {
  const numbers = entries
    .flatMap(({ layerMeta }) => (layerMeta.category === 'copper' && !isGeneric(layerMeta) ? layerMeta.layerIndex : []))
    .sort((a, b) => a - b);
  const last = numbers.length;
  const isNumbered = last > 1 && numbers.every((number, index) => number === index + 1);

  // An inner layer 1 shows that the outer ones are not counted.
  const countsInnerOnly = entries.some(({ layerMeta }) => isNumberedInner(layerMeta) && layerMeta.layerIndex === 1);

  function settled(meta: LayerMeta): LayerMeta {
    const { layerIndex, mayBeOuter, drillSpan } = meta;
    if (drillSpan && last > 1 && drillSpan.from === 1 && drillSpan.to >= last) return drillLayer();
    if (countsInnerOnly && isNumberedInner(meta)) return { ...statedCopper(layerIndex + 1, 'inner'), mayBeOuter };
    if (!isNumbered || !mayBeOuter || (layerIndex > 1 && layerIndex < last)) return meta;
    return { ...(layerIndex === 1 ? firstCopper() : statedCopper(layerIndex, 'bottom')), mayBeOuter };
  }
  return new Map(entries.map((entry) => [entry, settled(entry.layerMeta)]));
}
