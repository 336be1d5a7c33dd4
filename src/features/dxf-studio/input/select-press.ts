/*
 * Settles what a press takes hold of, and returns a Drag when there is something to pull or
 * undefined when the press is already complete. Grips are sought first, by distance on the canvas,
 * and only among selected entities; after that comes the hit test in the drawing. The set of
 * selected ids in StudioState is changed in place, followed by a refresh.
 */
import { distance, type Point } from '#core/geometry';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { showToast } from '#ui/toast';
import { refreshAllUI } from '../document/events';
import { selectedEntities } from '../document/selection';
import { StudioState } from '../document/state';
import { shownHeightOf } from '../geometry/heights';
import { type EntityGrip, getEntityGrips, MAX_ENTITIES_WITH_GRIPS } from '../query/grips';
import { findEntityAt, isLocked } from '../tools/picking';
import { canvasPointOf, pickPoint } from '../view/viewport';
import { type Drag, gripDrag, selectionDrag } from './drags';

const GRIP_PIXELS = 8;

/**
 * Distances are measured in canvas pixels, so a grip has the same reach of 8 pixels at any zoom.
 * The first grip within reach wins, even if a later one is nearer.
 */
function gripAt(position: Point): { grip: EntityGrip; entity: DXFEntity } | undefined {
  if (StudioState.selectedIds.size > MAX_ENTITIES_WITH_GRIPS) return undefined;
  for (const entity of selectedEntities()) {
    const placeOf = (grip: EntityGrip): Point => canvasPointOf(grip, undefined, shownHeightOf(entity));
    const grip = getEntityGrips(entity).find((point) => distance(placeOf(point), position) <= GRIP_PIXELS);
    if (grip) return { grip, entity };
  }
  return undefined;
}

/** A left press with the Select tool takes a grip, else picks an entity, else starts a selection box. */
export function pressToSelect(position: Point, drawing: DXFParser, adds: boolean): Drag | undefined {
  // Both outcomes of a grabbed grip return before the selection is touched, so pulling a grip
  // never deselects its entity.
  const grabbed = gripAt(position);
  if (grabbed) {
    if (!isLocked(grabbed.entity)) return gripDrag(grabbed.grip, grabbed.entity);
    showToast(`Layer "${grabbed.entity.layer}" is LOCKED. Unlock it to edit vertex grips.`);
    return undefined;
  }
  const id = findEntityAt(pickPoint(position))?.entity._id;
  const { selectedIds } = StudioState;
  if (!adds) selectedIds.clear();
  // `delete` answers true when the id was there, which makes this a toggle. With 3 and 5 selected,
  // a Shift press on 5 leaves 3. Without Shift the set has just been emptied, so 5 is added and
  // stands alone.
  if (id !== undefined && !selectedIds.delete(id)) selectedIds.add(id);
  refreshAllUI();
  return id === undefined ? selectionDrag(position, drawing) : undefined;
}
