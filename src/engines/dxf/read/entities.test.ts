/*
 * Feeds entity records through the parser and checks the shapes, text placements and bounding
 * boxes that come out. Expected boxes follow from the geometry, so a wrong sign, angle or
 * coordinate system shows up as a shifted box. Mirrored texts and dimension pictures are also
 * saved and read again, and must meet the same expectation both times.
 */
import { describe, expect, it } from 'vitest';
import { transformPoint } from '#core/matrix';
import { computeStandaloneEntityBBox } from '../compare/standalone-box';
import { block, drawingOf, entitiesOf, firstOf, record } from '../fixtures/dxf-text';
import { insertMatrix } from '../geometry/insert';
import { textPlacement } from '../geometry/text-frame';
import { boxOfVertices } from '../geometry/vertices';
import { DXFParser } from '../model/drawing';
import { outlineOf } from '../model/entities';

const near = (value: number) => expect.closeTo(value, 2);
const nearBox = (minX: number, minY: number, maxX: number, maxY: number) => ({
  minX: near(minX),
  minY: near(minY),
  maxX: near(maxX),
  maxY: near(maxY),
});

const measured = (text: string) =>
  entitiesOf(text).map((entity) => ({ ...entity, box: computeStandaloneEntityBBox(entity) }));

describe('shapes', () => {
  // Endless lines are cut at 100 units along their normalised direction: the ray along (3, 4) ends
  // at (60, 80), and the XLINE runs 100 each way from y = 5. An ellipse without a group 40 gets
  // half its major axis as ry. A bulge of 1 is an anticlockwise half circle, so from (0, 0) to (2,
  // 0) it dips to y = -1.
  it.each([
    ['XLINE', '10=5 20=5 11=0 21=2', { type: 'LINE', x1: 5, y1: -95, x2: 5, y2: 105 }],
    ['RAY', '11=3 21=4', { type: 'LINE', x1: 0, y1: 0, x2: 60, y2: 80 }],
    ['ELLIPSE', '11=0 21=20', { rx: 20, ry: 10, rotation: Math.PI / 2, endParam: 2 * Math.PI }],
    [
      'TRACE',
      '10=0 20=0 11=1 21=0 12=0 22=1',
      {
        type: 'SOLID',
        points: [
          [0, 0],
          [1, 0],
          [0, 1],
          [0, 1],
        ],
      },
    ],
    ['INSERT', '2=B 70=4 71=3 44=10 45=5', { array: { columns: 4, rows: 3, columnSpacing: 10, rowSpacing: 5 } }],
    [
      'WIPEOUT',
      '10=100 20=100 11=50 21=0 12=0 22=20 13=1 23=1',
      { type: 'LWPOLYLINE', closed: true, box: nearBox(100, 100, 150, 120) },
    ],
    [
      'LWPOLYLINE',
      '10=0 20=0 42=1 10=2 20=0',
      {
        points: [
          [0, 0, 1],
          [2, 0, 0],
        ],
        box: nearBox(0, -1, 2, 0),
      },
    ],
  ])('reads %s', (type, groups, expected) => {
    expect(measured(record(type, groups))).toMatchObject([expected]);
  });

  // A normal of -Z mirrors x for entities stored in their own plane: centre 10 becomes -10, and an
  // arc from 0 to 90 degrees becomes 90 to 180. LINE, MTEXT and ELLIPSE are stored in world
  // coordinates and stay put, though the ellipse's parameters run backwards, 0.5 to 1 becoming -1
  // to -0.5. An arc from -90 to 360 must come out as the same quarter as -90 to 0.
  it.each([
    ['LINE', '10=10 20=0 11=20 21=0', { x1: 10, x2: 20 }],
    ['MTEXT', '10=10 1=a', { x: 10 }],
    ['ARC', '10=10 40=1 50=0 51=90', { cx: -10, startAngle: 90, endAngle: 180 }],
    ['ARC', '10=10 40=1 50=0 51=360', { box: nearBox(-11, -1, -9, 1) }],
    ['ARC', '10=10 40=1 50=-90 51=0', { box: nearBox(-11, -1, -10, 0) }],
    ['ARC', '10=10 40=1 50=-90 51=360', { box: nearBox(-11, -1, -10, 0) }],
    ['HATCH', '92=0 93=1 72=2 10=10 20=0 40=1 50=-90 51=0 73=1', { box: nearBox(-11, -1, -10, 0) }],
    ['ELLIPSE', '10=10 11=4 21=0 41=0.5 42=1', { cx: 10, mx: 4, startParam: -1, endParam: -0.5 }],
    ['LWPOLYLINE', '10=1 20=0 42=1 10=3 20=0', { box: nearBox(-3, -1, -1, 0) }],
    ['SOLID', '10=1 11=2 12=2 22=1', { box: nearBox(-2, 0, -1, 1) }],
    ['HATCH', '92=2 93=3 10=1 20=0 10=2 20=0 10=2 20=1', { box: nearBox(-2, 0, -1, 1) }],
  ])('places a %s whose extrusion is flipped', (type, groups, expected) => {
    expect(measured(record(type, groups, '230=-1'))).toMatchObject([expected]);
  });

  it('turns a flipped insert the other way', () => {
    const insert = firstOf('INSERT', entitiesOf(record('INSERT', '2=B 10=5 50=30 230=-1')));
    // Rotation comes first: (10, 0) turns by 30 degrees to (8.66, 5), the insertion point adds 5
    // to x, and the flip then negates the 13.66.
    expect(transformPoint(insertMatrix(insert, { baseX: 0, baseY: 0 }), { x: 10, y: 0 })).toEqual({
      x: near(-13.66),
      y: near(5),
    });
  });

  it('evaluates splines from their knots and weights', () => {
    const outline = (groups: string) => outlineOf(firstOf('LWPOLYLINE', entitiesOf(record('SPLINE', groups))));
    const cubic = outline(
      '71=3 40=0 40=0 40=0 40=0 40=1 40=1 40=1 40=1 10=0 20=0 10=0 20=100 10=100 20=100 10=100 20=0',
    );
    expect(boxOfVertices(cubic)).toEqual(nearBox(0, 0, 100, 75));
    const quarter = outline(
      `71=2 40=0 40=0 40=0 40=1 40=1 40=1 41=1 41=${Math.SQRT1_2} 41=1 10=100 20=0 10=100 20=100 10=0 20=100`,
    );
    // With a middle weight of √½ the three control points give an exact quarter circle, hence the
    // nine decimals. Without the weights its middle would lie about 106 from the centre.
    for (const [x, y] of quarter) expect(Math.hypot(x, y)).toBeCloseTo(100, 9);
    expect(boxOfVertices(outline('10=0 20=0 10=5 20=8 10=10 20=0'))).toEqual(nearBox(0, 0, 10, 6));
    expect(outline('11=0 21=0 11=5 21=5 11=9 21=0')[6]).toEqual([near(5), near(5)]);
  });

  it('reads a polyface mesh as one outline through its faces', () => {
    // Faces refer to these corners by numbers that start at 1, and a minus only marks a hidden
    // edge, so -3 still means corner 3. Each face returns to its first corner before the next one
    // begins.
    const corners = ['10=0 20=0', '10=1 20=0', '10=1 20=1', '10=0 20=1'].map((at) => record('VERTEX', at, '70=192'));
    const faces = ['71=1 72=2 73=-3', '71=1 72=3 73=4'].map((face) => record('VERTEX', face, '70=128'));
    const { points } = firstOf(
      'LWPOLYLINE',
      entitiesOf(record('POLYLINE', '70=64'), ...corners, ...faces, record('SEQEND')),
    );
    expect(points.map(([x, y]) => `${x}${y}`).join(' ')).toBe('00 10 11 00 00 11 01 00');
  });
});

