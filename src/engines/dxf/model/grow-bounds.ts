/** Widens bounds by single shapes, for callers that add geometry without running the whole bounds pass. */
import { clamp, includePoint, toRadians } from '#core/geometry';
import { IDENTITY, multiply, transformPoint } from '#core/matrix';
import { type BlockTransform, blockTransformMatrix } from '../compare/segments';
import { arcPoints, arcSweep, computeExactArcBBox } from '../geometry/arcs';
import { MAX_COORDINATE } from '../geometry/bounds';
import { entityOutlines } from '../render/outlines';
import { BlockWalker, type LeafEntity } from '../render/walk';
import type { DXFParser } from './drawing';
import type { ArcSegment, Vertex } from './entities';
import { isDimensionBlockName } from './tables';

export type PointMapping = (x: number, y: number) => Vertex;

const DEGREES_PER_STEP = 15;
const MIN_STEPS = 6;
const MAX_STEPS = 24;

export function growByPoint({ bounds }: DXFParser, x: number, y: number): void {
  if (Math.abs(x) <= MAX_COORDINATE && Math.abs(y) <= MAX_COORDINATE) includePoint(bounds, x, y);
}

export function growByArc(drawing: DXFParser, arc: Omit<ArcSegment, 'type' | 'layer'>, mapping?: PointMapping): void {
  const { cx, cy, r, startAngle, endAngle } = arc;
  if (!Number.isFinite(cx + cy) || !(r > 0)) return;
  if (!mapping) {
    const box = computeExactArcBBox(cx, cy, r, startAngle, endAngle);
    growByPoint(drawing, box.minX, box.minY);
    growByPoint(drawing, box.maxX, box.maxY);
    return;
  }
  const sweep = arcSweep(startAngle, endAngle);
  const steps = clamp(Math.ceil(sweep / DEGREES_PER_STEP), MIN_STEPS, MAX_STEPS);
  for (const [x, y] of arcPoints({ cx, cy, r, start: toRadians(startAngle), sweep: toRadians(sweep) }, steps)) {
    const [mappedX, mappedY] = mapping(x, y);
    growByPoint(drawing, mappedX, mappedY);
  }
}

const pointsOf = (entity: LeafEntity): Vertex[] =>
  entity.type === 'POINT' || entity.type === 'TEXT'
    ? [[entity.x, entity.y]]
    : entityOutlines(entity).flatMap((outline) => outline.points);

export function growByBlock(drawing: DXFParser, blockName: string, transform?: BlockTransform | null): void {
  const placement = transform ? blockTransformMatrix(transform) : IDENTITY;
  const walker = new BlockWalker(drawing, { isLayerShown: (layer) => !drawing._isNonPlottingLayer(layer) });
  for (const member of drawing._getBlock(blockName)?.entities ?? []) {
    if (member.type === 'POINT' && isDimensionBlockName(blockName)) continue;
    walker.walk(member, ({ entity, matrix }) => {
      const toDrawing = multiply(placement, matrix);
      for (const [x, y] of pointsOf(entity)) {
        const placed = transformPoint(toDrawing, { x, y });
        growByPoint(drawing, placed.x, placed.y);
      }
    });
  }
}
