import { expect, test } from 'vitest';
import { withPiecesJoined } from './texts-joined';

type Piece = [str: string, fontName: string, size?: number];

/** One behind the other, with letters that are five points wide. */
function setInLine(pieces: readonly Piece[]) {
  let x = 50;
  return pieces.map(([str, fontName, size = 10]) => {
    const transform = [size, 0, 0, size, x, 100];
    const width = 5 * str.length;
    x += width;
    return { str, transform, width, height: size, dir: 'ltr', fontName, hasEOL: false };
  });
}

const FORMULA: Piece[] = [
  ['Gap', 'roman'],
  [' ', 'roman'],
  ['±', 'symbols'],
  ['0', 'roman'],
  ['.', 'italic'],
  ['05 mm', 'roman'],
];

test.each<[string, Piece[]]>([
  ['Gap| |±0.05 mm', FORMULA],
  // Labels of a schematic may touch.
  [
    'GND|VCC',
    [
      ['GND', 'roman'],
      ['VCC', 'roman'],
    ],
  ],
  [
    'Rev:|A',
    [
      ['Rev', 'bold'],
      [':', 'italic'],
      ['A', 'roman'],
    ],
  ],
  [
    '10|3',
    [
      ['10', 'roman'],
      ['3', 'italic', 7],
    ],
  ],
  // A diameter sign.
  [
    'n|48',
    [
      ['n', 'symbols'],
      ['48', 'roman'],
    ],
  ],
  [
    '\u0001|12.5',
    [
      ['\u0001', 'symbols'],
      ['12.5', 'roman'],
    ],
  ],
])('pieces that touch read %s', (expected, pieces) => {
  const { items } = withPiecesJoined({ items: setInLine(pieces), styles: {} });
  expect(items.flatMap(({ str }) => str || []).join('|')).toBe(expected);
});
