import { multiply } from '#core/matrix';
import type { OSNAPManager } from '#engines/measure';
import type { SheetLayout } from '#features/compare';
import { DXFState } from '../state/state';
import { NativeDXFDocProxy } from './doc-proxy';
import { fitToSheet } from './page-geometry';
import { addSnapFeatures } from './snap-features';

function givesSnaps(layer: string): boolean {
  const { hiddenLayers, frozenLayers, comparedLayers } = DXFState;
  return (
    !hiddenLayers.has(layer) && !frozenLayers.has(layer) && (comparedLayers.size === 0 || comparedLayers.has(layer))
  );
}

/** Feeds the object snap from the drawing on the sheet, wherever it has been turned; of a pair, from Rev B. */
export function addSheetSnaps(snaps: OSNAPManager, { layout }: { layout: SheetLayout }): void {
  for (const placed of [layout.B, layout.A]) {
    if (!(placed?.document instanceof NativeDXFDocProxy)) continue;
    const { dxfParser, sharedBounds } = placed.document;
    const entities = dxfParser.entities.filter(({ layer, invisible }) => !invisible && givesSnaps(layer));
    addSnapFeatures(snaps, entities, multiply(placed.toSheet, fitToSheet(sharedBounds).matrix));
    return;
  }
}
