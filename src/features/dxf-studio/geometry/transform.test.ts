import { describe, expect, it } from 'vitest';
import { DXFParser } from '#engines/dxf';
import { AWKWARD_PART } from '#engines/dxf/fixtures/awkward-part';
import { block, drawingOf, entitiesOf, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { readWithEzdxf } from '#tests/readers/ezdxf';
import { copyEntity } from './copy';
import { dropSupersededBlocks, setDimensionText } from './dimension';
import { moveDimensionPoint } from './dimension-points';
import { explodeEntity } from './explode';
import { drawnShape, shapeGap } from './fixtures/drawn-shape';
import { reflection, scaleAbout, shift, turnAbout } from './motion';
import { ORIGIN } from './points';
import { transformEntity } from './transform';

/** Curves are compared as the chords they are drawn with. */
const CHORD_SLACK = 0.05;

describe('transformEntity', () => {
  it.each([
    ['move', shift(12.5, -7)],
    ['rotate', turnAbout({ x: 3, y: 4 }, 200)],
    ['scale', scaleAbout({ x: 3, y: 4 }, 0.01)],
    ['mirror', reflection({ x: 1, y: 0 }, { x: 4, y: 9 })],
  ])('takes everything that is drawn along in a %s, on screen and in the saved file', (_name, motion) => {
    const drawing = new DXFParser(AWKWARD_PART).parse();
    const wanted = drawing.entities.map((entity) => drawnShape([entity], drawing, motion.matrix));
    for (const entity of drawing.entities) transformEntity(entity, motion, drawing);
    const text = drawing.toDXFString();
    const saved = new DXFParser(text).parse();

    drawing.entities.forEach((entity, i) => {
      expect(shapeGap(drawnShape([entity], drawing), wanted[i]), entity.type).toBeLessThan(CHORD_SLACK * motion.scale);
      expect(shapeGap(drawnShape([saved.entities[i]], saved), wanted[i]), entity.type).toBeLessThan(CHORD_SLACK);
    });
    // Arcs are still saved as arcs.
    expect(firstOf('HATCH', saved.entities).boundary?.paths[0]).toMatchObject({ edges: [{ kind: 'arc' }, {}] });
    expect(text).toContain('POLYLINE\r\n');
    expect(readWithEzdxf(text).problems).toEqual([]);
  });

  it.each([
    ['rotate', turnAbout(ORIGIN, 90), [120, 2, 120, 0, 1, -3, 0, 4, -2]],
    ['scale', scaleAbout(ORIGIN, 3), [30, 6, 30, 3, 0, 0, 9, 12, -6]],
  ])('takes a hatch’s pattern along in a %s', (_name, motion, wanted) => {
    const boundary = '91=1 92=2 72=0 73=1 93=3 10=0 20=0 10=9 20=0 10=0 20=9 97=0';
    const pattern = '75=0 76=1 52=30 41=2 77=0 78=1 53=30 43=1 44=0 45=0 46=3 79=2 49=4 49=-2';
    const hatch = firstOf('HATCH', entitiesOf(record('HATCH', `2=DASH 70=0 ${boundary} ${pattern}`)));
    transformEntity(hatch, motion);
    const sizes = hatch.patternGroups?.filter(([code]) => code < 70).map(([, value]) => Number(value));
    expect(sizes).toEqual(wanted.map((value) => expect.closeTo(value)));
  });

  it('keeps small sizes, and mirrored text readable', () => {
    const [circle, text] = entitiesOf(
      record('CIRCLE', '10=0 20=0 40=0.02'),
      record('TEXT', '10=2 20=0 40=2 50=10 1=A'),
    );
    for (const entity of [circle, text]) transformEntity(entity, scaleAbout(ORIGIN, 0.1));
    transformEntity(text, reflection(ORIGIN, { x: 0, y: 1 }));
    expect(circle).toMatchObject({ r: 0.002 });
    expect(text).toMatchObject({ x: -0.2, height: 0.2, rotation: 10 });
  });
});

describe('dimensions', () => {
  const dimensioned = (shown: string, ...groups: Parameters<typeof record>[1][]) => {
    const drawing = drawingOf({
      blocks: [
        block(
          '*D1',
          record('LINE', '10=0 20=9 11=25 21=9'),
          record('TEXT', '10=12 20=10 40=2', [1, shown]),
          record('LINE', '10=25 20=6 11=25 21=10'),
        ),
      ],
      entities: [record('DIMENSION', '2=*D1 11=12 21=10', ...groups)],
    });
    const dimension = firstOf('DIMENSION', drawing.entities);
    const label = () => firstOf('TEXT', drawing._getBlock(dimension.blockName)?.entities ?? []);
    return { drawing, dimension, label };
  };
  const HORIZONTAL = '70=32 10=25 20=9 13=0 23=0 14=25 24=5';

  it.each<[string, string, ...Parameters<typeof record>[1][]]>([
    ['25 ±0.1', '50 ±0.1', HORIZONTAL, [1, '<> ±0.1']],
    ['2x 25,0', '2x 50,0', HORIZONTAL, [1, '2x 25,0']],
    ['250', '500', HORIZONTAL],
    ['4.6', '9.25', '70=32 10=0 20=9 13=0 23=0 14=4.625 24=0'],
    ['0.3', '0.6185', '70=32 13=0 23=0 14=0.30925 24=0 1001=ACAD 1000=DSTYLE 1002={ 1070=271 1070=4 1002=}'],
    ['6.5/9.5', '12.85/15.85', '70=32 10=0 20=9 13=0 23=0 14=15.24 24=0 42=6.35', [1, '<>']],
    ['26/24 TYP', '51/49 TYP', HORIZONTAL, [1, '<> TYP']],
    ['25 +0.2/0', '50 +0.2/0', HORIZONTAL],
    ['2 1/2"', '5"', '70=32 10=0 20=9 13=0 23=0 14=2.5 24=0'],
    ['M25', 'M25', HORIZONTAL, [1, 'M25']],
    ['SEE NOTE 4', 'SEE NOTE 4', HORIZONTAL, [1, 'SEE NOTE 4']],
    ['R5.00', 'R10.00', '70=36 10=0 20=0 15=3 25=4'],
    ['100.00', '200.00', '70=102 10=0 20=0 13=100 23=20 14=100 24=40'],
    ['20.00', '40.00', '70=38 10=0 20=0 13=100 23=20 14=120 24=20'],
    ['90.0°', '90.0°', '70=37 10=5 20=5 13=9 23=0 14=0 24=9 15=0 25=0'],
  ])('shows "%s" as "%s" at twice the size', (before, after, ...groups) => {
    const { drawing, dimension, label } = dimensioned(before, ...groups);
    transformEntity(dimension, turnAbout(ORIGIN, 30), drawing);
    transformEntity(dimension, scaleAbout(ORIGIN, 2), drawing);
    expect([dimension.text, label().text]).toEqual([after, after]);
  });

  it.each([
    ['2X|25|0.15', '2X<>', '2X|50|0.15', '2X50 0.15'],
    ['25.1|24.9', '', '50.1|49.9', '50.1 49.9'],
    ['⌀|25|H7', '⌀<> H7', '⌀|50|H7', '⌀50 H7'],
  ])('rewrites a value in pieces, "%s" for "%s" as "%s", and a new text in one', (before, template, after, text) => {
    const pieces = before.split('|').map((piece, i) => record('TEXT', `10=${9 + i} 20=10 40=2`, [1, piece]));
    const entities = [record('DIMENSION', `2=*D1 11=12 21=10 ${HORIZONTAL}`, [1, template])];
    const drawing = drawingOf({ blocks: [block('*D1', ...pieces)], entities });
    const dimension = firstOf('DIMENSION', drawing.entities);
    const labels = () =>
      drawing._getBlock(dimension.blockName)?.entities.map((part) => part.type === 'TEXT' && part.text);
    transformEntity(dimension, scaleAbout(ORIGIN, 2), drawing);
    expect([dimension.text, labels()?.join('|')]).toEqual([text, after]);
    setDimensionText(dimension, 'SEE NOTE 4', drawing);
    expect(labels()).toEqual(['SEE NOTE 4']);
  });

  it('moves and rewrites the label in a block of its own, leaving copies and the value alone', () => {
    const { drawing, dimension, label } = dimensioned('25.00', HORIZONTAL);
    drawing.entities.push(copyEntity(dimension));
    moveDimensionPoint(dimension, 'text', { x: 40, y: 30 }, drawing);
    expect(label()).toMatchObject({ x: 40, y: 30, text: '25.00' });
    setDimensionText(dimension, '25.00 TYP', drawing);
    dropSupersededBlocks(drawing);
    expect(label().text).toBe('25.00 TYP');
    expect(drawing._getBlock('*D1')?.entities[1]).toMatchObject({ x: 12, text: '25.00' });
    expect(drawing.blockDefinitions().size).toBe(2);
  });

  it('stretches the picture of a linear dimension after its point', () => {
    const { drawing, dimension, label } = dimensioned('25.00 TYP', HORIZONTAL);
    moveDimensionPoint(dimension, 'p2', { x: 35, y: -4 }, drawing);
    expect(label()).toMatchObject({ x: 17, y: 10, text: '35.00 TYP' });
    expect(drawing._getBlock(dimension.blockName)?.entities).toMatchObject([
      { x1: 0, y1: 9, x2: 35, y2: 9 },
      label(),
      { x1: 35, y1: -3, x2: 35, y2: 10 },
    ]);
  });
});

describe('explodeEntity', () => {
  const PART = block(
    'PART',
    record('LINE', '10=0 20=0 11=9 21=1'),
    record('ARC', '8=OWN 62=5 10=2 20=2 40=3 50=20 51=130'),
    record('ELLIPSE', '10=5 20=5 11=3 21=4 40=0.5 41=0.3 42=2'),
    record('LWPOLYLINE', '10=0 20=0 42=-2 10=4 20=0 10=4 20=4'),
    record('TEXT', '10=1 20=1 40=0.1 1=A'),
    record('INSERT', '2=PIN 10=3 20=3 50=90'),
  );
  const PIN = block('PIN', record('LINE', '10=0 20=0 11=2 21=1'));
  const SLANTED = block('SLANTED', record('INSERT', '2=PIN 10=0 20=0 50=30'));
  const referenceTo = (groups: string) =>
    drawingOf({ blocks: [PART, PIN, SLANTED], entities: [record('INSERT', `8=TOP 62=1 10=50 20=20 ${groups}`)] });

  it.each(['41=2 42=2 50=90', '41=-2 42=2 50=30', '41=3 42=1 50=15', '41=1 42=-2', '70=2 71=2 44=20 45=30 50=10'])(
    'gives pieces that draw what a reference with %s drew',
    (groups) => {
      const drawing = referenceTo(`2=part ${groups}`);
      const pieces = explodeEntity(drawing.entities[0], drawing);
      expect(shapeGap(drawnShape(pieces, drawing), drawnShape(drawing.entities, drawing))).toBeLessThan(CHORD_SLACK);
      expect(pieces.slice(0, 2)).toMatchObject([
        { layer: 'TOP', color: 1 },
        { layer: 'OWN', color: 5 },
      ]);
      expect(firstOf('TEXT', pieces).height).toBeLessThan(0.21);
      expect(new Set(pieces.map(({ _id }) => _id)).size).toBe(pieces.length);
    },
  );

  it('refuses what would have to be sheared', () => {
    const drawing = referenceTo('2=SLANTED 41=3 42=1');
    expect(explodeEntity(drawing.entities[0], drawing)).toEqual([]);
  });

  it('follows the drawn curve of polylines and splines, and every loop of a hatch', () => {
    const drawing = new DXFParser(AWKWARD_PART).parse();
    for (const entity of drawing.entities.filter(({ type }) => ['LWPOLYLINE', 'SOLID', 'HATCH'].includes(type))) {
      const pieces = drawnShape(explodeEntity(entity, drawing), drawing);
      expect(shapeGap(pieces, drawnShape([entity], drawing))).toBeLessThan(CHORD_SLACK);
    }
  });
});
