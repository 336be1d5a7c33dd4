/*
 * Draws small drawings onto a recording canvas of 200 by 100 pixels and compares the recorded
 * strokes and texts with fixed numbers. At one pixel to the unit, a drawing's y lands at 100 - y,
 * so a line at y 20 is expected at 80. The first group renders single drawings; the second
 * compares a millimetre drawing with a centimetre one and also checks the returned regions.
 */
import { describe, expect, it } from 'vitest';
import { compareDXFEntities } from '../compare/compare';
import { circle, drawingOf, insert, line, text } from '../compare/fixtures/drawings';
import type { DXFParser } from '../model/drawing';
import type { CanvasRenderOptions } from './canvas';
import { renderNativeDXFComparison } from './comparison-canvas';
import type { ComparisonDrawingOptions } from './comparison-options';
import { RecordingCanvas } from './fixtures/recording-canvas';

/** One pixel to the unit, so that only y is turned over. */
const ONE_TO_ONE = { sharedBounds: { minX: 0, minY: 0, maxX: 200, maxY: 100 }, padding: 0 };

function render(drawing: DXFParser, options: CanvasRenderOptions = {}): RecordingCanvas {
  const canvas = new RecordingCanvas(200, 100);
  drawing.renderToCanvas(canvas, { ...ONE_TO_ONE, ...options });
  return canvas;
}

const inked = ({ strokes }: RecordingCanvas) => strokes.map(({ color, path }) => `${color} ${path}`);

describe('a drawing', () => {
  // Unturned, the line runs from 10,80 to 30,80. At 90 degrees on a page 100 wide, x becomes 100 -
  // 80 = 20 and y the old x, 10 to 30. An offset of -60 puts it at x -50 to -30, beyond the
  // 24-pixel culling margin, so no stroke is recorded.
  it.each<[CanvasRenderOptions, number[][]]>([
    [{}, [[10, 80, 30, 80]]],
    [{ rotation: 90, pageWidth: 100, pageHeight: 200 }, [[20, 10, 20, 30]]],
    [{ rotation: -90, pageWidth: 100, pageHeight: 200, offsetY: -100 }, [[80, 90, 80, 70]]],
    [{ rotation: 180, mirrorX: true }, [[10, 20, 30, 20]]],
    [{ offsetX: -60 }, []],
    [{ hiddenLayers: new Set(['0']) }, []],
  ])('lands on the page with %j', (options, paths) => {
    expect(render(drawingOf([line(10, 20, 30, 20)]), options).strokes.map(({ path }) => path)).toEqual(paths);
  });

  it('gives each line the dashes of its own linetype', () => {
    // A null linetype and `ByLayer` both take the layer's Hidden pattern, while the last line, on
    // another layer, stays solid.
    const types = ['CENTER2', null, 'ByLayer'].map((linetype) => ({ ...line(0, 0, 9, 9, 'L'), linetype }));
    const drawing = drawingOf([...types, line(0, 0, 9, 9)]);
    drawing.setLayerState('L', { linetype: 'Hidden' });
    expect(render(drawing).strokes.map(({ dash }) => dash.length)).toEqual([4, 2, 2, 0]);
  });

  it('stretches a circle with its block', () => {
    const [{ path }] = render(drawingOf([insert('O', { x: 50, y: 50, scaleX: 2 })], { O: [circle(0, 0, 10)] })).strokes;
    // Paths are flat lists of x and y in turn. A radius of 10 doubled in x reaches 50 + 20 = 70,
    // and in y 50 + 10 = 60.
    const [xs, ys] = [0, 1].map((axis) => path.filter((_, i) => i % 2 === axis));
    expect([Math.max(...xs), Math.max(...ys)]).toEqual([70, 60]);
  });

  it('turns, wraps and fits text', () => {
    const { texts } = render(
      drawingOf([
        text('turned', 10, 20, { rotation: 90, widthFactor: 1 }),
        text('wide', 0, 0, { fitWidth: 20, widthFactor: 1 }),
        text('narrow', 0, 0, { fitWidth: 150, widthFactor: 1 }),
        text('drill and tap', 0, 0, { isMText: true, boxWidth: 15 }),
      ]),
    );
    expect(texts[0].matrix).toEqual([0, -1, 1, 0, 10, 80]);
    // Four letters squeezed into 20 give 0.5 and six stretched to 150 give 2.5, so a letter counts
    // as 10 wide here.
    expect([texts[1].matrix[0], texts[2].matrix[0]]).toEqual([0.5, 2.5]);
    expect(texts.slice(3)).toMatchObject([
      { text: 'drill and', drop: 0 },
      { text: 'tap', drop: expect.closeTo(4.2) },
    ]);
  });

  it('highlights only changed pieces and changed block records, on top', () => {
    const revision = (length: number, more: number[]) =>
      drawingOf([line(0, 0, length, 0), insert('B'), line(0, 9, 1, 9)], {
        B: [5, ...more].map((y) => line(0, y, 1, y)),
      });
    const revB = revision(15, [6]);
    // The lengthened line keeps 0 to 10 as its common piece, so only 10 to 15 turns green. The
    // insert has no common pieces and waits for the second pass, where only its record at y 6 is
    // green.
    const diffEntityIds = new Set(compareDXFEntities(revision(10, []), revB).added.map(({ _id }) => _id));
    expect(inked(render(revB, { diffEntityIds, diffHighlightColor: 'green', commonColor: 'grey' }))).toEqual([
      'grey 0,100,10,100',
      'grey 0,91,1,91',
      'green 10,100,15,100',
      'grey 0,95,1,95',
      'green 0,94,1,94',
    ]);
  });
});

