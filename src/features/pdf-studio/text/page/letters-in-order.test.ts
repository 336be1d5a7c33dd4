import { expect, test } from 'vitest';
import { lettersInOrder } from './letters-in-order';

const inkOf = (letter: string) => ({
  width: /[1.:]/.test(letter) ? 0.1 : 0.5,
  top: letter === '.' ? 0.1 : 0.72,
  bottom: 0,
});

/** Outlines, one after another; `pitch` is what a letter and the gap behind it take, and a blank takes half a letter more. */
function draw(text: string, start: number, pitch: number) {
  const places: number[] = [];
  let x = start;
  const lines = [...text].flatMap((letter) => {
    if (letter === ' ') {
      x += 0.3;
      return [];
    }
    const { width, top } = inkOf(letter);
    places.push(x);
    const corners = [0, width].flatMap((along) => [0, -top].map((y) => ({ x: x + along, y })));
    x += width + pitch;
    return [corners];
  });
  return { lines, places };
}

test.each([
  ['letters that touch', 'PART 7741 C', 'PART 7741 C', 0, -0.03],
  ['letters that are set wide, in a text that is written narrow', '0.5 0.50 0.2', '0.5 0.50 0.2', -0.4, 0.3],
  ['letters behind a sign that the text lacks', 'TORQUE 35 2.5 MAX', 'TORQUE 35 ±2.5 MAX', 0, 0.08],
  ['letters between other texts', 'MAX 12.5', 'X 44 MAX 12.5 TYP', -2.6, 0.08],
])('finds %s', (_, str, drawn, start, pitch) => {
  const { lines, places } = draw(drawn, start, pitch);
  const found = lettersInOrder(str, 0.5 * str.length, lines, inkOf);
  const from = drawn.includes(str) ? drawn.slice(0, drawn.indexOf(str)).replaceAll(' ', '').length : 0;
  const sign = drawn.replaceAll(' ', '').indexOf('±');
  const own = places.filter((_, i) => i !== sign).slice(from, from + str.replaceAll(' ', '').length);
  expect(found?.words.flat().map(({ minX }) => minX + 0.02)).toEqual(own.map((x) => expect.closeTo(x, 1)));
  expect(found?.signs).toHaveLength(sign < 0 ? 0 : 1);
});

test('finds no letters that look otherwise, or are fewer', () => {
  expect(lettersInOrder('MAX 12.5', 4, draw('MAX', 0, 0.08).lines, inkOf)).toBeUndefined();
  expect(lettersInOrder('MAX', 1.5, draw('...', 0, 0.08).lines, inkOf)).toBeUndefined();
});
