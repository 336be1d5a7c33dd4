/** Moving, turning, scaling and mirroring records in place. */
import { normalizeDegrees, TAU } from '#core/geometry';
import { determinant, type Matrix, transformPoint } from '#core/matrix';
import {
  type ArcEntity,
  type CircleEntity,
  type DimensionEntity,
  type DXFEntity,
  type DXFParser,
  type EllipseEntity,
  type InsertEntity,
  type LineEntity,
  type PathEntity,
  syncEntityRenderGeometry,
  type TextEntity,
} from '#engines/dxf';
import { kindOf } from '#engines/dxf/geometry/dimension';
import { ellipseSweep, isFullEllipse } from '#engines/dxf/geometry/ellipse';
import { placeLabel, redrawDimension, remeasuring } from './dimension';
import { changeHeights } from './heights';
import { type Motion, shift, transformVector, transformVertex, transformVertices, turnedAngle } from './motion';
import { ownVertices, setOwnVertices } from './path-vertices';
import { between, centreOf, endOf, startOf } from './points';
import { transformHatch } from './transform-hatch';
import { moveTextAnchor, placeText, resizeText } from './transform-text';

/**
 * Both new points are worked out before Object.assign writes anything, so the second end is never
 * read from a half-moved record. Lines and dimensions share this step.
 */
export function transformEnds(entity: LineEntity | DimensionEntity, matrix: Matrix): void {
  Object.assign(entity, between(transformPoint(matrix, startOf(entity)), transformPoint(matrix, endOf(entity))));
}

function transformCentre(entity: CircleEntity | ArcEntity | EllipseEntity, matrix: Matrix): void {
  const { x, y } = transformPoint(matrix, centreOf(entity));
  entity.cx = x;
  entity.cy = y;
}

/**
 * The radius takes the single factor `motion.scale`, so the record stays round whatever the matrix
 * holds. A circle is finished after centre and radius. An arc goes on to its angles only when the
 * motion turns or mirrors it, so a plain shift leaves the stored angles exactly as they were.
 */
function transformRound(entity: CircleEntity | ArcEntity, motion: Motion): void {
  transformCentre(entity, motion.matrix);
  entity.r *= motion.scale;
  if (entity.type === 'CIRCLE' || (motion.turn === 0 && !motion.mirrored)) return;
  const start = normalizeDegrees(turnedAngle(motion, entity.startAngle));
  const end = normalizeDegrees(turnedAngle(motion, entity.endAngle));
  // Rounding must not open a whole turn into a sliver.
  const isWhole = Math.abs(entity.endAngle - entity.startAngle) >= 360;
  // A mirror reverses the direction of travel, so the two ends trade places. Mirrored across a
  // vertical line, an arc from 0 to 90 gets the angles 180 and 90 and is stored as 90 to 180.
  // Unswapped, it would run the long way round, through 270 degrees.
  [entity.startAngle, entity.endAngle] = isWhole ? [0, 360] : motion.mirrored ? [end, start] : [start, end];
}

function transformEllipse(ellipse: EllipseEntity, { matrix, mirrored }: Motion): void {
  transformCentre(ellipse, matrix);
  // The major axis is an offset from the centre, not a position, so it goes through
  // transformVector rather than transformPoint.
  const axis = transformVector(matrix, { x: ellipse.mx, y: ellipse.my });
  ellipse.mx = axis.x;
  ellipse.my = axis.y;
  if (!mirrored || isFullEllipse(ellipse)) return;
  // The sweep must be read before `startParam` is overwritten, because the new end is built from
  // it.
  const sweep = ellipseSweep(ellipse);
  // Mirroring reverses the parameter, so the old end, negated, becomes the new start. A quarter
  // from 0 to π/2 becomes 3π/2 to 2π. The outer remainder turns a result of exactly TAU into 0,
  // and the end may pass TAU because it is start plus sweep.
  ellipse.startParam = (TAU - (ellipse.endParam % TAU)) % TAU;
  ellipse.endParam = ellipse.startParam + sweep;
}

/** Exact for any matrix as long as the path has no arcs. */
export function transformPath(path: PathEntity, matrix: Matrix): void {
  const { nurbs } = path;
  setOwnVertices(path, transformVertices(matrix, ownVertices(path)));
  delete path.renderPoints;
  // A bulge's sign tells to which side the arc bows, and a mirror (negative determinant) flips it.
  // Subtracting from 0 keeps a straight segment at 0, where a plain minus would give -0.
  if (path.bulges && determinant(matrix) < 0) path.bulges = path.bulges.map((bulge) => 0 - bulge);
  // The determinant is the factor for areas, so its root is the factor for lengths: doubling gives
  // 4, hence 2. An uneven stretch of 4 by 1 also gives 2, a mean of both directions.
  const scale = Math.sqrt(Math.abs(determinant(matrix)));
  if (path.widths) path.widths = path.widths.map((width) => width * scale);
  if (nurbs?.controlPoints) {
    // `solvedFor` moves with the control points so that the two keep describing the same curve.
    const solvedFor = nurbs.solvedFor && transformVertices(matrix, nurbs.solvedFor);
    path.nurbs = { ...nurbs, controlPoints: transformVertices(matrix, nurbs.controlPoints), solvedFor };
  }
  if (path.type === 'SPLINE') return;
  if (path.arrowHead) path.arrowHead = { ...path.arrowHead, size: path.arrowHead.size * scale };
  if (path.points3D) {
    path.points3D = path.points3D.map(([x, y, z]) => {
      const moved = transformPoint(matrix, { x, y });
      // The matrix acts in the plan only, so the elevation passes through unchanged.
      return [moved.x, moved.y, z];
    });
  }
}

