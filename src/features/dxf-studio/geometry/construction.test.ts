/*
 * Checks the geometry commands against small hand-made records: offset, trim, extend, corners,
 * join, clean-up, break, lengthen and measuring. Outlines are written as words of x, y and an
 * optional bulge, and results are often turned back into that notation to be compared as text. One
 * test instead draws random plates and compares areas with a formula. Records declared beside the
 * tests of a group are shared by them, so they suit only functions that leave their input alone.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { midpoint, type Point } from '#core/geometry';
import type { DXFEntity } from '#engines/dxf';
import { block, drawingOf, entitiesOf, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { breakEntity, lengthenEntity } from './break-lengthen';
import { findDuplicates, purgeDrawing } from './cleanup';
import { chamferCorner, filletCorner } from './corner';
import { pieceOf, piecesOfPath } from './explode';
import { endsOf, line, polyline, wordsOf } from './fixtures/records';
import { joinChains } from './join';
import { computeSelectionMetrics } from './metrics';
import { createOffsetEntity } from './offset';
import { pointOf } from './points';
import { cutPolylineCorner } from './polyline-corner';
import { arcOf, enclosedArea, spanLength, spansOf, spansThrough } from './spans';
import { extendEntityAtPoint, type Reshaped, trimEntityAtPoint } from './trim-extend';

const at = (x: number, y: number) => ({ x, y });

describe('offset', () => {
  const PLATE = '0,0 100,0 100,10 0,10 close';
  // A bulge is the tangent of a quarter of the arc's angle, so 1 is a half circle. Both ends here
  // have radius 5.
  const SLOT = '0,0 20,0,1 20,10 0,10,1 close';
  // This bulge is tan(22.5°), a quarter circle, here of radius 2. An inward offset of 3 uses up
  // that radius, so a sharp corner at 17,3 is wanted.
  const ROUNDED = '0,0 18,0,0.41421356237 20,2 20,20 0,20 close';

  // A row gives the outline, the click that chooses the side, the gap and the wanted outline,
  // undefined for none. Over a slot too narrow to enter, arcs about its two rims meet in the
  // middle: rims at x 7 and 13 with gap 5 meet at x 10, and sqrt(25 - 9) = 4 above the rim, at
  // 10,14. For the notch from 20 to 24 the height is sqrt(25 - 4) = 4.5826.
  it.each([
    ['a rectangle outward', PLATE, at(50, 11), 5, '-5,-5 105,-5 105,15 -5,15 close'],
    ['a clockwise one inward', '0,0 0,10 100,10 100,0 close', at(90, 5), 2, '2,2 2,8 98,8 98,2 close'],
    ['a slot, arcs and all', SLOT, at(10, 5), 1, '0,1 20,1,1 20,9 0,9,1 close'],
    ['a donut', '-5,0,1 5,0,1 close', at(9, 0), 1, '-6,0,1 6,0,1 close'],
    ['a rounded corner that shrinks away', ROUNDED, at(9, 9), 3, '3,3 17,3 17,17 3,17 close'],
    ['an open corner from beyond its tip', '0,0 10,0 0,1', at(12, 3), 0.1, '0,-0.1 12.005,-0.1 0.01,1.0995'],
    ['a line into an arc', '-10,0 0,0,-1 10,0', at(-5, 1), 1, '-10,1 -0.9161,1,-0.9196 11,0'],
    [
      'an outline over a slot too narrow to enter',
      '0,0 20,0 20,10 13,10 13,2 7,2 7,10 0,10 close',
      at(-1, 5),
      5,
      '-5,-5 25,-5 25,15 13,15,0.1623 10,14,0.1623 7,15 -5,15 close',
    ],
    [
      'an open line over a notch too narrow to enter',
      '0,0 20,0 20,-10 24,-10 24,0 50,0',
      at(10, 5),
      5,
      '0,5 20,5,-0.1032 22,4.5826,-0.1032 24,5 50,5',
    ],
    ['an open line that begins beside a notch', '3,0 3,-10 7,-10 7,0 50,0', at(30, 5), 5, '5,4.5826,-0.1032 7,5 50,5'],
    ['an open line past its own end', '0,0 20,0 20,10 0,10 0,3', at(10, 5), 4, '4,4 16,4 16,6 4,6 4,4'],
    [
      'arcs that meet at a slight kink',
      '0,1.6,-0.16 5.7,0,0.4 5.84,0.04 7.6,3 7.6,9 0,9 close',
      at(9, 9),
      0.5,
      '-0.5,1.0624,-0.1754 5.4344,-0.4239,0.4177 6.2701,-0.2149 8.1,2.8626 8.1,9.5 -0.5,9.5 close',
    ],
    ['a rectangle by more than is left', PLATE, at(50, 5), 6, undefined],
    ['a square turned inside out', '0,0 10,0 10,10 0,10 close', at(5, 5), 6, undefined],
  ])('of %s', (_name, words, side, gap, wanted) => {
    const result = createOffsetEntity(polyline(words), side, gap);
    expect(result?.type === 'LWPOLYLINE' ? wordsOf(result) : undefined).toBe(wanted);
  });

  it('goes to the clicked side of a line, and never turns an inward offset into a larger circle', () => {
    const [hole] = entitiesOf(record('CIRCLE', '10=0 20=0 40=0.125'));
    expect(createOffsetEntity(line(0, 0, 10, 0), at(5, -1), 2)).toMatchObject({ y1: -2, y2: -2 });
    // The centre lies inside, so the radius shrinks: 0.125 - 0.01 = 0.115. A gap of 5 would give
    // -4.875, whose size must not pass for a radius.
    expect(createOffsetEntity(hole, at(0, 0), 0.01)).toMatchObject({ r: 0.115 });
    expect(createOffsetEntity(hole, at(0, 0), 5)).toBeNull();
  });

  it('stays at the height of a 3D polyline', () => {
    // Both vertices lie at height 7; the offset may change y from 0 to 2 but has to keep that
    // height.
    const vertices = ['10=0 20=0 30=7', '10=9 20=0 30=7'].map((place) => record('VERTEX', `${place} 70=32`));
    const [ledge] = entitiesOf(record('POLYLINE', '66=1 70=8'), ...vertices, record('SEQEND'));
    expect(createOffsetEntity(ledge, at(5, 1), 2)).toMatchObject({
      points3D: [
        [0, 2, 7],
        [9, 2, 7],
      ],
    });
  });
});

describe('trim and extend', () => {
  const upright = (x: number) => line(x, -5, x, 5);
  // Gathers what is left on both sides of a cut, lines only, as texts of their ends. No result
  // gives an empty list.
  const linesOf = (result: Reshaped | null) =>
    [...(result?.pieces ?? []), result?.remainder]
      .filter((piece) => piece?.type === 'LINE')
      .map((piece) => endsOf(piece).join());
  // A half circle about 500,0 that reaches 505,0, while its chord lies at x 500. The wanted 505
  // therefore tells the arc from the chord.
  const BULGE = polyline('500,-5,1 500,5');

  // A row gives where the line from 0,0 to 1000,0 is picked, the cutting edges and the lines left.
  // In the last row, one edge meets the line only at its own start and the circle stays 1 above
  // it, so neither cuts.
  it.each<[string, number, DXFEntity[], string[]]>([
    ['a short overshoot', 998, [upright(995)], ['0,0,995,0']],
    ['the stretch between two edges', 150, [upright(100), upright(200)], ['0,0,100,0', '200,0,1000,0']],
    ['up to an arc, not its chord', 900, [BULGE], ['0,0,505,0']],
    ['out of a hole', 50, entitiesOf(record('CIRCLE', '10=50 20=0 40=5')), ['0,0,45,0', '55,0,1000,0']],
    ['nothing where nothing cuts', 10, [upright(0), ...entitiesOf(record('CIRCLE', '10=50 20=5 40=4'))], []],
  ])('trims %s', (_name, x, edges, wanted) => {
    expect(linesOf(trimEntityAtPoint(line(0, 0, 1000, 0), at(x, 0), edges))).toEqual(wanted);
  });

  it('makes a slot of two circles and their tangents, and then finds nothing more to cut', () => {
    // Tilted by a millionth, so that for each circle one of the two lines just misses and the
    // other just cuts. Both have to count as touching.
    const tangents = [5, -5].map((y) => line(0, y + 1e-6, 20, y - 1e-6));
    const circles = entitiesOf(record('CIRCLE', '10=0 20=0 40=5'), record('CIRCLE', '10=20 20=0 40=5'));
    const ends = [at(5, 0), at(15, 0)].flatMap(
      (pick, i) => trimEntityAtPoint(circles[i], pick, tangents)?.pieces ?? [],
    );
    // Allows 0.05 degrees. A line that lies 1e-6 inside a circle of radius 5 crosses it about
    // 0.003 beside the touching point, which is 0.036 degrees.
    const near = (angle: number) => expect.closeTo(angle, 1);
    expect(ends).toMatchObject([
      { type: 'ARC', cx: 0, r: 5, startAngle: near(90), endAngle: near(270) },
      { type: 'ARC', cx: 20, r: 5, startAngle: near(270), endAngle: near(90) },
    ]);
    // The trimmed arcs and the tangents now meet only at their ends, which is no place to cut. The
    // last line crosses its circle once, and a single cut does not divide a circle.
    expect(trimEntityAtPoint(ends[0], at(-5, 0), tangents)).toBeNull();
    expect(trimEntityAtPoint(tangents[0], at(10, 5), ends)).toBeNull();
    expect(trimEntityAtPoint(circles[0], at(5, 0), [line(0, 0, 20, 0)])).toBeNull();

    // Edges 1 above and 1 below the centre cut a gap into the left half. The upper one meets
    // radius 5 at 180 - asin(1 / 5), about 168.46 degrees; the rest runs on to 270.
    const gap = trimEntityAtPoint(ends[0], at(-5, 0), [line(-9, 1, 0, 1), line(-9, -1, 0, -1)]);
    const cut = expect.closeTo(180 - (Math.asin(0.2) * 180) / Math.PI);
    expect([gap?.pieces[0], gap?.remainder]).toMatchObject([{ endAngle: cut }, { endAngle: near(270) }]);
  });

  it('takes a polyline apart only when the picked piece can be trimmed', () => {
    const outline = polyline('0,0 10,0,1 10,10');
    const [spline] = entitiesOf(record('SPLINE', '10=0 20=0 10=5 20=6 10=9 20=0'));
    // The pick at 1 removes the stretch from 0 to 4. What stays of the outline comes back as
    // separate records, a line and an arc.
    expect(trimEntityAtPoint(outline, at(1, 0), [upright(4)])?.pieces).toMatchObject([
      { x1: 4, x2: 10 },
      { type: 'ARC' },
    ]);
    expect(trimEntityAtPoint(outline, at(15, 5), [])).toBeNull();
    expect(trimEntityAtPoint(spline, at(0, 0), [])).toBeNull();
  });

  it('extends the nearer end to the next boundary ahead, and not at all without one', () => {
    // The upright at 100 touches the line's own end and is not ahead of it, so the arc at 505 is
    // the next boundary. A pick at 10 is nearer the start, where nothing lies to the left.
    const extended = (x: number) => linesOf(extendEntityAtPoint(line(0, 0, 100, 0), at(x, 0), [upright(100), BULGE]));
    expect([extended(90), extended(10)]).toEqual([['0,0,505,0'], []]);
  });
});

/** Checked against what mathematics says of a curve without corners: the area of its parallel follows from its length. */
it('rounds the sides of a polyline, and offsets the result exactly to both sides', () => {
  const lengths = { min: 40, max: 90, noNaN: true };
  fc.assert(
    fc.property(fc.double(lengths), fc.double(lengths), fc.double({ min: 0.1, max: 4, noNaN: true }), (w, h, r) => {
      // The notch is 10 wide and 9 deep. Its sides are the shortest of the plate, and two corners
      // of radius 4 take 8 of their 9, so every radius drawn here fits.
      const [left, right, floor] = [w / 4, w / 4 + 10, h - 9];
      const outline = `0,0 ${w + 20},0 ${w + 20},${h} ${right},${h} ${right},${floor} ${left},${floor} ${left},${h} 0,${h} close`;
      const plate = polyline(outline);
      // Taken before the first corner is cut, because cutting changes the plate. Radii stay below
      // half of each side, so the middles still lie on straight stretches afterwards.
      const corners = plate.points.map(pointOf);
      const middles = corners.map((corner, i) => midpoint(corner, corners[(i + 1) % corners.length]));
      for (const [i, middle] of middles.entries()) {
        // Corner i lies between sides i - 1 and i; for the first corner, `at(-1)` gives the
        // closing side. Every second corner is clicked in the other order, so both orders are
        // tried.
        const clicks: [Point, Point] =
          i % 2 ? [middles.at(i - 1) ?? middle, middle] : [middle, middles.at(i - 1) ?? middle];
        expect(cutPolylineCorner(plate, clicks, (a, b) => filletCorner(a, b, r))).toMatchObject({ fits: true });
      }
      const length = spansOf(plate).reduce((sum, span) => sum + spanLength(span), 0);
      // The notch takes 10 * 9 = 90 from the rectangle. Rounding changes a corner by (1 - PI / 4)
      // * r², a loss outside and a gain inside, hence the factor 6 - 2 = 4.
      const area = enclosedArea(spansOf(plate));
      // Six corners stand out and two go in.
      expect(area).toBeCloseTo((w + 20) * h - 90 - 4 * (1 - Math.PI / 4) * r ** 2);
      // At 0.9 of the radius no arc shrinks to nothing: outward the two inner corners get smaller,
      // inward the six outer ones. The inward gap is negative so that one area formula serves both
      // sides.
      for (const [side, gap] of [[at(-50, -50), 0.9 * r] as const, [at(w + 10, h / 4), -0.9 * r] as const]) {
        const parallel = createOffsetEntity(plate, side, gap);
        const found = parallel?.type === 'LWPOLYLINE' ? enclosedArea(spansOf(parallel)) : 0;
        // The same sum as for a circle, where PI * (r + gap)² is the area plus the length times
        // the gap plus PI * gap². It holds only while the outline has no sharp corners.
        expect(found).toBeCloseTo(area + length * gap + Math.PI * gap ** 2);
      }
    }),
  );
});

