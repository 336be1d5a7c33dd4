/*
 * Runs `entitiesNear` on one entity at a time, with three blocks defined, and checks whether that
 * entity is kept for a patch some 80 units away from it.
 */
import { expect, it } from 'vitest';
import { IDENTITY } from '#core/matrix';
import { block, drawingOf, record } from '#engines/dxf/fixtures/dxf-text';
import { entitiesNear } from './changed-area';

it.each([
  ['a text that ends far short of it', record('TEXT', '10=0 20=0 40=2 1=R12'), false],
  ['a tiny text that is painted much larger', record('TEXT', `10=0 20=0 40=0.01 1=${'W'.repeat(90)}`), true],
  ['a block without lettering', record('INSERT', '2=BOLT 10=0 20=0'), false],
  ['a block with lettering in a block of its own', record('INSERT', '2=PART 10=0 20=0'), true],
])('decides whether to paint %s into a patch', (_name, entity, isPainted) => {
  const blocks = [
    block('BOLT', record('CIRCLE', '10=0 20=0 40=1')),
    block('LABEL', record('TEXT', '10=0 20=0 40=0.01 1=M3')),
    block('PART', record('INSERT', '2=LABEL 10=0 20=0')),
  ];
  // Under the identity map a unit is a pixel. Text 0.01 high counts as enlarged 1.1 / 0.01 = 110
  // times, which stretches its box to here.
  const patch = { minX: 80, minY: 0, maxX: 90, maxY: 10 };
  expect(entitiesNear(drawingOf({ blocks, entities: [entity] }), patch, IDENTITY).length > 0).toBe(isPainted);
});
