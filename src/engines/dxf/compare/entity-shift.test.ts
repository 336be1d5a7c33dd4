import { expect, it } from 'vitest';
import type { DXFEntity } from '../model/entities';
import { findEntityShift } from './entity-shift';
import { circle, drawingOf, line } from './fixtures/drawings';

const part = (dx: number, dy: number, ...more: DXFEntity[]) =>
  drawingOf([
    ...[0, 30, 60, 90].map((x) => circle(x + dx, dy, 2)),
    line(dx - 5, dy - 5, dx + 95, dy - 5),
    line(dx - 5, dy + 20, dx + 70, dy + 20),
    circle(dx + 40, dy + 10, 6),
    ...more,
  ]);

it('finds the exact shift of a drawing that was exported again, whatever was added to it', () => {
  const shift = findEntityShift(part(0, 0), part(-123.4567, 20.5, line(-400, 0, 80, 7), circle(300, 300, 9)));
  expect(shift).toEqual({ x: expect.closeTo(123.4567, 6), y: expect.closeTo(-20.5, 6) });
});

it('knows none for another part', () => {
  expect(findEntityShift(part(0, 0), drawingOf([circle(1, 1, 2), circle(7, 3, 8), line(0, 0, 9, 1)]))).toBeUndefined();
});
