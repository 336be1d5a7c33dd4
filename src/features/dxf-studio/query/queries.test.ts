/*
 * Checks snapping, hit testing and grip dragging on small drawings parsed from DXF group codes,
 * without a canvas. The tables name a cursor position and the expected result, so the numbers in
 * the records and in the rows depend on each other: moving a record means working out its rows
 * again.
 */
import { describe, expect, it } from 'vitest';
import type { Point } from '#core/geometry';
import { block, drawingOf, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { dragGrip, getEntityGrips } from './grips';
import { nearestEntity } from './hit-test';
import { nearestSnapPoint } from './snap';

const at = (x: number, y: number): Point => ({ x, y });
const everything = () => true;

describe('object snap', () => {
  const drawing = drawingOf({
    entities: [
      record('LINE', '10=10 20=10 11=110 21=10'),
      record('LINE', '10=30 20=-20 11=30 21=90'),
      record('CIRCLE', '10=200 20=0 40=30'),
      record('LWPOLYLINE', '70=1 10=300 20=0 10=340 20=0 10=340 20=40'),
    ],
  });

  // The aperture is 2 and the limit is strict, so (12,10), exactly 2 from the endpoint (10,10),
  // finds nothing. The tangent row has radius 30 and distance 50: the angle is acos(0.6), which
  // gives (200 + 18, 24). The midpoint (320,20) belongs to the closing side of the polyline, from
  // (340,40) back to (300,0).
  it.each<[Point, Point | undefined, string | undefined]>([
    [at(11, 11), undefined, 'ENDPOINT 10 10'],
    [at(12, 10), undefined, undefined],
    [at(61, 9), undefined, 'MIDPOINT 60 10'],
    [at(31, 11), undefined, 'INTERSECTION 30 10'],
    [at(81, 10), at(80, 50), 'PERPENDICULAR 80 10'],
    [at(200, 29), undefined, 'QUADRANT 200 30'],
    [at(218, 25), at(250, 0), 'TANGENT 218 24'],
    [at(320, 21), undefined, 'MIDPOINT 320 20'],
    [at(1, -1), undefined, 'ORIGIN 0 0'],
  ])('at %o, coming from %o, finds %s', (cursor, from, wanted) => {
    const snap = nearestSnapPoint(drawing, cursor, { aperture: 2, counts: everything, from });
    expect(snap ? `${snap.type} ${Math.round(snap.x)} ${Math.round(snap.y)}` : undefined).toBe(wanted);
  });
});

describe('hit test', () => {
  // The ARM insert is scaled by -2 in x, turned by 90° and repeated after 50. Its visible line
  // runs from (100,0) to (100,-20), and in the second cell from (100,50) to (100,30). The
  // invisible line lands at x = 96 and the frozen one at x = 92, which is where the rows below
  // probe.
  const drawing = drawingOf({
    tables: [record('LAYER', '2=FROZEN 70=1 62=7')],
    blocks: [
      block(
        'ARM',
        record('LINE', '10=0 20=0 11=10 21=0'),
        record('LINE', '60=1 10=0 20=4 11=10 21=4'),
        record('LINE', '8=FROZEN 10=0 20=8 11=10 21=8'),
      ),
      block(
        'LOOP',
        record('CIRCLE', '10=0 20=0 40=9'),
        ...Array.from({ length: 10 }, () => record('INSERT', '2=LOOP 10=0 20=0')),
      ),
    ],
    entities: [
      record('LINE', '10=0 20=0 11=10 21=0'),
      record('LINE', '10=0 20=0 11=10 21=0'),
      record('ARC', '10=50 20=0 40=10 50=0 51=270'),
      record('INSERT', '2=ARM 10=100 20=0 41=-2 50=90 70=2 44=50'),
      record('INSERT', '2=LOOP 10=200 20=0'),
      record('HATCH', '2=SOLID 70=1 91=1 92=2 72=0 73=1 93=3 10=300 20=0 10=340 20=0 10=340 20=40 97=0'),
    ],
  });

  it.each([
    ['the older of two equal lines', at(5, 0.5), 0],
    ['an arc 4° past its end', at(50.7, -10), 2],
    ['nothing in the gap of an arc', at(57, -7), -1],
    ['a mirrored, turned block in its second cell', at(100.5, 35), 3],
    ['nothing on what is invisible in it', at(96, 35), -1],
    ['nothing on what is frozen in it', at(92, 35), -1],
    ['a block that holds itself', at(209, 0), 4],
    ['the edge of a hatch', at(320, 20), 5],
    ['nothing inside a hatch', at(330, 10), -1],
  ])('finds %s', (_name, point, index) => {
    // Index -1 reads undefined from the array, which becomes null, the answer expected for a miss.
    expect(nearestEntity(drawing, point, 1, everything)).toBe(drawing.entities[index] ?? null);
  });
});

it('keeps a hatch closed when the corner its loop starts at is dragged', () => {
  const edges = '72=1 10=0 20=0 11=9 21=0 72=1 10=9 20=0 11=9 21=9 72=1 10=9 20=9 11=0 21=0';
  // The same triangle is written once as a polyline path and once as three separate edges, because
  // dragging treats closed loops and single edges differently.
  for (const path of ['92=2 72=0 73=1 93=3 10=0 20=0 10=9 20=0 10=9 20=9', `92=1 93=3 ${edges}`]) {
    const drawing = drawingOf({ entities: [record('HATCH', `2=SOLID 70=1 91=1 ${path} 97=0`)] });
    const hatch = firstOf('HATCH', drawing.entities);
    dragGrip(hatch, getEntityGrips(hatch)[0], at(-1, -2), drawing);
    const boundary = hatch.loops.flat().map(([x, y]) => [x, y]);
    expect([boundary[0], boundary.at(-1)]).toEqual([
      [-1, -2],
      [-1, -2],
    ]);
  }
});

it.each([
  ['mm', 4, 0.1],
  ['inches', 1, 0.1 / 25.4],
])('leaves a circle in %s that can be seen when its radius grip is dropped on the centre', (_unit, code, least) => {
  const entities = [record('CIRCLE', '10=40 20=40 40=5')];
  const drawing = drawingOf({ header: `9=$INSUNITS 70=${code}`, entities });
  const circle = firstOf('CIRCLE', drawing.entities);
  // Grip 1 is the eastern radius grip. The drop is 1e-9 from the centre, so the lower limit
  // decides the radius.
  dragGrip(circle, getEntityGrips(circle)[1], at(40 + 1e-9, 40), drawing);
  expect(circle.r).toBeCloseTo(least, 12);
});
