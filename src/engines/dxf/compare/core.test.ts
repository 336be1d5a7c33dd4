import { describe, expect, it } from 'vitest';
import type { DXFEntity, PrimitiveSegment } from '../model/entities';
import { DXFCompareCore } from './core';
import { arc, circle, insert, line, polyline, text } from './fixtures/drawings';
import type { SteppedBoxOptions } from './stepped-boxes';

const { clipSegmentAgainstPool, computeSteppedDiffBoxes, extractEntityPrimitiveSegments } = DXFCompareCore;

describe('segments', () => {
  it.each<[string, DXFEntity, number]>([
    ['a line of no length', line(1, 1, 1, 1), 0],
    [
      'an open polyline',
      polyline([
        [0, 0],
        [1, 0],
        [1, 1],
      ]),
      2,
    ],
    [
      'a closed one whose last edge is bulged',
      polyline(
        [
          [0, 0],
          [1, 0],
          [1, 1, 1],
        ],
        { closed: true },
      ),
      18,
    ],
  ])('of %s', (_name, entity, count) => expect(extractEntityPrimitiveSegments(entity)).toHaveLength(count));

  it('follow a block transform', () => {
    const transform = { bx: 1, by: 0, ix: 5, iy: 5, sx: 2, sy: 2, cosR: 0, sinR: 1, rotDeg: 90 };
    expect(extractEntityPrimitiveSegments(arc(1, 0, 90), null, transform)).toMatchObject([
      { cx: 5, cy: 3, r: 2, startAngle: 90, endAngle: 180 },
    ]);
  });
});

describe('clipping', () => {
  const ten = line(0, 0, 10, 0);
  const [ring] = extractEntityPrimitiveSegments(circle(0, 0, 9));

  it.each<[string, PrimitiveSegment, PrimitiveSegment[], PrimitiveSegment[], PrimitiveSegment[]]>([
    ['a gap', ten, [line(4, 0, -1, 0), line(6, 0, 12, 0)], [line(4, 0, 6, 0)], [line(0, 0, 4, 0), line(6, 0, 10, 0)]],
    ['a hairline gap', ten, [line(0, 0, 4, 0), line(4.05, 0, 10, 0)], [], [line(0, 0, 4, 0), line(4.05, 0, 10, 0)]],
    ['overlapping covers', ten, [line(3, 0.05, 10, 0.05), line(0, 0, 5, 0)], [], [ten]],
    ['a parallel too far off', ten, [line(0, 0.07, 10, 0.07)], [ten], []],
    ['a short crossing', ten, [line(5, -0.04, 5.01, 0.04)], [ten], []],
    ['an arc through 0', arc(9, 350, 10), [arc(9, 0, 20)], [arc(9, 350, 360)], [arc(9, 360, 370)]],
    ['an arc on a circle', arc(9, 350, 10), [ring], [], [arc(9, 350, 370)]],
  ])('%s', (_name, segment, pool, diff, common) => {
    expect(clipSegmentAgainstPool(segment, pool, 0.05)).toEqual({ diff, common });
  });
});

describe('stepped boxes', () => {
  const boxesOf = (entity: DXFEntity, options: SteppedBoxOptions = {}) =>
    computeSteppedDiffBoxes(entity, (x, y) => ({ x, y }), { scale: 40, ...options });

  it.each<[string, DXFEntity, number]>([
    ['a line', line(10, 10, 110, 10), 23],
    ['a stub', line(10, 10, 13, 10), 1],
    ['a very long line', line(10, 10, 1e5, 10), 180],
    ['a circle', circle(50, 50, 20), 27],
    ['a text without a box', text('A', 9, 9), 1],
    ['a square block', { ...insert('B'), _bbox: { minX: 10, minY: 10, maxX: 29, maxY: 29 } }, 16],
  ])('along %s', (_name, entity, count) => expect(boxesOf(entity)).toHaveLength(count));

  it('are between 5 and 9 pixels at any zoom', () => {
    expect([10, 40, 100].map((scale) => boxesOf(line(0, 0, 1, 0), { scale })[0].w)).toEqual([6, 5, 9]);
  });

  it('are pushed inside the canvas, or dropped on request', () => {
    const beyond = line(120, -9, 121, -9);
    expect(boxesOf(beyond, { canvasW: 100, canvasH: 100 })).toEqual([{ x: 95, y: 0, w: 5, h: 5, mils: 5 }]);
    expect(boxesOf(beyond, { canvasW: 100, canvasH: 100, skipOffCanvas: true })).toEqual([]);
  });

  it("follow the changed pieces in Rev A's frame, or in the entity's own", () => {
    const _normEnt = { ...line(0, 0, 90, 0), _diffSubSegments: [line(50, 9, 52, 9)] };
    const entity = { ...line(0, 0, 9, 0), _diffSubSegments: [line(5, 9, 7, 9)], _normEnt };
    expect(boxesOf(entity)).toMatchObject([{ x: 48.5 }]);
    expect(boxesOf(entity, { useLocalCoords: true })).toMatchObject([{ x: 3.5 }]);
  });
});
