/*
 * Checks that the separate texts in a dimension's block are joined by spaces into one item, with
 * `%%p` read as ±, instead of the bare measurement 26.05.
 */
import { expect, test } from 'vitest';
import { block, drawingOf, record } from '#engines/dxf/fixtures/dxf-text';
import { textItemsOf } from './text-items';

test('a dimension reads with the tolerance that its picture has as texts of its own', () => {
  const blocks = [block('*D1', ...['26.05', '%%p', '0.20'].map((text) => record('TEXT', `40=2 1=${text}`)))];
  const drawing = drawingOf({ blocks, entities: [record('DIMENSION', '2=*D1 42=26.05')] });
  const items = textItemsOf(drawing, { minX: 0, minY: 0, maxX: 100, maxY: 100 }, new Set());
  expect(items.map(({ str }) => str)).toEqual(['26.05 ± 0.20']);
});
