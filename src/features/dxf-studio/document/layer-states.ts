import type { DXFParser } from '#engines/dxf';
import { DXFState } from '#features/dxf-workbench';

export function isLayerVisible(drawing: DXFParser, name: string): boolean {
  if (DXFState.hiddenLayers.has(name) || DXFState.frozenLayers.has(name)) return false;
  const layer = drawing.layers.get(name);
  return !layer || (layer.visible && !layer.frozen);
}

export const isLayerLocked = (drawing: DXFParser, name: string): boolean =>
  DXFState.lockedLayers.has(name) || drawing.layers.get(name)?.locked === true;

export const isLayerFrozen = (drawing: DXFParser, name: string): boolean =>
  DXFState.frozenLayers.has(name) || drawing.layers.get(name)?.frozen === true;

export const isLayerCompared = (name: string): boolean =>
  DXFState.comparedLayers.size === 0 || DXFState.comparedLayers.has(name);

/** What is drawn on a new layer must not be left out of the comparison. An empty set already stands for all layers. */
export function includeInComparison(name: string): void {
  if (DXFState.comparedLayers.size > 0) DXFState.comparedLayers.add(name);
}