describe('a comparison', () => {
  function compare(options: ComparisonDrawingOptions, width = 200) {
    const canvas = new RecordingCanvas(width, 100);
    // With 10 mm to the centimetre, B's line at y 1 matches A's at y 10. That leaves A's line at
    // 20 as removed and B's at 3, which is 30 mm, as added.
    const revA = drawingOf([line(0, 10, 10, 10), line(0, 20, 10, 20)], {}, 'mm');
    const revB = drawingOf([line(0, 1, 1, 1), line(0, 3, 1, 3), text('N', 10, 5, { height: 1 })], {}, 'cm');
    const tints = { tintA: 'red', tintB: 'green', tintC: 'grey' };
    const result = renderNativeDXFComparison(canvas, revA, revB, null, {
      ...ONE_TO_ONE,
      ...tints,
      showGrid: false,
      ...options,
    });
    return { strokes: inked(canvas), result };
  }

  it.each<[ComparisonDrawingOptions, string[]]>([
    [{}, ['grey 0,90,10,90', 'red 0,80,10,80', 'green 0,70,10,70']],
    [{ showCommon: false, showLayerA: false }, ['green 0,70,10,70']],
    [{ mode: 'blink', blinkPhase: 1 }, ['#f8fafc 0,90,10,90', '#f8fafc 0,70,10,70']],
  ])('draws %j', (options, strokes) => expect(compare(options).strokes).toEqual(strokes));

  it('puts Rev B into the right-hand panel', () => {
    // Two panels of 200 and the divider of 24 make 424, so Rev B starts at 224. The first two
    // strokes are Rev A's.
    expect(compare({ mode: 'side' }, 424).strokes.slice(2)).toEqual(['grey 224,90,234,90', 'green 224,70,234,70']);
  });

  it("places the regions of another unit's text where it is drawn", () => {
    const { result } = compare({});
    expect(result?.bToA).toBe(10);
    expect(result?.regions.map(({ kind, x, y }) => [kind, x, y])).toEqual([
      ['r', 0, 77],
      ['a', 0, 67],
      ['a', 97, 42],
    ]);
  });
});