/** A mirror moves only the anchor, so that the text stays readable. */
function transformText(text: TextEntity, { matrix, turn, scale, mirrored }: Motion): void {
  moveTextAnchor(text, matrix);
  resizeText(text, scale, scale);
  // The remainder keeps its sign: 350 turned by 20 gives 10, and 0 turned by -30 stays -30.
  if (turn !== 0 && !mirrored) text.rotation = ((text.rotation ?? 0) + turn) % 360;
}

function transformInsert(insert: InsertEntity, motion: Motion): void {
  const { matrix, scale, mirrored } = motion;
  // A mirror is stored as a negative X scale plus a rotation, since an insert has no mirror field
  // of its own.
  const scaleAlong = mirrored ? -scale : scale;
  const angle = turnedAngle(motion, insert.rotation || 0);
  Object.assign(insert, transformPoint(matrix, insert));
  // The negative X scale already reverses the insert's own X direction, so half a turn is taken
  // off again. Across a vertical line, direction 0 becomes 180 and the stored rotation 0; across a
  // horizontal line it is 180.
  insert.rotation = mirrored ? normalizeDegrees(angle - 180) : angle % 360;
  // A missing or zero scale counts as 1 here and on the next line.
  insert.scaleX = (insert.scaleX || 1) * scaleAlong;
  insert.scaleY = (insert.scaleY || 1) * scale;
  if (!insert.array) return;
  const { columnSpacing, rowSpacing } = insert.array;
  // The spacings take the same signed factors as the scales, so a mirrored array grows its columns
  // the other way.
  insert.array = { ...insert.array, columnSpacing: columnSpacing * scaleAlong, rowSpacing: rowSpacing * scale };
}

function transformDimension(dimension: DimensionEntity, motion: Motion, drawing?: DXFParser): void {
  const { matrix } = motion;
  // The parts go through placeEntity rather than transformEntity, so text in the drawn block
  // follows a mirror along with its lines.
  if (drawing) redrawDimension(dimension, drawing, (part) => placeEntity(part, motion));
  remeasuring(dimension, drawing, () => {
    const { definition } = dimension;
    transformEnds(dimension, matrix);
    placeLabel(dimension, transformPoint(matrix, { x: dimension.textX, y: dimension.textY }));
    if (!definition) return;
    // Only these two kinds have their stored rotation turned here; the others keep theirs, and
    // their direction follows from the moved points.
    if (['rotated', 'ordinate'].includes(kindOf(dimension)))
      dimension.rotation = normalizeDegrees(turnedAngle(motion, dimension.rotation ?? 0));
    dimension.definition = {
      ...definition,
      linePoint: transformVertex(matrix, definition.linePoint),
      curvePoint: transformVertex(matrix, definition.curvePoint),
      arcPoint: transformVertex(matrix, definition.arcPoint),
    };
  });
}

function transformGeometry(entity: DXFEntity, motion: Motion, drawing?: DXFParser): void {
  switch (entity.type) {
    case 'LINE':
      transformEnds(entity, motion.matrix);
      break;
    case 'CIRCLE':
    case 'ARC':
      transformRound(entity, motion);
      break;
    case 'ELLIPSE':
      transformEllipse(entity, motion);
      break;
    case 'LWPOLYLINE':
    case 'SPLINE':
      transformPath(entity, motion.matrix);
      break;
    case 'SOLID':
      entity.points = transformVertices(motion.matrix, entity.points);
      break;
    case 'HATCH':
      transformHatch(entity, motion.matrix);
      break;
    case 'POINT':
      Object.assign(entity, transformPoint(motion.matrix, entity));
      break;
    case 'TEXT':
      transformText(entity, motion);
      break;
    case 'INSERT':
      transformInsert(entity, motion);
      break;
    case 'DIMENSION':
      transformDimension(entity, motion, drawing);
      break;
    default:
      // Adding an entity type without a case here fails to compile.
      entity satisfies never;
  }
}

/** A dimension takes its drawn block along only when it is given the `drawing` that holds that block. */
export function transformEntity(entity: DXFEntity, motion: Motion, drawing?: DXFParser): void {
  // Geometry and heights must both be final before the render geometry is synced from them.
  // placeEntity leaves out the step for heights.
  transformGeometry(entity, motion, drawing);
  changeHeights(entity, motion.scale);
  syncEntityRenderGeometry(entity);
}

/** For the contents of a block, whose text belongs to the picture and so follows a mirror too. */
export function placeEntity(entity: DXFEntity, motion: Motion, drawing?: DXFParser): void {
  if (entity.type === 'TEXT' && motion.mirrored) placeText(entity, motion.matrix);
  else transformGeometry(entity, motion, drawing);
  syncEntityRenderGeometry(entity);
}

export function translateEntity(entity: DXFEntity, dx: number, dy: number, drawing?: DXFParser): void {
  transformEntity(entity, shift(dx, dy), drawing);
}
