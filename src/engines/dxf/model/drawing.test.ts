/*
 * Checks the in-memory drawing from end to end: short DXF texts are read, then edited through the
 * parser's methods, and the resulting bounds, counts, layers and colours are compared. The last
 * group edits entities directly and calls syncEntityRenderGeometry, which has to bring the derived
 * geometry back in line with the changed fields.
 */
import { describe, expect, it } from 'vitest';
import { block, drawingOf, entitiesOf, firstOf, record } from '../fixtures/dxf-text';
import { aciToHex, contrastAdjustHex, hexToNearestACI } from './colors';
import { cloneEntity, outlineOf } from './entities';
import { syncEntityRenderGeometry } from './sync-geometry';

const line = (groups: string): string => record('LINE', '10=0 20=0 11=10 21=10', groups);
/**
 * Sides are compared to six decimals, since turned blocks and arcs leave rounding noise from sines
 * and cosines.
 */
const box = (...sides: number[]) => {
  const [minX, minY, maxX, maxY] = sides.map((side) => expect.closeTo(side, 6));
  return { minX, minY, maxX, maxY };
};

describe('bounds', () => {
  // The base point is the line's lower left corner, so an unscaled insert at the origin covers 0
  // to 10 by 0 to 20.
  const plate = record('BLOCK', '2=Plate 10=10 20=10') + record('LINE', '10=10 20=10 11=20 21=30') + record('ENDBLK');
  const nest = [1, 2, 3, 4, 5, 6].map((level) =>
    block(`L${level}`, record('INSERT', level < 6 ? `2=L${level + 1}` : '2=Plate')),
  );
  // Six lines far from the origin are the bulk of the drawing, against which a lone point at the
  // origin counts as stray but a line there does not.
  const body = Array(6).fill(record('LINE', '10=1000 20=1000 11=1010 21=1010'));

  // The turned insert doubles the plate to 20 by 40, and 90 degrees lay it from x 60 to 100. In
  // the array the three columns run up the y axis 50 apart, so the top is 100 + 20 = 120; scaled
  // spacing would give 220.
  it.each([
    ['nothing', [], box(0, 0, 100, 100)],
    ['an arc across 0 degrees', [record('ARC', '40=10 50=330 51=30')], box(5 * Math.sqrt(3), -5, 10, 5)],
    ['a text', [record('TEXT', '40=2 41=1 1=ABCD')], box(0, -0.6, 7.6, 2.4)],
    ['a turned insert', [record('INSERT', '2=plate 10=100 41=2 42=2 50=90')], box(60, 0, 100, 20)],
    [
      'an array, whose grid is turned but not scaled',
      [record('INSERT', '2=Plate 41=2 50=90 70=3 44=50')],
      box(-20, 0, 0, 120),
    ],
    ['deeply nested blocks', [record('INSERT', '2=L1')], box(0, 0, 10, 20)],
    [
      'all but unset and non-plotting entities',
      [line('8=0'), line('10=1e20'), line('8=Viewport 11=99')],
      box(0, 0, 10, 10),
    ],
    ['all but a stray point', [...body, record('POINT')], box(1000, 1000, 1010, 1010)],
    ['a distant real entity too', [...body, line('8=0')], box(0, 0, 1010, 1010)],
  ])('frame %s', (_name, entities, bounds) => {
    expect(drawingOf({ blocks: [plate, ...nest], entities }).bounds).toEqual(bounds);
  });

  it('grow by a placed block and by an arc', () => {
    const drawing = drawingOf({ blocks: [plate], entities: [line('8=0')] });
    // Both calls widen the present bounds in place. The block adds x 60 to 100 and y 0 to 20, the
    // quarter arc x down to -5.
    drawing._expandBlockBounds('Plate', { bx: 10, by: 10, ix: 100, iy: 0, sx: 2, sy: 2, cosR: 0, sinR: 1, rotDeg: 90 });
    drawing._updateArcBounds(0, 0, 5, 90, 180);
    expect(drawing.bounds).toEqual(box(-5, 0, 100, 20));
  });

  it('counts primitives through nested blocks and arrays', () => {
    const blocks = [block('Inner', line('8=0'), line('8=0')), block('Outer', line('8=0'), record('INSERT', '2=Inner'))];
    // Outer draws its own line and the two of Inner, so two columns make 6, and the loose line
    // makes 7.
    expect(
      drawingOf({ blocks, entities: [record('INSERT', '2=Outer 70=2 44=1'), line('8=0')] }).getTotalPrimitiveCount(),
    ).toBe(7);
  });
});

