/** Where a drawing looks different from before, so that an edit of a large one need not paint all of it again. */
import { type Box, emptyBox, includeBox } from '#core/geometry';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { entityBox } from '#engines/dxf/geometry/entity-box';
import { DXFState } from '#features/dxf-workbench';
import { copyDrawing, type DrawingCopy } from '../document/drawing-copy';
import { StudioState } from '../document/state';

/** All that the single view shows of a drawing. */
export interface Appearance {
  copy: DrawingCopy;
  layerLooks: string;
  /** The entity that is left out because a grip of it is being dragged. */
  draggedId?: string;
}

/** Their lettering may reach well beyond their box. */
const LOOSELY_BOXED: ReadonlySet<string> = new Set(['TEXT', 'DIMENSION', 'INSERT']);

export function appearanceOf(drawing: DXFParser): Appearance {
  const layers = [...drawing.layers.values()].map((layer) => ({ ...layer, count: 0 }));
  const switches = [DXFState.hiddenLayers, DXFState.frozenLayers, DXFState.lockedLayers].map((names) => [...names]);
  return {
    copy: copyDrawing(drawing),
    layerLooks: JSON.stringify([layers, switches]),
    draggedId: StudioState.activeGrip?.entId,
  };
}

/** Copies share the records of what has not changed. */
function recordsNotInBoth(before: readonly DXFEntity[], after: readonly DXFEntity[]): DXFEntity[] {
  const shorter = Math.min(before.length, after.length);
  let [head, tail] = [0, 0];
  while (head < shorter && before[head] === after[head]) head++;
  while (head + tail < shorter && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
  const unmatched = new Set(before.slice(head, before.length - tail));
  for (const record of after.slice(head, after.length - tail)) if (!unmatched.delete(record)) unmatched.add(record);
  return [...unmatched];
}

const hasSameBlocks = (before: DrawingCopy, after: DrawingCopy): boolean =>
  before.blockContents.size === after.blockContents.size &&
  [...after.blockContents].every(([block, records]) => {
    const earlier = before.blockContents.get(block);
    return earlier !== undefined && recordsNotInBoth(earlier, records).length === 0;
  });

/** In the drawing's coordinates, empty when nothing differs. Nothing when the difference may lie anywhere. */
export function changedArea(before: Appearance, after: Appearance): Box | null {
  const drawing = after.copy.parserRef;
  const isSameSetting = before.copy.parserRef === drawing && before.layerLooks === after.layerLooks;
  if (!isSameSetting || !hasSameBlocks(before.copy, after.copy)) return null;
  const dragged = before.draggedId === after.draggedId ? [] : [before.draggedId, after.draggedId];
  const changed = [
    ...recordsNotInBoth(before.copy.entitiesClone, after.copy.entitiesClone),
    ...dragged.flatMap((id) => (id && after.copy.entitiesClone.find(({ _id }) => _id === id)) || []),
  ];
  if (changed.some(({ type }) => LOOSELY_BOXED.has(type))) return null;
  const area = emptyBox();
  for (const record of changed) includeBox(area, entityBox(record, drawing));
  return area;
}
