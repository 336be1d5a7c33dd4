import { type Box, emptyBox, includePoint, normalizeDegrees, type Point, toRadians } from './geometry';

/** An affine map in canvas and PDF order: x' = a·x + c·y + e, y' = b·x + d·y + f. */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

export const IDENTITY: Matrix = [1, 0, 0, 1, 0, 0];

export const translation = (dx: number, dy: number): Matrix => [1, 0, 0, 1, dx, dy];

export const scaling = (sx: number, sy = sx): Matrix => [sx, 0, 0, sy, 0, 0];

const QUARTER_TURNS: readonly Matrix[] = [IDENTITY, [0, 1, -1, 0, 0, 0], [-1, 0, 0, -1, 0, 0], [0, -1, 1, 0, 0, 0]];

/** Turns the x axis towards the y axis. Quarter turns are exact, so they keep pixels on the grid. */
export function rotation(degrees: number): Matrix {
  if (degrees % 90 === 0) return QUARTER_TURNS[normalizeDegrees(degrees) / 90];
  const cos = Math.cos(toRadians(degrees));
  const sin = Math.sin(toRadians(degrees));
  return [cos, sin, -sin, cos, 0, 0];
}

/** From six numbers that a library hands over as a plain list. */
export const toMatrix = ([a, b, c, d, e, f]: readonly number[]): Matrix => [a, b, c, d, e, f];

/** `inner` first, then `outer`. */
export function multiply(outer: Matrix, inner: Matrix): Matrix {
  const [a, b, c, d, e, f] = outer;
  return [
    a * inner[0] + c * inner[1],
    b * inner[0] + d * inner[1],
    a * inner[2] + c * inner[3],
    b * inner[2] + d * inner[3],
    a * inner[4] + c * inner[5] + e,
    b * inner[4] + d * inner[5] + f,
  ];
}

/** The steps in the order they happen to a point. */
export const sequence = (...steps: Matrix[]): Matrix => steps.reduce((sofar, step) => multiply(step, sofar), IDENTITY);

/** `matrix` with `pivot` in place of the origin. */
export const about = (pivot: Point, matrix: Matrix): Matrix =>
  sequence(translation(-pivot.x, -pivot.y), matrix, translation(pivot.x, pivot.y));

/** Negative for a map that mirrors. */
export const determinant = (m: Matrix): number => m[0] * m[3] - m[1] * m[2];

/** A map that flattens the plane has no inverse; the result is then not finite. */
export function invert(matrix: Matrix): Matrix {
  const [a, b, c, d, e, f] = matrix;
  const det = determinant(matrix);
  return [d / det, -b / det, -c / det, a / det, (c * f - d * e) / det, (b * e - a * f) / det];
}

export const transformPoint = (m: Matrix, { x, y }: Point): Point => ({
  x: m[0] * x + m[2] * y + m[4],
  y: m[1] * x + m[3] * y + m[5],
});

function includeTransformed(box: Box, m: Matrix, x: number, y: number): void {
  includePoint(box, m[0] * x + m[2] * y + m[4], m[1] * x + m[3] * y + m[5]);
}

export function transformBox(m: Matrix, { minX, minY, maxX, maxY }: Box): Box {
  const box = emptyBox();
  includeTransformed(box, m, minX, minY);
  includeTransformed(box, m, maxX, minY);
  includeTransformed(box, m, maxX, maxY);
  includeTransformed(box, m, minX, maxY);
  return box;
}
