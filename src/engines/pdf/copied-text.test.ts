/*
 * Checks which repeated texts of a page are dropped as copies, and that an edit between two equal
 * texts keeps both.
 */
import { expect, test } from 'vitest';
import { withoutCopies } from './copied-text';
import { coveredMark } from './covered-text';

const text = (str: string, x: number, y: number, hasEOL = false) => ({
  str,
  transform: [8, 0, 0, 8, x, y],
  width: 20,
  height: 8,
  hasEOL,
});

test('a text that is set again reads once, in its first place, and its neighbours with the same value stay', () => {
  const [size, sign, end, next] = [
    text('6.35', 100, 500),
    text('±', 120, 500),
    text('0.05', 140, 500),
    text('6.35', 100, 492),
  ];
  // Letters of size 8 allow a shift of 0.8, so 0.25 aside is a copy, while the same value 8 lower
  // is not. The copy that ends a line stays as an empty text to keep the line end.
  const again = [text('6.35', 100.25, 500), text('0.05', 140.25, 500, true), text('±', 120, 500)];
  const page = [size, again[0], sign, end, again[1], next, again[2]];
  expect(withoutCopies(page)).toEqual([size, sign, end, { ...again[1], str: '' }, next]);
});

test('a value that was changed and changed back reads as the last edit has it', () => {
  const edit = { type: 'beginMarkedContent', tag: coveredMark([20, 0, 0, 8, 100, 500]) };
  const page = [text('6.35', 100, 500), edit, text('6.45', 100, 500), edit, text('6.35', 100, 500)];
  expect(withoutCopies(page)).toEqual(page);
});
