import { clamp, distance, type Point } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import {
  type CircleEntity,
  type DimensionEntity,
  outlineOf,
  type PolylineEntity,
  type Vertex,
} from '../model/entities';
import type { ArrowRule, Easel } from './easel';
import { entityOutlines } from './outlines';
import type { Pen } from './surface';
import { layOutDimensionText, layOutText } from './text-block';
import type { LeafEntity, PlacedEntity } from './walk';

/** As a share of the sheet's width. */
const LEADER_ARROW_SIZE = 0.008;
const ROUNDNESS = 1e-6;

const place = (matrix: Matrix, [x, y]: Vertex): Point => transformPoint(matrix, { x, y });

function arrowhead(tip: Point, towards: Point, wantedSize: number, { min, max, halfAngle }: ArrowRule): Point[] {
  const size = clamp(wantedSize, min, max);
  const direction = Math.atan2(towards.y - tip.y, towards.x - tip.x);
  const corner = (angle: number): Point => ({ x: tip.x + size * Math.cos(angle), y: tip.y + size * Math.sin(angle) });
  return [tip, corner(direction - halfAngle), corner(direction + halfAngle)];
}

function strokeOutlines({ surface }: Easel, entity: LeafEntity, matrix: Matrix, pen: Pen): void {
  for (const outline of entityOutlines(entity)) surface.stroke(outline, matrix, pen);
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
  easel.surface.fill(arrowhead(place(matrix, first), place(matrix, second), size, easel.rules.leaderArrow), pen);
}

function paintBareDimension(easel: Easel, dimension: DimensionEntity, matrix: Matrix, pen: Pen): void {
  const { x1, y1, x2, y2, textX, textY, text } = dimension;
  const rule = easel.rules.dimensionArrow;
  const [start, end] = [place(matrix, [x1, y1]), place(matrix, [x2, y2])];
  const length = distance(start, end);
  strokeOutlines(easel, dimension, matrix, pen);
  if (length > rule.shortestLine) {
    easel.surface.fill(arrowhead(start, end, length * rule.shareOfLine, rule), pen);
    easel.surface.fill(arrowhead(end, start, length * rule.shareOfLine, rule), pen);
  }
  if (text) easel.surface.text(layOutDimensionText(text, place(matrix, [textX, textY]), easel), pen);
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
    case 'DIMENSION':
      paintBareDimension(easel, entity, matrix, pen);
      break;
    case 'SOLID': {
      const opacity = pen.opacity * (placed.inDimension ? rules.dimensionSolidOpacity : rules.solidOpacity);
      const corners = entity.points.map((corner) => place(matrix, corner));
      surface.fill(corners, { ...pen, opacity });
      break;
    }
    default:
      strokeOutlines(easel, entity, matrix, pen);
      if (entity.type === 'LWPOLYLINE' && entity.isLeader) paintLeaderArrow(easel, entity, matrix, pen);
  }
}
