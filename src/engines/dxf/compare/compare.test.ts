import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import type { DXFParser } from '../model/drawing';
import type { DimensionEntity, DXFEntity, HatchEntity, Vertex } from '../model/entities';
import { syncEntityRenderGeometry } from '../model/sync-geometry';
import { compareDXFEntities, type DXFEntityDiff } from './compare';
import { arc, circle, drawingOf, insert, line, polyline, text } from './fixtures/drawings';
import type { DXFCompareOptions } from './options';

const counts = ({ removed, added, unchanged }: DXFEntityDiff) => [removed.length, added.length, unchanged.length];

const bowed = (chord: number, bulge: number) =>
  polyline([
    [0, 0, bulge],
    [chord, 0],
  ]);
const ellipse = (mx: number, startParam: number, endParam: number) =>
  syncEntityRenderGeometry({ type: 'ELLIPSE', layer: '0', cx: 0, cy: 0, mx, my: 0, ratio: 0.5, startParam, endParam });
const spline = (weights?: number[]) =>
  polyline(
    [
      [0, 0],
      [50, 100],
      [100, 0],
    ],
    { isSpline: true, nurbs: { degree: 2, knots: [0, 0, 0, 1, 1, 1], weights } },
  );
const hatch = (patternName: string): HatchEntity =>
  syncEntityRenderGeometry({
    type: 'HATCH',
    layer: '0',
    solid: false,
    patternName,
    points: [
      [0, 0],
      [9, 0],
      [9, 9],
    ],
  });
const holes = (columns: number) => insert('BAR', { array: { columns, rows: 3, columnSpacing: 10, rowSpacing: 10 } });
const dimension = (x: number, size: number, blockName: string): DimensionEntity => ({
  ...line(x, 0, x + size, 0),
  type: 'DIMENSION',
  blockName,
  text: '1"',
  x,
  y: 0,
  textX: x,
  textY: 0,
});

describe('what counts as a change', () => {
  const blocks = { BAR: [line(0, 0, 1000, 0)], PIN: [line(0, 0, 1, 0)] };
  const between = (a: DXFEntity, b: DXFEntity) =>
    counts(compareDXFEntities(drawingOf([a], blocks), drawingOf([b], blocks), 0.05));

  it.each<[string, DXFEntity, DXFEntity]>([
    ['a line drawn the other way', line(0, 0, 3, 4), line(3, 4, 0.04, 0)],
    ['a move across a grid line, within the tolerance', circle(0.02, 0, 5), circle(0.06, 0, 5)],
    [
      'a bulged polyline drawn the other way',
      bowed(10, 0.5),
      polyline([
        [10, 0, -0.5],
        [0, 0],
      ]),
    ],
    ['a bulge that moves a short arc by a hair', bowed(1, 0.1), bowed(1, 0.15)],
    ['the same direction by another angle', arc(10, 0, 90), arc(10, 360, 90)],
    ['half an ellipse about the opposite axis', ellipse(10, 0, Math.PI), ellipse(-10, Math.PI, 2 * Math.PI)],
    ['another spelling of a layer', line(0, 0, 1, 1, 'Holes'), line(0, 0, 1, 1, 'HOLES')],
    ['a scale that moves a small block by a hair', insert('PIN'), insert('pin', { scaleX: 1.02 })],
  ])('lets pass %s', (_name, a, b) => expect(between(a, b)).toEqual([0, 0, 1]));

  it.each<[string, DXFEntity, DXFEntity]>([
    ['a move beyond the tolerance', circle(0, 0, 5), circle(0.06, 0, 5)],
    ['another layer', line(0, 0, 1, 1, 'A'), line(0, 0, 1, 1, 'B')],
    ['a bulge on a long chord', bowed(1000, 0.1), bowed(1000, 0.12)],
    ['a small turn at the end of a large arc', arc(5000, 0, 10), arc(5000, 0, 10.02)],
    ['a sliver against a nearly whole circle', arc(10, 0, 0.1), arc(10, 0, 359.9)],
    ['the other half of an ellipse', ellipse(10, 0, Math.PI), ellipse(-10, 0, Math.PI)],
    ['the scale of a large block', insert('BAR'), insert('BAR', { scaleX: 1.02 })],
    ['the turn of a large block', insert('BAR'), insert('BAR', { rotation: 0.02 })],
    ['one more column of an array', holes(4), holes(5)],
    ['a weight of a spline', spline(), spline([1, 2, 1])],
    ['a hatch pattern', hatch('ANSI31'), hatch('ANSI37')],
    ['one character', text('M6', 0, 0), text('M8', 0, 0)],
  ])('reports %s', (_name, a, b) => expect(between(a, b)).toEqual([1, 1, 0]));

  it('reports a hole that grew by a tenth of a millimetre when no tolerance is set', () => {
    const drill = (diameter: number) => drawingOf([circle(40, 20, diameter / 2)], {}, 'mm');
    expect(counts(compareDXFEntities(drill(3.3), drill(3.396)))).toEqual([1, 1, 0]);
    expect(counts(compareDXFEntities(drill(3.3), drill(3.303)))).toEqual([0, 0, 1]);
  });

  it('agrees with counting on a coarse grid, duplicates included', () => {
    const spots = fc.array(fc.integer({ min: -4, max: 4 }), { maxLength: 30 });
    const drawn = (xs: number[]) => drawingOf(xs.map((x) => circle(x * 1e6, 0, 1)));
    fc.assert(
      fc.property(spots, spots, (a, b) => {
        const tally = (xs: number[], x: number) => xs.filter((other) => other === x).length;
        const shared = [...new Set(a)].reduce((sum, x) => sum + Math.min(tally(a, x), tally(b, x)), 0);
        expect(counts(compareDXFEntities(drawn(a), drawn(b)))).toEqual([a.length - shared, b.length - shared, shared]);
      }),
      { seed: 1 },
    );
  });
});

