import { expect, it } from 'vitest';
import { transformPoint } from '#core/matrix';
import { drawingOf, insert, line } from '../compare/fixtures/drawings';
import type { DXFParser } from '../model/drawing';
import { BlockWalker, type PlacedEntity, type WalkOptions } from './walk';

function leavesOf(drawing: DXFParser, options?: WalkOptions): PlacedEntity[] {
  const walker = new BlockWalker(drawing, options);
  const leaves: PlacedEntity[] = [];
  // One walker serves all top-level entities, so they share its layer states and its budget of
  // records.
  for (const entity of drawing.entities) walker.walk(entity, (placed) => leaves.push(placed));
  return leaves;
}

const bar = line(0, 0, 10, 0);

it('turns a nested block the other way under a mirror', () => {
  const blocks = { OUTER: [insert('INNER', { rotation: 30 })], INNER: [bar] };
  const [{ matrix }] = leavesOf(drawingOf([insert('OUTER', { scaleX: -1 })], blocks));
  // The inner turn applies first: 30 degrees take (10, 0) to (8.66, 5), then the mirror negates x.
  expect(transformPoint(matrix, { x: 10, y: 0 })).toEqual({ x: expect.closeTo(-8.66), y: expect.closeTo(5) });
});

it('places every cell of an array that meets the window', () => {
  const array = { columns: 4, rows: 3, columnSpacing: 20, rowSpacing: 20 };
  const drawing = drawingOf([insert('BAR', { array }), line(90, 90, 99, 99)], { BAR: [bar] });
  expect(leavesOf(drawing)).toHaveLength(13);
  // Each cell's box grows by half its length, 5. In the row at y 20, the cells at x 20 and 40 meet
  // the window; the one at 0 ends at 15 and the one at 60 starts at 55.
  expect(leavesOf(drawing, { window: { minX: 18, minY: 15, maxX: 45, maxY: 25 } })).toHaveLength(2);
});

it('enters a block that contains itself once, and no more than eight levels of others', () => {
  const selves = Array.from({ length: 10 }, () => insert('SELF'));
  expect(leavesOf(drawingOf([insert('SELF')], { SELF: [...selves, bar] }))).toHaveLength(1);
  const chain = Object.fromEntries(Array.from({ length: 12 }, (_, i) => [`B${i}`, [bar, insert(`B${i + 1}`)]]));
  // B0 to B7 give one bar each, and the insert of B8 is refused.
  expect(leavesOf(drawingOf([insert('B0')], chain))).toHaveLength(8);
});

it('passes over what is invisible, and over all that an invisible insert holds', () => {
  const blocks = { STATES: [bar, { ...bar, invisible: true }] };
  expect(leavesOf(drawingOf([insert('STATES'), insert('STATES', { invisible: true })], blocks))).toHaveLength(1);
});

it("hands an insert's layer and colour down to what its block has on layer 0", () => {
  const blocks = { BAR: [bar, line(0, 0, 1, 1, 'OWN'), line(0, 0, 1, 1, 'DEFPOINTS')] };
  const drawing = drawingOf([insert('BAR', { layer: 'PARTS', color: 3 })], blocks);
  const styles = (options?: WalkOptions) =>
    leavesOf(drawing, options).map(({ style }) => `${style.layer} ${style.color}`);
  expect(styles()).toEqual(['PARTS 3', 'OWN undefined']);
  // The bar is looked up under PARTS, the layer it inherits, so hiding layer 0 does not remove it.
  expect(styles({ isLayerShown: (layer) => layer !== '0' })).toEqual(['PARTS 3', 'OWN undefined']);
  expect(styles({ isLayerShown: (layer) => layer !== 'PARTS' })).toEqual([]);
});
