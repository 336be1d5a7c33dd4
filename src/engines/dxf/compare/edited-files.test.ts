import { expect, it } from 'vitest';
import { block, drawingOf, type FileParts, record } from '../fixtures/dxf-text';
import { DXFParser } from '../model/drawing';
import { COMMENT, STAND_IN } from '../model/format';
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
const dimensioned = (override: string): FileParts => ({
  blocks: [block('*D1', record('LINE', '11=25'), record('MTEXT', '1=25'))],
  entities: [record('DIMENSION', '2=*D1 14=25', override)],
});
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
  ['the text of a dimension', (size) => dimensioned(`1=M${size}`)],
  ['the override of a dimension that was not redrawn', (count) => dimensioned(`1=${count}x<>`)],
  ['the Y scale of an insert', (scale) => ({ ...placed(), entities: [record('INSERT', `2=PART 42=1.${scale}`)] })],
  ['the rows of an array', (rows) => ({ ...placed(), entities: [record('INSERT', `2=PART 71=${rows} 45=30`)] })],
  ['a constant attribute', (size) => placed(record('ATTDEF', `1=M${size} 2=THREAD 70=2`))],
  ['an attribute of several lines', (size) => only(record('ATTRIB', `1= 2=NOTE 101=Embedded 40=2.5 1=M${size}`))],
  ['its second line', (size) => only(record('ATTRIB', `1=TAP 2=NOTE 101=Embedded 40=2.5 3=TAP\\P 1=M${size}`))],
  ['the side of a deviation', (n) => only(record('MTEXT', n === 2 ? '1=25\\S0.1^;' : '1=25\\S^0.1;'))],
  ['the side of one in a dimension', (n) => dimensioned(n === 2 ? '1=25\\S0.1^;' : '1=25\\S^0.1;')],
  ['what is struck out', (n) => only(record('MTEXT', n === 2 ? '1={\\KM6}/M8' : '1=M6/\\KM8'))],
  ['the bar over a signal', (n) => only(record('TEXT', n === 2 ? '1=%%oRESET' : '1=RESET'))],
])('finds a change in %s, and none after saving', (_, parts) => {
  const before = drawingOf(parts(2));
  expect(changes(before, drawingOf(parts(4)))).toBe(2);
  expect(changes(before, new DXFParser(before.toDXFString()).parse())).toBe(0);
});

it.each<[string, FileParts, FileParts]>([
  ['the measured value, left out or marked', dimensioned('1='), dimensioned('1=<>')],
  [
    'a line through a text, however it ends',
    only(record('MTEXT', '1={\\KM6}/M8')),
    only(record('MTEXT', '1=\\KM6\\k/M8')),
  ],
  ['the default of an attribute', placed(record('ATTDEF', '1=M6 70=0')), placed(record('ATTDEF', '1=M8 70=0'))],
])('finds none in %s', (_, before, after) => {
  expect(changes(drawingOf(before), drawingOf(after))).toBe(0);
});

it('finds none in a dimension drawn here that another program, which drops comments, has saved again', () => {
  const drawing = drawingOf({ header: '9=$INSUNITS 70=4' });
  const ends = { x1: 0, y1: 0, x2: 64, y2: 0, x: 32, y: 8, textX: 32, textY: 8 };
  drawing.entities = [{ type: 'DIMENSION', layer: '0', text: '64.00 mm', ...ends }];
  const saved = drawing.toDXFString();
  const savedAgain = saved.replaceAll(`${COMMENT}\r\n${STAND_IN}\r\n`, '');
  expect(savedAgain).not.toBe(saved);
  expect(changes(new DXFParser(saved).parse(), new DXFParser(savedAgain).parse())).toBe(0);
});

it('names the formatting that changes what a text says', () => {
  const [before, after] = ['25\\S0.1^;', '\\K25\\k\\S^0.1;'].map((value) =>
    drawingOf(only(record('MTEXT', `1=${value}`))),
  );
  expect(compareDXFEntities(before, after).modifiedPairs[0].summary).toContain(
    '"25[raised: 0.1]" → "[struck out: 25][lowered: 0.1]"',
  );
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
