/** The layers of both drawings as one list, and the operations that change them in both. */

import { includeBox } from '#core/geometry';
import { SLOTS, type Slot } from '#core/slots';
import {
  ACI,
  aciToHex,
  type DXFLayer,
  type DXFParser,
  isDefpointsLayer,
  type LayerDeletionMode,
  type LayerPatch,
  trueColorToHex,
} from '#engines/dxf';
import { spellingOf } from '#engines/dxf/model/tables';
import { announceChange, countEdit } from './changes';
import { layerActionBegun, layerActionEnded } from './events';
import { isLayerFrozen, isLayerLocked, isLayerOff } from './layer-switches';
import { DXFState, drawingIn, loadedDrawings } from './state';

/** One layer of both drawings. Its look is that of the first drawing that has it. */
export interface DXFLayerInfo extends Omit<DXFLayer, 'flags' | 'opacity'> {
  /** Its colour on a dark background. */
  hexDark: string;
  countA: number;
  countB: number;
}

export interface LayerChange extends LayerPatch {
  compared?: boolean;
}

export type LayerRemoval = { ok: true; removedCount: number } | { ok: false; reason: string };

/** These choose what is looked at; every other field of a change is an edit of the drawing. */
const SWITCHES: ReadonlySet<string> = new Set(['visible', 'frozen', 'locked', 'compared']);

/** Whatever changes the layers for the user goes through here, so that it can be undone. */
export function layerAction<Result>(name: string, act: () => Result): Result {
  layerActionBegun.emit(name);
  try {
    return act();
  } finally {
    layerActionEnded.emit();
  }
}

function rowOf({ name, color, trueColor, customHex, linetype, lineweight }: DXFLayer): DXFLayerInfo {
  const ownHex = customHex || trueColorToHex(trueColor);
  const countIn = (slot: Slot): number => drawingIn(slot)?.layers.get(name)?.count ?? 0;
  const [countA, countB] = SLOTS.map(countIn);
  return {
    name,
    color: color || ACI.WHITE,
    trueColor: trueColor || null,
    customHex: ownHex,
    hexDark: ownHex || aciToHex(color || ACI.WHITE, true),
    linetype,
    lineweight,
    visible: !isLayerOff(name),
    frozen: isLayerFrozen(name),
    locked: isLayerLocked(name),
    countA,
    countB,
    count: countA + countB,
  };
}

/** The layers of Rev A, then those that only Rev B has. Makes the default choice of compared layers when none is made. */
export function syncLayerSetsFromParsers(): DXFLayerInfo[] {
  const firstRecords = new Map<string, DXFLayer>();
  for (const layer of loadedDrawings().flatMap((drawing) => [...drawing.layers.values()])) {
    if (layer.name && !firstRecords.has(layer.name)) firstRecords.set(layer.name, layer);
  }
  const rows = [...firstRecords.values()].map(rowOf);
  if (DXFState.comparedLayers.size === 0) {
    for (const { name, visible, frozen } of rows) {
      if (visible && !frozen && !isDefpointsLayer(name)) DXFState.comparedLayers.add(name);
    }
  }
  return rows;
}

function changeLayer(name: string, change: LayerChange): void {
  const { frozen, compared } = change;
  if (compared) DXFState.comparedLayers.add(name);
  else if (frozen || compared === false) DXFState.comparedLayers.delete(name);
  const isEdit = Object.keys(change).some((field) => !SWITCHES.has(field));
  for (const drawing of loadedDrawings()) {
    if (!drawing.layers.has(name)) continue;
    drawing.setLayerState(name, change);
    if (isEdit) countEdit(drawing);
  }
}

const shownLayers = (drawing: DXFParser): DXFLayer[] =>
  [...drawing.layers.values()].filter(({ visible, frozen }) => visible && !frozen);

/** A layer that was off had no part in the bounds, and would lie beside the sheet. They never shrink here. */
function widenBounds(drawing: DXFParser): void {
  const before = drawing.bounds;
  includeBox(drawing.recomputeBoundsAndCounts(), before);
}

/** Changes many layers with one notice, and as no action of the user's. Nothing is drawn again. */
export function setLayerStates(changes: readonly (readonly [name: string, change: LayerChange])[]): void {
  const shownBefore = new Set(loadedDrawings().flatMap(shownLayers));
  for (const [name, change] of changes) changeLayer(name, change);
  for (const drawing of loadedDrawings()) {
    if (shownLayers(drawing).some((layer) => !shownBefore.has(layer))) widenBounds(drawing);
  }
  const switchesAny = changes.some(([, change]) => Object.keys(change).some((field) => SWITCHES.has(field)));
  announceChange('layers', { keepsDiff: !switchesAny });
}

