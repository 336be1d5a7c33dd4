import { describe, expect, it } from 'vitest';
import { block, drawingOf, dxfFile, type FileParts, record } from '../fixtures/dxf-text';
import { DXFParser } from '../model/drawing';
import { plottedLayers } from '../model/file-layers';
import { describeLeftOut, describeNotSaved } from '../model/left-out';
import { compareDXFEntities } from './compare';
import { findUnseenChanges } from './left-out';

const PART = [1, 2, 3].map((y) => record('LINE', `10=0 20=${y} 11=5 21=${y}`));
const label = (text: string, groups = '8=0') => record('TEXT', `10=1 20=1 40=2 1=${text}`, groups);
const withPart = ({ entities = [], blocks }: FileParts) => drawingOf({ entities: [...PART, ...entities], blocks });

it.each<[string, (value: string) => FileParts]>([
  ['ACAD_TABLE', (value) => ({ entities: [record('ACAD_TABLE', `10=0 20=0 1=${value}`)] })],
  ['TOLERANCE', (value) => ({ blocks: [block('FRAME', record('TOLERANCE', `1=${value}`))] })],
  ['invisible ATTRIB', (value) => ({ entities: [record('ATTRIB', `70=1 1=${value}`), record('SEQEND')] })],
  ['invisible ATTRIB', (value) => ({ entities: [record('ATTRIB', `70=1 1= 101=Embedded 1=${value}`)] })],
  ['invisible ATTRIB', (value) => ({ blocks: [block('PART', record('ATTDEF', `70=3 1=${value}`))] })],
  ['MULTILEADER block', (value) => ({ entities: [record('MULTILEADER', `300={ 296=1 301=} 302=${value}`)] })],
  ['MLINE width', (value) => ({ entities: [record('MLINE', `40=${value} 11=0 21=0 11=9 21=0`)] })],
  ['SPLINE end tangents', (value) => ({ entities: [record('SPLINE', `12=1 22=${value} 11=0 21=0 11=9 21=0`)] })],
  ['external reference', (value) => ({ blocks: [record('BLOCK', `2=FRAME 70=4 1=${value}.dwg`) + record('ENDBLK')] })],
  ['Other layouts', (value) => ({ entities: [label(value, '67=1'), record('VIEWPORT', '67=1')] })],
  ['Other layouts', (value) => ({ blocks: [block('*Paper_Space0', label(value))] })],
])('notices a change that is not shown: %s', (kind, parts) => {
  const changes = (a: string, b: string) => findUnseenChanges(withPart(parts(a)), withPart(parts(b)));
  const found = changes('0.1', '0.2');
  expect(found).toMatchObject([{ kind, countA: 1, countB: 1 }]);
  expect(changes('0.1', '0.1')).toEqual([]);
  expect(changes('0.2', '0.1')).toEqual(found);
  expect(changes('0.1', '0.3')[0].fingerprint).not.toBe(found[0].fingerprint);
});

describe('layers that a file has off', () => {
  const [ON, OFF, FROZEN] = ['62=7', '62=-7', '70=1'];
  const withHoles = (state: string, ...places: number[]) =>
    drawingOf({
      tables: [record('LAYER', '2=HOLES', state)],
      entities: [...PART, ...places.map((x) => record('CIRCLE', `8=HOLES 10=${x} 40=1`))],
    });
  const kinds = (...pair: Parameters<typeof findUnseenChanges>) => findUnseenChanges(...pair).map(({ kind }) => kind);

  it.each([
    [withHoles(OFF, 1), withHoles(ON, 1, 4), ['Layers switched on in Rev B', 'Changes on layers that are off']],
    [withHoles(ON, 1), withHoles(FROZEN, 1), ['Layers switched off in Rev B']],
    [withHoles(ON, 1), withHoles('290=0', 1), ['Layers switched off in Rev B']],
    [withHoles(OFF, 1), withHoles(FROZEN, 2), ['Changes on layers that are off']],
    [withHoles(OFF, 1), withHoles(FROZEN, 1), []],
    [withHoles(OFF), withHoles(ON), []],
  ])('are listed where they differ (%#)', (revA, revB, expected) => {
    expect(kinds(revA, revB, { hiddenLayers: ['HOLES'] })).toEqual(expected);
  });

  it('include DEFPOINTS, which never prints', () => {
    const [revA, revB] = ['M6', 'M8'].map((text) =>
      drawingOf({ tables: [record('LAYER', '2=Defpoints 62=7')], entities: [...PART, label(text, '8=Defpoints')] }),
    );
    expect(kinds(revA, revB)).toEqual(['Changes on layers that are off']);
    expect([...plottedLayers(revA)]).toEqual(['0']);
  });

  it('are left to the entity comparison once they take part, and do not include those the user turns off', () => {
    expect(kinds(withHoles(OFF, 1), withHoles(OFF, 2), { comparedLayers: ['HOLES'] })).toEqual([]);
    const pair = [withHoles(ON, 1), withHoles(ON, 2)] as const;
    for (const drawing of pair) drawing.setLayerState('HOLES', { visible: false });
    expect(kinds(...pair)).toEqual([]);
  });
});

