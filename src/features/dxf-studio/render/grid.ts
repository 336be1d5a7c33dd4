/** The reference grid and the origin's axes. */
import type { Context2D } from '#core/context-2d';
import { boxContains, clamp, padBox, rectToBox } from '#core/geometry';
import { StudioState } from '../document/state';
import { canvasSize } from '../view/canvas';
import { project } from '../view/projection';
import { get3DPivot, is3DViewActive, screenToWorld, worldProjection } from '../view/viewport';
import { drawLabel, drawShape, MONOSPACE, SKY, shifted, tracePath, traceSquare } from './marks';
import { isDarkBackground } from './style';

/** Pixels. */
const MIN_MAJOR_SPACING = 65;
/**
 * In pixels. `reach` is how far outside the canvas the origin may lie before the axes are skipped;
 * it is well above `length`, which leaves room for the labels too.
 */
const AXIS = { length: 48, width: 1.8, square: 7, reach: 150 };
/**
 * Major lines stand at least 65 pixels apart, so minor ones never come closer than 13.
 */
const MINOR_PER_MAJOR = 5;
/** In major steps to either side of the pivot, and as a share of the canvas. */
const GROUND = { min: 8, max: 18, share: 0.75 };

/**
 * `drawGrid` picks this set or the one below as a whole, so both need the same keys. `ground`
 * serves the 3D view, `minor` and `major` the plan.
 */
const ON_DARK = {
  minor: 'rgba(148, 163, 184, 0.055)',
  major: 'rgba(148, 163, 184, 0.13)',
  ground: 'rgba(56, 189, 248, 0.14)',
  origin: '#94a3b8',
};
const ON_LIGHT = {
  minor: 'rgba(15, 23, 42, 0.045)',
  major: 'rgba(15, 23, 42, 0.11)',
  ground: 'rgba(15, 23, 42, 0.12)',
  origin: '#475569',
};

/**
 * `x`, `y` and `z` form a unit direction in the drawing. `labelAt` is in canvas pixels from the
 * tip, where a negative `y` lifts the letter.
 */
const AXES = [
  { name: 'X', color: '#ef4444', x: 1, y: 0, z: 0, labelAt: { x: 4, y: 3 } },
  { name: 'Y', color: '#22c55e', x: 0, y: 1, z: 0, labelAt: { x: -3, y: -5 } },
  { name: 'Z', color: SKY, x: 0, y: 0, z: 1, labelAt: { x: 4, y: -4 } },
];

/** 1, 2 or 5 times a power of ten, in drawing units. */
function majorGridStep(zoom: number): number {
  // The smallest step that still gives the wanted pixel spacing. At zoom 2 it is 32.5 units, the
  // decade is 10, and of 10, 20 and 50 the last is the first to suffice: 50 units, or 100 pixels.
  const least = MIN_MAJOR_SPACING / zoom;
  const decade = 10 ** Math.floor(Math.log10(least));
  // The fallback of 10 covers a need above five decades: at zoom 1 the least is 65, 50 falls
  // short, and the step becomes 100.
  return ([1, 2, 5].find((multiple) => multiple * decade >= least) ?? 10) * decade;
}

/** From the last multiple at or below `from` to the first at or above `to`. */
function multiplesOf(step: number, from: number, to: number): number[] {
  // Step 20 from -30 to 50 gives -40, -20, 0, 20, 40, 60. Multiplying whole indices keeps rounding
  // errors from piling up along the row, as repeated addition would.
  const first = Math.floor(from / step);
  return Array.from({ length: Math.ceil(to / step) - first + 1 }, (_, i) => (first + i) * step);
}

function drawPlanLines(ctx: Context2D, step: number, color: string): void {
  const { width, height } = canvasSize();
  const { panX, panY, zoom } = StudioState;
  // Canvas y runs down and drawing y runs up, so the bottom left corner holds the lowest
  // coordinates.
  const [low, high] = [screenToWorld(0, height), screenToWorld(width, 0)];
  // Whole-pixel bars are as crisp as lines and far cheaper than one long stroked path.
  ctx.fillStyle = color;
  for (const x of multiplesOf(step, low.x, high.x)) ctx.fillRect(Math.round(panX + x * zoom), 0, 1, height);
  for (const y of multiplesOf(step, low.y, high.y)) ctx.fillRect(0, Math.round(height - panY - y * zoom), width, 1);
}

function drawGround(ctx: Context2D, step: number, color: string): void {
  const { width, height } = canvasSize();
  // On a canvas 1200 wide at zoom 2 the share is 450 units. With a step of 50 the limits are 400
  // and 900, so 450 stands.
  const reach = clamp(
    (GROUND.share * Math.max(width, height)) / StudioState.zoom,
    GROUND.min * step,
    GROUND.max * step,
  );
  const pivot = get3DPivot();
  // The patch follows the pivot, but its lines stay on multiples of the step and so do not slide
  // with it.
  const [xs, ys] = [pivot.x, pivot.y].map((centre) => multiplesOf(step, centre - reach, centre + reach));
  const projection = worldProjection();
  const at = (x: number, y: number) => project(projection, { x, y });
  drawShape(ctx, { stroke: color }, () => {
    // Each line ends on the outermost line of the other direction, which closes the patch without
    // loose ends.
    for (const x of xs) tracePath(ctx, [at(x, ys[0]), at(x, ys[ys.length - 1])]);
    for (const y of ys) tracePath(ctx, [at(xs[0], y), at(xs[xs.length - 1], y)]);
  });
}

function drawAxes(ctx: Context2D, originColor: string): void {
  const { width, height } = canvasSize();
  const projection = worldProjection();
  const origin = project(projection, { x: 0, y: 0 });
  if (!boxContains(padBox(rectToBox({ x: 0, y: 0, w: width, h: height }), AXIS.reach), origin)) return;
  // Dividing by zoom keeps the axes the same size on screen: 24 units at zoom 2 are 48 pixels.
  const length = AXIS.length / StudioState.zoom;
  for (const { name, color, x, y, z, labelAt } of AXES) {
    if (z !== 0 && !is3DViewActive()) continue;
    const tip = project(projection, { x: x * length, y: y * length }, z * length);
    drawShape(ctx, { stroke: color, width: AXIS.width }, () => tracePath(ctx, [origin, tip]));
    drawLabel(ctx, name, shifted(tip, labelAt.x, labelAt.y), { font: `bold 10px ${MONOSPACE}`, color });
  }
  // Comes last to lie over the joint of the axes, and has no fill to hide them.
  drawShape(ctx, { stroke: originColor, width: AXIS.width }, () => traceSquare(ctx, origin, AXIS.square));
}

export function drawGrid(ctx: Context2D): void {
  const colors = isDarkBackground() ? ON_DARK : ON_LIGHT;
  const step = majorGridStep(StudioState.zoom);
  if (is3DViewActive()) {
    drawGround(ctx, step, colors.ground);
  } else {
    // Minor lines go first, because every fifth one falls on a major line and must lie beneath it.
    drawPlanLines(ctx, step / MINOR_PER_MAJOR, colors.minor);
    drawPlanLines(ctx, step, colors.major);
  }
  drawAxes(ctx, colors.origin);
}
