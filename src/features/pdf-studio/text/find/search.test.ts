/*
 * Checks the search on runs laid out by hand, where a letter is 5 wide, so that each expected box
 * follows from letter counts.
 */
import { describe, expect, test } from 'vitest';
import type { Measure } from '#engines/pdf/text-runs';
import { runsOf, UPWARDS } from '../../fixtures/runs';
import { searchPage, searchRunOf } from './search';

/** An "i" is a quarter as wide as any other letter. */
const measure: Measure = (_, text) => text.length - 0.75 * (text.match(/i/g)?.length ?? 0);

describe('search', () => {
  const search = (query: string, ...runs: Parameters<typeof runsOf>) =>
    searchPage(runsOf(...runs).map(searchRunOf), query, measure);

  test('counts overlapping hits in any case', () => {
    expect(search('aA', ['AAaa', 100, 50]).map(({ x }) => x)).toEqual([100, 105, 110]);
  });

  test('takes the micro sign and the Greek letter for the same', () => {
    expect(search('10µf', ['C1 10µF', 100, 50], ['C2 10μF', 100, 62])).toHaveLength(2);
  });

  // Three letters precede "40", so it begins 15 up from 200 and reaches y 175; x is 300 less 0.8
  // of the size 10.
  test('boxes a hit in turned text where its letters are', () => {
    expect(search('40', ['25.40', 300, 200, UPWARDS])).toEqual([{ x: 292, y: 175, w: 10, h: 10 }]);
  });

  // The value starts two letters into the first run, at 110, and ends at 135. The later pieces
  // stand 10 apart, which is too far to be joined.
  test('finds a value that comes in pieces, but none made up of two cells', () => {
    const cells: Parameters<typeof runsOf> = [
      ['R 25', 100, 50],
      ['.4', 120, 50],
      ['0', 130, 50],
      ['25', 200, 50],
      ['.40', 220, 50],
    ];
    expect(search('25.40', ...cells)).toMatchObject([{ x: 110, w: 25 }]);
  });

  // Both runs hold a word of the phrase and are marked whole. Turned round, the phrase is not in
  // the joined page text.
  test('finds a phrase that is spread over two runs', () => {
    const runs: Parameters<typeof runsOf> = [
      ['DO NOT', 100, 50],
      ['SCALE', 100, 62],
      ['A', 0, 0],
    ];
    expect(search('not scale', ...runs)).toHaveLength(2);
    expect(search('scale not', ...runs)).toEqual([]);
  });
});