describe('blocks', () => {
  const ladder = (rungs: number) => Array.from({ length: rungs }, (_, i) => line(0, i, 10, i));
  const placed = (records: DXFEntity[], scale = 1) =>
    drawingOf([insert('PART', { x: 100, scaleX: scale, scaleY: scale })], { PART: records });

  it('singles out one new line among thousands', () => {
    const diff = compareDXFEntities(placed(ladder(3000)), placed([...ladder(3000), line(2, 5.5, 4, 5.5)]));
    const [pair] = diff.modifiedPairs;
    expect(pair.bbox).toEqual({ minX: 102, minY: 5.5, maxX: 104, maxY: 5.5 });
    expect([pair.before._diffSubIndices, pair.after._diffSubIndices]).toEqual([new Set(), new Set([3000])]);
  });

  it('applies the tolerance on the sheet, not in the block', () => {
    const [before, after] = [[line(0, 0, 1.02, 0)], [line(0, 0, 1.03, 0)]];
    expect(counts(compareDXFEntities(placed(before), placed(after), 0.05))).toEqual([0, 0, 1]);
    expect(counts(compareDXFEntities(placed(before, 1000), placed(after, 1000), 0.05))).toEqual([1, 1, 0]);
  });

  it('notices a moved base point', () => {
    const moved = placed(ladder(2));
    for (const block of moved.blockDefinitions()) block.baseX = 5;
    expect(counts(compareDXFEntities(placed(ladder(2)), moved))).toEqual([1, 1, 0]);
  });

  it('finds a change in a block that contains itself', () => {
    const selves = Array.from({ length: 10 }, (_, x) => insert('PART', { x, scaleX: 2 }));
    const diff = compareDXFEntities(placed([...selves, circle(0, 0, 1)]), placed([...selves, circle(0, 0, 2)]));
    expect(counts(diff)).toEqual([1, 1, 0]);
  });
});

