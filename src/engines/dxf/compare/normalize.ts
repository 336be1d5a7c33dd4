import type { Box } from '#core/geometry';
import { type Matrix, transformBox } from '#core/matrix';
import { cachedEntityBox } from '../geometry/entity-box';
import type {
  DimensionDefinition,
  DimensionEntity,
  DXFEntity,
  InsertEntity,
  PathEntity,
  Vertex,
} from '../model/entities';
import type { BlockSource } from '../model/tables';

/** The way into the coordinates in which entities are compared: scale by `ratio`, then shift. */
export interface Frame {
  ratio: number;
  dx: number;
  dy: number;
}

export const SAME_FRAME: Frame = { ratio: 1, dx: 0, dy: 0 };

/** A list of entities as one side of a comparison sees it. */
export interface Scope {
  blocks: BlockSource;
  frame: Frame;
  /** The key under which the layer of a record in a block is compared. Without it, such layers play no part. */
  layerKeyOf?: (layer: string) => string;
}

export type Reference = InsertEntity | DimensionEntity;

export const isReference = (entity: DXFEntity): entity is Reference =>
  entity.type === 'INSERT' || entity.type === 'DIMENSION';

export const frameMatrix = ({ ratio, dx, dy }: Frame): Matrix => [ratio, 0, 0, ratio, dx, dy];

export const inverseFrame = ({ ratio, dx, dy }: Frame): Frame => ({
  ratio: 1 / ratio,
  dx: -dx / ratio,
  dy: -dy / ratio,
});

/**
 * The scope of a reference's block. A dimension's block is in drawing coordinates. An INSERT's is in its own, and is
 * magnified about as much as the INSERT magnifies it, so that the tolerance holds for what ends up on the sheet.
 */
export function blockScope(reference: Reference, scope: Scope): Scope {
  if (reference.type === 'DIMENSION') return scope;
  const scale = Math.max(1, Math.abs(reference.scaleX), Math.abs(reference.scaleY));
  // In powers of two, so that inserts of many scales share few digests.
  const magnification = 2 ** Math.round(Math.log2(scale));
  return { ...scope, frame: { ratio: scope.frame.ratio * magnification, dx: 0, dy: 0 } };
}

const moveVertices = (vertices: readonly Vertex[], { ratio, dx, dy }: Frame): Vertex[] =>
  vertices.map(([x, y, bulge]) =>
    bulge === undefined ? [x * ratio + dx, y * ratio + dy] : [x * ratio + dx, y * ratio + dy, bulge],
  );

function movePath<Path extends PathEntity>(path: Path, frame: Frame): Path {
  const { nurbs, renderPoints } = path;
  const points = moveVertices(path.points, frame);
  return {
    ...path,
    points,
    ctrlPoints: path.ctrlPoints && points,
    widths: path.widths?.map((width) => width * frame.ratio),
    renderPoints: renderPoints === path.points ? points : renderPoints && moveVertices(renderPoints, frame),
    nurbs: nurbs?.controlPoints ? { ...nurbs, controlPoints: moveVertices(nurbs.controlPoints, frame) } : nurbs,
  };
}

function moveDefinition(definition: DimensionDefinition, frame: Frame): DimensionDefinition {
  const [linePoint, curvePoint] = moveVertices([definition.linePoint, definition.curvePoint], frame);
  return { ...definition, linePoint, curvePoint };
}

function movedCopy(entity: DXFEntity, frame: Frame): DXFEntity {
  const { ratio, dx, dy } = frame;
  const toX = (x: number): number => x * ratio + dx;
  const toY = (y: number): number => y * ratio + dy;
  // Naming each field is several times faster here than spreading a second object.
  switch (entity.type) {
    case 'LINE': {
      const { x1, y1, x2, y2 } = entity;
      return { ...entity, x1: toX(x1), y1: toY(y1), x2: toX(x2), y2: toY(y2) };
    }
    case 'CIRCLE':
    case 'ARC':
      return { ...entity, cx: toX(entity.cx), cy: toY(entity.cy), r: entity.r * ratio };
    case 'ELLIPSE': {
      const { cx, cy, mx, my, rx, ry } = entity;
      const [axisX, axisY] = [mx * ratio, my * ratio];
      return { ...entity, cx: toX(cx), cy: toY(cy), mx: axisX, my: axisY, rx: rx * ratio, ry: ry * ratio };
    }
    case 'LWPOLYLINE':
    case 'SPLINE':
      return movePath(entity, frame);
    case 'SOLID':
      return { ...entity, points: moveVertices(entity.points, frame) };
    case 'HATCH': {
      const loops = entity.loops.map((loop) => moveVertices(loop, frame));
      return { ...entity, loops, points: moveVertices(entity.points, frame) };
    }
    case 'POINT':
      return { ...entity, x: toX(entity.x), y: toY(entity.y) };
    case 'INSERT': {
      const { array } = entity;
      const spread = array && {
        ...array,
        columnSpacing: array.columnSpacing * ratio,
        rowSpacing: array.rowSpacing * ratio,
      };
      return { ...entity, x: toX(entity.x), y: toY(entity.y), array: spread };
    }
    case 'DIMENSION': {
      const definition = entity.definition && moveDefinition(entity.definition, frame);
      const { x, y, x1, y1, x2, y2, textX, textY } = entity;
      const ends = { x1: toX(x1), y1: toY(y1), x2: toX(x2), y2: toY(y2) };
      return { ...entity, ...ends, x: toX(x), y: toY(y), textX: toX(textX), textY: toY(textY), definition };
    }
    case 'TEXT': {
      const { height, boxWidth = 0, fitWidth = 0 } = entity;
      return {
        ...entity,
        x: toX(entity.x),
        y: toY(entity.y),
        height: height * ratio,
        boxWidth: boxWidth * ratio,
        fitWidth: fitWidth * ratio,
      };
    }
  }
}

/** The entity as seen in the frame: itself when the frame changes nothing, else a copy. */
export function scaleAndOffsetEnt<Entity extends DXFEntity>(entity: Entity, frame: Frame): Entity;
export function scaleAndOffsetEnt(entity: DXFEntity, frame: Frame): DXFEntity {
  if (frame.ratio === 1 && frame.dx === 0 && frame.dy === 0) return entity;
  const copy = movedCopy(entity, frame);
  copy._cachedBBox = undefined;
  return copy;
}

/** `moved` is `own` as seen in the scope's frame. A block stays in its drawing's unit, so its box is brought over. */
export function boxInFrame(own: DXFEntity, moved: DXFEntity, { blocks, frame }: Scope): Box {
  if (own === moved || !isReference(own)) return cachedEntityBox(moved, blocks);
  return transformBox(frameMatrix(frame), cachedEntityBox(own, blocks));
}