describe('corners', () => {
  // The first line runs 2 past the corner at 0,0 and the second stops 1 short of it, so one must
  // be cut and the other extended.
  const [level, upright] = [line(-2, 0, 10, 0), line(0, 10, 0, 1)];

  it('rounds the longer arms with a tangent arc, whichever is picked first', () => {
    for (const corner of [filletCorner(level, upright, 2), filletCorner(upright, level, 2)]) {
      // Sorted, so that the order of picking does not matter to the comparison.
      expect(corner?.ends.map((ends) => endsOf(ends).join()).sort()).toEqual(['0,10,0,2', '2,0,10,0']);
      const near = (value: number) => expect.closeTo(value);
      expect(corner?.link && pieceOf(corner.link, level)).toMatchObject({
        cx: near(2),
        cy: near(2),
        startAngle: near(180),
        endAngle: near(270),
      });
    }
  });

  it('tells when a radius does not fit, limits a chamfer to its arm and refuses parallels', () => {
    // A radius of 20 needs 20 of each arm, and both end 10 from the corner. The result is still an
    // object, unlike the null for parallels.
    expect(filletCorner(level, upright, 20)).toMatchObject({ fits: false, link: undefined });
    // With 50 and 0 asked for, both cuts lie 9 from the corner, so a piece of each arm is left.
    expect(chamferCorner(level, upright, 50, 0)?.link).toMatchObject({ from: at(9, 0), to: at(0, 9) });
    expect(chamferCorner(level, line(0, 1, 5, 1), 1, 1)).toBeNull();
  });
});

