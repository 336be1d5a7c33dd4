/*
 * Checks which callout is read at a clicked point, and which sheet zone a point lies in. The texts
 * are laid out by textsOf, which places each string along and below a line that may be turned, so
 * that one table of pieces serves several angles. Expected strings show how the pieces are joined,
 * and the later tests cover neighbours that must stay apart.
 */
import { expect, test } from 'vitest';
import { pointOnRun } from '#engines/pdf/text-runs';
import { calloutAt } from './callout-text';
import { zoneAt } from './sheet-zone';

/**
 * Offsets are in page units from the start of the line; a positive drop lies below it, and h is
 * the letter height.
 */
type Line = readonly (readonly [str: string, x: number, drop?: number, h?: number])[];

/** Texts on one line, with letters as wide as half their size. */
const textsOf = (line: Line, angle = 0, at = { x: 200, y: 300 }) =>
  line.map(([str, along, drop = 0, h = 10]) => {
    // The offsets are turned together with the line, so pieces keep their places relative to each
    // other at any angle.
    const { x, y } = pointOnRun({ x: at.x, base: at.y, w: 0, h: 10, angle }, along, drop);
    return { str, x, base: y, w: (str.length * h) / 2, h, angle };
  });

test.each<[string, Line]>([
  [
    '3.8±0.05',
    [
      ['3.8', 0],
      ['±', 15],
      ['0.05', 20],
    ],
  ],
  ['⌀.250 ±.005 2 PLACES', [['⌀.250 ±.005\n2 PLACES', 0]]],
  [
    '83 MAX',
    [
      ['83', 0],
      ['MAX', 15],
    ],
  ],
  [
    '⌀8 +0.050/0',
    [
      ['⌀', 0],
      ['8', 5],
      ['+0.050', 11, -5, 6],
      ['0', 11, 2, 6],
    ],
  ],
  [
    '2X Ø.375 +.001/.000 THRU',
    [
      ['2X', 0],
      ['Ø.375', 13],
      ['+.001', 39, -5, 6],
      ['.000', 39, 3, 6],
      ['THRU', 57],
    ],
  ],
  [
    '.750±.005',
    [
      ['.750', 0],
      ['±.005', 21, 0, 6],
    ],
  ],
  [
    'Ø.252/.248',
    [
      ['Ø', 0],
      ['.252', 6, -6],
      ['.248', 6, 6],
    ],
  ],
  [
    '4X 1.2 ±0.1 THRU',
    [
      ['4X', 0],
      ['1.2', 10],
      ['±0.1', 29],
      ['THRU', 54],
    ],
  ],
  [
    '⌀48±0.1',
    [
      ['n', 0],
      ['48', 5],
      ['°¿', 15],
      ['0.1', 20],
    ],
  ],
  [
    'Ø1.250 ±.005',
    [
      ['Ø', 0],
      ['1.250', 5],
      ['±', 5, 12],
      ['.005', 10, 12],
    ],
  ],
  // A sign that was drawn once more over its hidden letter.
  [
    '4±0.2',
    [
      ['4', 0],
      ['±', 5],
      ['0.2', 10],
      ['±', 6],
    ],
  ],
])('proposes the whole callout %s wherever it is clicked, upright or turned', (callout, line) => {
  // Upright, a quarter turn and an odd angle.
  for (const angle of [0, -90, 33]) {
    const own = textsOf(line, angle);
    // The dimensions before it on the same line and above it.
    const others = textsOf(
      [
        ['12', -15],
        ['45', 0, -25],
      ],
      angle,
    );
    // A click on any piece, even the sign or a small deviation, must give the same whole callout.
    for (const { x, base, w, h } of own) {
      // Half way along the piece and a third of its letter height above the baseline, so inside
      // the letters.
      const middle = pointOnRun({ x, base, w, h, angle }, w / 2, -h / 3);
      expect(calloutAt([...others, ...own], middle)).toBe(callout);
    }
  }
});

// The first pair is 407 hundredths apart, too far for limits. In the second case neighbours differ
// by only 5, but a third size in the same column shows a chain.
test.each([[['24.75', '20.68']], [['10.15', '10.10', '10.05']]])(
  'takes the sizes %j of a chain for no limits',
  (sizes) => {
    const chain = textsOf(sizes.map((size, i) => [size, 0, 12 * i]));
    expect(calloutAt(chain, { x: 205, y: 296 })).toBe(sizes[0]);
  },
);

test('leaves a tolerance to the size on its own line', () => {
  // The tolerance lies under part of "1.250", yet it starts only 4 units after "2.00" ends and so
  // joins that line.
  const texts = textsOf([
    ['1.250', 30],
    ['2.00', 0, 12],
    ['±.005', 24, 12],
  ]);
  expect(calloutAt(texts, { x: 242, y: 296 })).toBe('1.250');
});

test('proposes nothing away from the texts', () => {
  // The text ends at x = 215, so the click is 45 units or 4.5 letter heights away, beyond the
  // reach of 1.5.
  expect(calloutAt(textsOf([['3.8', 0]]), { x: 260, y: 300 })).toBe('');
});

test('of two texts that lie over each other it takes the one whose middle is nearer', () => {
  const texts = textsOf([
    ['117.9', 0],
    ['114.8', 8, 3],
  ]);
  // Both clicks fall inside both texts, so their distances tie at 0 and the middles, at x = 212.5
  // and 220.5, decide.
  expect([calloutAt(texts, { x: 211, y: 297 }), calloutAt(texts, { x: 221, y: 300 })]).toEqual(['117.9', '114.8']);
});

test('reads the zone off the frame of the sheet', () => {
  const page = { width: 800, height: 600 };
  const frame = textsOf(
    [
      ['A', 100],
      ['B', 300],
      ['C', 500],
      ['D', 700],
    ],
    0,
    { x: 0, y: 20 },
  );
  const side = ['1', '2', '3'].flatMap((row, i) => textsOf([[row, 10]], 0, { x: 0, y: 100 + 200 * i }));
  // The rows of a parts list count on as well.
  const table = ['1', '2', '3', '4'].flatMap((row, i) => textsOf([[row, 40]], 0, { x: 0, y: 400 + 12 * i }));
  // The point lies nearest to C at x = 500 and to 2 at y = 300, and the table's own 2 must not
  // count.
  expect(zoneAt([...table, ...frame, ...side], page, { x: 520, y: 330 })).toBe('C2');
  // Without the numbers at the side the table must not take their place, so there is no zone.
  expect(zoneAt([...table, ...frame], page, { x: 520, y: 330 })).toBe('');
});
