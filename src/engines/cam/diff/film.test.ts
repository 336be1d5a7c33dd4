/*
 * Checks comparePrimitives against a second model of how a film looks. Random films are revised a
 * few times, plotted as Gerber and compared, while darkTest works out from the same features which
 * points are dark. Each sampled place where the films clearly differ must lie in the box of a
 * removed or added feature. The check runs one way: a listed feature that changes nothing visible
 * does not fail it. plot and coverTest must describe the same shapes, or differences are looked
 * for in the wrong places.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { boxContains, distanceToSegment, type Point, polygonContains, TAU } from '#core/geometry';
import { scaling, transformBox } from '#core/matrix';
import { gerber } from '../fixtures/boards';
import { pointOnCircle } from '../geometry/arc';
import { comparePrimitives } from './match';

/** In millimetres. */
interface Feature extends Point {
  kind: 'disc' | 'bar' | 'track' | 'frame';
  width: number;
  length: number;
  clear: boolean;
}

const MM_PER_INCH = 25.4;
/** Half of the default tolerance is 0.0032 mm. */
const VISIBLE = 0.0045;
const GRID = 0.01;

const at = ({ x, y }: Point): string => `X${x.toFixed(4)}Y${y.toFixed(4)}`;
/**
 * For a track, length is the run in x and half of it the rise in y: from (0, 0), a length of 0.2
 * ends at (0.2, 0.1).
 */
const tip = ({ x, y, length }: Feature): Point => ({ x: x + length, y: y + length / 2 });

const rectangle = ({ x, y }: Point, w: number, h: number): Point[] => [
  { x: x - w, y: y - h },
  { x: x + w, y: y - h },
  { x: x + w, y: y + h },
  { x: x - w, y: y + h },
];

/** A square with a square hole, which its outline reaches through a slit. */
function frame(feature: Feature): Point[] {
  // Length is half the outer side, yet width the whole side of the hole: 0.2 and 0.1 give a 0.4 mm
  // square with a 0.1 mm hole.
  const outer = rectangle(feature, feature.length, feature.length);
  const inner = rectangle(feature, feature.width / 2, feature.width / 2);
  // The hole runs the opposite way round, and the slit is walked there and back, so it encloses no
  // area.
  return [...outer, outer[0], inner[0], inner[3], inner[2], inner[1], inner[0], outer[0]];
}

function plot(feature: Feature): string {
  const { kind, width, length, clear } = feature;
  const polarity = `%LP${clear ? 'C' : 'D'}*%`;
  const [first, ...rest] = frame(feature);
  if (kind === 'frame') return `${polarity}G36*${at(first)}D02*${rest.map((point) => `${at(point)}D01*`).join('')}G37*`;
  const size = kind === 'bar' ? `R,${width.toFixed(4)}X${length.toFixed(4)}` : `C,${width.toFixed(4)}`;
  const stroke = kind === 'track' ? `${at(feature)}D02*${at(tip(feature))}D01*` : `${at(feature)}D03*`;
  return `${polarity}%ADD10${size}*%D10*${stroke}`;
}

function coverTest(feature: Feature): (point: Point) => boolean {
  const { kind, width, length } = feature;
  const outline = kind === 'frame' ? frame(feature) : rectangle(feature, width / 2, length / 2);
  if (kind === 'frame' || kind === 'bar') return (point) => polygonContains(outline, point);
  // A disc is a track whose two ends coincide.
  const end = kind === 'track' ? tip(feature) : feature;
  return (point) => distanceToSegment(point, feature, end) <= width / 2;
}

function darkTest(film: readonly Feature[]): (point: Point) => boolean {
  const lastFirst = film.map((feature) => ({ clear: feature.clear, covers: coverTest(feature) })).reverse();
  // Later features paint over earlier ones, so the last that covers the point decides. Where none
  // does, the result is undefined, which is not dark.
  return (point) => lastFirst.find(({ covers }) => covers(point))?.clear === false;
}

/** The places round which the films differ far enough to be seen. */
function changedPlaces(filmA: readonly Feature[], filmB: readonly Feature[]): Point[] {
  const [isDarkInA, isDarkInB] = [filmA, filmB].map(darkTest);
  const differ = (point: Point) => isDarkInA(point) !== isDarkInB(point);
  const places: Point[] = [];
  for (let x = -0.195; x < 1; x += GRID) {
    for (let y = -0.195; y < 1; y += GRID) {
      if (!differ({ x, y })) continue;
      // Points 0.0045 mm away in eight directions must differ as well, so slivers less than about
      // 0.009 mm wide are passed over.
      const rim = Array.from({ length: 8 }, (_, eighth) => pointOnCircle({ x, y }, VISIBLE, (eighth * TAU) / 8));
      if (rim.every(differ)) places.push({ x, y });
    }
  }
  return places;
}

const place = fc.integer({ min: 0, max: 3 }).map((step) => step / 5);
const features = fc.array(
  fc.record<Feature>({
    kind: fc.constantFrom('disc', 'bar', 'track', 'frame'),
    x: place,
    y: place,
    width: fc.constantFrom(0.1, 0.2, 0.3),
    length: fc.constantFrom(0.2, 0.4),
    clear: fc.integer({ min: 0, max: 3 }).map((roll) => roll === 0),
  }),
  { minLength: 4, maxLength: 8 },
);
const change = fc.record({
  at: fc.nat(7),
  what: fc.constantFrom('x', 'y', 'width', 'length', 'clear', 'gone', 'last'),
  by: fc.constantFrom(-0.02, -0.01, 0.01, 0.02, 0.1),
});

function revise(
  film: readonly Feature[],
  { at: position, what, by }: { at: number; what: string; by: number },
): Feature[] {
  // At most three changes meet at least four features, so the film is never empty here and the
  // remainder is a valid index.
  const index = position % film.length;
  const feature = film[index];
  const others = film.filter((_, other) => other !== index);
  if (what === 'gone') return others;
  if (what === 'last') return [...others, feature];
  if (what === 'clear') return film.with(index, { ...feature, clear: !feature.clear });
  const key = what === 'x' || what === 'y' || what === 'width' ? what : 'length';
  // Works on a copy, since film A is still needed for the comparison.
  return film.with(index, { ...feature, [key]: feature[key] + by });
}

it('lists a feature wherever the films differ', () => {
  const isAccountedFor = fc.property(features, fc.array(change, { minLength: 1, maxLength: 3 }), (filmA, changes) => {
    const filmB = changes.reduce(revise, filmA);
    const [revA, revB] = [filmA, filmB].map((film) => gerber(film.map(plot).join(''), 'MM'));
    const { removed, added } = comparePrimitives(revA, revB);
    const listed = [...removed, ...added].map(({ minXIn, minYIn, maxXIn, maxYIn }) =>
      transformBox(scaling(MM_PER_INCH), { minX: minXIn, minY: minYIn, maxX: maxXIn, maxY: maxYIn }),
    );
    const missed = changedPlaces(filmA, filmB).filter((point) => !listed.some((box) => boxContains(box, point)));
    expect(missed).toEqual([]);
  });
  fc.assert(isAccountedFor, { seed: 47, numRuns: 100 });
});
