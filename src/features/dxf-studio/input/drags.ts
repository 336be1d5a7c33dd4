/** What the pointer does between a press and its release. Positions are canvas pixels. */

import { boxOfPoints, clamp, distance, type Point } from '#core/geometry';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { refreshAllUI } from '../document/events';
import { endDrag, pushUndoSnapshot } from '../document/history';
import { StudioState } from '../document/state';
import { shownHeightOf } from '../geometry/heights';
import type { EntityGrip } from '../query/grips';
import { entitiesInBox } from '../query/hit-test';
import { applyOrthoAndSnap } from '../tools/cursor-point';
import { applyGripDrag } from '../tools/grip-edit';
import { isInSight } from '../tools/picking';
import { planeAt } from '../view/projection';
import { pickPoint, slotAt, slotProjection } from '../view/viewport';

/**
 * The press itself is handled by the function that creates the drag; `move` may run many times or
 * not at all before `end`.
 */
export interface Drag {
  move(position: Point): void;
  end(position: Point): void;
}

/** Degrees per pixel, and the steepest pitch. */
const ORBIT = { yaw: 0.65, pitch: 0.55, maxPitch: 89 };
/** A release this near to its press is a click. */
const CLICK_PIXELS = 4;

/**
 * Each move is measured from the press and the angles held then, not from the previous move, so
 * steps do not add up. 100 pixels to the right add 65 degrees of yaw; 100 pixels down add 55 of
 * pitch, held within 89 either way.
 */
export function orbitDrag(start: Point): Drag {
  const { yaw: origYaw, pitch: origPitch } = StudioState;
  StudioState.orbitDrag = { startX: start.x, startY: start.y, origYaw, origPitch };
  // A flat view has nothing to orbit, so the press alone already switches it to a shaded 3D style.
  if (StudioState.visualStyle === '2d') StudioState.visualStyle = '3d_shaded';
  return {
    move({ x, y }) {
      StudioState.yaw = (origYaw + ORBIT.yaw * (x - start.x)) % 360;
      StudioState.pitch = clamp(origPitch + ORBIT.pitch * (y - start.y), -ORBIT.maxPitch, ORBIT.maxPitch);
      StudioState.viewPreset = 'orbit';
    },
    end() {
      StudioState.orbitDrag = null;
      refreshAllUI();
    },
  };
}

export function panDrag(start: Point): Drag {
  const { panX: origPanX, panY: origPanY } = StudioState;
  StudioState.panDrag = { startX: start.x, startY: start.y, origPanX, origPanY };
  return {
    move(position) {
      StudioState.panX = origPanX + position.x - start.x;
      // Canvas y grows downwards and `panY` upwards, hence the minus: 10 pixels down lower `panY`
      // by 10.
      StudioState.panY = origPanY - (position.y - start.y);
      // Comes after the new pan is stored, so that the point under the pointer is read from the
      // view as it now stands.
      StudioState.cursorWorld = pickPoint(position, slotAt(position));
    },
    end() {
      StudioState.panDrag = null;
    },
  };
}

export function gripDrag(grip: EntityGrip, entity: DXFEntity): Drag {
  StudioState.activeGrip = grip;
  let hasMoved = false;
  return {
    move(position) {
      // A save, an undo or another edit lets go of the grip.
      if (StudioState.activeGrip !== grip) return;
      // The snapshot must precede the first change and is taken once per drag, so a whole drag is
      // one undo step and a press without movement leaves none.
      if (!hasMoved) pushUndoSnapshot(`Grip Edit ${entity.type}`);
      // The point is picked at the entity's own height, so that in a 3D view the grip stays under
      // the pointer.
      StudioState.cursorWorld = applyOrthoAndSnap(pickPoint(position, undefined, shownHeightOf(entity)));
      applyGripDrag(grip, StudioState.cursorWorld.x, StudioState.cursorWorld.y);
      hasMoved = true;
    },
    end() {
      endDrag();
      StudioState.activeGrip = null;
      StudioState.snapPoint = null;
      refreshAllUI();
    },
  };
}

export function selectionDrag(start: Point, drawing: DXFParser): Drag {
  const stretchTo = ({ x, y }: Point): void => {
    // Dragging leftwards makes a crossing box; `boxedUpTo` applies the same test when it collects
    // the entities.
    StudioState.dragBox = { x0: start.x, y0: start.y, x1: x, y1: y, crossing: x < start.x };
  };
  const boxedUpTo = (corner: Point): DXFEntity[] => {
    const projection = slotProjection();
    // Each entity is compared with the box in the plane of its own height, because the box is in
    // pixels and the projection depends on height.
    const viewOf = (entity: DXFEntity) => planeAt(projection, shownHeightOf(entity));
    const boxed = entitiesInBox(drawing, viewOf, boxOfPoints([start, corner]), corner.x < start.x);
    return boxed.filter((entity) => isInSight(entity));
  };
  stretchTo(start);
  return {
    move(position) {
      StudioState.cursorWorld = pickPoint(position);
      stretchTo(position);
    },
    end(position) {
      StudioState.dragBox = null;
      // Within 4 pixels the release counts as a click and the box selects nothing. Beyond that,
      // entities are added to the selection and none are removed.
      if (distance(start, position) > CLICK_PIXELS) {
        for (const { _id } of boxedUpTo(position)) if (_id) StudioState.selectedIds.add(_id);
      }
      refreshAllUI();
    },
  };
}
