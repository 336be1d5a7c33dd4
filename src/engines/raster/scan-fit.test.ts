import { expect, test } from 'vitest';
import { distance } from '#core/geometry';
import { about, invert, type Matrix, rotation, scaling, sequence, transformPoint, translation } from '#core/matrix';
import { type Mark, sheetOf, shifted, WHITE } from './fixtures/sheets';
import { shareOfInkIn, shareOfLoneInk } from './lone-ink';
import type { RasterImage, Rgb } from './model';
import { pixelsOf } from './pixels';
import { fitScans } from './scan-fit';

const [WIDTH, HEIGHT] = [1200, 900];

const PARTS: Mark[] = Array.from({ length: 90 }, (_, i) => ({
  x: 60 + ((i * 373) % 1050),
  y: 60 + ((i * i * 59) % 760),
  w: 6 + (i % 4) * 14,
  h: 3 + (i % 3) * 9,
}));

/** A sheet as a scanner hands it over. */
function fed(sheet: RasterImage, place: Matrix, paper: Rgb): RasterImage {
  const scan = sheetOf([], paper, WIDTH, HEIGHT);
  const [from, to, back] = [pixelsOf(sheet), pixelsOf(scan), invert(place)];
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) {
      const { x: u, y: v } = transformPoint(back, { x: x + 0.5, y: y + 0.5 });
      if (u >= 0 && v >= 0 && u < WIDTH && v < HEIGHT) to[y * WIDTH + x] = from[Math.floor(v) * WIDTH + Math.floor(u)];
    }
  }
  return scan;
}

test.each<[number, number, number, number, number, Rgb]>([
  [0, 0, 0, 1, 1, WHITE],
  [45, -38, 0.7, 1.002, 0.998, [184, 184, 184]],
  [-60, 25, -1.6, 0.997, 1.001, [235, 214, 158]],
])('brings back a scan shifted by (%d, %d) px, turned by %d° and stretched', (dx, dy, turn, across, down, paper) => {
  const middle = { x: WIDTH / 2, y: HEIGHT / 2 };
  const place = sequence(about(middle, sequence(scaling(across, down), rotation(turn))), translation(dx, dy));
  const revised = [...PARTS.slice(9), { x: 500, y: 400, w: 160, h: 120 }];
  const { toA, agreement } = fitScans(
    sheetOf(PARTS, WHITE, WIDTH, HEIGHT),
    fed(sheetOf(revised, paper, WIDTH, HEIGHT), place, paper),
    120,
  );
  expect(agreement).toBeGreaterThan(0.4);
  for (const x of [100, 1100]) {
    for (const y of [100, 800]) {
      const found = transformPoint(toA, transformPoint(place, { x, y }));
      expect(distance(found, { x, y })).toBeLessThan(0.5);
    }
  }
});

test('leaves a scan where it is beside a blank one', () => {
  const [sheet, blank] = [PARTS, []].map((marks) => sheetOf(marks, WHITE, WIDTH, HEIGHT));
  expect(transformPoint(fitScans(blank, sheet, 0).toA, { x: 30, y: 40 })).toEqual({ x: 30, y: 40 });
});

test('tells scans that lie apart from one with the dark border of a scanner', () => {
  const lone = (marks: readonly Mark[], reach = 2): number =>
    shareOfLoneInk(
      {
        A: sheetOf(PARTS, WHITE, WIDTH, HEIGHT),
        B: sheetOf(marks, WHITE, WIDTH, HEIGHT),
      },
      reach,
    );
  expect(lone([...PARTS, { x: 0, y: 0, w: 70, h: HEIGHT }])).toBeLessThan(0.2);
  expect(lone(shifted(PARTS, 30, 20))).toBeGreaterThan(0.4);
  expect(lone(shifted(PARTS, 3, 2), 0)).toBeGreaterThan(0.25);
});

test('finds a small board in the middle of a sheet to be all of its ink', () => {
  const traces = Array.from({ length: 12 }, (_, i) => ({ x: 500, y: 300 + 12 * i, w: 200, h: 4 }));
  const grainy = [...traces, { x: 20, y: 20, w: 8, h: 8 }];
  const [A, B] = [traces, grainy].map((marks) => sheetOf(marks, WHITE, WIDTH, HEIGHT));
  expect(shareOfInkIn({ A, B }, { x: 500, y: 300, w: 200, h: 140 })).toBeGreaterThan(0.9);
  expect(shareOfInkIn({ A, B }, { x: 0, y: 0, w: 400, h: HEIGHT })).toBeLessThan(0.1);
});
