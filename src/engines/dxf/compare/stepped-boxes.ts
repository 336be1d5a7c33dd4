import {
  type Box,
  boxCentre,
  boxCorners,
  clamp,
  distance,
  lerp,
  midpoint,
  type Point,
  toRadians,
} from '#core/geometry';
import { positiveOr } from '#core/numbers';
import { arcSweep } from '../geometry/arcs';
import type { ArcSegment, DXFEntity, PrimitiveSegment } from '../model/entities';
import { UNITS } from '../model/units';
import { segmentsOf, tessellateEvenly } from './segments';

/** One small square of the chain that marks a change, in canvas pixels. */
export interface SteppedDiffBox {
  x: number;
  y: number;
  w: number;
  h: number;
  /** The size that was asked for, not the drawn one. */
  mils: number;
}

/** From the drawing to the canvas. */
export type PointMapper = (x: number, y: number) => Point;

export interface SteppedBoxOptions {
  boxSizeMils?: number;
  /** Mils per drawing unit. */
  toMils?: number;
  /** Pixels per drawing unit. */
  scale?: number;
  /** Boxes are pushed inside a canvas of this size. */
  canvasW?: number;
  canvasH?: number;
  /** Drops the boxes of what lies outside the canvas, for a view that shows only a part of the drawing. */
  skipOffCanvas?: boolean;
  /** The mapper takes the entity's own coordinates instead of Rev A's. */
  useLocalCoords?: boolean;
}

export const DEFAULT_BOX_MILS = 5;
/** Pixels. */
const SIDE = { min: 5, max: 9, tooSmall: 4, fallback: 6 };
const MIN_STEP = 4.5;
/** In box sides. */
const STEP = 0.95;
const MIN_SPACING = 0.42;
/** In steps: anything shorter gets one box. */
const SHORT_LINE = 0.65;
const SHORT_ARC = 0.75;
const MAX_BOXES_PER_PIECE = 180;
const THINNING_WINDOW = 16;
const FULL_SWEEP = 359.9;
/** A box this many times as long as it is wide is marked along its middle. */
const ELONGATED = 1.5;

const line = (a: Point, b: Point): PrimitiveSegment => ({
  type: 'LINE',
  layer: '0',
  x1: a.x,
  y1: a.y,
  x2: b.x,
  y2: b.y,
});

function tracesOfBox(box: Box, isText: boolean): PrimitiveSegment[] {
  const { minX, minY, maxX, maxY } = box;
  const { x, y } = boxCentre(box);
  const [width, height] = [maxX - minX, maxY - minY];
  if (isText || width >= ELONGATED * height) return [line({ x: minX, y }, { x: maxX, y })];
  if (height >= ELONGATED * width) return [line({ x, y: minY }, { x, y: maxY })];
  return boxCorners(box).map((corner, i, corners) => line(corner, corners[(i + 1) % corners.length]));
}

/** The lines and arcs that boxes are stepped along. */
function tracesOf(entity: DXFEntity, geometry: DXFEntity): PrimitiveSegment[] {
  const pieces = geometry._diffSubSegments?.length ? geometry._diffSubSegments : segmentsOf(geometry, tessellateEvenly);
  if (pieces.length > 0) return pieces;
  if (geometry.type === 'POINT') return [line(geometry, geometry)];
  const box = geometry._diffBBox ?? entity._diffBBox ?? geometry._bbox ?? entity._bbox;
  if (box && Number.isFinite(box.minX)) return tracesOfBox(box, geometry.type === 'TEXT');
  return geometry.type === 'TEXT' ? [line(geometry, geometry)] : [];
}

function stepsAlongLine(start: Point, end: Point, step: number): Point[] {
  const length = distance(start, end);
  if (!Number.isFinite(length)) return [];
  if (length <= SHORT_LINE * step) return [midpoint(start, end)];
  const count = clamp(Math.ceil(length / step) + 1, 2, MAX_BOXES_PER_PIECE);
  return Array.from({ length: count }, (_, i) => lerp(start, end, i / (count - 1)));
}

function stepsAlongArc({ cx, cy, r, startAngle, endAngle }: ArcSegment, toCanvas: PointMapper, step: number): Point[] {
  const sweep = arcSweep(startAngle, endAngle);
  const isFull = sweep >= FULL_SWEEP;
  const at = (share: number): Point => {
    const angle = toRadians(startAngle + sweep * share);
    return toCanvas(cx + r * Math.cos(angle), cy + r * Math.sin(angle));
  };
  const length = distance(toCanvas(cx, cy), toCanvas(cx + r, cy)) * toRadians(sweep);
  if (length <= SHORT_ARC * step) return [at(isFull ? 0 : 0.5)];
  const count = clamp(Math.ceil(length / step) + (isFull ? 0 : 1), 4, MAX_BOXES_PER_PIECE);
  return Array.from({ length: count }, (_, i) => at(i / (isFull ? count : count - 1)));
}

function isCrowded(boxes: readonly SteppedDiffBox[], x: number, y: number, spacing: number): boolean {
  for (let i = boxes.length - 1; i >= Math.max(0, boxes.length - THINNING_WINDOW); i--) {
    if ((boxes[i].x - x) ** 2 + (boxes[i].y - y) ** 2 < spacing ** 2) return true;
  }
  return false;
}

/** The chain of small boxes along the changed part of an entity's outline. */
export function computeSteppedDiffBoxes(
  entity: DXFEntity | null | undefined,
  toCanvas: PointMapper,
  options: SteppedBoxOptions = {},
): SteppedDiffBox[] {
  if (!entity || typeof toCanvas !== 'function') return [];
  const mils = positiveOr(options.boxSizeMils, DEFAULT_BOX_MILS);
  const wanted = (mils / positiveOr(options.toMils, UNITS.mm.toMils)) * positiveOr(options.scale, 1);
  const isUsable = Number.isFinite(wanted) && wanted >= SIDE.tooSmall;
  const side = clamp(isUsable ? Math.round(wanted) : SIDE.fallback, SIDE.min, SIDE.max);
  const step = Math.max(MIN_STEP, STEP * side);
  const [width, height] = [positiveOr(options.canvasW, Infinity), positiveOr(options.canvasH, Infinity)];
  const edge = (centre: number, extent: number) => Math.round(clamp(centre - side / 2, 0, extent - side) * 100) / 100;

  const boxes: SteppedDiffBox[] = [];
  for (const trace of tracesOf(entity, options.useLocalCoords ? entity : (entity._normEnt ?? entity))) {
    const centres =
      trace.type === 'ARC'
        ? stepsAlongArc(trace, toCanvas, step)
        : stepsAlongLine(toCanvas(trace.x1, trace.y1), toCanvas(trace.x2, trace.y2), step);
    for (const centre of centres) {
      if (!Number.isFinite(centre.x + centre.y)) continue;
      if (options.skipOffCanvas && (centre.x < 0 || centre.y < 0 || centre.x > width || centre.y > height)) continue;
      const [x, y] = [edge(centre.x, width), edge(centre.y, height)];
      if (!isCrowded(boxes, x, y, MIN_SPACING * side)) boxes.push({ x, y, w: side, h: side, mils });
    }
  }
  return boxes;
}
