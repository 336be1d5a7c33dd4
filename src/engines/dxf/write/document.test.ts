/*
 * Saves drawings and reads the text back, with this program's own parser and, in many cases, with
 * ezdxf as an independent judge. The parser shows that a second pass finds what the first one
 * found; ezdxf catches what the parser and the writer would get wrong in the same way. The
 * drawings come from a fixture, from single records put together by `record` and `drawingOf`, or
 * from `DXFWriter`.
 */
import { describe, expect, it } from 'vitest';
import { encodeUtf8 } from '#core/text';
import { changesInEzdxf, readWithEzdxf } from '#tests/readers/ezdxf';
import { compareDXFEntities } from '../compare/compare';
import { AWKWARD_PART, LONG_NOTE } from '../fixtures/awkward-part';
import { block, drawingOf, dxfFile, firstOf, record } from '../fixtures/dxf-text';
import { DXFParser } from '../model/drawing';
import type { Vertex } from '../model/entities';
import { describeNotSaved } from '../model/left-out';
import { syncEntityRenderGeometry } from '../model/sync-geometry';
import { generateSampleMechanicalDXF } from '../sample';
import { DXFWriter } from './builder';

const read = (text: string): DXFParser => new DXFParser(text).parse();

/**
 * Joining both lists in one expectation makes a failure print the very entities that differ, not
 * just a count.
 */
function expectSameAfterSaving(drawing: DXFParser): void {
  const { added, removed } = compareDXFEntities(drawing, read(drawing.toDXFString()), { tol: 1e-9 });
  expect([...removed, ...added]).toEqual([]);
}