describe('join', () => {
  // A row gives the inputs and the joined outline. A gap of 0.5 is bridged and keeps both end
  // points, while 0.51 is too far; ends 0.0004 apart become one vertex. The open U has its ends
  // 0.4 apart and must still stay open. An arc walked backwards changes the sign of its bulge.
  it.each([
    ['a triangle in any order', ['0,0 9,0', '0,9 0,0', '0,9 9,0'], '0,0 9,0 0,9 close'],
    ['an arc at the seam', ['0,0 9,0', '9,0,1 9,9'], '0,0 9,0,1 9,9'],
    ['an arc met backwards', ['0,0 9,0', '0,0,0.5 0,9 5,9'], '5,9 0,9,-0.5 0,0 9,0'],
    ['a small U without closing it', ['0,0.4 0,0', '0.4,0.4 0.4,0', '0,0 0.4,0'], '0,0.4 0,0 0.4,0 0.4,0.4'],
    ['across a gap, keeping both ends', ['0,0 9,0', '9.5,0 9.5,9', '-0.51,0 -9,0'], '0,0 9,0 9.5,0 9.5,9'],
    ['what is rounded off in a file', ['0,0 9,0', '9.0004,0 9,9'], '0,0 9.0004,0 9,9'],
    ['past a closed outline', ['0,0 9,0 9,9 close', '0,0 -9,0', '-9,0 -9,9'], '0,0 -9,0 -9,9'],
  ])('joins %s', (_name, inputs, wanted) => {
    const joined = joinChains(inputs.map(polyline), 'mm');
    expect(joined && wordsOf(joined)).toBe(wanted);
  });

  it('closes a filleted outline again, with all its arcs', () => {
    const outline = polyline('0,5,0.41421356 5,0 30,0,1 30,20 5,20,0.41421356 0,15 close');
    // The pieces come in reverse, so the result cannot depend on their following each other.
    const joined = joinChains(piecesOfPath(outline).reverse(), 'mm');
    expect(joined).toMatchObject({ closed: true, used: { length: 6 } });
    // The full rectangle is 30 by 20, or 600. Two corners of radius 5 take away 2 * 25 * (1 - PI /
    // 4), which is 12.5 * (4 - PI), and the half circle of radius 10 adds 50 * PI.
    expect(joined && enclosedArea(spansThrough(joined.points, true))).toBeCloseTo(
      600 - 12.5 * (4 - Math.PI) + 50 * Math.PI,
    );
  });
});

