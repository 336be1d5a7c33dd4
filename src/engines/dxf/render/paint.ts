import { clamp, distance, type Point } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import { arrowhead, type DimensionPicture, dimensionPicture } from '../geometry/dimension-picture';
import { hatchRings } from '../geometry/hatch-loops';
import { type CircleEntity, type HatchEntity, outlineOf, type PolylineEntity, type Vertex } from '../model/entities';
import type { ArrowRule, Easel } from './easel';
import { drawnLines } from './outlines';
import type { Pen } from './surface';
import { layOutDimensionText, layOutText } from './text-block';
import type { LeafEntity, PlacedEntity } from './walk';

/** As a share of the sheet's width. */
const LEADER_ARROW_SIZE = 0.008;
const ROUNDNESS = 1e-6;

const place = (matrix: Matrix, [x, y]: Vertex): Point => transformPoint(matrix, { x, y });

function fillArrowhead({ surface }: Easel, tip: Point, tail: Point, size: number, rule: ArrowRule, pen: Pen): void {
  surface.fill([arrowhead(tip, tail, clamp(size, rule.min, rule.max), rule.halfAngle)], pen);
}

function strokeOutlines({ surface }: Easel, entity: LeafEntity, matrix: Matrix, pen: Pen): void {
  for (const outline of drawnLines(entity)) surface.stroke(outline, matrix, pen);
}

function paintCircle(easel: Easel, circle: CircleEntity, matrix: Matrix, pen: Pen): void {
  const [a, b, c, d] = matrix;
  const scale = Math.hypot(a, b);
  const distortion = Math.min(Math.hypot(a - d, b + c), Math.hypot(a + d, b - c));
  if (distortion > ROUNDNESS * scale) {
    strokeOutlines(easel, circle, matrix, pen);
    return;
  }
  const radius = Math.max(easel.rules.minCircleRadius, circle.r * scale);
  easel.surface.circle(place(matrix, [circle.cx, circle.cy]), radius, pen);
}

function paintLeaderArrow(easel: Easel, leader: PolylineEntity, matrix: Matrix, pen: Pen): void {
  const [first, second] = outlineOf(leader);
  if (!second) return;
  const size = easel.sheetWidth * LEADER_ARROW_SIZE;
  fillArrowhead(easel, place(matrix, first), place(matrix, second), size, easel.rules.leaderArrow, pen);
}

function fillHatch({ surface, rules }: Easel, hatch: HatchEntity, matrix: Matrix, pen: Pen): void {
  const rings = hatchRings(hatch).map((ring) => ring.map((vertex) => place(matrix, vertex)));
  surface.fill(rings, { ...pen, opacity: pen.opacity * rules.solidOpacity });
}

/** All of a dimension without a block but its label. */
export function paintDimensionLines(
  easel: Easel,
  { strokes, arrows }: DimensionPicture,
  matrix: Matrix,
  pen: Pen,
): void {
  const rule = easel.rules.dimensionArrow;
  for (const stroke of strokes) strokeOutlines(easel, stroke, matrix, pen);
  for (const arrow of arrows) {
    const [tip, tail] = arrow.map((end) => place(matrix, end));
    const length = distance(tip, tail);
    if (length > rule.shortestLine) fillArrowhead(easel, tip, tail, length * rule.shareOfLine, rule, pen);
  }
}

export function paintEntity(easel: Easel, placed: PlacedEntity, pen: Pen): void {
  const { surface, rules } = easel;
  const { entity } = placed;
  const matrix = placed.depth === 0 ? easel.matrix : multiply(easel.matrix, placed.matrix);
  switch (entity.type) {
    case 'CIRCLE':
      paintCircle(easel, entity, matrix, pen);
      break;
    case 'POINT':
      surface.disc(transformPoint(matrix, entity), rules.pointRadius, pen);
      break;
    case 'TEXT':
      surface.text(layOutText(entity, matrix, easel), pen);
      break;
    case 'DIMENSION': {
      const picture = dimensionPicture(entity);
      paintDimensionLines(easel, picture, matrix, pen);
      surface.text(layOutDimensionText(picture.label, matrix, easel), pen);
      break;
    }
    case 'SOLID': {
      const opacity = pen.opacity * (placed.inDimension ? rules.dimensionSolidOpacity : rules.solidOpacity);
      const corners = entity.points.map((corner) => place(matrix, corner));
      surface.fill([corners], { ...pen, opacity });
      break;
    }
    case 'HATCH':
      if (entity.solid) fillHatch(easel, entity, matrix, pen);
      else strokeOutlines(easel, entity, matrix, pen);
      break;
    default:
      strokeOutlines(easel, entity, matrix, pen);
      if (entity.type === 'LWPOLYLINE' && entity.isLeader) paintLeaderArrow(easel, entity, matrix, pen);
  }
}
