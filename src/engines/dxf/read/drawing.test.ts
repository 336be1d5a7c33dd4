/*
 * Checks how DXF bytes become text and how that text becomes a drawing. Small drawings are built
 * from group strings by the fixtures, run through `DXFParser` and compared on entities, layers,
 * bounds and units. Some are also saved and read again, which holds the writer to the same result
 * as the reader. The last group damages its input, where the reader must give something usable or
 * refuse with one fixed message.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { messageOf } from '#core/errors';
import { AWKWARD_PART } from '../fixtures/awkward-part';
import { block, drawingOf, dxfFile, entitiesOf, record } from '../fixtures/dxf-text';
import { DXFParser } from '../model/drawing';
import { describeLeftOut, describeNotSaved } from '../model/left-out';
import { unitRatio } from '../model/units';
import { decodeDXFBytes } from './decode';
import { parseNumberAt } from './pairs';

const REFUSAL = 'Invalid or binary DXF format. Please provide standard ASCII DXF.';
const line = (groups = '8=0'): string => record('LINE', '10=0 20=0 11=5 21=0', groups);
const times = (count: number, text: string): string[] => Array(count).fill(text);

describe('decoding', () => {
  const withCodePage = (name: string, ...bytes: number[]) =>
    Uint8Array.from([...Buffer.from(`9\n$DWGCODEPAGE\n3\n${name}\n`), ...bytes]);

  it.each([
    ['UTF-8 with a mark', Buffer.from('\ufeff0\nGröße'), /^0\nGröße$/],
    ['UTF-16 with a mark', Buffer.from('\ufeff0\nGröße', 'utf16le').swap16(), /^0\nGröße$/],
    ['UTF-16 without a mark', Buffer.from('0\nGröße', 'utf16le'), /^0\nGröße$/],
    ['UTF-8 under a stale code page', withCodePage('ANSI_950', ...Buffer.from('基板')), /基板$/],
    ['Central European', withCodePage('ansi_1250', 0x50, 0x72, 0xf9, 0x6d, 0xec, 0x72), /Průměr$/],
    ['Shift-JIS by trial', Uint8Array.of(0x8a, 0xee, 0x94, 0xc2), /^基板$/],
    ['half-width katakana by trial', Uint8Array.of(0x4d, 0x38, 0xce, 0xde, 0xd9, 0xc4), /^M8ﾎﾞﾙﾄ$/],
    ['a lone kanji after a letter', Uint8Array.of(0x41, 0x95, 0x94), /^A部$/],
    ['Latin-1 that is valid Shift-JIS', Buffer.from('TÜRHÖHE Ø10 90°', 'latin1'), /^TÜRHÖHE Ø10 90°$/],
    ['two signs in a row', Buffer.from('4×Ø5', 'latin1'), /^4×Ø5$/],
    ['three accents in a row', Buffer.from('ABCÄÜÖ', 'latin1'), /^ABCÄÜÖ$/],
    ['a lone Chinese character after a letter', Uint8Array.of(0x41, 0xc3, 0xe6, 0x0a), /^A面\n$/],
    ['Latin-1 that is valid GBK', Buffer.from('Größe Länge', 'latin1'), /^Größe Länge$/],
  ])('reads %s', (_name, bytes, text) => {
    expect(decodeDXFBytes(bytes)).toMatch(text);
  });

  it('reads plain decimals to the very value of the full parser', () => {
    const decimals = fc.stringMatching(/^ ?-?\d{0,12}\.?\d{0,12}$/);
    // A result of undefined means that the quick parser declines; any number it does return must
    // equal that of parseFloat, with no allowance for rounding. `includes`, unlike `===`, matches
    // NaN with NaN, which parseFloat gives for an empty string or a lone minus.
    fc.assert(
      fc.property(decimals, (text) =>
        [undefined, Number.parseFloat(text)].includes(parseNumberAt(text, 0, text.length)),
      ),
      { seed: 1, numRuns: 5000 },
    );
  });
});

describe('reading a drawing', () => {
  // The cases fail at different points: blank text has no head, the binary sentinel is matched
  // outright, the letter contains no DXF word, and the last one does contain `line` but yields no
  // group pairs.
  it.each(['', ' \n', 'AutoCAD Binary DXF\r\n\x1a\0\0SECTION', 'Dear Sam,\n12\nsee you', 'Draw a line\nand an arc'])(
    'refuses %j',
    (text) => {
      expect(() => new DXFParser(text).parse()).toThrow(REFUSAL);
    },
  );

  it('reads a bare fragment and finds its way back after stray lines', () => {
    // Line endings of three kinds are mixed, and the type is in lower case. After the stray lines
    // the reader must pick up the pairs again, so `2e1` still lands in y1 as 20. The missing group
    // 21 gives y2 = 0, and the circle without a group 40 gets radius 1.
    const fragment = '\n  0\r\nline\r\n 10\r\n1\r\nstray\r\n0\r\n12.5\r\n1072\r 20\r2e1\r11\n3\n0\nCIRCLE';
    expect(new DXFParser(fragment).parse().entities).toMatchObject([
      { type: 'LINE', x1: 1, y1: 20, x2: 3, y2: 0, _id: 'dxf_ent_1' },
      { type: 'CIRCLE', r: 1, _id: 'dxf_ent_2' },
    ]);
  });

  it('makes up no place for an entity, and names what it leaves out', () => {
    // `1e400` overflows to Infinity and is as unreadable as `xyz`. Bad coordinates cost the
    // entity, while the bad group 39 of the circle is no place and does no harm. The insert of a
    // missing block stays in the list and is only reported.
    const { entities, leftOut } = drawingOf({
      entities: [
        record('LINE', '10=xyz 20=0 11=1e400 21=5'),
        record('POLYLINE') + record('VERTEX', '10=0 20=none') + record('VERTEX', '10=5 20=5') + record('SEQEND'),
        record('INSERT', '2=GONE 10=5 20=5'),
        record('CIRCLE', '10=5 20=5 40=2 39=none'),
      ],
    });
    expect(entities.map(({ type }) => type)).toEqual(['INSERT', 'CIRCLE']);
    expect(describeLeftOut(leftOut)).toBe(
      '1 LINE with unreadable coordinates, 1 POLYLINE with unreadable coordinates, 1 block missing in the file (GONE)',
    );
    expect(describeNotSaved(leftOut)).not.toContain('GONE');
  });

  it('numbers the entities in order, and tells apart names that hash alike', () => {
    // Both names have the same 31-based string hash: 65 × 31 + 97 and 66 × 31 + 66 are each 2112.
    // Going past 1000 entities takes the id counter through 9, 99 and 999, where it must grow by a
    // digit.
    const layers = Array.from({ length: 1001 }, (_, index) => ['Aa', 'BB'][index % 2]);
    const { entities } = drawingOf({ entities: layers.map((layer) => line(`8=${layer}`)) });
    expect(entities).toMatchObject(layers.map((layer, index) => ({ layer, _id: `dxf_ent_${index + 1}` })));
  });

  it('reads the layer table, listing numbered layers first', () => {
    // A negative color 62 means that the layer is switched off, and 70=5 combines frozen (1) with
    // locked (4). `constructor` would clash with an inherited property if layers were kept in a
    // plain object.
    const { layers } = drawingOf({
      tables: [
        record('LAYER', '2=constructor 62=-5 70=5 420=255'),
        record('LAYER', '2=12'),
        record('LAYER', '2=\\U+00D6l'),
      ],
      entities: [
        line('8=3'),
        record('IMAGE', '8=Photos'),
        record('POINT', '8=Defpoints'),
        record('ATTRIB', '8=Secret 70=1 1=x'),
      ],
    });
    // `Photos` is listed although an IMAGE has no reader, but `Secret` is not: an invisible
    // attribute is skipped before its layer is registered.
    expect([...layers.keys()]).toEqual(['0', '3', '12', 'constructor', 'Öl', 'Photos', 'Defpoints']);
    expect(layers.get('constructor')).toMatchObject({
      color: 5,
      visible: false,
      frozen: true,
      locked: true,
      customHex: '#0000ff',
    });
    expect(layers.get('Defpoints')?.visible).toBe(false);
  });

  it('switches layers on when the drawing would be blank', () => {
    const { layers, bounds } = drawingOf({ tables: [record('LAYER', '2=A 70=1')], entities: [line('8=A')] });
    expect(layers.get('A')).toMatchObject({ visible: true, frozen: false });
    expect(bounds.maxX).toBe(5);
  });

  // Paper space wins if the model draws at most 2 primitives and paper holds more than 4 times as
  // many: against 2 lines, 9 exceed the limit of 8 but 8 do not. The single insert counts as the 3
  // lines of its block; counted as 1 it would lose to the 5 lines on paper.
  it.each([
    ['paper space over a nearly empty model', [line(), line(), ...times(9, line('67=1'))], 9],
    ['model space otherwise', [line(), line(), ...times(8, line('67=1'))], 2],
    ['a model that is one block', [record('INSERT', '2=Part'), ...times(5, line('67=1'))], 1],
    ['the model space block when there is nothing else', [], 4],
  ])('shows %s', (_name, entities, count) => {
    const blocks = [block('Part', ...times(3, line())), block('*MODEL_SPACE', ...times(4, line()))];
    expect(drawingOf({ blocks, entities }).entities).toHaveLength(count);
  });

  it.each([
    ['9=$INSUNITS 70=1', 'in', 25.4],
    ['9=$INSUNITS 70=10', 'mils', 0.0254],
    ['9=$MEASUREMENT 70=0', 'in', 1],
    ['9=$INSUNITS 70=4 9=$MEASUREMENT 70=0', 'mm', 1],
    ['9=$INSUNITS 70=0', 'unitless', 1],
    ['9=$INSUNITS 70=21', 'mm', 1],
    [undefined, 'mm', 1],
  ])('takes %s as %s, rescaling only by a declared unit, and saves it so', (header, unitName, ratio) => {
    const metric = drawingOf({ header: '9=$INSUNITS 70=4' });
    const drawing = drawingOf({ header });
    const saved = new DXFParser(drawing.toDXFString()).parse();
    expect([drawing.unitName, unitRatio(metric, drawing), unitRatio(metric, saved)]).toEqual([unitName, ratio, ratio]);
    // With no header the millimetres are an assumption, and saving must not turn that into a
    // declared unit.
    expect(saved.unitName).toBe(header ? unitName : 'unitless');
  });

  it('ends a polyline that lacks its SEQEND at the next record', () => {
    const vertices = record('VERTEX', '8=Cut 10=0 20=0') + record('VERTEX', '10=1 20=0');
    expect(entitiesOf(record('POLYLINE') + vertices, line())).toMatchObject([
      { type: 'LWPOLYLINE', layer: 'Cut' },
      { type: 'LINE' },
    ]);
  });
});

describe('damaged input', () => {
  it('measures and counts blocks that contain themselves', () => {
    const inserts = (name: string) => times(10, record('INSERT', `2=${name} 10=1`));
    const drawing = drawingOf({
      blocks: [block('A', line(), ...inserts('A'), ...inserts('B')), block('B', ...inserts('A'))],
      entities: inserts('A'),
    });
    // Each nested insert moves its content by 1, so the limit on x also limits how deep the
    // recursion may go, while ten or more inserts per block would multiply the count with every
    // level.
    expect(drawing.bounds.maxX).toBeLessThan(20);
    expect(drawing.getTotalPrimitiveCount()).toBeLessThan(2000);
  });

  it('is read, saved and read again, or refused with the one message', () => {
    const leader = record(
      'MULTILEADER',
      '300=CONTEXT_DATA{ 304=M6 12=1 22=1 302=LEADER{ 10=0 20=0 304=LEADER_LINE{ 10=5 20=5 305=} 303=} 301=}',
    );
    const lines = (dxfFile({ entities: [leader, record('WIPEOUT', '11=1 22=1')] }) + AWKWARD_PART).split('\n');
    const junk = fc.oneof(
      fc.constantFrom(...lines),
      fc.constantFrom('1e308', '-1e308', 'NaN', '2147483647', '-1', '', '101'),
      fc.string(),
    );
    const edit = fc.record({ at: fc.nat(lines.length), removed: fc.nat(3), added: fc.array(junk, { maxLength: 2 }) });
    const damage = fc.record({
      edits: fc.array(edit, { maxLength: 25 }),
      kept: fc.option(fc.nat(lines.join('\n').length), { freq: 2 }),
    });
    fc.assert(
      fc.property(damage, ({ edits, kept }) => {
        const damaged = [...lines];
        for (const { at, removed, added } of edits) damaged.splice(at, removed, ...added);
        // `kept` is null when the text is not cut. It has to become undefined, because slice(0,
        // null) returns an empty string.
        const drawing = new DXFParser(damaged.join('\n').slice(0, kept ?? undefined));
        try {
          drawing.parse();
        } catch (error) {
          expect(messageOf(error)).toBe(REFUSAL);
          return;
        }
        expect(Object.values(drawing.bounds).every(Number.isFinite)).toBe(true);
        expect(new DXFParser(drawing.toDXFString()).parse().entities).toHaveLength(drawing.entities.length);
      }),
      { seed: 20_240_607, numRuns: 600 },
    );
  });
});
