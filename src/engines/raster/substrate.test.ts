import { expect, test } from 'vitest';
import { IDENTITY, translation } from '#core/matrix';
import { type Mark, sheetOf, WHITE } from './fixtures/sheets';
import type { RasterImage, Rgb } from './model';
import { detectSubstrate, lieOnOtherGrounds } from './substrate';

const size = { width: 400, height: 300 };
const NIGHT: Rgb = [12, 16, 23];
const INSIDE = { x: 20, y: 20, w: 360, h: 260 };

/** The inside of the page, in rows of slightly differing shades. */
const scanned = ([red, green, blue]: Rgb): Mark[] =>
  Array.from({ length: INSIDE.h }, (_, i) => ({ ...INSIDE, y: 20 + i, h: 1, colour: [red, green, blue + (i % 8)] }));

test.each<[string, Mark[], Rgb, boolean]>([
  ['paper under a large fill', [INSIDE], WHITE, false],
  ['paper beside a fill that runs off the page', [{ x: 0, y: 0, w: 280, h: 300 }], WHITE, false],
  ['a scan that is mostly black', scanned([20, 20, 16]), WHITE, false],
  ['a scan with a black border', [{ ...INSIDE, colour: WHITE }], NIGHT, false],
  ['a dark page with a light title bar', [{ x: 0, y: 280, w: 400, h: 20, colour: WHITE }], NIGHT, true],
  ['a blueprint with a white border', scanned([20, 50, 128]), WHITE, true],
])('finds the ground of %s', (_, marks, around, isDark) => {
  expect(detectSubstrate([{ image: sheetOf(marks, around), size, toSheet: IDENTITY }]).isDarkSubstrate).toBe(isDark);
});

test('does not take the raster around a page for its paper', () => {
  const image = sheetOf([{ x: 100, y: 100, w: 400, h: 300, colour: NIGHT }], WHITE, 900, 700);
  expect(detectSubstrate([{ image, size, toSheet: translation(100, 100) }]).background).toEqual(NIGHT);
});

const PLOT: Mark = { x: 20, y: 20, w: 360, h: 150 };

test.each<[string, Mark[], Rgb, boolean]>([
  ['its inverse', [{ ...PLOT, colour: WHITE }], [0, 0, 0], true],
  ['a blueprint of it', [{ ...PLOT, colour: WHITE }], [20, 50, 128], true],
  ['itself on yellowed paper', [PLOT], [250, 240, 220], false],
  ['more of the same ink', [{ ...PLOT, h: 200 }], WHITE, false],
])('a dense plot against %s', (_, marks, around, expected) => {
  const onRaster = (image: RasterImage) => ({ image, size, toSheet: IDENTITY });
  expect(lieOnOtherGrounds([onRaster(sheetOf([PLOT], WHITE)), onRaster(sheetOf(marks, around))], 40)).toBe(expected);
});
