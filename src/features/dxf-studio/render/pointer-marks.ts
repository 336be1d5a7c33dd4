/** Marks that the pointer works with: grips, the selection box, the snap marker and the readout at the cursor. */
import type { Context2D } from '#core/context-2d';
import { distance, type Point } from '#core/geometry';
import { fixed } from '#core/numbers';
import type { DXFEntity } from '#engines/dxf';
import { type SelectionBox, StudioState } from '../document/state';
import { shownHeightOf } from '../geometry/heights';
import { heading } from '../geometry/points';
import { getEntityGrips, MAX_ENTITIES_WITH_GRIPS } from '../query/grips';
import type { SnapPoint } from '../query/snap';
import { canvasSize } from '../view/canvas';
import { project } from '../view/projection';
import { canvasPointOf, slotProjection } from '../view/viewport';
import {
  drawLabel,
  drawShape,
  EMERALD,
  GUIDE_DASHES,
  type Look,
  labelWidth,
  MONOSPACE,
  plate,
  SANS_SERIF,
  SKY,
  shifted,
  traceCircle,
  traceCross,
  tracePath,
  traceSquare,
} from './marks';

/**
 * Pixels. Also the margin by which a grip may lie outside the canvas and still be drawn.
 */
const GRIP_SIDE = 9;
const GRIP: Look = { fill: '#0284c7', stroke: '#e0f2fe', width: 1.3 };
const WINDOW_BOX: Look = { stroke: SKY, fill: 'rgba(56, 189, 248, 0.14)', width: 1.4 };
const CROSSING_BOX: Look = { stroke: EMERALD, fill: 'rgba(16, 185, 129, 0.14)', width: 1.4, dashes: GUIDE_DASHES };
/**
 * Half the size of a snap symbol, in pixels; the midpoint triangle has its own measures.
 */
const SNAP_REACH = 6;
/**
 * `left` and `top` run from the snapped point to the tag's corner, so the tag ends 2 pixels above
 * the point. `width` is a minimum, and `baseline` counts from the tag's top edge.
 */
const SNAP_TAG = {
  left: 10,
  top: -18,
  width: 72,
  height: 16,
  padding: 4,
  baseline: 11,
  font: `bold 10px ${MONOSPACE}`,
};
/**
 * `below` and `minY` refer to the middle of the plate, not its top edge: at 24 the top edge lies
 * at 13.
 */
const READOUT = {
  right: 14,
  below: 22,
  height: 22,
  padding: 8,
  radius: 5,
  minY: 24,
  font: `bold 11.5px ${SANS_SERIF}`,
};

export function drawGrips(ctx: Context2D, selection: readonly DXFEntity[]): void {
  // Beyond the limit no grips appear at all, rather than those of the first few entities.
  if (selection.length > MAX_ENTITIES_WITH_GRIPS) return;
  const projection = slotProjection();
  const { width, height } = canvasSize();
  const places = selection.flatMap((entity) =>
    getEntityGrips(entity).map((grip) => project(projection, grip, shownHeightOf(entity))),
  );
  for (const at of places) {
    // A square reaches only about 5 pixels from its centre, so this margin drops none that would
    // still show at the edge.
    const isInSight = at.x > -GRIP_SIDE && at.y > -GRIP_SIDE && at.x < width + GRIP_SIDE && at.y < height + GRIP_SIDE;
    if (isInSight) drawShape(ctx, GRIP, () => traceSquare(ctx, at, GRIP_SIDE));
  }
}

export function drawSelectionBox(ctx: Context2D, { x0, y0, x1, y1, crossing }: SelectionBox): void {
  // The corners are canvas pixels already and need no projection. Width and height turn negative
  // when the box is drawn leftwards or upwards, which `rect` accepts.
  drawShape(ctx, crossing ? CROSSING_BOX : WINDOW_BOX, () => ctx.rect(x0, y0, x1 - x0, y1 - y0));
}

function traceSnapSymbol(ctx: Context2D, { type }: SnapPoint, at: Point): void {
  // Types not named here fall through to the cross. Its equal reaches of 6 and 6 turn it into a
  // diagonal X, where a single reach would give an upright plus.
  if (type === 'ENDPOINT') traceSquare(ctx, at, 2 * SNAP_REACH);
  else if (type === 'MIDPOINT') tracePath(ctx, [shifted(at, 0, -7), shifted(at, -7, 6), shifted(at, 7, 6)], true);
  else if (type === 'CENTER' || type === 'QUADRANT') traceCircle(ctx, at, SNAP_REACH);
  else traceCross(ctx, at, SNAP_REACH, SNAP_REACH);
}

export function drawSnapMarker(ctx: Context2D, snap: SnapPoint): void {
  const at = canvasPointOf(snap);
  drawShape(ctx, { stroke: EMERALD, width: 2 }, () => traceSnapSymbol(ctx, snap, at));
  const { left, top, height, padding, baseline, font } = SNAP_TAG;
  const corner = shifted(at, left, top);
  // A name 50 pixels wide needs 58 and gets the minimum of 72; one of 80 widens the tag to 88.
  const width = Math.max(SNAP_TAG.width, labelWidth(ctx, snap.type, font) + 2 * padding);
  drawShape(ctx, { fill: plate(0.88) }, () => ctx.rect(corner.x, corner.y, width, height));
  drawLabel(ctx, snap.type, shifted(corner, padding, baseline), { font, color: EMERALD });
}

/** The length and direction from the last picked point to the cursor. */
export function drawDynamicInput(ctx: Context2D, from: Point, unit: string): void {
  // Both points are in drawing coordinates, so the length reads in drawing units whatever the
  // zoom; `unit` is only appended, nothing is converted.
  const { cursorWorld: to } = StudioState;
  const { right, below, height, padding, radius, minY, font } = READOUT;
  const angle = heading(from, to);
  const text = `L=${fixed(distance(from, to), 2)} ${unit}  ∠${fixed(angle, 1)}°`;
  const cursor = canvasPointOf(to);
  const width = labelWidth(ctx, text, font) + 2 * padding;
  // Near the right edge the plate stops following the cursor. With a canvas of 1000, a plate of
  // 120 and the cursor at 950, `left` is 872 instead of 964, which leaves 8 pixels free.
  const left = Math.min(canvasSize().width - width - padding, cursor.x + right);
  // Keeps the plate from touching the top edge: with the cursor at 0 the middle goes to 24, not
  // 22.
  const middle = Math.max(minY, cursor.y + below);
  const look = { fill: plate(0.95), stroke: SKY, width: 1.4 };
  drawShape(ctx, look, () => ctx.roundRect(left, middle - height / 2, width, height, radius));
  drawLabel(ctx, text, { x: left + width / 2, y: middle }, { font, color: '#f8fafc', centred: true });
}