describe('saving a drawing that was read', () => {
  it('changes nothing', () => {
    const drawing = read(AWKWARD_PART);
    expectSameAfterSaving(drawing);
    const saved = read(drawing.toDXFString());
    expect([...saved.layers.values()]).toEqual([...drawing.layers.values()]);
    expect([...saved.blocks.keys()]).not.toContain('Missing');
  });

  it.each(['{braces} ⌀10 45°', '2·12 kN ≤ 3 µm, 50 Ω → ✓', 'C:\\Parts\\new\\Old', 'x^2 a^I'])(
    'hands on %s as it was typed',
    (typed) => {
      const drawing = drawingOf({ entities: [record('TEXT', '1=Note')] });
      // Set after parsing, so that the characters are the literal text and are not taken for codes
      // on the way in.
      Object.assign(drawing.entities[0], { text: typed });
      const text = drawing.toDXFString();
      expect(read(text).entities).toMatchObject([{ text: typed }]);
      // In a DXF text a caret and the character after it stand for a control character, so a
      // literal caret goes out with a blank behind it: `a^I` is written as `a^ I`, or it would be
      // read as a tab.
      const shown = typed.replace('⌀', '%%c').replace('°', '%%d').replaceAll('^', '^ ');
      expect(readWithEzdxf(text).entities).toMatchObject([{ text: shown }]);
    },
  );

  it('writes the diameter sign of a paragraph as the code that every font knows', () => {
    const drawing = drawingOf({ entities: [record('MTEXT', '1=Note')] });
    Object.assign(drawing.entities[0], { text: '⌀10 45°' });
    expect(read(drawing.toDXFString()).entities).toMatchObject([{ text: '⌀10 45°' }]);
    // Only the diameter sign turns into a code here; the degree sign stays as it is, unlike in a
    // single-line text.
    expect(readWithEzdxf(drawing.toDXFString()).entities).toMatchObject([{ text: '%%c10 45°' }]);
  });

  it('knows layers and text styles whatever their case, and keeps a frozen layer switched on', () => {
    const drawing = drawingOf({
      tables: [
        record('LAYER', '2=Holes 62=5'),
        record('LAYER', '2=Frozen 70=1 62=3'),
        record('LAYER', '2=Both 70=1 62=-3'),
        record('STYLE', '2=Standard 41=0.8'),
      ],
      entities: [record('CIRCLE', '8=HOLES 40=1'), record('TEXT', '8=Holes 1=M6')],
    });
    // The circle names its layer HOLES and still gets the spelling of the table. The text names no
    // style, so the width factor of 0.8 comes from Standard.
    expect(drawing.entities).toMatchObject([{ layer: 'Holes' }, { layer: 'Holes', widthFactor: 0.8 }]);
    // Sets both states at once. The file must then say frozen by 70 = 1 but keep the colour in 62
    // positive, since a negative one would switch the layer off as well. Both was read with -3 and
    // keeps it.
    drawing.setLayerState('Holes', { frozen: true, visible: false });
    // With the line ends turned into blanks, a run of codes and values can be matched as one
    // string.
    const saved = drawing.toDXFString().replaceAll('\r\n', ' ');
    for (const layer of ['Holes 70 1 62 5', 'Frozen 70 1 62 3', 'Both 70 1 62 -3'])
      expect(saved).toContain(`2 ${layer}`);
  });

  it('gives a file in which another reader finds the same entities and nothing to mend', () => {
    const text = read(AWKWARD_PART).toDXFString();
    // Printable ASCII and CRLF line ends only, so a name such as Größe has to be escaped in the
    // file; the report below shows that the other reader gets it back whole.
    expect(text).toMatch(/^(?:[ -~]*\r\n)+$/);
    const report = readWithEzdxf(text);
    expect(report).toMatchObject({
      version: 'AC1015',
      units: 6,
      problems: [],
      layers: expect.arrayContaining(['Größe']),
    });
    // The array must match in length and order too, so a lost, added or moved entity fails. Values
    // such as 1e-7 in an end point and 0.00004 in a scale show that small numbers are not rounded
    // away.
    expect(report.entities).toMatchObject([
      { type: 'LINE', linetype: 'CENTER', end: [123.456789012, 1e-7, 0] },
      { type: 'ARC', start_angle: 0.125 },
      { type: 'ELLIPSE' },
      { type: 'ELLIPSE', ratio: 0.5, major_axis: [-8, 6, 0] },
      { type: 'LWPOLYLINE', flags: 1 },
      { type: 'POLYLINE', flags: 1 },
      ...Array(3).fill({ type: 'SPLINE' }),
      { type: 'SOLID', vtx2: [0, 1, 0] },
      { type: 'POINT' },
      { type: 'TEXT', text: '4×M6 %%c5 10µm', halign: 1, valign: 2, height: 0.0625, align_point: [5, 1, 0] },
      { type: 'TEXT', halign: 5 },
      { type: 'MTEXT', text: LONG_NOTE, attachment_point: 5, style: 'Notes', line_spacing_factor: expect.closeTo(1.5) },
      { type: 'MTEXT', char_height: 2, rotation: 90 },
      { type: 'INSERT', xscale: -0.03937, yscale: 0.00004, rotation: -30 },
      { type: 'INSERT', column_count: 4, row_spacing: 7 },
      { type: 'INSERT' },
      { type: 'DIMENSION', dimtype: 34, geometry: '*D1', defpoint5: [5, 5, 0] },
      { type: 'DIMENSION', dimtype: 4, text: 'R<>', defpoint4: [13, 1, 0] },
      { type: 'HATCH', pattern_name: 'ANSI31' },
    ]);
  });

  it('keeps what bears on how it is drawn, plotted or cut', () => {
    // An old-style polyline is a run of records: the head, one VERTEX for each point, then SEQEND
    // to close the run.
    const sequence = (groups: string, ...vertices: string[]): string =>
      record('POLYLINE', groups) + vertices.map((vertex) => record('VERTEX', vertex)).join('') + record('SEQEND');
    // The records carry what a flat view would not show: heights in 30 and 31, thickness in 39,
    // planes turned over by 230 = -1, and hidden edges in the 70 of a face.
    const original = dxfFile({
      header: '9=$ACADVER 1=AC1009 9=$LTSCALE 40=12.5 9=$PDMODE 70=3',
      tables: [
        record('TABLE', '2=LAYER') + record('LAYER', '2=GUIDES 70=0 62=3 290=0') + record('ENDTAB'),
        record('TABLE', '2=STYLE') + record('STYLE', '2=NARROW 70=4 41=0.25 50=15 3=iso.shx') + record('ENDTAB'),
      ],
      blocks: [block('PIN', record('POINT', '10=1 20=1 30=2'))],
      entities: [
        record('LINE', '8=GUIDES 48=0.25 440=33554559 10=0 20=0 30=5 11=9 21=0 31=0'),
        record('ARC', '10=0 20=0 30=2 39=3 40=5 50=10 51=80 210=0 220=0 230=-1'),
        record('TEXT', '10=1 20=1 30=4 40=2 51=15 1=PLAIN'),
        record('TEXT', '7=NARROW 10=1 20=5 40=2 41=0.1 50=30 210=0 220=0 230=-1 1=BEHIND'),
        record('TEXT', '10=-2 20=0 40=2 72=1 11=0 21=0 1=MID'),
        record('INSERT', '2=PIN 10=1 20=1 30=6 43=2'),
        record('3DFACE', '10=0 20=0 30=1 11=9 21=0 31=2 12=9 22=9 32=3 13=0 23=9 33=4 70=2'),
        sequence('70=9', '10=0 20=0 30=1 70=32', '10=0 20=0 30=7 70=32', '10=9 20=9 30=-2 70=32'),
        sequence('70=128 10=0 20=0 30=3 39=2', '10=0 20=0 42=1', '10=4 20=0'),
      ],
    });
    expectSameAfterSaving(read(original));
    // The check above cannot notice a property that the parser ignores, because it is then absent
    // on both sides. This one compares the source with the saved text through the other reader.
    expect(changesInEzdxf(encodeUtf8(original), 'model', read(original).toDXFString())).toEqual({});
    expect(describeNotSaved(read(original).leftOut)).toBe('');
  });

  it('keeps the size and kind of the arrow heads of leaders, from their style and what overrides it', () => {
    // Pairs of 1070 and a value replace single settings of the dimension style: here 41, the arrow
    // size, and 341, the handle of the arrow block.
    const override = '1001=ACAD 1000=DSTYLE 1002={ 1070=41 1040=0.5 1070=341 1005=B2 1002=}';
    const drawing = drawingOf({
      tables: [
        record('DIMSTYLE', '105=D1 2=NOTES 40=4 41=2.5 341=B1'),
        record('BLOCK_RECORD', '5=B1 2=_DOT'),
        record('BLOCK_RECORD', '5=B2 2=_OPEN'),
      ],
      blocks: [block('_DOT', record('CIRCLE', '40=1')), block('_OPEN', record('LINE', '11=-1 21=1'))],
      entities: ['', override].map((more) => record('LEADER', `3=Notes 10=0 20=0 10=9 20=9 ${more}`.trim())),
    });
    // The size is the style's 41 times its overall scale in 40: 2.5 × 4 = 10, and with the
    // override 0.5 × 4 = 2. The handles B1 and B2 lead to the block names through the block
    // records.
    const heads = [{ arrowHead: { size: 10, blockName: '_DOT' } }, { arrowHead: { size: 2, blockName: '_OPEN' } }];
    expect(drawing.entities).toMatchObject(heads);
    const saved = drawing.toDXFString();
    expect(read(saved).entities).toMatchObject(heads);
    expect(readWithEzdxf(saved).problems).toEqual([]);
  });

  it('keeps the line that a leader draws under its note', () => {
    // The note is 20 wide by group 41, and the override sets the gap in 147 to 0.5. The string
    // stops at 77, whose value each leader below supplies: 1 puts the text above the line, 0 does
    // not.
    const underlined = '75=1 41=20 1001=ACAD 1000=DSTYLE 1002={ 1070=147 1040=0.5 1070=77';
    const above = `73=0 ${underlined} 1070=1 1002=}`;
    const leaders = [above, `74=0 ${above}`, `73=0 ${underlined} 1070=0 1002=}`, `73=3 ${underlined} 1070=1 1002=}`];
    const drawing = drawingOf({ entities: leaders.map((groups) => record('LEADER', `10=0 20=0 10=9 20=9 ${groups}`)) });
    const endsIn = ({ entities }: DXFParser) =>
      entities.map((leader) => 'points' in leader && leader.points.at(-1)?.[0]);
    // The leader ends at x = 9. The line runs on by width and gap, to 9 - 20 - 0.5 = -11.5, or
    // with 74 = 0 the other way to 9 + 20 + 0.5 = 29.5. With 77 = 0, or with 73 = 3 for a leader
    // without a note, nothing is added.
    expect(endsIn(drawing)).toEqual([-11.5, 29.5, 9, 9]);
    expect(endsIn(read(drawing.toDXFString()))).toEqual([-11.5, 29.5, 9, 9]);
  });

  it('names what it cannot keep', () => {
    // The first five types are counted by name. The construction line and the circle are saved in
    // part, so they are described by what is lost; 210 = 0.6 and 230 = 0.8 tilt the circle's
    // plane.
    const entities = [
      ...['IMAGE', 'MESH', 'BODY', 'REGION', 'OLE2FRAME'].map((type) => record(type)),
      record('XLINE', '11=1'),
      record('CIRCLE', '210=0.6 230=0.8'),
    ];
    expect(describeNotSaved(drawingOf({ entities }).leftOut)).toBe(
      '1 IMAGE, 1 MESH, 1 BODY, 1 REGION, 1 OLE2FRAME, construction lines (saved short), tilted or reversed planes',
    );
  });

  it('goes over to UTF-8 when a block reference stands on a layer with a non-Latin name', () => {
    // The layer of the reference decides, not the block's name: `gatherContents` looks for
    // characters outside printable ASCII in the layers of entities that can have others attached.
    // Otherwise the version stays AC1015, as in the test above.
    const drawing = drawingOf({ blocks: [block('穴', record('CIRCLE'))], entities: [record('INSERT', '8=基板 2=穴')] });
    expect(readWithEzdxf(drawing.toDXFString())).toMatchObject({
      version: 'AC1021',
      problems: [],
      entities: [{ layer: '基板', name: '穴' }],
    });
  });
});

