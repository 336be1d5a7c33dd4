/*
 * Measures how far a point lies from what an entity shows, for finding what is under the pointer.
 * The work goes through measure, which picks a formula by type and comes back to itself for the
 * contents of blocks and the strokes of dimensions. One Search travels along the whole way and
 * carries the open blocks and the remaining budget, so nested blocks can neither loop nor run on
 * without end. Infinity stands for no hit.
 */
import { clamp, distance, distanceToSegment, normalizeDegrees, type Point, toDegrees } from '#core/geometry';
import { invert, rotation, transformPoint } from '#core/matrix';
import {
  type ArcEntity,
  arcSweep,
  type DimensionEntity,
  type DXFBlock,
  type DXFEntity,
  type DXFParser,
  type EllipseEntity,
  type InsertEntity,
  insertPlacements,
  outlineOf,
  type Vertex,
} from '#engines/dxf';
import { dimensionPicture } from '#engines/dxf/geometry/dimension-picture';
import { entityBox } from '#engines/dxf/geometry/entity-box';
import { centreOf, endOf, heading, pointOf, startOf, vectorTo } from '../geometry/points';
import { entitiesWithin, windowAround } from './nearby';

/** One measurement on its way down through blocks. */
interface Search {
  drawing: DXFParser;
  /**
   * A stack of the blocks being measured, outermost first.
   */
  openBlocks: DXFBlock[];
  recordsLeft: number;
}

/** Degrees past either end at which an arc is still hit. */
const ARC_END_SLACK = 5;
const MAX_DEPTH = 6;
/** Blocks nested ten to a level would otherwise take a million tests for one pointer move. */
const MAX_RECORDS = 20_000;

function distanceToOutline(point: Point, outline: readonly Vertex[], closed: boolean, reach: number): number {
  const { minX, minY, maxX, maxY } = windowAround(point, reach);
  let least = Infinity;
  for (let i = closed ? 0 : 1; i < outline.length; i++) {
    const a = outline[i > 0 ? i - 1 : outline.length - 1];
    const b = outline[i];
    // Segments wholly beside the window cannot be within reach, so the costlier distance is
    // skipped.
    if (Math.max(a[0], b[0]) < minX || Math.min(a[0], b[0]) > maxX) continue;
    if (Math.max(a[1], b[1]) < minY || Math.min(a[1], b[1]) > maxY) continue;
    least = Math.min(least, distanceToSegment(point, pointOf(a), pointOf(b)));
  }
  return least;
}

function distanceToArc(point: Point, arc: ArcEntity): number {
  // Shifting by the slack puts the start of the hit range at 0. For an arc from 0° to 90° the
  // range is 100° wide: a point at 357° comes to 2 and one at 93° to 98, so both hit, but one at
  // 180° comes to 185 and misses.
  const along = normalizeDegrees(heading(centreOf(arc), point) - arc.startAngle + ARC_END_SLACK);
  const isBeside = along <= arcSweep(arc.startAngle, arc.endAngle) + 2 * ARC_END_SLACK;
  return isBeside ? Math.abs(distance(point, centreOf(arc)) - arc.r) : Infinity;
}

/** An estimate that is exact on the minor axis and generous towards the ends of the major one. */
function distanceToEllipse(point: Point, ellipse: EllipseEntity): number {
  const { x, y } = transformPoint(rotation(-toDegrees(ellipse.rotation)), vectorTo(centreOf(ellipse), point));
  return Math.abs(Math.hypot(x / ellipse.rx, y / ellipse.ry) - 1) * Math.min(ellipse.rx, ellipse.ry);
}

function distanceToBox(point: Point, entity: DXFEntity, drawing: DXFParser): number {
  const { minX, minY, maxX, maxY } = entityBox(entity, drawing);
  // The nearest point of the box; a point inside is its own nearest and gives 0.
  return distance(point, { x: clamp(point.x, minX, maxX), y: clamp(point.y, minY, maxY) });
}

/** What a block holds on layer 0 lies on the layer of its reference. */
function isOutOfSight({ invisible, layer }: DXFEntity, { layers }: DXFParser): boolean {
  const own = layer === '0' ? undefined : layers.get(layer);
  return Boolean(invisible || own?.frozen) || own?.visible === false;
}

