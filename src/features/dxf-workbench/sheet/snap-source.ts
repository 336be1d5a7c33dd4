/*
 * Finds the drawing placed in a slot, drops the entities that are invisible or on layers switched
 * off or not compared, and passes the rest on with a matrix from drawing to raster.
 */
import { multiply } from '#core/matrix';
import type { Slot } from '#core/slots';
import type { OSNAPManager } from '#engines/measure';
import type { SheetLayout } from '#features/compare';
import { isLayerCompared, isLayerVisible } from '../state/layer-switches';
import { NativeDXFDocProxy } from './doc-proxy';
import { fitToSheet } from './page-geometry';
import { addSnapFeatures } from './snap-features';

/** Feeds the object snap from a slot's drawing, wherever on the sheet it has been turned. */
export function addSheetSnaps(snaps: OSNAPManager, { layout }: { layout: SheetLayout }, slot: Slot): void {
  const placed = layout[slot];
  if (!(placed?.document instanceof NativeDXFDocProxy)) return;
  const { dxfParser, sharedBounds } = placed.document;
  const entities = dxfParser.entities.filter(
    ({ layer, invisible }) => !invisible && isLayerVisible(layer) && isLayerCompared(layer),
  );
  // The fit to the sheet applies first and the slot's placement second, so snaps follow the slot's
  // turn.
  addSnapFeatures(snaps, entities, multiply(placed.toSheet, fitToSheet(sharedBounds).matrix));
}
