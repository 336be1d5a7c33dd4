import { IDENTITY, type Matrix } from '#core/matrix';
import {
  type ArcEntity,
  type DimensionEntity,
  type DXFEntity,
  type DXFParser,
  type EntityStyle,
  type HatchEntity,
  type InsertEntity,
  insertPlacements,
  type LineEntity,
  type PathEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { spatialVertices } from '#engines/dxf/geometry/heights';
import { colorOf, copyEntity, heightsOf, propsLike } from './copy';
import { changeHeights, zScaleOf } from './heights';
import { motionOf } from './motion';
import { between } from './points';
import { anglesOf, arcOf, COINCIDENT, type Span, spansOf, spansThrough } from './spans';
import { stretched } from './stretch';
import { placeEntity } from './transform';

/** The LINE or ARC that draws a span, in the style and the plane of `source`. */
export function pieceOf(span: Span, source: DXFEntity): LineEntity | ArcEntity {
  const arc = arcOf(span);
  const props = { ...propsLike(source), ...heightsOf(source) };
  return syncEntityRenderGeometry<LineEntity | ArcEntity>(
    arc
      ? { ...props, type: 'ARC', cx: arc.cx, cy: arc.cy, r: arc.r, ...anglesOf(arc) }
      : { ...props, type: 'LINE', ...between(span.from, span.to) },
  );
}

const piecesOf = (spans: readonly Span[], source: DXFEntity): DXFEntity[] => spans.map((span) => pieceOf(span, source));

/** The records that draw a path, each at its own height. */
export function piecesOfPath(path: PathEntity): DXFEntity[] {
  const vertices = spatialVertices(path);
  if (!vertices) return piecesOf(spansOf(path), path);
  return (path.closed ? vertices : vertices.slice(0, -1)).flatMap(([x1, y1, z1], i) => {
    const [x2, y2, z2] = vertices[(i + 1) % vertices.length];
    if (Math.hypot(x2 - x1, y2 - y1, z2 - z1) <= COINCIDENT) return [];
    return syncEntityRenderGeometry({ ...propsLike(path), type: 'LINE', x1, y1, z1, x2, y2, z2, elevation: z1 });
  });
}

/** A loop that is closed repeats its first point; the others are single edges. */
const hatchSpans = ({ loops, points }: HatchEntity): Span[] =>
  loops.length > 0 ? loops.flatMap((loop) => spansThrough(loop, false)) : spansThrough(points, true);

function inheritingCopy(part: DXFEntity, reference: EntityStyle): DXFEntity {
  const copy = copyEntity(part);
  if (copy.layer === '0') copy.layer = reference.layer || '0';
  if (!copy.color && !copy.customHex) Object.assign(copy, colorOf(reference));
  return copy;
}

/** A stretched arc is part of an ellipse, which a polyline cannot hold. */
function withoutBulges(entity: DXFEntity): DXFEntity[] {
  const spans = entity.type === 'LWPOLYLINE' ? spansOf(entity) : [];
  return spans.some(arcOf) ? piecesOf(spans, entity) : [entity];
}

function placed(copies: DXFEntity[], matrix: Matrix, drawing: DXFParser): (DXFEntity | undefined)[] {
  const motion = motionOf(matrix);
  if (!motion) return copies.flatMap(withoutBulges).map((copy) => stretched(copy, matrix));
  for (const copy of copies) placeEntity(copy, motion, drawing);
  return copies;
}

function blockPieces(reference: InsertEntity | DimensionEntity, drawing: DXFParser): DXFEntity[] {
  const block = drawing._getBlock(reference.blockName);
  if (!block) return [];
  const placements = reference.type === 'INSERT' ? insertPlacements(reference, block) : [IDENTITY];
  const pieces = placements.flatMap((matrix) =>
    placed(
      block.entities.map((part) => inheritingCopy(part, reference)),
      matrix,
      drawing,
    ),
  );
  if (!pieces.every((piece) => piece !== undefined)) return [];
  for (const piece of pieces) {
    if (reference.type === 'INSERT') changeHeights(piece, zScaleOf(reference), reference.elevation);
    syncEntityRenderGeometry(piece);
  }
  return pieces;
}

/**
 * The records that replace `entity`; none when it is simple, or when they could not draw exactly the same.
 * A dimension inside a block adds its placed picture to the drawing's blocks.
 */
export function explodeEntity(entity: DXFEntity, drawing: DXFParser): DXFEntity[] {
  switch (entity.type) {
    case 'LWPOLYLINE':
      return piecesOfPath(entity);
    case 'SOLID':
      return piecesOf(spansThrough(entity.points, true), entity);
    case 'HATCH':
      return piecesOf(hatchSpans(entity), entity);
    case 'INSERT':
    case 'DIMENSION':
      return blockPieces(entity, drawing);
    default:
      return [];
  }
}