describe('saving an edited drawing', () => {
  it('writes the edits, not what was read', () => {
    const drawing = read(AWKWARD_PART);
    const shifted = (points: Vertex[]) => points.map(([x, y, bulge]): Vertex => [x + 7, y, bulge]);
    for (const entity of drawing.entities) {
      // A paragraph gets a backslash, braces and a line break, all of which mean something in
      // MTEXT, so each must be escaped or coded. A single-line text has no line break to keep.
      if (entity.type === 'TEXT') entity.text = entity.isMText ? 'C:\\Plans {1}\n90°' : 'D:\\Parts 90°';
      // Wording that differs from what the dimension showed is written as typed, no longer as the
      // raw text that was read.
      if (entity.type === 'DIMENSION') entity.text = 'SEE NOTE';
      if (entity.type === 'LWPOLYLINE') entity.points = shifted(entity.points);
      if (entity.type === 'HATCH') entity.loops = entity.loops.map(shifted);
      // Follows the edits of the entity, so that what is derived from its fields is derived from
      // the new values.
      syncEntityRenderGeometry(entity);
    }
    // The comparison is with the edited drawing, so a writer that handed back the source records
    // would fail here.
    expectSameAfterSaving(drawing);
    expect(readWithEzdxf(drawing.toDXFString()).problems).toEqual([]);
  });

  it('supplies what new records lack, and keeps a name from breaking the file', () => {
    // Starts without tables, so the layer New and the line type DASHED have to be supplied from
    // the entities that name them.
    const drawing = drawingOf({});
    const points: Vertex[] = [
      [0, 0],
      [9, 0],
      [9, 9],
    ];
    drawing.entities = [
      syncEntityRenderGeometry({
        type: 'DIMENSION',
        layer: 'New',
        linetype: 'DASHED',
        x1: 0,
        y1: 0,
        x2: 9,
        y2: 0,
        x: 4,
        y: 8,
        text: '9.00 mm',
      }),
      syncEntityRenderGeometry({ type: 'HATCH', layer: '0', solid: true, points, customHex: '#ff0000' }),
    ];
    expectSameAfterSaving(drawing);
    // Written raw, this name would put a 0 and an EOF on lines of their own and end the file
    // early; its line breaks become blanks. The entity joins after the comparison, as its layer
    // does not come back unchanged.
    drawing.entities.push(syncEntityRenderGeometry({ type: 'SPLINE', layer: 'A\n0\nEOF', points }));
    expect(readWithEzdxf(drawing.toDXFString())).toMatchObject({
      problems: [],
      entities: [
        { type: 'DIMENSION', linetype: 'DASHED' },
        { type: 'HATCH', color: 1, true_color: 0xff0000 },
        { type: 'SPLINE', layer: 'A 0 EOF' },
      ],
    });
  });
});

