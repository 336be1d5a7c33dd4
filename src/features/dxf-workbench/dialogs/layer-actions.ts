/** What the buttons of the two layer tables do. */
import { ACI } from '#engines/dxf';
import { dialog } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import {
  addLayerToParsers,
  applyLayerStates,
  applyLayerStateToParsers,
  type DXFLayerInfo,
  deleteLayerFromParsers,
  isValidLayerName,
  type LayerChange,
  purgeLayersFromParsers,
  syncLayerSetsFromParsers,
} from '../state/layers';
import { DXFState } from '../state/state';
import { previewLayerStats } from './layer-preview';

/**
 * Written in lower case, because layer names are trimmed and lowered before the lookup: " Border "
 * matches "border".
 */
const NON_GEOMETRY_LAYERS = new Set(['title_block', 'sheet_border', 'border', 'frame', 'text', 'notes', 'defpoints']);

export const INVALID_LAYER_NAME = 'A layer name cannot contain any of < > / \\ " : ; ? * | , = `';

/** On and compared, or off and left out. */
export const takingPart = (yes: boolean): LayerChange => ({ compared: yes, visible: yes });

/**
 * Works out the changes for all layers first and applies them in one call, so a `changeOf` that
 * reads the current state, as the inversion does, sees it as it was before any layer changed.
 */
export function changeEveryLayer(changeOf: (layer: DXFLayerInfo) => LayerChange): void {
  applyLayerStates(syncLayerSetsFromParsers().map((layer) => [layer.name, changeOf(layer)]));
}

export const selectAllLayers = (): void => changeEveryLayer(() => ({ ...takingPart(true), frozen: false }));

export const unlockAllLayers = (): void => changeEveryLayer(() => ({ locked: false }));

/**
 * Goes by the compared set alone. A layer that is compared but switched off ends up off and left
 * out.
 */
export const invertLayerChoice = (): void =>
  changeEveryLayer(({ name }) => takingPart(!DXFState.comparedLayers.has(name)));

export function selectChangedLayers(): void {
  const stats = previewLayerStats();
  const differs = ({ name }: DXFLayerInfo): boolean => stats?.mayDiffer.has(name) === true;
  if (syncLayerSetsFromParsers().some(differs)) {
    changeEveryLayer((layer) => takingPart(differs(layer)));
    showToast(`Filtered to ${DXFState.comparedLayers.size} layer(s) containing vector differences.`);
  } else {
    // Without this branch, no layer would qualify and every one of them would be switched off.
    changeEveryLayer(() => takingPart(true));
    showToast('All layers are identical; kept all layers selected.');
  }
}

export function selectGeometryLayers(): void {
  changeEveryLayer(({ name }) => takingPart(!NON_GEOMETRY_LAYERS.has(name.trim().toLowerCase())));
  showToast(`Selected ${DXFState.comparedLayers.size} mechanical/CAD geometry layer(s).`);
}

/**
 * The name is matched exactly, including case; all other layers go off and out of the comparison.
 */
export function isolateLayer(isolated: string): void {
  changeEveryLayer(({ name }) => takingPart(name === isolated));
  showToast(`Isolated layer "${isolated}".`);
}

/**
 * `visible` takes the old frozen value: freezing a layer also hides it, and thawing one shows it
 * again.
 */
export const toggleFrozen = ({ name, frozen }: DXFLayerInfo): void =>
  applyLayerStateToParsers(name, { frozen: !frozen, visible: frozen });

export function toggleLocked({ name, locked }: DXFLayerInfo, lockedNotice = 'Locked.'): void {
  applyLayerStateToParsers(name, { locked: !locked });
  // `locked` still holds the state from before the change, so true here means the layer has just
  // been unlocked.
  showToast(`Layer "${name}" ${locked ? 'Unlocked.' : lockedNotice}`);
}

/** Answers false when the removal was refused. */
export function removeLayer(name: string): boolean {
  const removal = deleteLayerFromParsers(name);
  showToast(removal.ok ? `Removed layer "${name}" (${removal.removedCount} entities deleted).` : removal.reason);
  return removal.ok;
}

export function purgeUnusedLayers(): void {
  const count = purgeLayersFromParsers();
  showToast(count > 0 ? `Purged ${count} unused layer(s).` : 'No empty unused layers to purge.');
}

/** Answers whether the user gave a name. */
export async function promptNewLayer(): Promise<boolean> {
  // Only a suggestion to start from: with three layers the field offers LAYER_4.
  const value = `LAYER_${syncLayerSetsFromParsers().length + 1}`;
  const answer = await dialog('New DXF Layer', [{ id: 'name', label: 'Layer Name', value }], 'Create');
  const name = answer?.name.trim();
  // Cancelling the dialog and entering nothing but spaces both end here.
  if (!name) return false;
  if (isValidLayerName(name)) {
    addLayerToParsers(name, ACI.GREEN);
    showToast(`Created layer "${name}".`);
  } else {
    showToast(INVALID_LAYER_NAME);
  }
  // A name that was refused as invalid also answers true, since the user did give one.
  return true;
}
