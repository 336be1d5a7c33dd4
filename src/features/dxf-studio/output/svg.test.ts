/*
 * Checks the exported SVG as text, from the frame and line widths down to single elements. Small
 * drawings are built from DXF group codes and go through drawingToSVG with a fixed look. Most
 * cases look at the drawn elements alone, which relies on the exporter writing one element to a
 * line between a fixed head and foot.
 */
import { describe, expect, it } from 'vitest';
import { block, drawingOf, type FileParts, record } from '#engines/dxf/fixtures/dxf-text';
import { drawingToSVG } from './svg';

const svgOf = (parts: FileParts): string =>
  drawingToSVG(drawingOf(parts), {
    background: '#0c1017',
    isLayerShown: (layer) => layer !== 'OFF',
    // Answers the layer name as the colour, so a stroke in the output tells which layer the entity
    // was drawn on.
    colorOf: ({ layer }) => layer,
    showsLineweights: true,
  });

/**
 * Drops the three opening lines (declaration, svg and g) and the two closing ones, which leaves
 * one string for each element or pen group.
 */
const elementsOf = (parts: FileParts): string[] =>
  svgOf(parts)
    .split('\n')
    .slice(3, -2)
    .map((line) => line.trim());

const FONT = 'fill="0" font-family="Segoe UI, Arial, sans-serif"';

