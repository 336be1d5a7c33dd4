/*
 * Builds small drawings whose blocks multiply and checks both answers to that: a drawing over a
 * limit is still read but reports blocks left out, and one far beyond makes reading throw.
 */
import { expect, it } from 'vitest';
import { block, drawingOf, record } from '../fixtures/dxf-text';
import { describeLeftOut } from './left-out';

/** A line under `levels` of blocks, each of which places the next one `copies` times. */
function nested(levels: number, copies: number, array = '8=0') {
  const blocks = Array.from({ length: levels - 1 }, (_, level) =>
    block(`B${level}`, record('INSERT', `2=B${level + 1}`, array).repeat(copies)),
  );
  // The innermost block places B0 again, which closes a loop. A block still being measured adds
  // nothing, so eight levels stay within the depth limit.
  const innermost = block(`B${levels - 1}`, record('LINE', '11=1'), record('INSERT', '2=B0').repeat(copies));
  return drawingOf({ blocks: [...blocks, innermost], entities: [record('INSERT', '2=B0')] });
}

it.each<[string, Parameters<typeof nested>, boolean]>([
  ['eight levels', [8, 2], false],
  ['a block that holds only itself', [1, 100], false],
  ['nine levels', [9, 1], true],
  ['millions of copies', [6, 13], true],
  ['an endless array', [2, 1, '70=30000 71=30000 44=2 45=2'], true],
])('tells whether all is drawn of %s', (_, shape, isCutShort) => {
  expect(describeLeftOut(nested(...shape).leftOut).startsWith('blocks')).toBe(isCutShort);
});

it('refuses blocks that multiply beyond all measure', () => {
  expect(() => nested(8, 12)).toThrow('more than 30 million entities');
  expect(() => nested(3, 1, '70=200 71=200 44=2 45=2')).toThrow('more than 30 million entities');
  // The 500 vertices alone would cost 126 records, about 8.3 million over 65,536 cells; the points
  // that the bulges add take it past the limit.
  const scallops = block('EDGE', record('LWPOLYLINE', '10=0 20=0 42=1 10=1 20=0 42=1 '.repeat(250).trim()));
  const insert = record('INSERT', '2=EDGE 70=256 71=256 44=2 45=2');
  expect(() => drawingOf({ blocks: [scallops], entities: [insert] })).toThrow('more than 30 million entities');
});
