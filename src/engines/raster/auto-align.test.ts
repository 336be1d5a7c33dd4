import { expect, test } from 'vitest';
import { about, rotation, transformPoint } from '#core/matrix';
import { findAlignment } from './auto-align';
import { type Mark, sheetOf, shifted, WHITE } from './fixtures/sheets';
import type { Rgb } from './model';

const sheet = (marks: Mark[]) => sheetOf(marks, WHITE, 1200, 900);

/** A fine grid, which fits almost as well one pitch away, with a few irregular parts on it. */
const DRAWING: Mark[] = [
  ...Array.from({ length: 25 }, (_, i) => ({ x: 110 + i * 40, y: 110, w: 1, h: 680 })),
  ...Array.from({ length: 18 }, (_, i) => ({ x: 110, y: 110 + i * 40, w: 960, h: 1 })),
  ...Array.from({ length: 30 }, (_, i) => ({ x: 120 + ((i * 373) % 900), y: 120 + ((i * i * 59) % 640), w: 23, h: 2 })),
];

test.each([
  [0, 0],
  [1, -1],
  [-37, 44],
  [100, -100],
  [-230, 60],
])('undoes a shift of (%i, %i) although the revision has changes of its own', (dx, dy) => {
  const revised = [...DRAWING.slice(0, -5), { x: 500, y: 400, w: 90, h: 60 }];
  const found = findAlignment(sheet(DRAWING), sheet(shifted(revised, dx, dy)), WHITE, 240);
  expect(found).toMatchObject({ dx: 0 - dx, dy: 0 - dy, match: expect.closeTo(0.95, 1) });
});

test('tells the pitches of a perforated plate apart by its rims', () => {
  const holes = Array.from({ length: 18 * 13 }, (_, i) => ({ x: 60 + (i % 18) * 60, y: 60 + Math.floor(i / 18) * 60 }));
  const plate = holes.flatMap(({ x, y }) => [
    { x, y, w: 30, h: 30 },
    { x: x + 3, y: y + 3, w: 24, h: 24, colour: WHITE },
  ]);
  const found = findAlignment(sheet(plate), sheet(shifted(plate.slice(2), 20, 10)), WHITE, 177);
  expect(found).toMatchObject({ dx: -20, dy: -10 });
});

test('lays the soft strokes of a yellowed scan centrally on sharp ones', () => {
  const strokes = DRAWING.map((mark) => ({ ...mark, w: mark.w + 2, h: mark.h + 2 }));
  const tinted = (value: number): Rgb => [value, value - 20, Math.max(0, value - 80)];
  const soft = [190, 110, 40].flatMap((value, i) =>
    strokes.map(({ x, y, w, h }) => ({
      x: x + i - 2,
      y: y + i - 2,
      w: w + 4 - 2 * i,
      h: h + 4 - 2 * i,
      colour: tinted(value),
    })),
  );
  const paper = { x: 0, y: 0, w: 1200, h: 900, colour: tinted(240) };
  const found = findAlignment(sheet(strokes), sheet([paper, ...shifted(soft, 12, -9)]), WHITE, 40);
  expect(found).toMatchObject({ dx: -12, dy: 9 });
});

test('does not call it a match when only the lines of one way lie on each other', () => {
  const rails = Array.from({ length: 12 }, (_, i) => ({ x: 100, y: 100 + i * i * 4, w: 700, h: 2 }));
  const posts = Array.from({ length: 9 }, (_, i) => ({ x: 120 + i * i * 9, y: 110, w: 2, h: 300 }));
  const marks = [...rails, ...posts];
  expect(findAlignment(sheet(marks), sheet(shifted(marks, 230, 0)), WHITE, 80).match).toBeLessThan(0.3);
});

test('leaves a blank page where it is', () => {
  expect(findAlignment(sheet(DRAWING), sheet([]), WHITE, 160)).toEqual({ dx: 0, dy: 0, match: 0, likeness: 0 });
});

test('tells a sheet that was fed askew from one that is upside down', () => {
  const parts = DRAWING.slice(-30);
  const [askew, upsideDown] = [2, 180].map((degrees) => {
    const place = about({ x: 600, y: 450 }, rotation(degrees));
    return parts.map(({ x, y, w, h }) => {
      const centre = transformPoint(place, { x: x + w / 2, y: y + h / 2 });
      return { x: Math.round(centre.x - w / 2), y: Math.round(centre.y - h / 2), w, h };
    });
  });
  const likenessOf = (marks: Mark[]) => findAlignment(sheet(parts), sheet(marks), WHITE, 160).likeness;
  expect(likenessOf(askew)).toBeGreaterThan(0.6);
  expect(likenessOf(upsideDown)).toBeLessThan(0.3);
});
