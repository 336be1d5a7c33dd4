import type { Slot } from '#core/slots';
import type { DXFLayer, DXFParser } from '#engines/dxf';
import { DXFState, loadedDrawings, replaceLayerSets, syncLayerSetsFromParsers } from '#features/dxf-workbench';
import { copyDrawing, copyLayers, type DrawingCopy, restoreDrawing } from './drawing-copy';
import { includeInComparison, isLayerVisible } from './layer-states';

/** The drawing in the other slot. The layer sets span both, so its layer switches go back with them. */
interface Partner {
  drawing: DXFParser;
  layers: ReadonlyMap<string, DXFLayer>;
  /** Present when the step changes this drawing too. */
  copy?: DrawingCopy;
}

/** One step of the undo or the redo history. */
export interface StudioUndoSnapshot extends DrawingCopy {
  label: string;
  slot: Slot;
  partner?: Partner;
  comparedLayers: string[];
  hiddenLayers: string[];
  frozenLayers: string[];
  lockedLayers: string[];
  /** What the step was charged to the memory budget. */
  _trackedBytes?: number;
}

const ESTIMATED_BYTES = { snapshot: 512, entity: 192, layer: 96 };

const partnerOf = (drawing: DXFParser): DXFParser | undefined => loadedDrawings().find((other) => other !== drawing);

export function createParserSnapshot(label: string, drawing: DXFParser, bothDrawings = false): StudioUndoSnapshot {
  const other = partnerOf(drawing);
  return {
    label,
    slot: DXFState.parsedB === drawing ? 'B' : 'A',
    ...copyDrawing(drawing),
    partner: other && {
      drawing: other,
      layers: copyLayers(other.layers),
      copy: bothDrawings ? copyDrawing(other) : undefined,
    },
    comparedLayers: [...DXFState.comparedLayers],
    hiddenLayers: [...DXFState.hiddenLayers],
    frozenLayers: [...DXFState.frozenLayers],
    lockedLayers: [...DXFState.lockedLayers],
  };
}

const copiesIn = (snapshot: StudioUndoSnapshot): DrawingCopy[] =>
  snapshot.partner?.copy ? [snapshot, snapshot.partner.copy] : [snapshot];

export const drawingsIn = (snapshot: StudioUndoSnapshot): DXFParser[] =>
  copiesIn(snapshot).map(({ parserRef }) => parserRef);

/** By counts alone, so that it costs nothing. */
export const estimateSnapshotBytes = (snapshot: StudioUndoSnapshot): number =>
  copiesIn(snapshot).reduce(
    (bytes, { entitiesClone, layersClone }) =>
      bytes + ESTIMATED_BYTES.entity * entitiesClone.length + ESTIMATED_BYTES.layer * layersClone.size,
    ESTIMATED_BYTES.snapshot,
  );

function restoreLayerSwitches({ drawing, layers }: Partner): void {
  for (const name of drawing.layers.keys()) {
    const then = layers.get(name);
    if (then) drawing.setLayerState(name, { visible: then.visible, frozen: then.frozen, locked: then.locked });
    else if (isLayerVisible(drawing, name)) includeInComparison(name);
  }
}

function restoreLayerSets(snapshot: StudioUndoSnapshot): void {
  const { partner, parserRef } = snapshot;
  if (partner?.drawing !== partnerOf(parserRef)) {
    // The sets of that time know nothing of the drawing that has been loaded beside this one since.
    replaceLayerSets();
    syncLayerSetsFromParsers();
    return;
  }
  replaceLayerSets(snapshot);
  if (partner && !partner.copy) restoreLayerSwitches(partner);
}

/**
 * Puts the drawings and the layer sets back, and answers the way to return: a snapshot of the same drawings, whichever
 * slot is active by now. The caller runs the post-edit sync.
 */
export function restoreSnapshot(snapshot: StudioUndoSnapshot, returnLabel = snapshot.label): StudioUndoSnapshot {
  const present = createParserSnapshot(returnLabel, snapshot.parserRef, snapshot.partner?.copy !== undefined);
  restoreDrawing(snapshot, present);
  if (snapshot.partner?.copy && present.partner?.copy) restoreDrawing(snapshot.partner.copy, present.partner.copy);
  restoreLayerSets(snapshot);
  return present;
}