describe('units and offset', () => {
  const inMillimetres = () =>
    drawingOf(
      [circle(35.4, 0, 25.4), insert('B', { x: 35.4 }), dimension(10, 25.4, '*D1')],
      { B: [line(0, 0, 25.4, 0)], '*D1': [line(10, 0, 35.4, 0)] },
      'mm',
    );
  const inInches = (length: number, more: DXFEntity[] = []) =>
    drawingOf(
      [circle(1, 0, 1), insert('B', { x: 1 }), dimension(0, 1, '*D7'), ...more],
      { B: [line(0, 0, length, 0)], '*D7': [line(0, 0, 1, 0)] },
      'in',
    );
  const offsetB = { dx: 10, dy: 0 };

  it("brings Rev B, blocks included, into Rev A's frame", () => {
    const diff = compareDXFEntities(inMillimetres(), inInches(1), { offsetB });
    expect([diff.unitRatio, ...counts(diff)]).toEqual([25.4, 0, 0, 3]);
    const [longer] = compareDXFEntities(inMillimetres(), inInches(2), { offsetB }).added;
    expect(longer._bbox?.maxX).toBeCloseTo(35.4 + 50.8);
  });

  it("keeps a Rev B record's pieces in its own unit and their box in Rev A's", () => {
    const revA = drawingOf([line(0, 0, 25.4, 0)], {}, 'mm');
    const [added] = compareDXFEntities(revA, drawingOf([line(0, 0, 2, 0)], {}, 'in')).added;
    expect(added._diffSubSegments).toMatchObject([{ x1: expect.closeTo(1), x2: expect.closeTo(2) }]);
    expect(added._diffBBox).toMatchObject({ minX: 25.4, maxX: 50.8 });
    expect(JSON.stringify(added)).not.toMatch(/_normEnt|SubSegments/);
  });
});

describe('options', () => {
  function revisions(): [DXFParser, DXFParser] {
    const revA = drawingOf([
      line(0, 0, 1, 1, 'OLD'),
      line(0, 0, 2, 2, 'OFF'),
      line(0, 0, 3, 3, 'Defpoints'),
      text('A', 0, 0),
    ]);
    revA.setLayerState('OFF', { visible: false });
    revA.setLayerState('OLD', { locked: true });
    return [revA, drawingOf([line(0, 0, 1, 1, 'constructor')])];
  }

  it.each<[DXFCompareOptions, number[]]>([
    [{}, [2, 1, 0]],
    [{ ignoreText: true }, [1, 1, 0]],
    [{ ignoreLayerNames: true }, [1, 0, 1]],
    [{ layerMapping: { OLD: 'constructor' } }, [1, 0, 1]],
    [{ layerMapping: new Map([['OLD', 'X']]), ignoreLayerNames: true }, [1, 0, 1]],
    [{ comparedLayers: [] }, [3, 1, 0]],
    [{ comparedLayers: ['OFF'] }, [1, 0, 0]],
    [{ respectLayerVisibility: false }, [3, 1, 0]],
    [{ hiddenLayers: new Set(['constructor']), frozenLayers: ['0'] }, [1, 0, 0]],
    [{ ignoreLockedLayers: true }, [1, 1, 0]],
  ])('%j, right after a comparison without options', (options, expected) => {
    const [revA, revB] = revisions();
    compareDXFEntities(revA, revB);
    expect(counts(compareDXFEntities(revA, revB, options))).toEqual(expected);
  });

  it('answers the same result, with its marks intact, until a drawing changes', () => {
    const [revA, revB] = revisions();
    const first = compareDXFEntities(revA, revB);
    compareDXFEntities(revA, revB, { layerMapping: { OLD: 'constructor' } });
    expect(revB.entities[0]._diffKind).toBeUndefined();
    expect(compareDXFEntities(revA, revB, 0.002)).toBe(first);
    expect(revB.entities[0]._diffKind).toBe('added');
    expect(first.layerDiffStats.constructor).toMatchObject({ added: 1, removed: 0 });
    revB.recomputeBoundsAndCounts();
    expect(compareDXFEntities(revA, revB)).not.toBe(first);
  });
});

