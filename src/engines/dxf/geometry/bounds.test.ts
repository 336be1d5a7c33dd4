import { expect, it } from 'vitest';
import { boxSpan } from '#core/geometry';
import { block, drawingOf, type FileParts, record } from '../fixtures/dxf-text';

const EDGE = record('LINE', '10=0 20=0 11=0.1 21=0.05');
const POINT = record('POINT', '10=0.1 20=0');
const HIDDEN = record('CIRCLE', '60=1 40=50');
const FAR_VOID = record('INSERT', '2=VOID 10=1');
const INSERT = record('INSERT', '2=PART');

it.each<[string, FileParts]>([
  ['a note', { entities: [EDGE, record('TEXT', '10=0 20=0 40=0.003 1=DEBURR')] }],
  ['a point', { entities: [EDGE, POINT] }],
  ['a point in a block', { blocks: [block('PART', EDGE, POINT)], entities: [INSERT] }],
  ['an invisible entity', { entities: [EDGE, HIDDEN] }],
  ['one in a block', { blocks: [block('PART', EDGE, HIDDEN)], entities: [INSERT] }],
  ['a far insert of an empty block', { blocks: [block('VOID')], entities: [EDGE, FAR_VOID] }],
  ['one in a block', { blocks: [block('VOID', HIDDEN), block('PART', EDGE, FAR_VOID)], entities: [INSERT] }],
  [
    'what a block holds on a layer that is off',
    {
      tables: [record('LAYER', '2=DATA 62=-7')],
      blocks: [block('PART', EDGE, record('CIRCLE', '8=DATA 40=50'))],
      entities: [INSERT],
    },
  ],
])('a small part in metres is not dwarfed by %s', (_, parts) => {
  expect(boxSpan(drawingOf(parts).bounds)).toBeCloseTo(0.1, 1);
});
