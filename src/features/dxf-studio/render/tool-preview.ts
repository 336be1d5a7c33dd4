/** What the tool in hand would make of the cursor: its rubber band, and ghosts of the entities it would change. */

import type { Context2D } from '#core/context-2d';
import { boxCorners, boxOfPoints, distance, type Point } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { isLayerLocked } from '#features/dxf-workbench';
import { StudioState, type ToolId } from '../document/state';
import { DRAGGED_MOTIONS, type Motion } from '../geometry/motion';
import { createOffsetEntity } from '../geometry/offset';
import { canvasPointOf, slotProjection } from '../view/viewport';
import { EntityPainter, type Ink } from './entity-painter';
import { drawShape, GUIDE_DASHES, type Look, traceCircle, tracePath } from './marks';

const BAND: Look = { stroke: '#f59e0b', width: 1.6, dashes: GUIDE_DASHES };
const FILLED_BAND: Look = { ...BAND, fill: 'rgba(245, 158, 11, 0.14)' };
const GHOST: Ink = { color: 'rgba(56, 189, 248, 0.72)', extraWidth: 0.5 };
const OFFSET_GHOST: Ink = { color: 'rgba(56, 189, 248, 0.75)', extraWidth: 0.6 };
/**
 * A larger selection gets no ghosts at all, only the rubber band.
 */
const MAX_GHOSTS = 35;

/**
 * Points and cursor are in drawing coordinates. `drawToolPreview` calls a band only once a point
 * has been picked, so the first point can be relied on.
 */
type Band = (ctx: Context2D, points: readonly Point[], cursor: Point) => void;

/**
 * Projecting the points first keeps line width and dashes in pixels at every zoom.
 */
function drawThrough(ctx: Context2D, look: Look, points: readonly Point[], closed: boolean): void {
  const shown = points.map((point) => canvasPointOf(point));
  drawShape(ctx, look, () => tracePath(ctx, shown, closed));
}

/**
 * Starts at the latest point only, while `chain` keeps the whole run of picked points in view.
 */
const segment: Band = (ctx, points, cursor) => drawThrough(ctx, BAND, [...points.slice(-1), cursor], false);
const chain: Band = (ctx, points, cursor) => drawThrough(ctx, BAND, [...points, cursor], false);
const loop: Band = (ctx, points, cursor) => drawThrough(ctx, BAND, [...points, cursor], true);
/**
 * Only the first point counts. The box sorts the two corners, so the cursor may lie on either side
 * of it.
 */
const rectangle: Band = (ctx, [corner], cursor) =>
  drawThrough(ctx, FILLED_BAND, boxCorners(boxOfPoints([corner, cursor])), true);

const ring: Band = (ctx, [centre], cursor) => {
  // The linear part of the ground matrix alone; the shift comes from the projected centre, so the
  // circle can be traced about zero.
  const [a, b, c, d] = slotProjection().ground;
  const { x, y } = canvasPointOf(centre);
  drawShape(ctx, BAND, () => {
    // Only the path is transformed, not the pen.
    ctx.save();
    // The radius is in drawing units and this matrix scales it: 30 units at zoom 2 in the plan
    // view become 60 pixels. The traced path survives the `restore` below, since the canvas does
    // not save paths with its state.
    ctx.transform(a, b, c, d, x, y);
    traceCircle(ctx, { x: 0, y: 0 }, distance(centre, cursor));
    ctx.restore();
  });
};

/**
 * A tool without an entry draws no band. Arc and ellipse show a full circle about their first
 * point.
 */
const BANDS: Partial<Record<ToolId, Band>> = {
  line: segment,
  dim: segment,
  move: segment,
  copy: segment,
  rotate: segment,
  scale: segment,
  mirror: segment,
  polyline: chain,
  spline: chain,
  hatch: loop,
  rect: rectangle,
  circle: ring,
  arc: ring,
  ellipse: ring,
};

/**
 * The wider type allows a lookup by any tool, with undefined for those that have no motion.
 */
const GHOST_MOTIONS: Partial<Record<ToolId, (base: Point, cursor: Point) => Motion>> = DRAGGED_MOTIONS;

function paintGhosts(
  ctx: Context2D,
  drawing: DXFParser,
  entities: readonly DXFEntity[],
  ink: Ink,
  moved?: Matrix,
): void {
  const painter = new EntityPainter(ctx, drawing, StudioState.activeSlot, { moved });
  for (const entity of entities) painter.paint(entity, ink);
  painter.finish();
}

export function drawToolPreview(ctx: Context2D, drawing: DXFParser, selection: readonly DXFEntity[]): void {
  const { activeTool, tempPoints, cursorWorld, matchSourceEnt, offsetDistance } = StudioState;
  // Before the first pick only the offset tool has something to show, and nothing if no parallel
  // can be made. The parallel already lies in its place, so it is painted without a matrix.
  if (tempPoints.length === 0) {
    const isOffsetting = activeTool === 'offset' && matchSourceEnt !== null;
    const parallel = isOffsetting ? createOffsetEntity(matchSourceEnt, cursorWorld, offsetDistance) : null;
    if (parallel) paintGhosts(ctx, drawing, [parallel], OFFSET_GHOST);
    return;
  }
  BANDS[activeTool]?.(ctx, tempPoints, cursorWorld);
  // Motions are measured from the first picked point, whereas the `segment` band starts at the
  // last.
  const moved = GHOST_MOTIONS[activeTool]?.(tempPoints[0], cursorWorld).matrix;
  // The limit counts the whole selection, locked entities included: 36 selected with 10 locked
  // still give no ghosts.
  if (!moved || selection.length > MAX_GHOSTS) return;
  const movable = selection.filter(({ layer }) => !isLayerLocked(layer));
  paintGhosts(ctx, drawing, movable, GHOST, moved);
}
