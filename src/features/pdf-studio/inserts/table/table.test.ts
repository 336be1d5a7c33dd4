import { expect, test } from 'vitest';
import { insertColumn, insertRow, removeColumn, removeRow, type TableDraft } from './edits';
import { createTableSpec, hitTableCell, naturalSize, scaledTable, type TableOptions } from './spec';

const draftOf = (options: TableOptions, activeRow = 0, activeCol = 0): TableDraft => ({
  spec: createTableSpec(options),
  activeRow,
  activeCol,
});

test.each<[TableOptions, object]>([
  [
    { rows: 50, cols: -3 },
    { rows: 30, cols: 1, colWidths: [180] },
  ],
  [{ rows: 1, cols: 3, headers: 'A,, C' }, { cells: [['A', 'Header 2', 'C']] }],
  [
    { cols: 0, cells: [['', 5]] },
    { rows: 1, cols: 2, cells: [['', '5']] },
  ],
  [{ cols: 3, colWidths: [25, 0, 90] }, { colWidths: [40, 147, 90] }],
  [{ cols: 3, colWidths: [50, 50] }, { colWidths: [147, 147, 147] }],
  [
    { color: '#000000', fontSize: 99, borderRadius: 0 },
    { headerColor: '#000000', fontSize: 28, borderRadius: 0 },
  ],
])('normalises %j', (options, expected) => {
  expect(createTableSpec(options)).toMatchObject(expected);
});

test('a point finds its cell, or the nearest', () => {
  const cellAt = (x: number, y: number) => hitTableCell(createTableSpec(), { x: 50, y: 100 }, { x, y });
  expect([cellAt(45, 165), cellAt(162, 130), cellAt(900, 900)]).toEqual([
    { row: 2, col: 0 },
    { row: 1, col: 1 },
    { row: 3, col: 3 },
  ]);
});

test('a table shrinks no further than its least cell', () => {
  expect(naturalSize(scaledTable(createTableSpec(), 0.001, 0.001))).toEqual({ w: 164, h: 84 });
});

test('columns come and go with their widths, and the header row stays', () => {
  const draft = draftOf({
    cells: [
      ['A', 'B'],
      ['1', '2'],
      ['3', '4'],
    ],
    colWidths: [50, 60],
  });
  insertColumn(draft, 1);
  removeColumn(draft);
  removeRow(draft);
  expect(draft.spec).toMatchObject({
    rows: 2,
    cols: 2,
    cells: [
      ['Header 2', 'B'],
      ['', '2'],
    ],
    colWidths: [60, 60],
  });
});

test('a change past the limits is refused, not cut off later', () => {
  const [largest, smallest] = [draftOf({ rows: 30, cols: 12 }), draftOf({ rows: 1, cols: 1 })];
  const before = [largest.spec, smallest.spec];
  expect([insertRow(largest, 30), insertColumn(largest, 0), removeRow(smallest), removeColumn(smallest)]).toEqual([
    'Maximum 30 rows reached.',
    'Maximum 12 columns reached.',
    'Table must have at least 1 row.',
    'Table must have at least 1 column.',
  ]);
  expect([largest.spec, smallest.spec]).toEqual(before);
});
