/** What other programs find in the file after an edit. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { block, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { readWithEzdxf } from '#tests/readers/ezdxf';
import type { DialogField } from '#ui/dialog/fields';
import { ensureActiveParser } from '../document/active-drawing';
import { loadDrawing, resetEditor } from '../document/fixtures/editor';
import { StudioState } from '../document/state';
import { setGeometryField } from '../ui/inspector/edits';
import { executeCommandLine } from './command-line';
import { setText } from './entity-edits';
import { selectAll } from './selection-edits';

/** Every dialog is confirmed as it opens. */
vi.mock('#ui/dialog/dialog', () => ({
  // Answers with each field's initial value under its id. Fields that carry no value are left out
  // of the result.
  dialog: async (_title: string, fields: DialogField[]) =>
    Object.fromEntries(fields.flatMap((field) => ('value' in field ? [[field.id, field.value]] : []))),
}));

beforeEach(resetEditor);

/**
 * Each word is entered as a command line of its own, so "BR 50,0" starts the tool and then clicks
 * at 50,0. An input can therefore hold no text with spaces.
 */
const type = (inputs: string) => inputs.split(' ').forEach(executeCommandLine);

/**
 * Takes a file through the whole route: load, select all, type the commands, save, and read the
 * result with ezdxf. Everything is selected first because commands such as LEN, X and SC work on
 * the selection. A file that ezdxf finds problems in fails whatever the test itself wants.
 */
function savedAfter(inputs: string, file: Parameters<typeof loadDrawing>[1]) {
  const drawing = loadDrawing('B', file);
  selectAll();
  type(inputs);
  const { problems, entities } = readWithEzdxf(drawing.toDXFString());
  expect(problems).toEqual([]);
  return entities;
}

describe('heights', () => {
  // Climbs 10 over a length of 100, so the height at any x is a tenth of it: 5 at x = 50, and 6 at
  // x = 60.
  const SLOPE = record('LINE', '10=0 20=0 30=0 11=100 21=0 31=10');
  // The last two vertices share x and y and differ only in height, so the second segment stands
  // upright and would vanish if length were measured in the plane.
  const PATH = [
    record('POLYLINE', '66=1 70=8'),
    ...['10=0 20=0 30=1', '10=10 20=0 30=2', '10=10 20=0 30=9'].map((at) => record('VERTEX', `${at} 70=32`)),
    record('SEQEND', ''),
  ];
  // The insert lies at height 7 and doubles heights only. The circle at 3 therefore lands at 7 + 2
  // × 3 = 13, and the end of the line at 7 + 2 × 10 = 27.
  const RAISED = {
    blocks: [block('LUG', record('CIRCLE', '10=0 20=0 30=3 40=1'), SLOPE)],
    entities: [record('INSERT', '2=LUG 10=0 20=0 30=7 43=2')],
  };
  // Stands across the slope at x = 60 and lies at height 0. The cut lines must take their height
  // from their own slope, 6 here, and not from this edge.
  const EDGE = record('LINE', '10=60 20=-5 11=60 21=50');

  // Array lengths have to match, so `{}` asks only that an entity is there. EXTEND begins with a
  // line that climbs 10 over 50, and so reaches 60 / 50 × 10 = 12 at the edge. The chamfer of 5
  // starts at x = 55 on the slope, at height 5.5, and ends on the edge at height 0.
  it.each([
    ['BREAK', 'BR 50,0', { entities: [SLOPE] }, [{ end: [50, 0, 5] }, { start: [50, 0, 5], end: [100, 0, 10] }]],
    ['TRIM', 'TR 80,0', { entities: [SLOPE, EDGE] }, [{ end: [60, 0, 6] }, {}]],
    ['EXTEND', 'EX 49,0', { entities: [SLOPE.replace('100', '50'), EDGE] }, [{ end: [60, 0, 12] }, {}]],
    ['FILLET', 'F 0 30,0 60,20', { entities: [SLOPE, EDGE] }, [{ end: [60, 0, 6] }, {}]],
    [
      'CHAMFER',
      'CHA 30,0 60,20',
      { entities: [SLOPE, EDGE] },
      [{ end: [55, 0, 5.5] }, {}, { start: [55, 0, 5.5], end: [60, 5, 0] }],
    ],
    ['LENGTHEN', 'LEN', { entities: [SLOPE] }, [{ end: [105, 0, 10.5] }]],
    ['PURGE', 'PURGE', { entities: [record('LINE', '10=1 20=1 30=0 11=1 21=1 31=9')] }, [{ end: [1, 1, 9] }]],
    [
      'EXPLODE',
      'X',
      { entities: PATH },
      [
        { start: [0, 0, 1], end: [10, 0, 2] },
        { start: [10, 0, 2], end: [10, 0, 9] },
      ],
    ],
    ['EXPLODE of a block', 'X', RAISED, [{ center: [0, 0, 13] }, { start: [0, 0, 7], end: [100, 0, 27] }]],
    [
      'SCALE',
      'SC 2',
      { entities: [SLOPE, record('CIRCLE', '10=0 20=0 30=3 39=4 40=1')] },
      [{ end: [200, 0, 20] }, { center: [0, 0, 6], thickness: 8 }],
    ],
    ['SCALE of a block', 'SC 2', RAISED, [{ insert: [0, 0, 14], xscale: 2, yscale: 2, zscale: 4 }]],
  ])('stay through %s', (_name, inputs, file, wanted) => {
    expect(savedAfter(inputs, file)).toMatchObject(wanted);
  });
});

