/*
 * Checks how the boxes of a selection join into lines, and which runs a drag takes and in what
 * order. The drags share one made-up page, so each case also shows that the other texts on it are
 * left out. A case names its two ends by their text, and the runs taken are compared as lines of
 * strings.
 */
import { describe, expect, test } from 'vitest';
import { runsOf, UPWARDS } from '../../fixtures/runs';
import { mergeIntoLines } from './lines';
import { runsBetween } from './reading-flow';

test('pieces of a selection join only where they touch', () => {
  const piece = (x0: number, y0: number) => ({ x0, y0, x1: x0 + 20, y1: y0 + 10 });
  // The box at 121 starts within 2 of 120, where the first ends, so they join to 100–141. The one
  // at 10 ends too far to the left. The one at 62 is 12 lower than a line that is by then 11 high,
  // more than the 6.6 allowed.
  expect(
    mergeIntoLines([piece(121, 50), piece(100, 50), piece(10, 50.5), piece(100, 51), piece(100, 62)]),
  ).toMatchObject([{ x0: 100, x1: 141 }, { x0: 10, x1: 30 }, { y0: 62 }]);
});

describe('a drag', () => {
  // A table of three rows, drawn column by column, and a note of two lines whose first is in two pieces.
  const rows = [50, 59, 68];
  const column = (name: string, x: number) => rows.map((base, i): [string, number, number] => [`${name}${i}`, x, base]);
  // The order here is not that of reading: "end" comes before "note that", so the result must
  // follow from the places. The texts at 53 and 56 stand between the rows at 50 and 59 and must
  // not tie them together.
  const items = runsOf(
    ...column('size', 100),
    ...column('tol', 200),
    ...column('qty', 300),
    ...column('x', 600),
    ...column('y', 616),
    ['end', 135, 200],
    ['note that', 85, 200],
    ['goes on below', 85, 212],
    ['25.4', 400, 200, UPWARDS],
    ['beside', 500, 53],
    ['the table', 500, 56],
  );
  // A size with its tolerances stacked behind it.
  const small = { h: 5, w: 10 };
  items.push(
    { ...runsOf(['+0.05', 721, 300])[0], ...small },
    { ...runsOf(['-0.02', 721, 305])[0], ...small },
    ...runsOf(['25.40', 695, 305], ['THRU', 740, 305]),
  );
  const hold = (name: string) => {
    const run = items.find(({ str }) => str === name) ?? items[0];
    return { run, at: { x: run.x + 2, y: run.base - 3 } };
  };

  // A drag upwards, as from tol2 to tol0, still gives its lines from top to bottom. The two
  // tolerances are equally large, so neither is set beside the other: 5 apart, with only 0.4 × 5 =
  // 2 allowed, they make two lines.
  test.each([
    ['size1', 'qty1', [['size1', 'tol1', 'qty1']]],
    ['tol2', 'tol0', [['tol0'], ['tol1'], ['tol2']]],
    ['x0', 'x2', [['x0'], ['x1'], ['x2']]],
    [
      'tol0',
      'qty1',
      [
        ['tol0', 'qty0'],
        ['tol1', 'qty1'],
      ],
    ],
    ['25.40', '+0.05', [['25.40', '+0.05', '-0.02']]],
    ['-0.02', '25.40', [['25.40', '+0.05', '-0.02']]],
    ['25.40', 'THRU', [['25.40', '+0.05', '-0.02', 'THRU']]],
    ['+0.05', '-0.02', [['+0.05'], ['-0.02']]],
    ['end', 'goes on below', [['end'], ['goes on below']]],
    ['note that', 'goes on below', [['note that', 'end'], ['goes on below']]],
  ])('from %s to %s takes what lies between them on the page', (from, to, lines) => {
    const taken = runsBetween(items, hold(from), hold(to));
    expect(taken.map((line) => line.map(({ str }) => str))).toEqual(lines);
  });
});