describe('SVG export', () => {
  it('frames the drawing upright with a margin', () => {
    // The margin is 5% of the longer side, here 10. With y down the top edge is at -(100 + 10),
    // hence the view box from -10, -110 with a size of 220 by 120.
    expect(svgOf({ entities: [record('LINE', '10=0 20=0 11=200 21=100')] }).split('\n')).toEqual([
      '<?xml version="1.0" encoding="UTF-8"?>',
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="-10.000 -110.000 220.000 120.000" width="220.000mm" height="120.000mm" style="background:#0c1017;font-size-adjust:cap-height 0.714">',
      '  <g fill="none" stroke-width="0.25" stroke-linecap="round" stroke-linejoin="round">',
      '    <line x1="0.000" y1="0.000" x2="200.000" y2="-100.000" stroke="0"/>',
      '  </g>',
      '</svg>',
    ]);
  });

  it.each([
    ['a small part in millimetres', 4, 4, '0.008'],
    ['a small part in inches', 1, 4, '0.008'],
    ['a site plan', 6, 9000, '4.5'],
  ])('suits the line width to %s', (_name, unit, length, width) => {
    // The usual 0.25 mm is held between 1/2000 and 1/500 of the longer side. A part 4 long allows
    // at most 4 / 500 = 0.008, while a plan 9000 metres long needs at least 9000 / 2000 = 4.5.
    const entities = [record('LINE', `10=0 20=0 11=${length} 21=1`)];
    expect(svgOf({ header: `9=$INSUNITS 70=${unit}`, entities })).toContain(`stroke-width="${width}"`);
  });

  it('gives hidden and heavy lines their dashes and width, at the scale of the drawing', () => {
    const elements = elementsOf({
      header: '9=$INSUNITS 70=4 9=$LTSCALE 40=2',
      tables: [record('LTYPE', '2=HIDDEN2 49=3 49=-1.5'), record('LAYER', '2=EDGE 6=HIDDEN2 370=50')],
      entities: [record('LINE', '8=EDGE 11=200'), record('LINE', '8=EDGE 6=CONTINUOUS 370=25 11=200')],
    });
    // The first line takes its pen from the layer: dashes of 3 and 1.5 doubled by the linetype
    // scale, and a weight of 50, which is 0.5 mm. The second overrides both with a solid line of
    // the usual width and so needs no group.
    expect(elements).toEqual([
      expect.stringMatching(/^<g stroke-width="0.5" stroke-dasharray="6.000 3.000"><line .*<\/g>$/),
      expect.stringMatching(/^<line /),
    ]);
  });

  it.each([
    ['a long arc', record('ARC', '10=0 20=0 40=5 50=0 51=270'), 'd="M 5.000 0.000 A 5.000 5.000 0 1 0 0.000 5.000"'],
    ['an arc through 0°', record('ARC', '10=0 20=0 40=5 50=350 51=10'), 'A 5.000 5.000 0 0 0 4.924 -0.868'],
    ['an arc of a full turn', record('ARC', '10=1 20=2 40=5 50=30 51=30'), '<circle cx="1.000" cy="-2.000" r="5.000"'],
    [
      'a turned ellipse',
      record('ELLIPSE', '10=1 20=2 11=0 21=4 40=0.5'),
      'rx="4.000" ry="2.000" transform="rotate(-90.00 1.000 -2.000)"',
    ],
    [
      'half an ellipse',
      record('ELLIPSE', `10=0 20=0 11=4 21=0 40=0.5 41=0 42=${Math.PI}`),
      /^<polyline points="4.000,0.000 .* 0.000,-2.000 .* -4.000,0.000"/,
    ],
    [
      'text with markup in it',
      record('TEXT', '10=1 20=2 40=3 1=A<B\u0007'),
      `<text x="1.000" y="-2.000" ${FONT} font-size="4.20">A&lt;B </text>`,
    ],
    ['turned text', record('TEXT', '10=1 20=2 40=3 50=90 1=UP'), 'transform="matrix(0 -1 1 0 3 -1)"'],
    ['huge text', record('TEXT', '10=0 20=0 40=20000 1=SITE'), '"1000.00" transform="matrix(28 0 0 28 0 0)"'],
    ['centred text', record('TEXT', '10=0 20=0 11=8 21=2 72=1 40=3 1=MID'), /x="8.000".*text-anchor="middle"/],
  ])('writes %s', (_name, entity, expected) => {
    const elements = elementsOf({ entities: [entity] });
    expect(elements).toHaveLength(1);
    expect(elements[0]).toMatch(expected);
  });

  it('joins the edges of a hatch into one boundary', () => {
    // A straight edge from (-5, 0) to (5, 0), then a half circle back to the start.
    const edges = '92=0 93=2 72=1 10=-5 20=0 11=5 21=0 72=2 10=0 20=0 40=5 50=0 51=180 73=1';
    const elements = elementsOf({ entities: [record('HATCH', `2=SOLID 70=1 91=1 ${edges}`)] });
    expect(elements).toEqual([
      expect.stringMatching(/^<path d="M -5.000,0.000 5.000,0.000 .* -5.000,0.000 Z" .*evenodd/),
    ]);
  });

  it.each([
    ['millimetres', 4, 100, '3.92'],
    ['inches', 1, 3, '0.14'],
  ])(
    'gives a dimension without a block its arrows, and lettering that suits a part in %s',
    (_unit, code, length, size) => {
      // Lettering of 2.8 mm gives a font size of 2.8 × 1.4 = 3.92. In inches it would be 0.11
      // high, but a part 3 long allows only 3 / 30 = 0.1, hence 0.14.
      const dimension = record('DIMENSION', `70=1 13=0 23=0 14=${length} 24=0 10=0 20=1 11=1 21=1`);
      const elements = elementsOf({ header: `9=$INSUNITS 70=${code}`, entities: [dimension] });
      expect(elements.map((element) => /\w+/.exec(element)?.[0]).join(' ')).toBe('line line line polygon polygon text');
      expect(elements.at(-1)).toContain(`font-size="${size}"`);
    },
  );

  it('writes what blocks and dimensions show, and nothing that is invisible or on a layer that is off', () => {
    const elements = elementsOf({
      blocks: [
        block('LUG', record('ARC', '8=0 10=0 20=0 40=1 50=0 51=90'), record('CIRCLE', '8=OFF 10=0 20=0 40=9')),
        block('*D1', record('LINE', '8=DIM 10=0 20=7 11=20 21=7')),
      ],
      entities: [
        record('INSERT', '8=PART 2=LUG 10=10 20=0 41=-2 42=2'),
        record('INSERT', '8=PART 2=LUG 10=0 20=0 41=3 42=1'),
        record('INSERT', '8=OFF 2=LUG 10=0 20=0'),
        record('DIMENSION', '8=DIM 2=*D1 13=0 23=0 14=20 24=0'),
        record('LINE', '8=OFF 10=0 20=0 11=1 21=1'),
        record('LINE', '8=PART 60=1 10=0 20=0 11=1 21=1'),
      ],
    });
    // What the block holds on layer 0 takes the layer of its reference. The mirrored reference
    // keeps a true arc with its sweep reversed, whereas the one scaled 3 to 1 becomes a polyline.
    expect(elements).toEqual([
      '<path d="M 8.000 0.000 A 2.000 2.000 0 0 1 10.000 -2.000" stroke="PART"/>',
      expect.stringMatching(/^<polyline points="3.000,0.000 .* 0.000,-1.000" stroke="PART"/),
      '<line x1="0.000" y1="-7.000" x2="20.000" y2="-7.000" stroke="DIM"/>',
    ]);
  });
});
