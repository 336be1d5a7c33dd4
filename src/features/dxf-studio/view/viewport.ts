/**
 * The editor's viewport. World coordinates are those the pan and zoom refer to: the active drawing's own, or Rev A's
 * while both drawings are shown. Whatever picks or marks entities uses `pickPoint` and `canvasPointOf`, which speak in
 * one drawing's coordinates in every view.
 */

import { type Box, boxCentre, type Point, type Size } from '#core/geometry';
import { determinant, IDENTITY, invert, type Matrix, multiply, transformPoint } from '#core/matrix';
import type { Slot } from '#core/slots';
import { DXFState, hasDrawingPair, sharedFrame } from '#features/dxf-workbench';
import { getActiveParser } from '../document/active-drawing';
import { StudioState, type ViewMode } from '../document/state';
import { canvasSize } from './canvas';
import { isTurnedBy, type Projection, planeAt, project, projectionOf, rotate3DDelta } from './projection';

export const BLANK_SHEET: Size = { width: 200, height: 140 };

/** Degrees. */
export const FLAT_ANGLE = 1e-3;
/** With less of its area showing than this, the ground is seen edge-on and a pixel names no point of it. */
const EDGE_ON = 0.01;

export const is3DViewActive = (): boolean => isTurnedBy(StudioState, FLAT_ANGLE) || StudioState.visualStyle !== '2d';

/** A compare view needs both drawings; without them the active one is shown alone. */
export const shownViewMode = (): ViewMode => (hasDrawingPair() ? StudioState.viewMode : 'single');

/** The width that one drawing has to itself. */
export function paneWidth(): number {
  const { width } = canvasSize();
  return shownViewMode() === 'side' ? Math.floor(width / 2) : width;
}

/** The part of the canvas that shows a slot's drawing. */
export function paneOf(slot: Slot): Box {
  const { width, height } = canvasSize();
  const isRightHalf = slot === 'B' && shownViewMode() === 'side';
  return { minX: isRightHalf ? paneWidth() : 0, minY: 0, maxX: isRightHalf ? width : paneWidth(), maxY: height };
}

/** From a drawing's own coordinates to the world's: Rev B may be in another unit, and registered by its centre. */
function frameOf(slot: Slot): Matrix {
  const { parsedA, parsedB, alignmentMode } = DXFState;
  if (slot === 'A' || !parsedA || !parsedB || StudioState.viewMode === 'single') return IDENTITY;
  const { bToARatio, centerOffsetB } = sharedFrame(parsedA, parsedB, alignmentMode);
  return [bToARatio, 0, 0, bToARatio, centerOffsetB.dx, centerOffsetB.dy];
}

/** Of all that is shown, in world coordinates: what was removed may lie beside the drawing that is left. */
export function shownBounds(): Box | null {
  const { parsedA, parsedB, alignmentMode } = DXFState;
  if (!parsedA || !parsedB || StudioState.viewMode === 'single') return getActiveParser()?.bounds ?? null;
  return sharedFrame(parsedA, parsedB, alignmentMode).sharedBoundsA;
}

/** What a 3D view turns about, at z = 0. */
export function get3DPivot(): Point {
  const bounds = shownBounds();
  const centre = bounds && boxCentre(bounds);
  return centre && Number.isFinite(centre.x + centre.y)
    ? centre
    : { x: BLANK_SHEET.width / 2, y: BLANK_SHEET.height / 2 };
}

export const worldProjection = (canvasHeight = canvasSize().height, panX = StudioState.panX): Projection => {
  const { zoom, panY, yaw, pitch, roll } = StudioState;
  return projectionOf({ zoom, panX, panY, yaw, pitch, roll }, get3DPivot(), canvasHeight);
};

/** From the coordinates of a slot's drawing to where it is shown. */
export function slotProjection(slot: Slot = StudioState.activeSlot): Projection {
  const { ground, rise } = worldProjection(canvasSize().height, StudioState.panX + paneOf(slot).minX);
  const frame = frameOf(slot);
  const [ratio] = frame;
  return { ground: multiply(ground, frame), rise: { x: rise.x * ratio, y: rise.y * ratio } };
}

/** Turns a tolerance in pixels into the drawing's unit. */
export const pixelsPerUnit = (slot: Slot = StudioState.activeSlot): number => StudioState.zoom * frameOf(slot)[0];

/** The drawing that a canvas position belongs to: that of its half side by side, else the active one. */
export function slotAt({ x }: Point): Slot {
  if (shownViewMode() !== 'side') return StudioState.activeSlot;
  return x < paneWidth() ? 'A' : 'B';
}

/** The height is that of the plane on which new entities are drawn, unless another is given. */
export const canvasPointOf = (
  point: Point,
  slot: Slot = StudioState.activeSlot,
  height = StudioState.defaultElevation,
): Point => project(slotProjection(slot), point, height);

/** The point of a drawing at that height which is shown at a canvas position, also in a turned view. */
export function pickPoint(
  position: Point,
  slot: Slot = StudioState.activeSlot,
  height = StudioState.defaultElevation,
): Point {
  const plane = planeAt(slotProjection(slot), height);
  const scale = pixelsPerUnit(slot);
  if (Math.abs(determinant(plane)) > EDGE_ON * scale * scale) return transformPoint(invert(plane), position);
  // Of all the points behind that pixel, the one abreast of the pivot.
  const pivot = transformPoint(invert(frameOf(slot)), get3DPivot());
  const shown = transformPoint(plane, pivot);
  const [dx, dy] = [(position.x - shown.x) / scale ** 2, (position.y - shown.y) / scale ** 2];
  const [a, b, c, d] = plane;
  return { x: pivot.x + a * dx + b * dy, y: pivot.y + c * dx + d * dy };
}

export function project3DPoint(wx: number, wy: number, wz = 0, canvasHeight?: number | null, panX?: number | null) {
  const pivot = get3DPivot();
  const { z: depth } = rotate3DDelta({ x: wx - pivot.x, y: wy - pivot.y, z: wz }, StudioState);
  return { ...project(worldProjection(canvasHeight ?? undefined, panX ?? undefined), { x: wx, y: wy }, wz), depth };
}

export const worldToScreen = (wx: number, wy: number, canvasHeight?: number, wz = 0): Point =>
  project(worldProjection(canvasHeight), { x: wx, y: wy }, wz || StudioState.defaultElevation);

/** The inverse of the plan view, whatever the angles. */
export function screenToWorld(sx: number, sy: number, canvasHeight = canvasSize().height): Point {
  const { panX, panY, zoom } = StudioState;
  return { x: (sx - panX) / zoom, y: (canvasHeight - sy - panY) / zoom };
}
