/*
 * Checks how page text becomes runs, how runs are cut into words and pieces, and which run a point
 * or an area picks. The fixture sets each text by its left end and baseline, here 5 points wide
 * per letter and 10 high, and the distances below rest on that. The last tests feed bare RGBA
 * pixels to the ink reader and need no runs.
 */
import { describe, expect, test } from 'vitest';
import { editablePieces, type Measure, readItems, wordsOf } from '#engines/pdf/text-runs';
import { LEVEL, runsOf, UPWARDS, VIEWPORT } from '../../fixtures/runs';
import { readInk } from './ink';
import { ITEM_REACH, isUpright, runAt, runsIn, WORD_REACH } from './runs';

/** An "i" is a quarter as wide as any other letter. */
const measure: Measure = (_, text) => text.length - 0.75 * (text.match(/i/g)?.length ?? 0);

describe('runs', () => {
  // The blank run still counts, hence index 1. The widths add up to 4 units over 35 points, so
  // "bb" begins 2 units in, at 117.5.
  test('blank runs are left out, and words are cut by the widths of their letters', () => {
    const items = runsOf(['  ', 0, 50], ['iiii bb', 100, 50]);
    expect(items).toMatchObject([{ index: 1, x: 100, base: 50, w: 35, h: 10 }]);
    expect(wordsOf(items[0], measure)).toMatchObject([
      { x: 100, w: 8.75 },
      { str: 'bb', x: 117.5, w: 17.5 },
    ]);
  });

  // Single blanks, three dots and underscores inside a name do not cut a text.
  test.each([
    ['Lot: ____ Qty:______ pcs', ['Lot:', '____', 'Qty:', '______', 'pcs']],
    ['BOARD THICKNESS ...... 1.60 mm', ['BOARD THICKNESS', '......', '1.60 mm']],
    ['| T01 | +0.08 / -0.05 |', ['|', 'T01', '|', '+0.08 / -0.05', '|']],
    ['EN_5V__A ... TYP.', ['EN_5V__A ... TYP.']],
    [') (AA_CF POL)', [')', '(AA_CF POL)']],
  ])('of "%s" what stands between blanks, leaders and borders is edited by itself', (line, pieces) => {
    expect(editablePieces(runsOf([line, 100, 50])[0], measure).map(({ str }) => str)).toEqual(pieces);
  });

  test('the first word of a Hebrew text is at its right end', () => {
    const item = { str: 'אב ג', dir: 'rtl', transform: [...LEVEL, 100, 742], width: 40, height: 10, fontName: '' };
    const [run] = readItems({ items: [item], styles: {} }, VIEWPORT);
    expect(wordsOf(run, (_, str) => str.length)).toMatchObject([
      { str: 'אב', x: 120, w: 20 },
      { str: 'ג', x: 100, w: 10 },
    ]);
  });

  // The point lies in both bands, as "mm" reaches back to 113, but it is 0 from "0.5" and 2 from
  // "mm".
  test('a point on the last letter of a word is not taken for the word that follows closely', () => {
    expect(runAt(runsOf(['0.5', 100, 50], ['mm', 116, 50]), { x: 114, y: 47 }, WORD_REACH)?.str).toBe('0.5');
  });

  // Neither band holds the point. Height counts threefold, so the long cell is 18 away and "H7"
  // only 8.
  test('beside the end of a short cell, the row is taken and not a longer cell above', () => {
    const cells = runsOf(['10.00 H7', 100, 50], ['H7', 100, 59]);
    expect(runAt(cells, { x: 118, y: 56 }, ITEM_REACH)?.str).toBe('H7');
  });

  // At 47 both are at distance 0, and 30 is not below 1.5 times 10. At 35 only the large text's
  // band holds the point.
  test('a value is taken, and not a much larger text that lies over it', () => {
    const values = runsOf(['412', 100, 50], ['DRAFT', 95, 59, [30, 0, 0, 30]]);
    expect([47, 35].map((y) => runAt(values, { x: 105, y }, ITEM_REACH)?.str)).toEqual(['412', 'DRAFT']);
  });

  // A slant leaves the baseline level; the last one is level too, but mirrored.
  test.each([
    [LEVEL, true],
    [[10, 0, 2, 10], true],
    [UPWARDS, false],
    [[-10, 0, 0, -10], false],
    [[10, 0, 0, -10], false],
  ])('text set by %j is upright: %s', (direction, upright) => {
    expect(isUpright(runsOf(['25', 0, 0, direction])[0])).toBe(upright);
  });

  // "left" ends at 120: 13 points beyond is within the reach of 14, 14.5 is not.
  test.each([
    [133, 50, 'left'],
    [134.5, 50, undefined],
    [296, 160, 'dimension!'],
    [340, 198, undefined],
  ])('the run at (%d, %d) is %s', (x, y, found) => {
    const items = runsOf(['left', 100, 50], ['dimension!', 300, 200, UPWARDS]);
    expect(runAt(items, { x, y }, ITEM_REACH)?.str).toBe(found);
  });

  // "below" overlaps the area by 1.5 points and needs more than 3.5. Baselines 1 point apart count
  // as one row, sorted by x.
  test('an area takes the runs it covers in reading order, and not those it only grazes', () => {
    const items = runsOf(['below', 100, 62], ['two', 150, 49], ['one', 100, 50]);
    expect(runsIn(items, [{ x: 90, y: 40, w: 100, h: 15 }]).map(({ str }) => str)).toEqual(['one', 'two']);
  });
});

test.each([
  [[255, 128, 128], [255, 255, 255], { fg: '#ff0000', bg: '#ffffff' }],
  [[120, 120, 120], [250, 250, 250], { fg: '#000000', bg: '#ffffff' }],
  [[200, 200, 200], [255, 255, 255], { fg: '#c8c8c8', bg: '#ffffff' }],
  [[40, 40, 160], [255, 240, 120], { fg: '#2828a0', bg: '#fff078' }],
  [[250, 250, 250], [255, 255, 255], { bg: '#ffffff' }],
  [[255, 255, 255], [0, 32, 96], { fg: '#ffffff', bg: '#002060' }],
])('letters of %j on %j read as %j', (ink, paper, colours) => {
  expect(readInk([paper, ink, paper, paper, paper, paper].flatMap((pixel) => [...pixel, 255]))).toEqual(colours);
});

// The paper is 60, the middle of 40 to 80; with the letters counted in, the median would be 66.
test('reads light letters on the dark, grainy ground of a scan', () => {
  const ground = Array.from({ length: 41 }, (_, grain) => 40 + grain);
  const greys = [...ground, ...Array<number>(12).fill(150)];
  expect(readInk(greys.flatMap((grey) => [grey, grey, grey, 255]))).toEqual({ fg: '#969696', bg: '#3c3c3c' });
});
