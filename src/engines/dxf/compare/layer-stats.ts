/** The two entities of a pair count under `added` and `removed`, and the pair once more under `modified`. */
export interface DXFLayerDiffStat {
  layer: string;
  added: number;
  removed: number;
  unchanged: number;
  modified: number;
}

type Lists = Record<'added' | 'removed' | 'unchanged' | 'modifiedPairs', readonly { layer: string }[]>;

/** The table has no prototype: a layer may be called `constructor`. */
export function countByLayer(lists: Lists): Record<string, DXFLayerDiffStat> {
  const stats: Record<string, DXFLayerDiffStat> = Object.create(null);
  const statOf = (item: { layer: string }): DXFLayerDiffStat => {
    const layer = item.layer || '0';
    stats[layer] ??= { layer, added: 0, removed: 0, unchanged: 0, modified: 0 };
    return stats[layer];
  };
  for (const entity of lists.unchanged) statOf(entity).unchanged++;
  for (const entity of lists.added) statOf(entity).added++;
  for (const entity of lists.removed) statOf(entity).removed++;
  for (const pair of lists.modifiedPairs) statOf(pair).modified++;
  return stats;
}