describe('the builder', () => {
  it('scales points into the unit', () => {
    // 72 points are an inch, doubled by the scale: the line ends at 2 and 4, the text is 2.25 / 72
    // × 2 = 0.0625 high, and the solid's 36 points become 1.
    const writer = new DXFWriter({ unit: 'in', scale: 2 });
    writer.addLayer('AXES', 4, 'center');
    writer.addLine(0, 0, 72, 144, 'AXES');
    // Blank, so it must add neither an entity nor its layer.
    writer.addText(' ', 0, 0, 9, 0, 'UNUSED');
    writer.addText('90°', 0, 0, 2.25);
    writer.addSolid([0, 0], [36, 0], [0, 36]);
    const report = readWithEzdxf(writer.generateString());
    expect(report).toMatchObject({
      units: 1,
      problems: [],
      entities: [{ end: [2, 4, 0] }, { text: '90%%d', height: 0.0625 }, { vtx3: [0, 1, 0] }],
    });
    expect(report.layers).not.toContain('UNUSED');
  });

  it('draws a cloud of outward scallops under its label', () => {
    const writer = new DXFWriter({ unit: 'unitless' });
    writer.addRevisionCloud(0, 0, 100, 50, '#1');
    const { entities, bounds } = read(writer.toDXF());
    // The shorter side of 50 gives a step of 12.5, so the sides take 8, 4, 8 and 4 scallops.
    expect(firstOf('LWPOLYLINE', entities).points).toHaveLength(24);
    expect(firstOf('TEXT', entities)).toMatchObject({ y: 54, height: 9, color: 1 });
    // An arc rises by its bulge times half its chord: 0.52 × 12.5 / 2 = 3.25. It lies below the
    // box only if the scallops point outward.
    expect(bounds.minY).toBeCloseTo(-3.25, 1);
  });

  it.each(['mm', 'mils'])('gives the sample pair in %s', (unit) => {
    const [textA, textB] = [false, true].map((isRevB) => generateSampleMechanicalDXF(isRevB, unit));
    const [revA, revB] = [read(textA), read(textB)];
    // No value under a code from 10 to 49 may show five decimals or more, which is how noise from
    // scaling would appear.
    expect(textA).not.toMatch(/\n[1-4]\d\r\n-?\d+\.\d{5}/);
    expect([revA.entities.length, revB.entities.length, revB.layers.size, revA.unitName]).toEqual([31, 33, 15, unit]);
    // The same numbers hold for both units, so the sample is laid out in drawing units and not in
    // points.
    expect(revA.bounds).toEqual({ minX: 0, minY: 0, maxX: 260, maxY: 180 });
    const { added, removed, unchangedCount } = compareDXFEntities(revA, revB);
    // The counts tie in with the totals above: 25 unchanged and 6 removed make the 31 of the first
    // drawing, 25 and 8 added the 33 of the second.
    expect([added.length, removed.length, unchangedCount]).toEqual([8, 6, 25]);
  });
});