describe('modified pairs', () => {
  const pairsOf = (a: DXFEntity[], b: DXFEntity[]) =>
    compareDXFEntities(drawingOf(a), drawingOf(b), 0.05).modifiedPairs;

  it('highlights only the new stretch of a lengthened line', () => {
    const [pair] = pairsOf([line(0, 0, 10, 0)], [line(0, 0, 15, 0)]);
    expect(pair).toMatchObject({
      deltaDist: 2.5,
      bbox: { minX: 0, maxX: 15 },
      summary: 'LINE [0]: LINE (0.00, 0.00) → (10.00, 0.00) L=10.00  →  LINE (0.00, 0.00) → (15.00, 0.00) L=15.00',
    });
    expect([pair.after._diffSubSegments, pair.after._commonSubSegments]).toEqual([
      [line(10, 0, 15, 0)],
      [line(0, 0, 10, 0)],
    ]);
    expect([pair.before._diffSubSegments, pair.before._commonSubSegments]).toEqual([[line(0, 0, 10, 0)], []]);
  });

  it.each([
    [text('M8', 0, 0), 'TEXT Wording [0]: "M6" → "M8" @ (0.00, 0.00)'],
    [text('M8', 0, 4), 'TEXT Wording & Position [0]: "M6" → "M8" (Δx=0.00, Δy=4.00)'],
    [
      text('M6', 100, 0, { rotation: 90, hMode: 'center' }),
      'TEXT Misaligned [0]: "M6" shifted Δ(100.00, 0.00) TEXT "M6" @ (0.00, 0.00) H=2.50 → ' +
        'TEXT "M6" @ (100.00, 0.00) H=2.50 [center/baseline] ∠90°',
    ],
  ])('says how a text changed (%#)', (after, summary) => {
    expect(pairsOf([text('M6', 0, 0)], [after]).map((pair) => pair.summary)).toEqual([summary]);
  });

  const leader = (length: number): DXFEntity =>
    polyline(
      [
        [0, 0],
        [5, 5],
        [length, 5],
      ],
      { isLeader: true },
    );

  /** A plate with a notch in its upper edge, drawn from another corner on when it does not stand at 0. */
  const notched = (x: number, width: number, depth: number): DXFEntity => {
    const corners: Vertex[] = [
      [x, 0],
      [x + width, 0],
      [x + width, 9],
      [x + 8, 9],
      [x + 6, 9 - depth],
      [x + 4, 9],
      [x, 9],
    ];
    return polyline(x === 0 ? corners : [...corners.slice(2), ...corners.slice(0, 2)], { closed: true });
  };

  const plate = (left: number, right: number, bulge = 0): DXFEntity =>
    polyline(
      [
        [left, 0],
        [right, 0, bulge],
        [right, 9],
        [left, 9],
      ],
      { closed: true },
    );

  it.each<[DXFEntity, DXFEntity, string]>([
    [circle(0, 0, 3), circle(0, 0, 4), 'Circle ⌀6 → 8'],
    [circle(0, 0, 3), circle(4, 3, 3), 'Circle ⌀6 moved by 5'],
    [circle(0, 0, 7.5), circle(6, 0, 8), 'Circle ⌀15 → 16, moved by 6'],
    [arc(62.5, 20, 70), arc(63, 20, 70), 'Arc R62.5 → 63'],
    [circle(0, 0, 3), { ...circle(0, 0, 3), layer: 'ETCH' }, 'Circle ⌀6 layer 0 → ETCH'],
    [line(0, 0, 10, 0), line(0, 0, 15.5, 0), 'Line length 10 → 15.5'],
    [leader(20), leader(25), 'Leader 20 × 5 → 25 × 5'],
    [text('4x M6 DEEP', 0, 0), text('4x M8 DEEP', 0, 0), 'Text M6 → M8'],
    [text('M6', 0, 0), text('M6', 0, 0, { height: 4 }), 'Text height 2.50 → 4.00'],
    [text('4x M6 DEEP', 0, 0), text('4x M8 DEEP', 0, 5, { height: 4 }), 'Text M6 → M8, moved by 5, height 2.50 → 4.00'],
    [bowed(10, 0.5), bowed(10, -0.5), 'Polyline bulge at vertex 1 0.50 → -0.50'],
    [notched(0, 20, 5), notched(7, 20, 5), 'Polyline 20 × 9 moved by 7'],
    [notched(0, 20, 5), notched(7, 20, 4), 'Polyline 20 × 9 moved by 7 and changed'],
    [notched(0, 20, 5), notched(0, 25, 5), 'Polyline 20 × 9 → 25 × 9'],
    [notched(0, 20, 5), notched(0, 25, 4), 'Polyline 20 × 9 → 25 × 9 and changed'],
    [plate(0, 20), plate(-1.1, 21.1), 'Polyline 20 × 9 → 22.2 × 9'],
    [plate(0, 20), plate(3, 30), 'Polyline 20 × 9 → 27 × 9, moved'],
    [plate(0, 20), plate(3, 30, 1), 'Polyline 20 × 9 → 27 × 9, moved, bulge at vertex 2 0 → 1'],
    [line(0, 0, 10, 0), line(0, 0, 0, 12), 'Line length 10 → 12, end (10, 0) → (0, 12)'],
    [text('M6', 0, 0), text('M6', 0, 0, { height: 4, hMode: 'right' }), 'Text M6 changed'],
  ])('says in a few words what changed (%#)', (before, after, gist) => {
    expect(pairsOf([before], [after])[0].gist).toBe(gist);
  });

  it('names what changed in a block that was moved as well', () => {
    const gists = (bolt: number, label: string, x: number) =>
      drawingOf([insert('PLATE', { x }), insert('EMPTY', { x, y: 50 })], {
        PLATE: [line(0, 0, 40, 0), ...[5, 20, 35].map((at) => circle(at, 5, bolt / 2)), text(label, 9, 9)],
        EMPTY: [line(0, 0, 40, 0)],
      });
    const { modifiedPairs } = compareDXFEntities(gists(3.2, 'M3', 0), gists(3.5, 'M4', 5));
    expect(modifiedPairs.map(({ gist }) => gist)).toEqual([
      'Block PLATE (3× Circle ⌀3.2 → 3.5, Text M3 → M4) moved by 5',
      'Block EMPTY moved by 5',
    ]);
  });

  it('says of a block with another name whether it also holds something else', () => {
    const holding = (name: string, r: number, rotation = 0) =>
      drawingOf([insert(name, { rotation })], { [name]: [circle(4, 0, r)] });
    const gistOf = (revB: DXFParser) => compareDXFEntities(holding('PIN', 2), revB).modifiedPairs[0].gist;
    expect([holding('BOLT', 2), holding('BOLT', 3), holding('BOLT', 3, 30)].map(gistOf)).toEqual([
      'Block PIN → BOLT',
      'Block PIN → BOLT and changed',
      'Block PIN → BOLT and changed',
    ]);
  });

  it('names the passage of a long text that changed', () => {
    const note = (depth: string) =>
      `${'ALL EDGES BROKEN 0.2, '.repeat(20)}HARDEN ${depth} DEEP${', NO BURRS'.repeat(20)}`;
    const [{ summary }] = pairsOf([text(note('0.40'), 0, 0)], [text(note('0.60'), 0, 0)]);
    expect(summary).toMatch(/^TEXT Wording \[0\]: "… .*, HARDEN 0.40 DEEP, .* …" → "… .*, HARDEN 0.60 DEEP, .* …" @/);
    expect(summary.length).toBeLessThan(350);
  });

  it.each<[DXFEntity, DXFEntity, string]>([
    [circle(0, 0, 2.5), circle(0, 0, 2.502), 'radius 2.500 → 2.502'],
    [ellipse(10, 0, Math.PI), ellipse(10, 0, Math.PI / 2), 'angles (0, 180) → (0, 90)'],
    [bowed(10, 0.5), bowed(10, -0.5), 'bulge at vertex 1 0.50 → -0.50'],
    [spline(), spline([1, 3, 1]), 'weight 2 1 → 3'],
    [text('M6', 0, 0, { widthFactor: 1 }), text('M6', 0, 0, { widthFactor: 0.5 }), 'width factor 1.00 → 0.50'],
    [insert('PIN'), insert('PIN', { scaleX: -1 }), 'scale (1, 1) → (-1, 1)'],
    [insert('BOLT'), insert('BOLT'), 'block edited, Circle ⌀2 added'],
    [dimension(0, 9, 'D'), dimension(0, 9, 'D'), 'redrawn, Text height 2.50 → 4.00'],
  ])('names the change that the two descriptions do not show (%#)', (before, after, change) => {
    const PIN = [line(0, 0, 1, 0)];
    const revA = drawingOf([before], { PIN, BOLT: PIN, D: [text('M3', 0, 0)] });
    const revB = drawingOf([after], { PIN, BOLT: [...PIN, circle(0, 0, 1)], D: [text('M3', 0, 0, { height: 4 })] });
    expect(compareDXFEntities(revA, revB, 0.001).modifiedPairs[0].summary).toContain(`[0]: ${change}`);
  });

  it('shows in inches that a hole was not only moved', () => {
    const [revA, revB] = [circle(9, 9, 0.0625), circle(9.02, 9, 0.0645)].map((hole) => drawingOf([hole]));
    expect(compareDXFEntities(revA, revB, 0.002).modifiedPairs[0].summary).toMatch(/Ø=0\.125 .*→.*Ø=0\.129 /);
  });

  it('follows a view of thousands of holes, and the one in it that grew as well', () => {
    const view = (x: number, radius: number) =>
      Array.from({ length: 3000 }, (_, i) => circle(x + 5 * (i % 60), 5 * Math.floor(i / 60), i === 99 ? radius : 1));
    const gists = pairsOf(view(0, 1), view(812.5, 1.5)).map(({ gist }) => gist);
    expect(gists).toHaveLength(3000);
    expect(new Set(gists)).toEqual(new Set(['Circle ⌀2 moved by 812.5', 'Circle ⌀2 → 3, moved by 812.5']));
  });

  it('pairs what was moved together, then what changed least, and nothing that has little in common', () => {
    const row = (x: number) => [0, 10, 20].map((step) => circle(x + step, 0, 1));
    const pairs = pairsOf(
      [...row(0), circle(0, 50, 1.1), circle(200, 0, 4)],
      [circle(3, 50, 1), circle(0, 50, 2), ...row(25), circle(300, 0, 9)],
    );
    expect(pairs.map(({ before, gist }) => [before._id, gist])).toEqual([
      ['e3', 'Circle ⌀2.2 → 4'],
      ...['e0', 'e1', 'e2'].map((id) => [id, 'Circle ⌀2 moved by 25']),
    ]);
  });

  it('takes the inner rim of a counterbore for the inner one, and a renumbered note for the same note', () => {
    const bore = (inner: number, outer: number) => [circle(0, 0, inner / 2), circle(0, 0, outer / 2)];
    const notes = (...lines: string[]) => lines.map((note, index) => text(`${index + 2}. ${note}`, 50, -5 * index));
    const pairs = pairsOf(
      [...bore(3.4, 6.5), ...notes('MARK PART NUMBER', 'PACK SINGLY')],
      [...bore(7, 11), ...notes('PASSIVATE', 'MARK PART NUMBER', 'PACK SINGLY')],
    );
    expect(pairs.map(({ gist }) => gist)).toEqual([
      'Circle ⌀3.4 → 7',
      'Circle ⌀6.5 → 11',
      'Text 2. → 3., moved by 5',
      'Text 3. → 4., moved by 5',
    ]);
  });
});
