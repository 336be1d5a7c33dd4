/** What the layer dialog says about each layer before the comparison starts. */
import { type DXFLayerDiffStat, type DXFParser, isDefpointsLayer } from '#engines/dxf';
import { recordOf } from '../state/drawing-record';
import { compareDrawings, filterOptions } from '../state/entity-diff';
import type { DXFLayerInfo } from '../state/layers';
import { DXFState } from '../state/state';

export type LayerStats = Readonly<Partial<Record<string, DXFLayerDiffStat>>>;

export type LayerStatus =
  | { kind: 'notCompared' }
  | { kind: 'identical'; unchanged: number }
  | { kind: 'changed'; added: number; removed: number };

/** By Rev A's drawing, then Rev B's, so that neither is kept alive. */
const previews = new WeakMap<DXFParser, WeakMap<DXFParser, { key: string; stats: LayerStats }>>();

/** Layers that are off are counted too, so that ticking and unticking never compares again. Nothing without a pair. */
export function previewLayerStats(): LayerStats | null {
  const { parsedA, parsedB, ignoreLockedLayers } = DXFState;
  if (!parsedA || !parsedB) return null;
  const filters = filterOptions();
  const lockedLayers = ignoreLockedLayers ? filters.lockedLayers : null;
  const options = { ...filters, lockedLayers, hiddenLayers: null, respectLayerVisibility: false };
  const revisions = [parsedA, parsedB].map((drawing) => recordOf(drawing).revision);
  const key = JSON.stringify([revisions, options]);
  const known = previews.get(parsedA)?.get(parsedB);
  if (known?.key === key && !options.layerMapping) return known.stats;
  const stats = compareDrawings(parsedA, parsedB, options).layerDiffStats;
  previews.set(parsedA, new WeakMap([[parsedB, { key, stats }]]));
  return stats;
}

export const hasDifferences = (stat?: DXFLayerDiffStat): boolean => stat !== undefined && stat.added + stat.removed > 0;

/** Only a layer that was looked at can be called identical. */
export function layerStatus(layer: DXFLayerInfo, stats: LayerStats | null): LayerStatus {
  const { name, visible, frozen, locked, count } = layer;
  const isLeftOut = !visible || frozen || (locked && DXFState.ignoreLockedLayers) || isDefpointsLayer(name);
  const stat = stats?.[name];
  const holdsOnlyIgnored = count > 0 && !stat;
  if (!stats || isLeftOut || holdsOnlyIgnored) return { kind: 'notCompared' };
  if (stat && hasDifferences(stat)) return { kind: 'changed', added: stat.added, removed: stat.removed };
  return { kind: 'identical', unchanged: stat?.unchanged ?? 0 };
}
