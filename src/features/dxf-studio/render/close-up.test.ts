/*
 * Magnifies one outline of each kind 100,000 times about the origin and checks that
 * `closeUpOutlines` keeps it true to the curve and cut to the view.
 */
import { expect, it } from 'vitest';
import { distanceToSegment } from '#core/geometry';
import { entitiesOf, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { closeUpOutlines } from './close-up';

const VIEW = { minX: -500, minY: -300, maxX: 500, maxY: 300 };
const ZOOM = 1e5;

// Each passes through the origin, between any two of a fixed number of steps.
it.each([
  ['CIRCLE', '10=-300 20=400 40=500'],
  ['ARC', '10=-300 20=400 40=500 50=281 51=358'],
  ['ELLIPSE', '10=-600 20=400 11=1000 21=0 40=0.5 41=0 42=6.283185307179586'],
  ['LWPOLYLINE', '70=1 10=-800 20=400 10=200 20=400 42=-1'],
  ['LINE', '10=-700 20=-300 11=1400 21=600'],
] as const)('a magnified %s passes its true points, and only what is in view is drawn', (type, groups) => {
  // The negative fourth term turns y downwards, as on a canvas.
  const runs = closeUpOutlines(firstOf(type, entitiesOf(record(type, groups))), [ZOOM, 0, 0, -ZOOM, 0, 0], VIEW);
  expect(runs).toHaveLength(1);
  const points = runs[0].map(([x, y]) => ({ x, y }));
  const gaps = points.slice(1).map((point, i) => distanceToSegment({ x: 0, y: 0 }, points[i], point));
  // Slightly more than the 0.2 pixels by which chords may stray from their curve.
  expect(Math.min(...gaps)).toBeLessThan(0.25);
  // One means that the farthest point lies exactly on the view's border.
  expect(Math.max(...points.map(({ x, y }) => Math.max(Math.abs(x) / 500, Math.abs(y) / 300)))).toBeCloseTo(1);
});
