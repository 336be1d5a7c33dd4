import {
  type Box,
  boxSpan,
  emptyBox,
  includeBox,
  includePoint,
  isEmptyBox,
  padBox,
  squareAround,
} from '#core/geometry';
import {
  type DimensionEntity,
  type DXFEntity,
  type HatchEntity,
  type InsertEntity,
  outlineOf,
} from '../model/entities';
import { type BlockSource, isDefpointsLayer, isDimensionBlockName } from '../model/tables';
import { computeExactArcBBox } from './arcs';
import { endsOf } from './dimension';
import { dimensionPicture } from './dimension-picture';
import { placedBox } from './insert';
import { textBox } from './text-frame';
import { boxOfVertices } from './vertices';

const POINT_HALF_SIZE = 0.5;
/** Of the size of what a point stands among. */
const MAX_POINT_ROOM = 0.05;
const MISSING_BLOCK_HALF_SIZE = 2;
/** Far beyond what is ever drawn; it only keeps an endless chain of blocks off the call stack. */
const MAX_NESTING = 64;

const orPointBox = (box: Box): Box => (isEmptyBox(box) ? squareAround(0, 0, POINT_HALF_SIZE) : box);

/** Both boxes, with room about the points. Half a unit, a point's own box, would dwarf a small part in inches or metres. */
export function withPoints(body: Box, points: Box): Box {
  const box = { ...body };
  if (isEmptyBox(points)) return box;
  includeBox(box, points);
  includeBox(box, padBox(points, Math.min(POINT_HALF_SIZE, boxSpan(box) * MAX_POINT_ROOM) || POINT_HALF_SIZE));
  return box;
}

function hatchBox({ loops, points }: HatchEntity): Box {
  const box = emptyBox();
  for (const loop of loops) boxOfVertices(loop, box);
  return isEmptyBox(box) ? boxOfVertices(points) : box;
}

function dimensionBox(dimension: DimensionEntity, source: BlockSource, depth: number): Box {
  const drawn = blockBox(dimension.blockName, source, depth);
  if (drawn) return { ...drawn };
  const box = boxOfVertices([...endsOf(dimension), [dimension.textX, dimension.textY]]);
  for (const stroke of dimensionPicture(dimension).strokes) includeBox(box, entityBox(stroke, source));
  return box;
}

function insertBox(insert: InsertEntity, source: BlockSource, depth: number): Box {
  const block = source._getBlock(insert.blockName);
  const localBox = blockBox(insert.blockName, source, depth);
  return block && localBox
    ? placedBox(insert, block, localBox)
    : squareAround(insert.x, insert.y, MISSING_BLOCK_HALF_SIZE);
}

/** Measures afresh, in the coordinates the entity stands in. An ellipse counts as the square about its larger axis. */
export function entityBox(entity: DXFEntity, source: BlockSource, depth = 0): Box {
  switch (entity.type) {
    case 'LINE': {
      const { x1, y1, x2, y2 } = entity;
      return { minX: Math.min(x1, x2), minY: Math.min(y1, y2), maxX: Math.max(x1, x2), maxY: Math.max(y1, y2) };
    }
    case 'CIRCLE':
      return squareAround(entity.cx, entity.cy, Math.abs(entity.r) || 1);
    case 'ARC':
      return computeExactArcBBox(entity.cx, entity.cy, entity.r, entity.startAngle, entity.endAngle);
    case 'ELLIPSE':
      return squareAround(entity.cx, entity.cy, Math.max(entity.rx, entity.ry) || 1);
    case 'LWPOLYLINE':
    case 'SPLINE':
      return orPointBox(boxOfVertices(outlineOf(entity)));
    case 'SOLID':
      return orPointBox(boxOfVertices(entity.points));
    case 'HATCH':
      return orPointBox(hatchBox(entity));
    case 'DIMENSION':
      return dimensionBox(entity, source, depth);
    case 'TEXT':
      return textBox(entity);
    case 'INSERT':
      return insertBox(entity, source, depth);
    case 'POINT':
      return squareAround(entity.x, entity.y, POINT_HALF_SIZE);
  }
}

export function cachedEntityBox(entity: DXFEntity, source: BlockSource): Box {
  entity._cachedBBox ??= entityBox(entity, source);
  return entity._cachedBBox;
}

/** Every entity has a box, by which it is found and listed; only that of one which draws something asks for room. */
export const drawsSomething = (entity: DXFEntity, source: BlockSource, depth = 0): boolean =>
  !entity.invisible && (entity.type !== 'INSERT' || blockBox(entity.blockName, source, depth) !== null);

/** The box of what a block draws, in its own coordinates. It is kept until their number changes. */
export function blockBox(name: string | undefined, source: BlockSource, depth = 0): Box | null {
  const block = source._getBlock(name);
  if (!block || depth > MAX_NESTING) return null;
  if (block._localBBoxCount === block.entities.length) return block._localBBox ?? null;
  // A block that contains itself finds this empty answer on the way down.
  block._localBBoxCount = block.entities.length;
  block._localBBox = null;
  const skipsPoints = isDimensionBlockName(block.name);
  const [body, points] = [emptyBox(), emptyBox()];
  for (const entity of block.entities) {
    if (isDefpointsLayer(entity.layer) || !drawsSomething(entity, source, depth + 1)) continue;
    if (entity.type !== 'POINT') includeBox(body, entityBox(entity, source, depth + 1));
    else if (!skipsPoints) includePoint(points, entity.x, entity.y);
  }
  const box = withPoints(body, points);
  block._localBBox = isEmptyBox(box) ? null : box;
  return block._localBBox;
}