export function applyLayerStates(changes: readonly (readonly [name: string, change: LayerChange])[]): void {
  const name = changes.length === 1 ? `Change Layer ${changes[0][0]}` : 'Change Layers';
  layerAction(name, () => setLayerStates(changes));
}

/** To be called once an undo has put the layers' switches back. */
export function showRestoredSwitches(): void {
  for (const drawing of loadedDrawings()) widenBounds(drawing);
  announceChange('layers');
}

/** Back to the default choice. */
export function clearLayerChoice(): void {
  layerAction('Clear Layer Choice', () => {
    DXFState.comparedLayers.clear();
    announceChange('layers');
  });
}

export function applyLayerStateToParsers(layerName: string, change: LayerChange = {}): void {
  if (layerName) applyLayerStates([[layerName, change]]);
}

export const usesLayer = (drawing: DXFParser, name: string): boolean =>
  drawing.layers.has(name) ||
  [...drawing.blockDefinitions()].some((block) => block.entities.some((entity) => entity.layer === name));

function deleteLayer(layerName: string, target: Slot | 'both', mode: LayerDeletionMode): LayerRemoval {
  let removedCount = 0;
  for (const slot of target === 'both' ? SLOTS : [target]) {
    const drawing = drawingIn(slot);
    if (!drawing || !usesLayer(drawing, layerName)) continue;
    const { ok, removedEntities } = drawing.deleteLayer(layerName, mode);
    removedCount += removedEntities;
    if (ok) countEdit(drawing);
  }
  if (target === 'both') DXFState.comparedLayers.delete(layerName);
  // Layer "0" keeps its record, and what is drawn on it later must not be left out of the comparison.
  if (loadedDrawings().some((drawing) => drawing.layers.has(layerName)) && target === 'both') {
    changeLayer(layerName, { visible: true, frozen: false, compared: DXFState.comparedLayers.size > 0 });
  }
  announceChange('edit');
  return { ok: true, removedCount };
}

/** Counts the top-level entities that went. A drawing without the layer is left as it is. */
export function deleteLayerFromParsers(
  layerName: string,
  target: Slot | 'both' = 'both',
  mode: LayerDeletionMode = 'delete_entities',
): LayerRemoval {
  if (!layerName) return { ok: false, reason: 'Invalid layer' };
  if (isLayerLocked(layerName)) {
    return { ok: false, reason: `Layer "${layerName}" is locked. Unlock it first before removing.` };
  }
  return layerAction(`Remove Layer ${layerName}`, () => deleteLayer(layerName, target, mode));
}

/** Other programs refuse a file whose layer names hold one of these. */
export const isValidLayerName = (name: string): boolean => !/[<>/\\":;?*|,=`]/.test(name);

/** The spelling that the layer has in either drawing, or else the given one: names differ by more than their case. */
export const knownLayerName = (name: string): string =>
  spellingOf(new Set(loadedDrawings().flatMap(({ layers }) => [...layers.keys()])), name) ?? name;

/** Adds a layer to each drawing that lacks it, and to the comparison. */
export function addLayerToParsers(typedName: string, color: number): void {
  const name = knownLayerName(typedName);
  layerAction(`Add Layer ${name}`, () => {
    for (const drawing of loadedDrawings()) {
      if (drawing.layers.has(name)) continue;
      drawing.addLayer(name, { color });
      countEdit(drawing);
    }
    DXFState.comparedLayers.add(name);
    announceChange('edit');
  });
}

function purgeLayers(): number {
  const purged = loadedDrawings().flatMap((drawing) => {
    const names = drawing.purgeUnusedLayers();
    if (names.length > 0) countEdit(drawing);
    return names;
  });
  const gone = purged.filter((name) => !loadedDrawings().some((drawing) => drawing.layers.has(name)));
  for (const name of gone) DXFState.comparedLayers.delete(name);
  if (purged.length > 0) announceChange('edit');
  return purged.length;
}

/** Counts a layer once for each drawing that it was removed from. */
export const purgeLayersFromParsers = (): number => layerAction('Purge Layers', purgeLayers);
