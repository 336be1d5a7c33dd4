import { clamp, distance, type Point, toDegrees } from '#core/geometry';
import { about, determinant, type Matrix, rotation, scaling, transformPoint, translation } from '#core/matrix';
import type { Vertex } from '#engines/dxf';
import { signedHeading, vectorTo } from './points';

/** A map that keeps shapes: it flips y when `mirrored`, then scales, turns and shifts. */
export interface Motion {
  matrix: Matrix;
  /** Degrees. */
  turn: number;
  scale: number;
  mirrored: boolean;
}

const MIN_AXIS_LENGTH = 3e-5;
const SHAPE_SLACK = 1e-9;
/** At `unity` drawing units from the base point the size stays as it is. */
const DRAGGED_SCALE = { unity: 25, min: 0.05, max: 20 };

export const shift = (dx: number, dy: number): Motion => ({
  matrix: translation(dx, dy),
  turn: 0,
  scale: 1,
  mirrored: false,
});

export const turnAbout = (pivot: Point, degrees: number): Motion => ({
  matrix: about(pivot, rotation(degrees)),
  turn: degrees,
  scale: 1,
  mirrored: false,
});

export const scaleAbout = (pivot: Point, factor: number): Motion => ({
  matrix: about(pivot, scaling(factor)),
  turn: 0,
  scale: factor,
  mirrored: false,
});

/** The factor that a point `reach` away from the base point asks for. */
const draggedScale = (reach: number): number =>
  clamp(reach / DRAGGED_SCALE.unity, DRAGGED_SCALE.min, DRAGGED_SCALE.max);

/** Two points in one place make no axis, and nothing moves. */
export function reflection(a: Point, b: Point): Motion {
  if (distance(a, b) < MIN_AXIS_LENGTH) return shift(0, 0);
  const { x, y } = vectorTo(a, b);
  const cos = (x * x - y * y) / (x * x + y * y);
  const sin = (2 * x * y) / (x * x + y * y);
  return { matrix: about(a, [cos, sin, sin, -cos, 0, 0]), turn: 2 * signedHeading(a, b), scale: 1, mirrored: true };
}

const shiftBetween = (base: Point, second: Point): Motion => shift(second.x - base.x, second.y - base.y);

/** What a base point and a second one ask of each tool. Its preview and its edit both go by this. */
export const DRAGGED_MOTIONS = {
  move: shiftBetween,
  copy: shiftBetween,
  rotate: (base: Point, second: Point): Motion => turnAbout(base, signedHeading(base, second)),
  scale: (base: Point, second: Point): Motion => scaleAbout(base, draggedScale(distance(base, second))),
  mirror: reflection,
};

/** Whether the two axes stay at right angles. */
export const keepsRightAngle = ([a, b, c, d]: Matrix): boolean =>
  Math.abs(a * c + b * d) <= SHAPE_SLACK * Math.hypot(a, b) * Math.hypot(c, d);

/** Nothing for a matrix that stretches or shears. */
export function motionOf(matrix: Matrix): Motion | undefined {
  const [a, b, c, d] = matrix;
  const scale = Math.hypot(a, b);
  if (!keepsRightAngle(matrix) || Math.abs(scale - Math.hypot(c, d)) > SHAPE_SLACK * scale) return undefined;
  return { matrix, turn: toDegrees(Math.atan2(b, a)), scale, mirrored: determinant(matrix) < 0 };
}

/** What becomes of a direction given in degrees. */
export const turnedAngle = ({ turn, mirrored }: Motion, degrees: number): number =>
  mirrored ? turn - degrees : turn + degrees;

export const transformVector = ([a, b, c, d]: Matrix, { x, y }: Point): Point => ({
  x: a * x + c * y,
  y: b * x + d * y,
});

/** A mirror bends the vertex's arc the other way. */
export function transformVertex(matrix: Matrix, [x, y, bulge]: Vertex): Vertex {
  const moved = transformPoint(matrix, { x, y });
  if (bulge === undefined) return [moved.x, moved.y];
  return [moved.x, moved.y, determinant(matrix) < 0 ? 0 - bulge : bulge];
}

export const transformVertices = (matrix: Matrix, vertices: readonly Vertex[]): Vertex[] =>
  vertices.map((vertex) => transformVertex(matrix, vertex));
