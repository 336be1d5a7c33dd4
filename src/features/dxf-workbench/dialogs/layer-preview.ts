/** What the layer dialog says about each layer before the comparison starts. */
import {
  BlockWalker,
  compareDXFEntities,
  type DXFEntity,
  type DXFLayerDiffStat,
  type DXFParser,
  isChangedPart,
  isDefpointsLayer,
} from '#engines/dxf';
import { recordOf } from '../state/drawing-record';
import { filterOptions } from '../state/entity-diff';
import type { DXFLayerInfo } from '../state/layers';
import { DXFState } from '../state/state';

export interface LayerStats {
  /** A reference counts under its own layer, wherever its block draws. */
  counts: Readonly<Partial<Record<string, DXFLayerDiffStat>>>;
  /** The layers of the changed entities, and of whatever a changed reference draws. */
  mayDiffer: ReadonlySet<string>;
}

export type LayerStatus =
  | { kind: 'notCompared' }
  | { kind: 'identical'; unchanged: number }
  | { kind: 'changed'; added: number; removed: number };

/** By Rev A's drawing, then Rev B's, so that neither is kept alive. */
const previews = new WeakMap<DXFParser, WeakMap<DXFParser, { key: string; stats: LayerStats }>>();

function layersDrawnBy(changed: readonly DXFEntity[], drawing: DXFParser): Set<string> {
  const layers = new Set(changed.map(({ layer }) => layer));
  const walker = new BlockWalker(drawing);
  for (const entity of changed) {
    walker.walk(entity, (placed) => isChangedPart(entity, placed) && layers.add(placed.style.layer));
  }
  return layers;
}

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
  const { layerDiffStats, removed, added } = compareDXFEntities(parsedA, parsedB, options);
  const mayDiffer = new Set([...layersDrawnBy(removed, parsedA), ...layersDrawnBy(added, parsedB)]);
  const stats = { counts: layerDiffStats, mayDiffer };
  previews.set(parsedA, new WeakMap([[parsedB, { key, stats }]]));
  return stats;
}

/** Only a layer that was looked at can be called identical. */
export function layerStatus(layer: DXFLayerInfo, stats: LayerStats | null): LayerStatus {
  const { name, visible, frozen, locked, count } = layer;
  const isLeftOut = !visible || frozen || (locked && DXFState.ignoreLockedLayers) || isDefpointsLayer(name);
  const stat = stats?.counts[name];
  const holdsOnlyIgnored = count > 0 && !stat;
  if (!stats || isLeftOut || holdsOnlyIgnored) return { kind: 'notCompared' };
  if (stat && stat.added + stat.removed > 0) return { kind: 'changed', added: stat.added, removed: stat.removed };
  if (stats.mayDiffer.has(name)) return { kind: 'notCompared' };
  return { kind: 'identical', unchanged: stat?.unchanged ?? 0 };
}
