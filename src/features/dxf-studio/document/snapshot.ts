import type { Slot } from '#core/slots';
import type { DXFParser } from '#engines/dxf';
import { DXFState, loadedDrawings, syncLayerSetsFromParsers } from '#features/dxf-workbench';
import { copyDrawing, type DrawingCopy, isSameCopy, restoreDrawing } from './drawing-copy';

/** The drawing in the other slot, with which the choice of layers is shared. */
interface Partner {
  drawing: DXFParser;
  /** Present when the step may change this drawing too. */
  copy?: DrawingCopy;
}

/** One step of the undo or the redo history: all that it changed, as it was before. */
export interface StudioUndoSnapshot extends DrawingCopy {
  label: string;
  slot: Slot;
  partner?: Partner;
  comparedLayers: string[];
  /** What the step was charged to the memory budget. */
  _trackedBytes?: number;
}

const ESTIMATED_BYTES = { snapshot: 512, reference: 8, entity: 192, layer: 96 };

const partnerOf = (drawing: DXFParser): DXFParser | undefined => loadedDrawings().find((other) => other !== drawing);

export function createParserSnapshot(label: string, drawing: DXFParser, bothDrawings = false): StudioUndoSnapshot {
  const other = partnerOf(drawing);
  return {
    label,
    slot: DXFState.parsedB === drawing ? 'B' : 'A',
    ...copyDrawing(drawing),
    partner: other && { drawing: other, copy: bothDrawings ? copyDrawing(other) : undefined },
    comparedLayers: [...DXFState.comparedLayers],
  };
}

/** What the drawings of a snapshot are now. */
export const presentOf = ({ label, parserRef, partner }: StudioUndoSnapshot): StudioUndoSnapshot =>
  createParserSnapshot(label, parserRef, partner?.copy !== undefined);

export const copiesIn = (snapshot: StudioUndoSnapshot): DrawingCopy[] =>
  snapshot.partner?.copy ? [snapshot, snapshot.partner.copy] : [snapshot];

export const drawingsIn = (snapshot: StudioUndoSnapshot): DXFParser[] =>
  copiesIn(snapshot).map(({ parserRef }) => parserRef);

const isSameSet = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && new Set([...a, ...b]).size === a.length;

export function isSameState(a: StudioUndoSnapshot, b: StudioUndoSnapshot): boolean {
  const others = copiesIn(b);
  return isSameSet(a.comparedLayers, b.comparedLayers) && copiesIn(a).every((copy, i) => isSameCopy(copy, others[i]));
}

/** How many records the first list has to itself. The rest are shared, and cost nothing. */
function countReplaced(before: readonly unknown[], after: readonly unknown[]): number {
  let head = 0;
  while (head < before.length && before[head] === after[head]) head++;
  let tail = 0;
  while (tail < before.length - head && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
  return before.length - head - tail;
}

/** By counts alone, so that it costs next to nothing. */
export function estimateSnapshotBytes(snapshot: StudioUndoSnapshot, present: StudioUndoSnapshot): number {
  const others = copiesIn(present);
  return copiesIn(snapshot).reduce((bytes, { entitiesClone, layersClone }, i) => {
    const replaced = countReplaced(entitiesClone, others[i].entitiesClone);
    const { reference, entity, layer } = ESTIMATED_BYTES;
    return bytes + reference * entitiesClone.length + entity * replaced + layer * layersClone.size;
  }, ESTIMATED_BYTES.snapshot);
}

function restoreComparedLayers({ partner, parserRef, comparedLayers }: StudioUndoSnapshot): void {
  // The choice of that time knows nothing of a drawing that has been loaded beside this one since.
  const isSamePair = partner?.drawing === partnerOf(parserRef);
  DXFState.comparedLayers = new Set(isSamePair ? comparedLayers : []);
  if (!isSamePair) syncLayerSetsFromParsers();
}

/**
 * Puts the drawings and the choice of layers back, and answers the way to return: a snapshot of the same drawings, whichever
 * slot is active by now. The caller runs the post-edit sync.
 */
export function restoreSnapshot(snapshot: StudioUndoSnapshot): StudioUndoSnapshot {
  const present = presentOf(snapshot);
  const others = copiesIn(present);
  for (const [i, copy] of copiesIn(snapshot).entries()) restoreDrawing(copy, others[i]);
  restoreComparedLayers(snapshot);
  return present;
}
