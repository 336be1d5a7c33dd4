import { expect, test } from 'vitest';
import { lettersInOrder } from './letters-in-order';

const NARROW = /[1.:]/;
const inkOf = (letter: string) => ({
  width: letter === '"' ? 0.25 : NARROW.test(letter) ? 0.1 : 0.5,
  top: letter === '.' ? 0.1 : letter === '_' ? -0.1 : letter === '-' ? 0.3 : 0.72,
  bottom: letter === '_' ? 0.15 : 0,
});

interface Drawn {
  readonly letter: string;
  readonly line: readonly { x: number; y: number }[];
}

/** A plotter gives each letter the same room, also a blank. An inch sign is two strokes. */
const draw = (text: string, start = 0, pitch = 0.6): Drawn[] =>
  [...text.replaceAll('"', "''")].flatMap((letter, i) => {
    if (letter === ' ') return [];
    const [left, width] = NARROW.test(letter) ? [0.2, 0.1] : [0, letter === "'" ? 0.05 : 0.4];
    const [top, bottom] = { _: [0, 0.01], '.': [-0.1, 0], '-': [-0.35, -0.3], '~': [-0.35, -0.3] }[letter] ?? [
      -0.75, 0,
    ];
    const x = start + pitch * i + left;
    return {
      letter,
      line: [
        { x, y: top },
        { x: x + width, y: bottom },
        { x, y: bottom },
      ],
    };
  });

/** What is drawn where the letters of a hidden text were found. */
function found(text: string, drawn: readonly Drawn[], start = 0) {
  const lines = drawn.map(({ line }) => line.map(({ x, y }) => ({ x: x - start, y })));
  const { words, signs } = lettersInOrder(text, 0.5 * text.length, lines, inkOf) ?? {};
  const lettersIn = ({ minX, maxX }: { minX: number; maxX: number }): string =>
    drawn.flatMap(({ letter }, i) => (lines[i][0].x > minX && lines[i][0].x < maxX ? letter : [])).join('');
  return words && [words.map((word) => word.map(lettersIn).join('')).join(' '), signs?.map(lettersIn).join('')];
}

test.each([
  ['far wider than written', 'CONNECTOR 10156000-051100LF 50P P5'],
  ['with narrow letters and an underscore', 'SOCKET 67P M_PC1'],
  ['with an inch sign', 'PIPE 6" x 8'],
  ['of one letter', 'A'],
])('finds a text %s', (_, text) => {
  expect(found(text, draw(text))).toEqual([text.replaceAll('"', "''"), '']);
});

/** Stroke by stroke, so that the last one of the "H" could be the next letter. */
const HOLE: Drawn[] = (
  [
    ['H', 0.23, 0, 0.23, -0.72],
    ['', 0.23, -0.38, 0.64, -0.38],
    ['', 0.64, 0, 0.64, -0.72],
    ['1', 0.95, 0, 1.36, -0.72],
    ['2', 1.6, 0, 2.04, -0.72],
  ] as const
).map(([letter, x, y, endX, endY]) => ({
  letter,
  line: [
    { x, y },
    { x: endX, y: endY },
  ],
}));

const TOLERANCES = draw('50 > X ≥ 20 :');

test.each<[string, string, Drawn[], number]>([
  ['beside the signs that its line lacks', '50', TOLERANCES, 2],
  ['before its hidden text', 'DETECT SWITCH', [...draw('DETECT SWITCH', -2), ...draw('S CONN', 8)], 0],
  ['under another label', 'MOTOR_R', [...draw('controller', -5.5), ...draw('MOTOR_R', 0.03)], 0],
  ['between other texts', 'MAX 12.5', draw('X 44 MAX 12.5 TYP'), 4],
  ['with letters that touch', 'PART 7741 C', draw('PART 7741 C', 0, 0.43), 0],
  ['behind a sign', '0.5s', draw('~0.5s'), 0],
  ['of narrow letters that stand far apart', '1111', draw('1111', 0, 0.83), 0],
  ['to its last letter', 'H12', HOLE, 0],
])('finds a text %s', (_, text, drawn, start) => {
  expect(found(text, drawn, start)).toEqual([text, '']);
});

test('tells a sign that the text lacks from its letters', () => {
  expect(found('TORQUE 35 2.5 MAX', draw('TORQUE 35 ~2.5 MAX'))).toEqual(['TORQUE 35 2.5 MAX', '~']);
});

test.each<[string, string, Drawn[], number]>([
  ['look otherwise', 'MAX', draw('...'), 0],
  ['are fewer', '50', draw('X', 0.2), 0],
])('finds no letters that %s', (_, text, drawn, start) => {
  expect(found(text, drawn, start)).toBeUndefined();
});

test('finds a bracket whole that is drawn in short lines, of which the last lie below all other letters', () => {
  const bracket = [-0.81, -0.6, -0.2, 0.08, 0.15, 0.28].map((y, i) => ({ x: [0.2, 0.1, 0, 0.1, 0.13, 0.2][i], y }));
  const lines = bracket.slice(1).map((end, i) => [bracket[i], end]);
  const [{ line }] = draw('A', 0.5);
  const { words } = lettersInOrder('(A', 1, [...lines, line], inkOf) ?? {};
  expect(words?.[0][0]).toMatchObject({ minY: -0.81, maxY: 0.28 });
});
