/** Where a drawing looks different from before, so that an edit of a large one need not paint all of it again. */

import { type Box, boxesOverlap, boxSpan, emptyBox, includeBox, padBox } from '#core/geometry';
import { invert, type Matrix, transformBox } from '#core/matrix';
import { positiveOr } from '#core/numbers';
import { DEFAULT_TEXT_HEIGHT, type DXFBlock, type DXFEntity, type DXFParser, type TextEntity } from '#engines/dxf';
import { entityBox } from '#engines/dxf/geometry/entity-box';
import { findBlock } from '#engines/dxf/model/tables';
import { DXFState } from '#features/dxf-workbench';
import type { DrawingCopy } from '../document/drawing-copy';
import { StudioState } from '../document/state';
import { isEditorBlock } from '../geometry/dimension';
import { LEAST_TEXT_HEIGHT } from './entity-painter';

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

export function appearanceOf(copy: DrawingCopy): Appearance {
  const layers = [...copy.layersClone.values()].map((layer) => ({ ...layer, count: 0 }));
  const { hiddenLayers, frozenLayers, lockedLayers } = DXFState;
  return {
    copy,
    layerLooks: JSON.stringify([layers, ...[hiddenLayers, frozenLayers, lockedLayers].map((names) => [...names])]),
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
  return padBox(box, LETTERED.has(record.type) ? LETTERING_OVERRUN * boxSpan(box) + LETTERING_REACH : INK_REACH);
}

/** A box of the drawing that holds a text, also where it is painted larger than it is. `scale` is in pixels per unit. */
function roomOfText({ height }: TextEntity, box: Box, scale: number): Box {
  const enlargement = Math.max(1, LEAST_TEXT_HEIGHT / (positiveOr(height, DEFAULT_TEXT_HEIGHT) * scale));
  return padBox(box, boxSpan(box) * enlargement * (1 + LETTERING_OVERRUN));
}

/** The drawing's entities, less those that are known to lie too far from these canvas pixels to ink them. */
export function entitiesNear(drawing: DXFParser, area: Box, toCanvas: Matrix): DXFEntity[] {
  const window = transformBox(invert(toCanvas), padBox(area, INK_REACH));
  const scale = Math.hypot(toCanvas[0], toCanvas[1]);
  const letteredBlocks = new Set<DXFBlock | null>(
    [...drawing.blockDefinitions()].filter(({ entities }) => entities.some(({ type }) => LETTERED.has(type))),
  );
  return drawing.entities.filter((entity) => {
    if (entity.type === 'DIMENSION') return true;
    if (entity.type === 'INSERT' && letteredBlocks.has(drawing._getBlock(entity.blockName))) return true;
    const box = drawing.getEntityBBox(entity);
    return boxesOverlap(window, entity.type === 'TEXT' ? roomOfText(entity, box, scale) : box);
  });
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