function distanceToBlock(point: Point, block: DXFBlock, reach: number, search: Search, skipsPoints = false): number {
  const { drawing, openBlocks } = search;
  // A block that is already open would contain itself, so it ends the descent here.
  if (openBlocks.length >= MAX_DEPTH || openBlocks.includes(block)) return Infinity;
  let least = Infinity;
  openBlocks.push(block);
  for (const entity of entitiesWithin(drawing, windowAround(point, reach), block)) {
    // The budget is shared by all levels and placements. Once it is spent, the least distance
    // found so far still counts.
    if (search.recordsLeft-- <= 0) break;
    if (isOutOfSight(entity, drawing) || (skipsPoints && entity.type === 'POINT')) continue;
    least = Math.min(least, measure(entity, point, reach, search));
  }
  // Without this, a second reference to the same block would be taken for a loop.
  openBlocks.pop();
  return least;
}

function distanceToInsert(point: Point, insert: InsertEntity, reach: number, search: Search): number {
  const block = search.drawing._getBlock(insert.blockName);
  // The insertion point counts too, so a reference whose block is missing can still be hit.
  let least = distance(point, insert);
  if (!block) return least;
  // Distances inside the block are in its own units, so the reach is divided by the scale and the
  // result multiplied by it. Uneven scales are averaged, 3 and 1 to 2, which makes the result an
  // estimate; a scale of 0 counts as 1.
  const scale = (Math.abs(insert.scaleX || 1) + Math.abs(insert.scaleY || 1)) / 2;
  for (const placement of insertPlacements(insert, block)) {
    const local = transformPoint(invert(placement), point);
    least = Math.min(least, scale * distanceToBlock(local, block, reach / scale, search));
  }
  return least;
}

function distanceToDimension(point: Point, dimension: DimensionEntity, reach: number, search: Search): number {
  const block = search.drawing._getBlock(dimension.blockName);
  // The block of a dimension is measured with the point as it is, without a placement, and its
  // POINT entities are passed over. If the block is missing or empty, a computed picture takes its
  // place.
  if (block?.entities.length) return distanceToBlock(point, block, reach, search, true);
  const { strokes, label } = dimensionPicture(dimension);
  return Math.min(distance(point, label), ...strokes.map((stroke) => measure(stroke, point, reach, search)));
}

function measure(entity: DXFEntity, point: Point, reach: number, search: Search): number {
  switch (entity.type) {
    case 'LINE':
      return distanceToSegment(point, startOf(entity), endOf(entity));
    case 'CIRCLE':
      return Math.abs(distance(point, centreOf(entity)) - entity.r);
    case 'ARC':
      return distanceToArc(point, entity);
    case 'ELLIPSE':
      return distanceToEllipse(point, entity);
    case 'LWPOLYLINE':
    case 'SPLINE':
      // Fewer than two points make no segment, and the outline would then be infinitely far.
      return entity.points.length < 2
        ? distanceToBox(point, entity, search.drawing)
        : distanceToOutline(point, outlineOf(entity), entity.closed === true, reach);
    case 'SOLID':
      return distanceToOutline(point, entity.points, true, reach);
    // Only the boundary counts, so a point deep inside a hatch is as far away as the nearest edge.
    case 'HATCH':
      return entity.loops.reduce(
        (least, loop) => Math.min(least, distanceToOutline(point, loop, false, reach)),
        Infinity,
      );
    case 'POINT':
      return distance(point, entity);
    case 'TEXT':
      return distanceToBox(point, entity, search.drawing);
    case 'INSERT':
      return distanceToInsert(point, entity, reach, search);
    case 'DIMENSION':
      return distanceToDimension(point, entity, reach, search);
  }
}

/** In drawing units. What lies beyond `reach` may be reported as infinitely far. */
export const distanceToEntity = (entity: DXFEntity, point: Point, drawing: DXFParser, reach: number): number =>
  measure(entity, point, reach, { drawing, openBlocks: [], recordsLeft: MAX_RECORDS });