describe('hatches', () => {
  // The angles of a clockwise arc are measured the other way round, so 270 to 360 covers the
  // quadrant above the x axis. On the ellipse 45 degrees is a true angle and ends where x = y =
  // 0.894; taken as a parameter it would end at (1.41, 0.71). The group 97 after the spline
  // belongs to that edge and must not end the path.
  it.each([
    ['a clockwise arc', '72=2 10=0 20=0 40=10 50=270 51=360 73=0', [nearBox(0, 0, 10, 10)]],
    [
      'an elliptic arc, by true angles',
      '72=3 10=0 20=0 11=2 21=0 40=0.5 50=0 51=45 73=1',
      [nearBox(0.894, 0, 2, 0.894)],
    ],
    [
      'lines that share one type group',
      '72=1 10=0 20=0 11=1 21=0 10=1 20=0 11=1 21=2',
      [nearBox(0, 0, 1, 0), nearBox(1, 0, 1, 2)],
    ],
    [
      'a spline and the edge after its fit data',
      '72=4 94=2 95=6 96=3 40=0 40=0 40=0 40=1 40=1 40=1 10=0 20=0 10=1 20=2 10=2 20=0 97=0 72=1 10=2 20=0 11=0 21=0',
      [nearBox(0, 0, 2, 1), nearBox(0, 0, 2, 0)],
    ],
  ])('reads %s', (_name, edges, boxes) => {
    const hatch = firstOf(
      'HATCH',
      entitiesOf(record('HATCH', '2=ANSI31 92=1 93=2', edges, '97=0 75=0 98=1 10=99 20=99')),
    );
    expect(hatch.loops.map((loop) => boxOfVertices(loop))).toEqual(boxes);
    expect(hatch.patternName).toBe('ANSI31');
  });
});

