/** A layer named alike in both drawings is one layer to the user: off, frozen or locked as soon as either has it so. */
import { SLOTS } from '#core/slots';
import type { DXFLayer } from '#engines/dxf';
import { DXFState, drawingIn } from './state';

const isInEither = (name: string, test: (layer: DXFLayer) => boolean): boolean =>
  SLOTS.some((slot) => {
    const layer = drawingIn(slot)?.layers.get(name);
    return layer !== undefined && test(layer);
  });

export const isLayerOff = (name: string): boolean => isInEither(name, ({ visible }) => !visible);

export const isLayerFrozen = (name: string): boolean => isInEither(name, ({ frozen }) => frozen);

export const isLayerLocked = (name: string): boolean => isInEither(name, ({ locked }) => locked);

export const isLayerVisible = (name: string): boolean => !isInEither(name, ({ visible, frozen }) => !visible || frozen);

export const isLayerCompared = (name: string): boolean =>
  DXFState.comparedLayers.size === 0 || DXFState.comparedLayers.has(name);

/** What is drawn on a new layer must not be left out of the comparison. An empty set already stands for all layers. */
export function includeInComparison(name: string): void {
  if (DXFState.comparedLayers.size > 0) DXFState.comparedLayers.add(name);
}
