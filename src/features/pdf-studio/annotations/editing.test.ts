import { describe, expect, test } from 'vitest';
import { leftByBrush } from './brush';
import { representativeOf, topmostAt, touches } from './hit-test';
import { areaLabel, circleLabel, distanceLabel } from './labels';
import { resizeAnn } from './resize';
import { readAnnMap, storableAnnMap } from './stored';
import type { Ann } from './types';

const box = { x: 0, y: 0, w: 100, h: 50 };
const at = (x: number, y: number) => ({ x, y });
const reach = { radius: 6, pixel: 1 };
const triangle = {
  pts: [
    [0, 0],
    [100, 0],
    [100, 100],
  ],
} as const;

describe('hit tests', () => {
  test.each<[string, Ann, x: number, y: number, boolean]>([
    ['an empty box, in the middle', { t: 'rect', ...box }, 50, 25, false],
    ['an empty box, on its left edge', { t: 'rect', ...box }, -5, 25, true],
    ['a filled box, in the middle', { t: 'rect', ...box, fill: true }, 50, 25, true],
    ['an ellipse, in a corner of its box', { t: 'circle', ...box }, 0, 0, false],
    ['an ellipse, on its line', { t: 'circle', ...box }, 100, 25, true],
    ['a thin line, inside its box', { t: 'line', x1: 0, y1: 0, x2: 100, y2: 0 }, 50, 8, false],
    ['a thick line', { t: 'line', x1: 0, y1: 0, x2: 100, y2: 0, size: 10 }, 50, 8, true],
    ['a distance, on its label', { t: 'meas', x1: 0, y1: 0, x2: 0, y2: 0 }, 50, -12, true],
    ['an area, on its closing edge', { t: 'area', ...triangle, closed: true }, 50, 50, true],
    ['an area, inside', { t: 'area', ...triangle, closed: true }, 75, 25, false],
    ['an open polyline, where it would close', { t: 'poly', ...triangle }, 50, 50, false],
    ['a dot of the pen', { t: 'draw', pts: [[10, 10]] }, 7, 7, true],
  ])('%s', (_name, ann, x, y, expected) => {
    expect(touches(ann, at(x, y), reach)).toBe(expected);
  });

  test('the later record wins, and the whiteout of a text edit stands for its text', () => {
    const text: Ann = { t: 'text', x: 0, y: 0, text: '30', g: 'g1' };
    const whiteout: Ann = { t: 'whiteout', ...box, g: 'g1' };
    expect(topmostAt([{ t: 'redact', ...box }, whiteout], at(5, 5), reach)).toBe(whiteout);
    expect(representativeOf(whiteout, [whiteout, text])).toBe(text);
    const nextRow: Ann = { t: 'redact', ...box, y: 52 };
    expect(topmostAt([whiteout, nextRow], at(5, 48), reach), 'near the later one').toBe(whiteout);
    const mark: Ann = { t: 'checkmk', x: 40, y: 20, w: 4, h: 4 };
    expect(topmostAt([whiteout, mark], at(48, 22), reach), 'beside a small one on a large one').toBe(mark);
    const cloud: Ann = { t: 'cloud', x: 20, y: 10, w: 50, h: 30 };
    const within: Ann[] = [{ t: 'whiteout', x: 20, y: 10, w: 30, h: 30 }, mark];
    const metAt = (x: number) => topmostAt([whiteout, ...within, cloud], at(x, 22), reach)?.t;
    expect([20, 30, 42, 60].map(metAt)).toEqual(['cloud', 'whiteout', 'checkmk', 'cloud']);
  });
});

test('the brush cuts a stroke in two, keeping its look, and leaves a stroke it misses as it is', () => {
  const stroke: Ann = { t: 'draw', ...triangle, color: '#123456', layer: 'QA' };
  const pieces = leftByBrush(stroke, at(50, 0), reach);
  expect(pieces).toMatchObject([{ color: '#123456' }, { layer: 'QA' }]);
  const [left, right] = pieces.map((piece) => ('pts' in piece ? piece.pts : []));
  expect([left.at(-1), right[0]]).toEqual([[42.5, 0], [57.5, 0].map((value) => expect.closeTo(value, -1))]);
  expect(leftByBrush(stroke, at(50, 30), reach)[0]).toBe(stroke);
  expect(leftByBrush({ t: 'draw', pts: [[50, 0]] }, at(50, 0), reach)).toEqual([]);
});

test.each<[string, Ann, dx: number, dy: number, object]>([
  ['a box past its far edge', { t: 'rect', ...box }, 120, 0, { x: 100, w: 20 }],
  ['a box to less than the least side', { t: 'rect', ...box }, 95, 0, { w: 12 }],
  ['a stamp, whose text grows with it', { t: 'stamp', ...box, text: 'VOID', fs: 20 }, 0, -25, { h: 75, fs: 30 }],
  ['a line, by its start', { t: 'line', x1: 0, y1: 0, x2: 9, y2: 9 }, -5, -7, { x1: -5, y1: -7, x2: 9 }],
  ['a polygon', { t: 'poly', ...triangle }, 50, 0, { pts: [[50, 0], ...triangle.pts.slice(1)] }],
])('dragging the top left handle of %s', (_name, ann, dx, dy, expected) => {
  expect(resizeAnn(ann, 'nw', at(0, 0), at(dx, dy))).toMatchObject(expected);
});

test('labels follow the scale and the unit system', () => {
  const english = { pointsPerInch: 72, english: true };
  const metric = { pointsPerInch: 36, english: false };
  const square = [at(0, 0), at(72, 0), at(72, 72), at(0, 72)];
  expect(distanceLabel(72, english)).toBe('1000.0 mil (25.40 mm)');
  expect(distanceLabel(72, metric)).toBe('50.80 mm (2000.0 mil)');
  expect(areaLabel(square, english)).toBe('Area: 1.000 in² (645.2 mm²) · P: 4000 mil');
  expect(areaLabel(square.toReversed(), metric)).toBe('Area: 2580.6 mm² (4.000 in²) · P: 203.2 mm');
  expect(circleLabel(36, metric)).toBe('⌀50.80 mm (R25.40)');
});

test('stored records come back without their decoded picture, and a damaged one costs only itself', () => {
  const picture = { t: 'image', ...box, dataUrl: 'data:image/png;base64,AA==' } as const;
  const balloon: Ann = { t: 'fai', ...box, charNo: 4, reqText: '5 mm', zone: 'B2', actual: '5.1' };
  const [stored] = Object.values(
    storableAnnMap({ 2: [Object.assign({ img: Object.create(null) }, picture), balloon] }),
  );
  expect(stored).toEqual([picture, balloon]);
  const damaged = [{ t: 'rect', x: 'far' }, { ...picture, dataUrl: 'https://example.com/a.png' }, null];
  expect(readAnnMap({ 2: [...damaged, ...stored], '-1': stored })).toEqual({ 2: [picture, balloon] });
});