describe('clean-up', () => {
  it('finds repeats whatever their direction, but not the other half of a hole', () => {
    const repeats = [line(5, 5.001, 0, 0), polyline('0,0,1 4,0')];
    // Each record differs from the first of its kind in one thing: layer, direction of the bulge,
    // height of one end or elevation.
    const distinct = [
      line(0, 0, 5, 5),
      { ...line(0, 0, 5, 5), layer: 'B' },
      polyline('0,0,1 4,0'),
      polyline('0,0,-1 4,0'),
      { ...line(0, 0, 5, 5), z2: 3 },
      { ...polyline('0,0,1 4,0'), elevation: 3 },
    ];
    // The distinct records come first, because the earlier of two equals is kept and the later one
    // reported.
    expect(findDuplicates([...distinct, ...repeats], 0.005)).toEqual(repeats);
  });

  it('purges what has no size and the layers that not even a block uses', () => {
    const drawing = drawingOf({
      tables: ['2=defpoints', '2=LOCKED 70=4', '2=IN_BLOCK 70=1', '2=EMPTY'].map((groups) => record('LAYER', groups)),
      blocks: [block('B', record('LINE', '8=IN_BLOCK 10=0 20=0 11=1 21=0'))],
      entities: [record('LINE', '8=DOTS 10=1 20=1 11=1 21=1'), record('INSERT', '2=B 10=0 20=0')],
    });
    // The two layers are EMPTY and DOTS, whose only record is the line without length that goes
    // first. The lower-case defpoints stays by its name, and IN_BLOCK through the line in the
    // block.
    expect(purgeDrawing(drawing)).toEqual({ removedDegenerate: 1, purgedLayers: 2 });
    expect([...drawing.layers.keys()]).toEqual(['0', 'defpoints', 'LOCKED', 'IN_BLOCK']);
  });
});

