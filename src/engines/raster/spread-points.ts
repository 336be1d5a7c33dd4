import type { Point } from '#core/geometry';

/** Steps by the plastic number and its square spread points evenly, and never fall in with a grid or a hatch. */
const STEP: Point = { x: 0.7548776662466927, y: 0.5698402909980532 };

/** Where to take the sample of that number, both ways from 0 to 1. */
export const spreadPoint = (number: number): Point => ({
  x: (0.5 + number * STEP.x) % 1,
  y: (0.5 + number * STEP.y) % 1,
});