it.each([
  [undefined, 1, ['no unit', 'Inches']],
  [6, 7, ['Meters', 'unit code 7']],
  [undefined, 0, undefined],
  [7, 7, undefined],
  [4, 1, ['Millimeters', 'Inches']],
])('notices a unit that changed from %s to %s while the numbers stayed', (from, to, units) => {
  const [revA, revB] = [from, to].map((code) =>
    drawingOf({ header: code === undefined ? undefined : `9=$INSUNITS 70=${code}`, entities: PART }),
  );
  expect(findUnseenChanges(revA, revB).at(0)?.units).toEqual(units);
});

it('says nothing of the unit of a drawing that was converted', () => {
  const [revA, revB] = [
    [4, 254],
    [1, 10],
  ].map(([code, x]) => drawingOf({ header: `9=$INSUNITS 70=${code}`, entities: [record('LINE', `11=${x}`)] }));
  expect(findUnseenChanges(revA, revB)).toEqual([]);
});

it('takes new handles, block numbers, last digits and flags that are off for no change', () => {
  const dimension = (name: string, handle: string, place: string, flag = ''): FileParts => ({
    blocks: [block(name, label('M6'))],
    entities: [
      record('ARC_DIMENSION', `5=${handle} 330=${handle}F 2=${name} ${place}`),
      record('IMAGE', `70=3 ${flag}`),
    ],
  });
  const [revA, revB] = [
    dimension('*D1', 'A', '10=12.5 20=1.2E-16 50=0.3333333333333333'),
    dimension('*D7', 'B', '10=12.500 20=0.0 50=0.3333333333333334', '290=0'),
  ].map(withPart);
  expect(findUnseenChanges(revA, revB)).toEqual([]);
});

it('shows, compares and saves a table by the block that holds its picture, whatever its number', () => {
  const withTable = (name: string, cell: string) =>
    withPart({
      blocks: [block(name, label(cell))],
      entities: [record('ACAD_TABLE', `2=${name} 10=20 20=9 11=0 21=1 41=0.06 70=3 1=${cell}`)],
    });
  const [revA, renumbered, changed] = [withTable('*T1', 'M6'), withTable('*T7', 'M6'), withTable('*T1', 'M8')];
  expect(revA.entities.at(-1)).toMatchObject({ type: 'INSERT', x: 20, y: 9, rotation: 90, scaleX: 1 });
  expect(describeNotSaved(revA.leftOut)).toBe('tables (saved as blocks)');
  for (const same of [renumbered, new DXFParser(revA.toDXFString()).parse()]) {
    expect(compareDXFEntities(revA, same).added).toEqual([]);
    expect(findUnseenChanges(revA, same)).toEqual([]);
  }
  expect(compareDXFEntities(revA, changed).modifiedPairs[0].summary).toContain('Text M6 → M8');
});

it('notices a solid whose body is kept apart from it', () => {
  const withBody = (data: string) =>
    new DXFParser(
      record('SECTION', '2=ACDSDATA') +
        record('ACDSRECORD', `2=AcDbDs::ID 320=A 2=ASM_Data 310=${data}`) +
        record('ENDSEC') +
        dxfFile({ entities: [record('REGION', '5=A')] }),
    ).parse();
  expect(findUnseenChanges(withBody('01'), withBody('02'))).toMatchObject([{ kind: 'REGION' }]);
});

it('says what a drawing lacks of its file', () => {
  const entities = [record('IMAGE'), record('IMAGE'), label('A', '67=1')];
  expect(describeLeftOut(withPart({ entities }).leftOut)).toBe('2 IMAGE, 1 entity on other layouts');
  expect(describeLeftOut(drawingOf({ blocks: [block('*Model_Space', ...PART)] }).leftOut)).toBe('');
});

it.each([
  ['HEADER', true],
  ['ENTITIES', false],
])('tells whether a file that stops after its %s section is cut off', (name, breaksOff) => {
  expect(new DXFParser(record('SECTION', `2=${name}`) + record('ENDSEC')).parse().leftOut.breaksOff).toBe(breaksOff);
});