describe('texts', () => {
  // In the first case a second point at the origin is passed over, so the text stays at (20, 30).
  // Aligned text sits midway between its two points, here at y = 4 of 8. Groups after 101 belong
  // to an embedded object and must not replace the place, height or direction read before it.
  it.each([
    ['TEXT', '10=20 20=30 11=0 21=0 72=1', { x: 20, y: 30, hMode: 'center', height: 2.5, widthFactor: 1 }],
    ['TEXT', '10=20 20=30 11=25 21=30 72=4', { x: 25, hMode: 'center', vMode: 'middle' }],
    ['TEXT', '10=0 20=0 11=0 21=8 72=3', { y: 4, fitWidth: 8, rotation: 90 }],
    ['ATTRIB', '11=5 21=5 73=1 74=2', { x: 5, vMode: 'middle' }],
    ['MTEXT', '71=9 11=0 21=1 44=2', { hMode: 'right', vMode: 'bottom', rotation: 90, lineSpacing: 2.4 }],
    [
      'MTEXT',
      '10=200 20=100 40=2.5 41=80 101=Embedded 10=1 20=0 11=200 21=100 40=80',
      { x: 200, y: 100, height: 2.5, rotation: 0 },
    ],
  ])('places %s %s', (type, groups, expected) => {
    expect(entitiesOf(record(type, '1=Note', groups))).toMatchObject([expected]);
  });

  // The six terms are the baseline direction, the up direction and the position. TEXT lies in the
  // mirrored plane, so its x turns from 5 to -5, whereas MTEXT is placed in world coordinates and
  // keeps 5.
  it.each([
    ['TEXT', '10=5 71=2', [-1, 0, 0, 1, 5, 0]],
    ['TEXT', '10=5 50=90 230=-1', [0, 1, 1, 0, -5, 0]],
    ['TEXT', '10=5 11=5 21=8 72=5 230=-1', [0, 1, 1, 0, -5, 4]],
    ['MTEXT', '10=5 11=-1 21=0 230=-1', [-1, 0, 0, 1, 5, 0]],
    ['MTEXT', '10=5 230=-1', [1, 0, 0, -1, 5, 0]],
  ])('mirrors %s %s, also once it is saved', (type, groups, placement) => {
    const drawing = drawingOf({ entities: [record(type, '1=Note', groups)] });
    for (const { entities } of [drawing, new DXFParser(drawing.toDXFString()).parse()]) {
      expect(textPlacement(firstOf('TEXT', entities))).toEqual(placement.map((term) => expect.closeTo(term)));
    }
  });

  it('gives attributes the layer, the visibility and the array of their insert', () => {
    // The insert is turned by 90 degrees, so its column spacing of 30 steps along y.
    const insert = record('INSERT', '2=TAG 8=NOTES 60=1 10=100 50=90 70=2 44=30');
    const attributes = [record('ATTRIB', '1=A 10=101'), record('ATTRIB', '8=OWN 1= 101=Embedded 10=102 1=B\\PC')];
    expect(entitiesOf(insert, ...attributes, record('SEQEND')).slice(1)).toMatchObject(
      [0, 30].flatMap((y) => [
        { text: 'A', layer: 'NOTES', invisible: true, x: expect.closeTo(101), y },
        { text: 'B\nC', layer: 'OWN', invisible: true, x: expect.closeTo(102), y },
      ]),
    );
  });

  it('keeps the blank where a long text is cut', () => {
    expect(entitiesOf(record('MTEXT', [3, 'BREAK ALL '], [1, 'EDGES']))).toMatchObject([{ text: 'BREAK ALL EDGES' }]);
  });

  it('reads the arrows and the note of a multileader', () => {
    // Both leader lines share the landing at (15, 10), which is extended by 5 along (1, 0) to (20,
    // 10). The 41 after the closing 301 lies outside the context data, so the text height stays
    // 3.5.
    const leader = record(
      'MULTILEADER',
      '300=CONTEXT_DATA{ 40=1 10=20 20=10 41=3.5 304=M8 11=0 21=0 12=22 22=12 13=1 23=0 171=1',
      '302=LEADER{ 10=15 20=10 11=1 21=0 40=5 304=LEADER_LINE{ 10=0 20=0 305=} 304=LEADER_LINE{ 10=0 20=30 305=} 303=} 301=} 41=8',
    );
    expect(entitiesOf(leader)).toMatchObject([
      {
        isLeader: true,
        points: [
          [0, 0, 0],
          [15, 10, 0],
          [20, 10, 0],
        ],
      },
      {
        isLeader: true,
        points: [
          [0, 30, 0],
          [15, 10, 0],
          [20, 10, 0],
        ],
      },
      { text: 'M8', x: 22, y: 12, height: 3.5 },
    ]);
  });

  // The text in the picture block goes before the measured value, and the dimension's own text
  // before both. `<>` is replaced by the measurement, here in radians for 70=34, and stays as it
  // is when nothing was measured.
  it.each([
    ['2=*D1 42=25.4', '⌀1.00'],
    ['2=*D1 42=25.4 1=SEE_NOTE', 'SEE_NOTE'],
    ['42=12.0004 1=R<>', 'R12'],
    ['70=34 42=1.5707963', '90°'],
    ['1=<>', '<>'],
  ])('shows the dimension %s as %s', (groups, text) => {
    const blocks = [block('*D1', record('MTEXT', '1=%%c1.00'))];
    expect(drawingOf({ blocks, entities: [record('DIMENSION', groups)] }).entities).toMatchObject([{ text }]);
  });
});

it('puts the picture of each dimension where its group 12 says, and saves it there', () => {
  // The three dimensions share one picture, so each has to keep its own shift. The flip negates
  // the shift of 30 but leaves the picture itself unmirrored; mirrored, it would cover -40 to -30.
  const drawing = drawingOf({
    blocks: [block('*D1', record('LINE', '10=0 20=0 11=10 21=0'))],
    entities: ['12=0 22=50', '12=0 22=0', '12=30 22=5 230=-1'].map((shift) =>
      record('DIMENSION', '2=*D1 70=32', shift),
    ),
  });
  for (const read of [drawing, new DXFParser(drawing.toDXFString()).parse()]) {
    expect(read.entities.map((dimension) => read.getEntityBBox(dimension))).toEqual([
      nearBox(0, 50, 10, 50),
      nearBox(0, 0, 10, 0),
      nearBox(-30, 5, -20, 5),
    ]);
  }
});
