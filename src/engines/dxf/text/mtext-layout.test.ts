/*
 * Pins where `wrapMTextLines` breaks a note, and checks that `textBox` measures the wrapped column
 * for a note that has a box width.
 */
import { expect, it } from 'vitest';
import { textBox } from '../geometry/text-frame';
import { wrapMTextLines } from './mtext-layout';

// At width 1 the least line width applies, so long words stand alone while 'x 4' stays whole;
// width 0 turns wrapping off.
it.each<[string, number, string[]]>([
  ['break all sharp edges 0.2', 39, ['break all sharp edges', '0.2']],
  ['BREAK ALL SHARP EDGES 0.2', 40, ['BREAK ALL SHARP', 'EDGES 0.2']],
  ['СНЯТЬ ВСЕ ОСТРЫЕ КРОМКИ 0.2', 40, ['СНЯТЬ ВСЕ ОСТРЫЕ', 'КРОМКИ 0.2']],
  ['  countersunk M3\n\nx 4', 1, ['  countersunk', 'M3', '', 'x 4']],
  ['break all sharp edges 0.2', 0, ['break all sharp edges 0.2']],
])('wraps %j in a box of %d', (text, boxWidth, lines) => expect(wrapMTextLines(text, boxWidth, 2.5)).toEqual(lines));

it('gives a wrapped note the box of its column, not of one long line', () => {
  const note = { text: 'break all sharp edges '.repeat(10), height: 2.5, boxWidth: 40, isMText: true };
  const box = textBox({ type: 'TEXT', layer: '0', x: 0, y: 0, vMode: 'top', ...note });
  expect(box.maxX).toBeLessThan(45);
  expect(box.minY).toBeLessThan(-18);
});
