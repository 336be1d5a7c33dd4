/*
 * Checks the geometry of markup records and what their schema lets in. Hit tests, eraser and
 * redactions run against one upright sheet, of which a case overrides only the zoom, resolution or
 * poses it is about. Expected values are worked out by hand from screen sizes, so a change to a
 * reach or marker constant can shift them.
 */
import * as v from 'valibot';
import { describe, expect, test } from 'vitest';
import { boxOfPoints, type Point } from '#core/geometry';
import { pageToSheet, UPRIGHT } from '#engines/raster';
import { type AnnotationOf, AnnotationSchema, type CompareAnnotation } from './annotation';
import { eraseFrom } from './erase';
import { badgeNear, hitCompareAnnotation, type MarkupSheet } from './hit-test';
import { coveredAreas, redactedAreas, withSlotsSwapped } from './redaction';

const SHEET: MarkupSheet = { page: 1, zoom: 1, W: 1500, H: 1000, dpi: 300, poses: { A: UPRIGHT, B: UPRIGHT } };

const at = (x: number, y: number): Point => ({ x, y });

describe('the hit test', () => {
  // At 20 % the marker is 24 / 0.2 = 120 pixels, its middle 72 above the tip and its reach 90, so
  // a point 95 above the tip hits. At 1600 % the reach shrinks to 1.125, and 12.5 above the tip
  // misses.
  const pin: CompareAnnotation = { kind: 'pin', x: 500, y: 500, size: 24, dpi: 300 };
  const line: CompareAnnotation = { kind: 'dist', pts: [at(0, 100), at(400, 100)], lineWidth: 2, dpi: 300 };
  // Left open, the path lacks its side from (0, 100) to (0, 0). The point (0, 50) is then 50 from
  // the nearest side, far outside the reach of 10.
  const square = [at(0, 0), at(100, 0), at(100, 100), at(0, 100)];

  test.each<[string, CompareAnnotation, Point, Partial<MarkupSheet>, boolean]>([
    ["a pin's head at 20 %", pin, at(500, 500 - 19 / 0.2), { zoom: 0.2 }, true],
    ['200 screen pixels from a pin at 1600 %', pin, at(500, 500 - 200 / 16), { zoom: 16 }, false],
    ['60 screen pixels from a line at 1600 %', line, at(200, 100 + 60 / 16), { zoom: 16 }, false],
    ['a line on a raster of twice its resolution', line, at(700, 200), { dpi: 600 }, true],
    ['a balloon', { kind: 'fai', x: 50, y: 50 }, at(58, 50), {}, true],
    ['the closing side of an area', { kind: 'area', pts: square }, at(0, 50), {}, true],
    ['the open side of a polyline', { kind: 'poly', pts: square }, at(0, 50), {}, false],
    ['a record of another page', { ...line, page: 2 }, at(200, 100), {}, false],
  ])('%s', (_, record, point, view, isHit) => {
    expect(hitCompareAnnotation(record, point, 10, { ...SHEET, ...view })).toBe(isHit);
  });
});

test('of two badges in reach the nearer one is meant', () => {
  // Both lie within 14, at 9 and 1. The farther one comes first, so taking the first match would
  // fail.
  const badgeAt = (x: number) => ({ id: `${x}`, number: 1, x, y: 0, page: 1, label: '', timestamp: '', dpi: 300 });
  expect(badgeNear([badgeAt(100), badgeAt(110)], at(109, 0), 14, SHEET)?.x).toBe(110);
});

describe('the brush eraser', () => {
  // The reach is the radius of 6 plus half the line width, 8 in all. With a length of 1024 the
  // cuts fall on exact binary fractions, so the ends can be compared without rounding.
  const stroke: CompareAnnotation = { kind: 'pen', pts: [at(0, 0), at(1024, 0)], lineWidth: 4, dash: 'dotted' };
  const brushAt = (x: number, y = 0, records: CompareAnnotation[] = [stroke]) =>
    eraseFrom(records, { centre: at(x, y), radius: 6, cuts: true }, SHEET);

  test('cuts even one long segment at its rim, and the pieces keep the style', () => {
    const pieces = brushAt(512);
    expect(pieces).toMatchObject([
      { pts: [at(0, 0), at(504, 0)], dash: 'dotted' },
      { pts: [at(520, 0), at(1024, 0)], dash: 'dotted' },
    ]);
    // The new ends lie exactly on the rim. Without the `LEAST_CUT` tolerance a resting eraser
    // could go on cutting them.
    expect(brushAt(512, 0, pieces)).toBeUndefined();
  });

  test('shortens a stroke at its end, and leaves one that it misses', () => {
    // Nothing lies beyond the end, so the second run has a single point and is dropped.
    expect(brushAt(1024)).toMatchObject([{ pts: [at(0, 0), at(1016, 0)] }]);
    expect(brushAt(512, 9)).toBeUndefined();
  });
});

test('a redaction stays on the part of each page that it was drawn over', () => {
  // In points, at 72 to the inch: at 300 dpi this page fills the sheet of 1500 by 1000.
  const size = { width: 360, height: 240 };
  const placed = (dx: number) => ({ size, toSheet: pageToSheet(size, { ...UPRIGHT, dx }, SHEET) });
  const pts = [at(100, 100), at(300, 200)];
  const redaction: AnnotationOf<'redact'> = {
    kind: 'redact',
    pts,
    covers: coveredAreas(pts, { A: placed(0), B: placed(50) }),
  };
  const boxes = (record: CompareAnnotation, view: Partial<MarkupSheet>) =>
    record.kind === 'redact' &&
    redactedAreas(record, { ...SHEET, ...view }).map((area) => Object.values(boxOfPoints(area)).map(Math.round));

  const poses = { A: { ...UPRIGHT, deg: 90 }, B: { ...UPRIGHT, mirrorX: true } };
  // A's quarter turn makes the page 1000 wide, so y from 100 to 200 becomes x from 800 to 900. B
  // lay 50 to the right, so its own x runs from 50 to 250, mirrored to 1250 to 1450.
  expect(boxes(redaction, { poses })).toEqual([
    [800, 100, 900, 300],
    [1250, 100, 1450, 200],
  ]);
  // A now has what B covered, 50 to 250, doubled by the resolution to 100 to 500.
  expect(boxes(withSlotsSwapped(redaction), { dpi: 600 })).toEqual([
    [100, 200, 500, 400],
    [200, 200, 600, 400],
  ]);
});

test('a received record is refused for its geometry or stamp, and only loses a damaged style', () => {
  const refused = [
    { kind: 'dist', pts: [at(0, 0)] },
    { kind: 'pen', pts: [{ x: null, y: 0 }] },
    { kind: 'stamp', x: 0, y: 0, stampType: 'VOID' },
    { kind: 'constructor' },
  ];
  expect(refused.filter((record) => v.is(AnnotationSchema, record))).toEqual([]);
  const pin = { kind: 'pin', x: 1, y: 2, page: null, label: 'R12' };
  // `toEqual` takes an undefined property as absent, so the dropped colour and size do not count.
  // The null page is valid and stays.
  expect(v.parse(AnnotationSchema, { ...pin, color: 'url(x)', size: -4 })).toEqual(pin);
});
