import { expect, it } from 'vitest';
import { block, drawingOf, type FileParts, record } from '../fixtures/dxf-text';
import { DXFParser } from '../model/drawing';
import { compareDXFEntities } from './compare';

const only = (...entities: string[]): FileParts => ({ entities });
const placed = (...contents: string[]): FileParts => ({
  blocks: [block('PART', record('CIRCLE', '40=9'), ...contents)],
  entities: [record('INSERT', '2=PART')],
});
const track = (whole: string, first = '') => only(record('LWPOLYLINE', `${whole} 10=0 20=0 ${first} 10=9 20=0`));
const oldTrack = (whole: string, first = '42=0') =>
  only(
    record('POLYLINE', whole),
    record('VERTEX', `10=0 20=0 ${first}`),
    record('VERTEX', '10=9 20=0'),
    record('SEQEND'),
  );
const onLayer = (layer: string) => placed(record('LINE', `8=${layer} 11=5`));

function changes(a: DXFParser, b: DXFParser, ignoreLayerNames = false): number {
  const { removed, added } = compareDXFEntities(a, b, { ignoreLayerNames });
  return removed.length + added.length;
}

it.each<[string, (value: number) => FileParts]>([
  ['the width of a polyline', (width) => track(`43=${width}`)],
  ['a taper', (width) => track('70=0', `40=1 41=${width}`)],
  ['the width of an old-style arc', (width) => oldTrack(`40=${width} 41=${width}`, '42=1')],
  ['the taper of an old-style arc', (width) => oldTrack('40=1', `41=${width} 42=1`)],
  ['the way a text is mirrored', (flags) => only(record('TEXT', `1=TOP 71=${flags}`))],
  ['the room of a fitted text', (half) => only(record('TEXT', `1=TOP 72=5 10=-${half} 11=${half}`))],
  ['the rim of a radial dimension without a block', (x) => only(record('DIMENSION', `70=4 11=9 15=${x}`))],
  ['a point in a block', (x) => placed(record('POINT', `10=${x}`))],
  ['the layer of a line in a block', (tool) => onLayer(`TOOL${tool}`)],
  ['the visibility of a line in a block', (state) => placed(record('LINE', `11=5 60=${state % 4 ? 1 : 0}`))],
])('finds a change in %s, and none after saving', (_, parts) => {
  const before = drawingOf(parts(2));
  expect(changes(before, drawingOf(parts(4)))).toBe(2);
  expect(changes(before, new DXFParser(before.toDXFString()).parse())).toBe(0);
});

it('takes an even width for the same however it is stated', () => {
  for (const other of [track('70=0', '40=2 41=2'), oldTrack('40=2 41=2')]) {
    expect(changes(drawingOf(track('43=2')), drawingOf(other))).toBe(0);
  }
});

it('does not take the kind of an attribute for mirroring', () => {
  const attribute = (kind: number) => drawingOf(only(record('ATTRIB', `100=AcDbText 1=M6 2=SIZE 71=${kind}`)));
  expect(changes(attribute(1), attribute(2))).toBe(0);
});

it('ignores layer names inside blocks too when asked to', () => {
  expect(changes(drawingOf(onLayer('CUT')), drawingOf(onLayer('ETCH')), true)).toBe(0);
});