describe('layers', () => {
  // Each test builds its own drawing because the layer methods change it in place. Flag 4 locks
  // layer B, and Inside is named only by a line within a block.
  const layered = () =>
    drawingOf({
      tables: [record('LAYER', '2=A 62=1'), record('LAYER', '2=B 62=3 70=4'), record('LAYER', '2=Idle')],
      blocks: [block('Inner', line('8=A 11=50'), line('8=Inside')), block('Outer', record('INSERT', '2=Inner'))],
      entities: [line('8=A'), line('8=B'), record('INSERT', '2=Outer')],
    });

  it('takes a patch from inputs and makes caches stale', () => {
    const drawing = layered();
    const revision = drawing._mutationRev;
    const layer = drawing.setLayerState('B', {
      color: '300',
      opacity: 2,
      linetype: 'dashed',
      customHex: '#0A0b0C',
      frozen: true,
      locked: false,
    });
    // Out-of-range values are clamped, and the flags go from 4 to 1 as the lock is lifted and the
    // freeze set.
    expect(layer).toMatchObject({ color: 255, opacity: 5, linetype: 'DASHED', trueColor: 0x0a0b0c, flags: 1 });
    expect(drawing._mutationRev).toBe(revision + 1);
    // The layer's new colour is nearly black, so on the default dark background it turns into ink.
    expect(drawing._resolveColor({ layer: 'B', color: 256 })).toBe('#f8fafc');
    expect(drawing._resolveColor({ layer: 'B', color: 1 })).toBe('#ef4444');
  });

  it('merges on renaming, in blocks too', () => {
    const drawing = layered();
    expect([drawing.renameLayer('0', 'X'), drawing.renameLayer(' A ', 'B')]).toEqual([false, true]);
    // The target layer keeps its colour. Its count takes in the two top-level lines but not the
    // one inside Inner.
    expect(drawing.layers.get('B')).toMatchObject({ color: 3, count: 2 });
    expect(drawing._getBlock('Inner')?.entities[0].layer).toBe('B');
  });

  it('deletes or moves entities, unless the layer is locked', () => {
    const drawing = layered();
    expect(drawing.deleteLayer('B')).toEqual({
      ok: false,
      removedEntities: 0,
      reason: 'Layer "B" is locked. Unlock it first before removing.',
    });
    expect(drawing.deleteLayer('B', 'move_to_0', true)).toEqual({ ok: true, removedEntities: 1 });
    expect(drawing.deleteLayer('A')).toEqual({ ok: true, removedEntities: 1 });
    expect(drawing.entities.map((entity) => entity.layer)).toEqual(['0', '0']);
    // Inner's line on layer A reached x = 50, so a maximum of 10 shows that deletion works inside
    // blocks and measures the bounds again.
    expect(drawing.bounds.maxX).toBe(10);
  });

  it('does not purge a layer that only a block uses', () => {
    expect(layered().purgeUnusedLayers()).toEqual(['Idle']);
  });
});

it('derives colours that the palettes lack', () => {
  expect([aciToHex(12), aciToHex(13, false), aciToHex(180), aciToHex('x', false)]).toEqual([
    '#e93535',
    '#b81414',
    '#6235e9',
    '#0f172a',
  ]);
  expect(['#eab308', '000', '#0000ff', 'blue'].map(hexToNearestACI)).toEqual([2, 250, 130, 7]);
  // The arrow function matters: passed bare, contrastAdjustHex would receive the array index as
  // isDarkBg, and 0 would mean a light background.
  expect(['#151515', '#202020', '#000033'].map((hex) => contrastAdjustHex(hex))).toEqual([
    '#f8fafc',
    '#202020',
    '#000033',
  ]);
});

describe('after an edit', () => {
  it('completes an ellipse from its radius and rotation', () => {
    const ellipse = syncEntityRenderGeometry({
      type: 'ELLIPSE',
      layer: '0',
      cx: 0,
      cy: 0,
      rx: 10,
      rotation: Math.PI / 2,
    });
    // The missing minor radius becomes half of rx, and the missing end parameter a full turn.
    expect(ellipse).toMatchObject({ mx: expect.closeTo(0), my: 10, ry: 5, endParam: 2 * Math.PI });
  });

  it('redraws a copy and leaves the original alone', () => {
    const original = firstOf('LWPOLYLINE', entitiesOf(record('LWPOLYLINE', '70=1 10=0 20=0 10=2 20=0')));
    const copy = cloneEntity(original);
    // The bulge sits on the last vertex of a closed outline, so it bends the closing side into a
    // half circle of radius 1 above the x axis.
    copy.points[1][2] = 1;
    expect(syncEntityRenderGeometry(copy)._cachedBBox).toEqual(box(0, 0, 2, 1));
    expect(outlineOf(original)).toEqual([
      [0, 0, 0],
      [2, 0, 0],
    ]);
  });

  it('keeps the exact curve of a fitted spline that was mirrored, and lays a new one when reshaped', () => {
    const groups = '71=2 40=0 40=0 40=0 40=1 40=1 40=1 10=0 20=0 10=0 20=8 10=8 20=0 11=0 21=0 11=2 21=4 11=8 21=0';
    const spline = firstOf('LWPOLYLINE', entitiesOf(record('SPLINE', groups)));
    // Mirroring and shifting keep the shape, so the stored curve can follow: its peak at (2, 4)
    // lands on (3, -4), which gives the box its lower side.
    spline.points = spline.points.map(([x, y]) => [x + 1, -y]);
    expect(syncEntityRenderGeometry(spline)._cachedBBox).toEqual(box(1, -4, 9, 0));
    // Moving one point alone fits no such mapping, so the old curve no longer applies and the new
    // one must pass through (3, 9).
    spline.points[1] = [3, 9];
    expect(outlineOf(syncEntityRenderGeometry(spline))).toContainEqual([expect.closeTo(3), expect.closeTo(9)]);
  });
});