describe('break and lengthen', () => {
  it.each([
    ['LINE', '10=0 20=0 11=1000 21=0', at(50, 3), [{ x2: 50 }, { x1: 50, x2: 1000 }]],
    ['LINE', '10=0 20=0 11=1000 21=0', at(1001, 0), [{ x2: 1000 }]],
    [
      'ARC',
      '10=0 20=0 40=5 50=300 51=60',
      at(9, 0),
      [
        { startAngle: 300, endAngle: 0 },
        { startAngle: 0, endAngle: 60 },
      ],
    ],
    [
      'CIRCLE',
      '10=0 20=0 40=5',
      at(0, 9),
      [
        { type: 'ARC', startAngle: 90, endAngle: 270 },
        { startAngle: 270, endAngle: 90 },
      ],
    ],
  ])('breaks a %s (%s) at %o', (type, groups, { x, y }, wanted) => {
    const drawing = drawingOf({ entities: [record(type, groups)] });
    // Two wanted records mean that the break succeeds; a single one means that it is refused and
    // the drawing stays as it was.
    expect(breakEntity(drawing.entities[0], x, y, drawing).ok).toBe(wanted.length === 2);
    // Compares the length of the list as well, so the second piece must follow the first and
    // nothing else may be added.
    expect(drawing.entities).toMatchObject(wanted);
  });

  it('moves the far end, and refuses to leave nothing', () => {
    const [short, arc, open] = [
      line(0, 0, 3, 4),
      firstOf('ARC', entitiesOf(record('ARC', '10=0 20=0 40=10 50=0 51=90'))),
      polyline('0,0 5,0 5,5'),
    ];
    // The line is 5 long, so -5 would leave nothing, and a closed outline has no free end.
    expect([lengthenEntity(short, -5), lengthenEntity(polyline('0,0 5,0 5,5 close'))]).toEqual([false, false]);
    // The line grows from 5 to 15, three times 3,4. The arc gains one radian, since 10 is also its
    // radius.
    for (const entity of [short, arc, open]) lengthenEntity(entity, 10);
    expect([endsOf(short), arc.endAngle, wordsOf(open)]).toEqual([[0, 0, 9, 12], 147.3, '0,0 5,0 5,15']);
  });

  it.each([
    ['LWPOLYLINE', [record('LWPOLYLINE', '10=0 20=0 10=50 20=0 42=-1 10=50 20=-20')]],
    [
      'POLYLINE',
      [
        record('POLYLINE', '66=1'),
        ...['10=0 20=0', '10=50 20=0 42=-1', '10=50 20=-20'].map((groups) => record('VERTEX', groups)),
        record('SEQEND', ''),
      ],
    ],
  ])('goes on round the arc that ends a %s', (_type, records) => {
    // Both spellings are read as the same type of record, so one set of checks serves them. The
    // arc is a clockwise half circle about 50,-10.
    const path = firstOf('LWPOLYLINE', entitiesOf(...records));
    lengthenEntity(path, 5);
    // Only the arc may grow, by exactly 5; centre and radius are checked next, as a wrong bulge
    // would shift them.
    expect(spansOf(path).map(spanLength)).toEqual([50, expect.closeTo(10 * Math.PI + 5)]);
    expect(arcOf(spansOf(path)[1])).toMatchObject({ cx: expect.closeTo(50), r: expect.closeTo(10) });
  });
});

// Two half circles make a circle of diameter 100. In the second row the half circle bends into the
// square: 100 - 12.5 * PI = 60.73, with length 30 + 5 * PI. The ellipse has half axes 10 and 5, so
// 50 * PI. The spline of degree 1 is two straight stretches of 5 and, being open, has no area.
it.each([
  ['LWPOLYLINE', '70=1 10=-50 20=0 42=1 10=50 20=0 42=1', 314.159, 7853.982],
  ['LWPOLYLINE', '70=1 10=0 20=0 10=0 20=10 10=10 20=10 42=1 10=10 20=0', 45.708, 60.73],
  ['ELLIPSE', '10=0 20=0 11=10 21=0 40=0.5', 48.442, 157.08],
  ['SPLINE', '71=1 40=0 40=0 40=1 40=2 40=2 10=0 20=0 10=3 20=4 10=3 20=9', 10, 0],
])('measures a %s (%s) exactly', (type, groups, totalLength, totalArea) => {
  expect(computeSelectionMetrics(entitiesOf(record(type, groups)))).toMatchObject({ totalLength, totalArea });
});
