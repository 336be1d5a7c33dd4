/** What the layer dock and the ribbon do to layers. A layer is one layer in both drawings. */
import { otherSlot } from '#core/slots';
import { ACI } from '#engines/dxf';
import {
  applyLayerStateToParsers,
  changeEveryLayer,
  type DXFLayerInfo,
  DXFState,
  deleteLayerFromParsers,
  drawingIn,
  INVALID_LAYER_NAME,
  includeInComparison,
  isValidLayerName,
  knownLayerName,
  loadedDrawings,
  purgeLayersFromParsers,
  syncLayerSetsFromParsers,
  takingPart,
  toggleFrozen,
  unlockAllLayers,
  usesLayer,
} from '#features/dxf-workbench';
import { dialog } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import { getActiveParser } from '../../document/active-drawing';
import { activeOrBlankDrawing } from '../../document/blank';
import { announce, logCommand } from '../../document/command-log';
import { edit } from '../../document/edit';
import { refreshAllUI } from '../../document/events';
import { StudioState } from '../../document/state';
import { previewColor } from '../color-pick';

/**
 * The colour that the dialog for a new layer starts with.
 */
const NEW_LAYER_COLOR = '#38bdf8';

/** Only then does a change of the layer reach the other drawing, which it leaves unsaved. */
const isInOtherDrawing = (name: string): boolean =>
  loadedDrawings().some((drawing) => drawing !== getActiveParser() && usesLayer(drawing, name));

/** Tells the user what is wrong with a name that no file could hold. */
function acceptsName(name: string): boolean {
  if (!isValidLayerName(name)) showToast(INVALID_LAYER_NAME);
  // An empty name is refused whatever `isValidLayerName` says of it.
  return name !== '' && isValidLayerName(name);
}

/** The dock lists the layers of both drawings. One that only the other has is copied, so that it can be drawn on. */
export function setCurrentLayer(name: string): void {
  const active = getActiveParser();
  const layer = drawingIn(otherSlot(StudioState.activeSlot))?.layers.get(name);
  // Copies only if the other drawing has the layer and the active one lacks it. A name that
  // neither has is made current without being added.
  if (layer && active && !active.layers.has(name)) {
    // The spread makes a new object, so the two drawings do not share one layer record. It keeps
    // colour and linetype, but the count starts at 0 because no entity comes along.
    edit({ label: `Add Layer ${name}`, change: ({ layers }) => layers.set(name, { ...layer, count: 0 }) });
  }
  StudioState.currentLayer = name;
  refreshAllUI();
}

/**
 * Adds the log line to `setCurrentLayer`, which `removeLayer` and `addNewLayerPrompt` call
 * directly because they report in their own words.
 */
export function makeLayerCurrent(name: string): void {
  setCurrentLayer(name);
  logCommand(`Current drawing layer set to "${name}".`);
}

/**
 * Comparing and showing go together: `toggleLayerOn` uses this same function to turn a layer on or
 * off.
 */
export const setLayerCompared = (name: string, compared: boolean): void =>
  applyLayerStateToParsers(name, takingPart(compared));

export function toggleLayerOn({ name, visible }: DXFLayerInfo): void {
  // `visible` is the state before the press, so the new state is its opposite, and a layer that
  // was visible is logged as OFF.
  setLayerCompared(name, !visible);
  logCommand(`Layer "${name}" turned ${visible ? 'OFF' : 'ON'}.`);
}

export function toggleLayerFrozen(layer: DXFLayerInfo): void {
  toggleFrozen(layer);
  logCommand(`Layer "${layer.name}" ${layer.frozen ? 'THAWED' : 'FROZEN'}.`);
}

export function toggleLayerLocked({ name, locked }: DXFLayerInfo): void {
  applyLayerStateToParsers(name, { locked: !locked });
  announce(`Layer "${name}" ${locked ? 'UNLOCKED' : 'LOCKED (entities protected)'}.`);
}

/**
 * May run many times during one pick; the undo step is made when `finishColorPick` ends it. The
 * last argument tells whether the other drawing is changed too.
 */
export function previewLayerColor(name: string, customHex: string): void {
  const recolor = (): void => applyLayerStateToParsers(name, { customHex });
  previewColor(`Change Layer ${name} Color`, recolor, isInOtherDrawing(name));
}

/**
 * Thaws the layers in both directions, also when turning them off.
 */
export const setAllLayersVis = (on: boolean): void => changeEveryLayer(() => ({ ...takingPart(on), frozen: false }));

/** On a layer that is isolated already, brings all the others back. */
export function soloLayer(solo: string): void {
  // The layer counts as isolated if it is visible and no other is. With HOLES alone on among three
  // layers, the press brings all three back; with HOLES and NOTES on, it isolates. A drawing's
  // single visible layer counts as isolated already.
  if (syncLayerSetsFromParsers().every(({ name, visible }) => visible === (name === solo))) {
    setAllLayersVis(true);
    logCommand('Unisolated all layers (All Layers ON).');
  } else {
    changeEveryLayer(({ name }) => takingPart(name === solo));
    logCommand(`Isolated layer "${solo}". Click Solo again to restore all layers.`);
  }
}

