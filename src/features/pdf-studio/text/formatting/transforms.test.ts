/*
 * Runs each transform on short texts, among them blank lines, marks of another kind of list and
 * signed or decimal values that only look like list marks.
 */
import { expect, test } from 'vitest';
import { CASES, outdent, subscript, superscript, toggleBullets, toggleChecklist, toggleNumbers } from './transforms';

test.each([
  [toggleBullets, '1. a\n\nb', '• a\n\n• b'],
  [toggleBullets, '• a\n\n• b', 'a\n\nb'],
  [toggleBullets, '-5 V\n1.25 mm', '• -5 V\n• 1.25 mm'],
  [toggleNumbers, '• a\n\n7. b\nc', '1. a\n\n2. b\n3. c'],
  [toggleChecklist, '', '☑ Checklist item'],
  [toggleChecklist, '☐ a\n☑ b', 'a\nb'],
  [toggleChecklist, '☑ a\n- b', '☑ a\n☑ b'],
  [subscript, 'H2O x', 'H₂O ₓ'],
  [superscript, '(n-1)t', '⁽ⁿ⁻¹⁾ᵗ'],
  [outdent, '  a\n      b', 'a\n  b'],
])('lists, indents and raised figures: case %#', (transform, text, result) => {
  expect(transform(text)).toBe(result);
});

// "ß" grows to two letters in upper case, and title case leaves the letters after the initial
// alone, hence "MAX".
test('the four cases', () => {
  expect(CASES.map((change) => change('größe mAX'))).toEqual(['GRÖSSE MAX', 'größe max', 'Größe MAX', 'Größe max']);
});
