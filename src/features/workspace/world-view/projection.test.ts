import { expect, it } from 'vitest';
import { MAP_SIZE, projectOntoMap, toDrawing, toMap } from './projection';

const A4_PORTRAIT = { width: 2480, height: 3508 };

it('leads from a dot on the map back to its place on the drawing', () => {
  const projection = projectOntoMap(A4_PORTRAIT);
  const { x, y } = toDrawing(projection, toMap(projection, { x: 100, y: 3000, w: 0, h: 0 }));
  expect([x, y]).toEqual([expect.closeTo(100), expect.closeTo(3000)]);
});

it('takes the corners of the map for those of the drawing', () => {
  const projection = projectOntoMap(A4_PORTRAIT);
  expect(toDrawing(projection, { x: 0, y: 0 })).toEqual({ x: 0, y: 0 });
  expect(toDrawing(projection, { x: MAP_SIZE.width, y: MAP_SIZE.height })).toEqual({
    x: expect.closeTo(2480),
    y: expect.closeTo(3508),
  });
});
