/** Where a drawing looks different from before, so that an edit of a large one need not paint all of it again. */

import { type Box, boxesOverlap, emptyBox, includeBox, padBox } from '#core/geometry';
import { invert, type Matrix, transformBox } from '#core/matrix';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { entityBox } from '#engines/dxf/geometry/entity-box';
import { findBlock } from '#engines/dxf/model/tables';
import { DXFState } from '#features/dxf-workbench';
import { copyDrawing, type DrawingCopy } from '../document/drawing-copy';
import { StudioState } from '../document/state';
import { isEditorBlock } from '../geometry/dimension';

/** All that the single view shows of a drawing. */
export interface Appearance {
  copy: DrawingCopy;
  layerLooks: string;
  /** The entity that is left out because a grip of it is being dragged. */
  draggedId?: string;
}

/** The box of their lettering is an estimate, which wide glyphs overrun by up to this share of it. */
const LETTERING_OVERRUN = 0.75;
const LETTERED: ReadonlySet<string> = new Set(['TEXT', 'DIMENSION', 'INSERT']);

/** Pixels that strokes, arrowheads and point marks reach beyond an entity's box. */
const INK_REACH = 12;
/** Pixels that lettering may reach beyond it besides, since it is never drawn below a least size. */
export const LETTERING_REACH = 120;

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

/** An edited dimension gets a new block, so such a block comes and goes together with the record that shows it. */
const keepsItsBlocks = (copy: DrawingCopy, other: DrawingCopy): boolean =>
  [...copy.blockContents].every(([block, records]) => {
    const others = other.blockContents.get(block);
    if (others) return recordsNotInBoth(others, records).length === 0;
    return isEditorBlock(block) && !other.blockTable.has(block.name);
  });

/** The canvas pixels that a record of this copy may have touched. */
function inkedArea(record: DXFEntity, { blockTable }: DrawingCopy, toCanvas: Matrix): Box {
  const box = transformBox(toCanvas, entityBox(record, { _getBlock: (name) => findBlock(blockTable, name) }));
  const side = Math.max(box.maxX - box.minX, box.maxY - box.minY);
  return padBox(box, LETTERED.has(record.type) ? LETTERING_OVERRUN * side + LETTERING_REACH : INK_REACH);
}

/** The drawing's entities, less those without lettering that lie too far from these canvas pixels to ink them. */
export function entitiesNear(drawing: DXFParser, area: Box, toCanvas: Matrix): DXFEntity[] {
  const window = transformBox(invert(toCanvas), padBox(area, INK_REACH));
  return drawing.entities.filter(
    (entity) => LETTERED.has(entity.type) || boxesOverlap(window, drawing.getEntityBBox(entity)),
  );
}

/** In canvas pixels, empty when nothing differs. Nothing when the difference may lie anywhere. */
export function changedArea(before: Appearance, after: Appearance, toCanvas: Matrix): Box | null {
  const isSameSetting = before.copy.parserRef === after.copy.parserRef && before.layerLooks === after.layerLooks;
  if (!isSameSetting || !keepsItsBlocks(before.copy, after.copy) || !keepsItsBlocks(after.copy, before.copy))
    return null;
  const dragged = before.draggedId === after.draggedId ? [] : [before.draggedId, after.draggedId];
  const changed = [
    ...recordsNotInBoth(before.copy.entitiesClone, after.copy.entitiesClone),
    ...dragged.flatMap((id) => (id && after.copy.entitiesClone.find(({ _id }) => _id === id)) || []),
  ];
  const area = emptyBox();
  for (const record of changed) {
    const isGone = record.type === 'DIMENSION' && !findBlock(after.copy.blockTable, record.blockName);
    includeBox(area, inkedArea(record, isGone ? before.copy : after.copy, toCanvas));
  }
  return area;
}
