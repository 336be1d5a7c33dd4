/*
 * Checks the order of steps and exact turns on worked points, and `invert` by a round trip over
 * random whole numbers.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { about, invert, rotation, scaling, sequence, transformPoint, translation } from './matrix';

test('steps apply in the order given, and quarter turns are exact', () => {
  // (1, 0) moves to (2, 0), then turns to (0, 2); turning first would give (1, 1).
  expect(transformPoint(sequence(translation(1, 0), rotation(90)), { x: 1, y: 0 })).toEqual({ x: 0, y: 2 });
  expect(transformPoint(about({ x: 5, y: 5 }, rotation(-270)), { x: 7, y: 5 })).toEqual({ x: 5, y: 7 });
});

test('the inverse brings every point back, also through a mirror', () => {
  const value = fc.integer({ min: -1000, max: 1000 });
  fc.assert(
    fc.property(value, value, value, (x, y, degrees) => {
      // The scales multiply to -1, so the map mirrors and always has an inverse.
      const map = sequence(scaling(-2, 0.5), rotation(degrees), translation(y, x));
      const back = transformPoint(invert(map), transformPoint(map, { x, y }));
      expect(back.x).toBeCloseTo(x);
      expect(back.y).toBeCloseTo(y);
    }),
    { seed: 1 },
  );
});
