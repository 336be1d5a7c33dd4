/*
 * Checks how text, numbers and prepared cells are written, inside a two-row table that also shows
 * the byte-order mark, the CRLF and no final line end.
 */
import { expect, test } from 'vitest';
import { type CsvCell, csvFixed, csvQuoted, csvText } from './csv';

test.each<[CsvCell, string]>([
  ['plain', 'plain'],
  ['a,"b"', '"a,""b"""'],
  ['=HYPERLINK("x")', `"'=HYPERLINK(""x"")"`],
  ['+5V rail', "'+5V rail"],
  ['@SUM(A1)', "'@SUM(A1)"],
  [csvQuoted('-5 ±0.1'), `"'-5 ±0.1"`],
  ['\rcmd', `"'\rcmd"`],
  [-5, '-5'],
  [csvFixed(-0.5, 2), '-0.50'],
  [undefined, ''],
])('the cell %j is written as %j', (cell, written) => {
  expect(csvText([[cell, 1], ['end']])).toBe(`\uFEFF${written},1\r\nend`);
});