// The radii differ by 0.004, which is within the 0.005 mm tolerance if the numbers are
// millimetres, but about 0.1 mm if they are inches. Without a stated unit both circles must stay,
// and so must the two lines that lie 0.4 apart.
it.each([
  ['OVERKILL', ['CIRCLE 10=1 20=1 40=0.128', 'CIRCLE 10=1 20=1 40=0.132']],
  ['JOIN', ['LINE 10=0 20=0 11=4 21=0', 'LINE 10=0 20=0.4 11=4 21=0.4']],
])('%s spares the details of a small drawing without a unit, which may be in inches', (word, records) => {
  const entities = records.map((text) => record(text.split(' ')[0], text.slice(text.indexOf(' ') + 1)));
  expect(savedAfter(word, { entities })).toHaveLength(2);
});

// Absolute heights become ratios to the height around them: 5 over 2.5 gives 2x, and 2.5 within 5
// gives 0.5x. The 0.7x is a ratio already. The doubled backslash before H4 is an escaped
// character, so that part is plain text and must not change.
it('scales the heights that a note states for its own words, and the head of a leader', () => {
  const note = record('MTEXT', '10=0 20=0 40=2.5 71=1', [1, '\\H5;Note {\\H2.5;A \\H0.7x;B C:\\\\H4;}']);
  const leader = record('LEADER', '3=NOTES 10=0 20=0 10=9 20=9');
  const tables = [record('DIMSTYLE', '2=NOTES 41=3')];
  const text = '\\H2x;Note {\\H0.5x;A \\H0.7x;B C:\\\\H4;}';
  expect(savedAfter('SC 0.1', { tables, entities: [note, leader] })).toMatchObject([{ char_height: 0.25, text }, {}]);
  expect(firstOf('LWPOLYLINE', ensureActiveParser()?.entities ?? []).arrowHead?.size).toBeCloseTo(0.3);

  const [first] = ensureActiveParser()?.entities ?? [];
  // The height field speaks for the words as they are shown. They stand at twice the base height,
  // so a height of 1 is saved as a `char_height` of 0.5 and the codes stay untouched.
  setGeometryField(first, 'height', 1);
  const [edited] = readWithEzdxf(ensureActiveParser()?.toDXFString() ?? '').entities;
  expect(edited).toMatchObject({ char_height: 0.5, text });
});

// The ratio of 0.002 must come through the move unrounded, and not be raised to some smallest
// value.
it('keeps an ellipse as thin as it is', () => {
  const ellipse = record('ELLIPSE', '10=0 20=0 11=50 21=0 40=0.002 41=0 42=6.283185307179586');
  expect(savedAfter('M 0,0 5,0', { entities: [ellipse] })).toMatchObject([{ ratio: 0.002, center: [5, 0, 0] }]);
});

it('offers no layout and no dimension picture for insertion', async () => {
  const drawing = loadDrawing('B', {
    blocks: [
      block('*Model_Space'),
      block('*D1', record('LINE', '10=0 20=0 11=1 21=0')),
      block('LUG', record('POINT', '')),
    ],
  });
  // Preselects the dimension picture, so that the test fails if the stored name is used unchecked.
  StudioState.activeBlockName = '*D1';
  type('I 5,5');
  // The insertion passes through an asynchronous dialog, so the entity is there only some time
  // after the command. The return to the select tool marks its end.
  await vi.waitUntil(() => StudioState.activeTool === 'select');
  expect(firstOf('INSERT', drawing.entities).blockName).not.toMatch(/^\*/);
});

// An empty text and `<>` both show the measured value, and `<>` within other words is replaced by
// it. The file must keep what was typed, not the number, so that the lettering can still follow
// the measurement.
it.each([
  ['', '25.40', ''],
  ['<>', '25.40', '<>'],
  ['2x <>', '2x 25.40', '2x <>'],
  ['SEE NOTE', 'SEE NOTE', 'SEE NOTE'],
])('a dimension from a file, lettered "%s", reads "%s"', (typed, shown, saved) => {
  const drawing = loadDrawing('B', {
    blocks: [block('*D1', record('LINE', '10=0 20=9 11=25.4 21=9'), record('TEXT', '10=12 20=10 40=2 1=25.40'))],
    entities: [record('DIMENSION', '2=*D1 70=32 10=25.4 20=9 11=12 21=10 13=0 23=0 14=25.4 24=0 42=25.4')],
  });
  const dimension = firstOf('DIMENSION', drawing.entities);
  // Another text is set first, so that the second call has a real change to make even when the
  // wanted text is what the file held.
  for (const text of ['TEMPORARY', typed]) setText(dimension, text);
  const label = drawing._getBlock(dimension.blockName)?.entities.find((entity) => entity.type === 'TEXT');
  // The text is held twice, on the dimension and in the block that pictures it, and both must show
  // the same.
  expect([dimension.text, label?.text]).toEqual([shown, shown]);
  const [{ text = '' }] = readWithEzdxf(drawing.toDXFString()).entities;
  expect(text).toBe(saved);
});
