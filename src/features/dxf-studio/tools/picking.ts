/** What lies under a point of the active drawing, at the tolerances that the zoom gives. */

import type { Point } from '#core/geometry';
import { otherSlot, type Slot } from '#core/slots';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { drawingIn, isLayerCompared, isLayerLocked, isLayerVisible } from '#features/dxf-workbench';
import { getActiveParser, setActiveSlot } from '../document/active-drawing';
import { StudioState } from '../document/state';
import { shownHeightOf } from '../geometry/heights';
import { distanceToEntity } from '../query/distance';
import { nearestEntity } from '../query/hit-test';
import { nearestSnapPoint, type SnapPoint } from '../query/snap';
import { canvasPointOf, is3DViewActive, pickPoint, pixelsPerUnit, shownViewMode } from '../view/viewport';

export interface Hit {
  entity: DXFEntity;
  drawing: DXFParser;
  /** In that drawing's own coordinates. */
  point: Point;
}

const HIT_PIXELS = 8.5;
const SNAP_PIXELS = 11;

export const isLocked = ({ layer }: DXFEntity): boolean => isLayerLocked(layer);

/** What cannot be seen cannot be picked, and a compare view leaves out the layers that are not compared. */
export const isInSight = ({ layer, invisible }: DXFEntity): boolean =>
  !invisible && isLayerVisible(layer) && (shownViewMode() === 'single' || isLayerCompared(layer));

/** In a turned view a pixel shows another point of the drawing at every height, and an entity is met at its own. */
export function hitIn(slot: Slot, point: Point): Hit | null {
  const drawing = drawingIn(slot);
  if (!drawing) return null;
  const position = canvasPointOf(point, slot);
  let least = HIT_PIXELS / pixelsPerUnit(slot);
  let nearest: Hit | null = null;
  for (const height of is3DViewActive() ? new Set(drawing.entities.map(shownHeightOf)) : [undefined]) {
    const isMet = (entity: DXFEntity) =>
      (height === undefined || shownHeightOf(entity) === height) && isInSight(entity);
    const place = height === undefined ? point : pickPoint(position, slot, height);
    const entity = nearestEntity(drawing, place, least, isMet);
    if (!entity) continue;
    nearest = { entity, drawing, point: place };
    least = distanceToEntity(entity, place, drawing, least);
  }
  return nearest;
}

/** For a click. In the overlay, a hit that only the other drawing offers makes that drawing the active one. */
export function findEntityAt(point: Point): Hit | null {
  if (!getActiveParser()) return null;
  const own = hitIn(StudioState.activeSlot, point);
  if (own || shownViewMode() !== 'overlay') return own;
  const other = otherSlot(StudioState.activeSlot);
  const hit = hitIn(other, pickPoint(canvasPointOf(point), other));
  if (hit) setActiveSlot(other);
  return hit;
}

/** For a click that both chooses an entity and marks a place on it. Only the place is the snapped `point`. */
export function findPlaceOnEntity(pointer: Point, point: Point): Hit | null {
  const snappedIn = getActiveParser();
  const hit = findEntityAt(pointer);
  return hit && hit.drawing === snappedIn ? { ...hit, point } : hit;
}

/** The first pick of a tool that takes two, while it is still in the drawing. */
export function heldPick(drawing: DXFParser): DXFEntity | null {
  const held = StudioState.matchSourceEnt;
  return held && drawing.entities.includes(held) ? held : null;
}

export function computeOSNAP(point: Point): SnapPoint | null {
  const drawing = getActiveParser();
  const { osnapEnabled, activeGrip, tempPoints } = StudioState;
  if (!osnapEnabled || !drawing) return null;
  return nearestSnapPoint(drawing, point, {
    aperture: SNAP_PIXELS / pixelsPerUnit(),
    // A dragged grip would otherwise snap to itself.
    counts: (entity) => !(activeGrip && entity._id === activeGrip.entId) && isInSight(entity),
    from: tempPoints.at(-1),
  });
}