export function unlockAll(): void {
  unlockAllLayers();
  showToast('All layers are unlocked.');
}

export function purgeUnused(): void {
  // The number of layers removed decides which message is shown.
  const count = purgeLayersFromParsers();
  showToast(count > 0 ? `Purged ${count} empty unused layer(s).` : 'No unused layers to purge.');
}

export async function addNewLayerPrompt(): Promise<void> {
  // Creating a layer needs a drawing to hold it, so one is obtained before the dialog opens.
  const active = activeOrBlankDrawing();
  if (!active) return;
  // The suggested name follows the number of layers: with 3 there, it is LAYER_4.
  const answer = await dialog(
    'Create New Layer',
    [
      { id: 'name', label: 'Layer Name', value: `LAYER_${active.layers.size + 1}` },
      { id: 'col', label: 'Layer Color', type: 'color', value: NEW_LAYER_COLOR },
    ],
    'Create Layer',
  );
  // A cancelled dialog gives an empty name here, and the check of `answer` comes first so that
  // cancelling shows no message about the name.
  const name = knownLayerName(answer?.name.trim() ?? '');
  if (!answer || !acceptsName(name)) return;
  edit({
    label: `Add Layer ${name}`,
    bothDrawings: true,
    // The layer goes into each loaded drawing with the indexed colour cyan, while the picked
    // colour is kept as `customHex`.
    change() {
      for (const drawing of loadedDrawings()) drawing.addLayer(name, { color: ACI.CYAN, customHex: answer.col });
      includeInComparison(name);
    },
  });
  // Must follow the edit: the active drawing has the layer by now, so this makes no second edit to
  // copy it.
  setCurrentLayer(name);
  logCommand(`Created layer "${name}".`);
}

/** Renaming onto an existing layer merges the two. */
export function renameLayer(from: string, to: string): void {
  // Read before the edit, which deletes `from` from the set. When two layers merge, the result is
  // compared if either of them was.
  const isCompared = DXFState.comparedLayers.has(from) || DXFState.comparedLayers.has(to);
  edit({
    label: `Rename Layer ${from} -> ${to}`,
    bothDrawings: isInOtherDrawing(from),
    change() {
      // Renames in both drawings within one edit, so a single undo takes back both.
      for (const drawing of loadedDrawings()) drawing.renameLayer(from, to);
      DXFState.comparedLayers.delete(from);
      if (isCompared) DXFState.comparedLayers.add(to);
      // New entities would otherwise go to a layer name that is gone.
      if (StudioState.currentLayer === from) StudioState.currentLayer = to;
    },
    toast: `Renamed layer "${from}" to "${to}".`,
  });
  // An edit takes every layer that is new to it into the comparison.
  if (!isCompared) DXFState.comparedLayers.delete(to);
}

export async function renameLayerPrompt({ name, locked }: DXFLayerInfo): Promise<void> {
  // Layer 0 is tested first in the message too, so a locked layer 0 is reported as one that cannot
  // be renamed.
  if (name === '0' || locked) {
    showToast(name === '0' ? 'Standard Layer "0" cannot be renamed.' : `Layer "${name}" is LOCKED. Unlock it first.`);
    return;
  }
  const answer = await dialog(
    `Rename Layer "${name}"`,
    [{ id: 'name', label: 'New Layer Name', value: name }],
    'Rename Layer',
  );
  // Cancelling falls back to the old name, which the next line treats as no change.
  const newName = answer?.name.trim() ?? name;
  if (newName === name || !acceptsName(newName)) return;
  // Typing `Holes` for the layer `HOLES` finds that layer itself, so the new spelling is used.
  // Typing `notes` while `NOTES` exists gives `NOTES`, and the two layers merge instead of
  // standing side by side.
  const known = knownLayerName(newName);
  // Only the layer itself can be spelt anew.
  renameLayer(name, known === name ? newName : known);
}

/** Deletes the layer's entities too, those inside blocks included. */
export function removeLayer(name: string): void {
  // The change may fail without throwing: its result carries `ok`, and `succeeded` lets `edit`
  // tell a removal from a refusal.
  const removal = edit({
    label: `Remove Layer ${name}`,
    lock: { layers: [name], notice: `Layer "${name}" is LOCKED. Unlock it first before removing.` },
    bothDrawings: isInOtherDrawing(name),
    change: () => deleteLayerFromParsers(name),
    succeeded: ({ ok }) => ok,
  });
  // Without a result the edit did not go through, as with a locked layer, for which the notice was
  // handed to `edit`.
  if (!removal) return;
  if (!removal.ok) {
    showToast(removal.reason);
    return;
  }
  // Drawing must not go on to the removed layer. `setCurrentLayer` also copies layer 0 over if
  // only the other drawing has it.
  if (StudioState.currentLayer === name) setCurrentLayer('0');
  announce(`Removed layer "${name}" and deleted ${removal.removedCount} entity(s).`);
}
