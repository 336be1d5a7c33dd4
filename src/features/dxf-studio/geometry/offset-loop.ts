/**
 * The offset of an outline whose parallels run into one another, as they do in a slot narrower than the offset.
 * They are cut wherever they cross, the stretches too near the source are dropped, and the rest is strung together.
 */
import { boxOfPoints, distance, type Point, padBox } from '#core/geometry';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { mitreOf, spanCrossings } from './intersect';
import { clearanceTest, parallelOf, roundCorner } from './parallels';
import { COINCIDENT, distanceToSpan, enclosedArea, hasLength, roomOf, type Span, shareBefore, withEnds } from './spans';

interface Stretch extends Span {
  /** An uncut arc round a corner of the source. */
  isCorner?: boolean;
}

/** The share of the offset within which one stretch continues another. */
const SEAM_SLACK = 1e-3;
/** The share of the offset below which a stretch is only the rounding of its source. */
const ROUNDING = 1e-5;

function rawRun(source: readonly Span[], toLeft: number, closed: boolean): Stretch[] {
  const least = ROUNDING * Math.abs(toLeft);
  const parallels = source.map((span) => parallelOf(span, toLeft));
  return parallels
    .flatMap((parallel, i): Stretch[] => {
      if (!closed && i === parallels.length - 1) return [parallel];
      const next = parallels[(i + 1) % parallels.length];
      return [parallel, { ...roundCorner(source[i].to, parallel.to, next.from), isCorner: true }];
    })
    .filter(({ from, to, isCorner }) => distance(from, to) > (isCorner ? least : COINCIDENT));
}

/** Where the offset comes too near to a loose end of the source, no parallel of its own would cut it. */
function circleAbout({ x, y }: Point, r: number): Span[] {
  const [left, right] = [x - r, x + r].map((at) => ({ x: at, y }));
  return [
    { from: left, to: right, bulge: 1 },
    { from: right, to: left, bulge: 1 },
  ];
}

function cutAtCrossings(stretch: Stretch, others: readonly Span[], least: number): Stretch[] {
  const { from, to, bulge } = stretch;
  const cuts = others
    .flatMap((other) => (other === stretch ? [] : spanCrossings(stretch, other)))
    .filter((point) => distance(point, from) > least && distance(point, to) > least)
    .map((point) => ({ point, share: shareBefore(point, stretch) }))
    .filter(({ share }) => share > 0 && share < 1)
    .sort((a, b) => a.share - b.share);
  if (cuts.length === 0) return [stretch];
  const stops = [{ point: from, share: 0 }, ...cuts, { point: to, share: 1 }];
  return stops
    .slice(1)
    .map(({ point, share }, i) => ({
      from: stops[i].point,
      to: point,
      bulge: Math.tan(Math.atan(bulge) * (share - stops[i].share)),
    }))
    .filter(hasLength);
}

/** Strings together what continues one another. */
function runsAmong(stretches: readonly Stretch[], slack: number): Stretch[][] {
  const starts = new BoxIndex(stretches, ({ from }) => boxOfPoints([from]));
  const unused = new Set(stretches);
  const following = ({ to }: Span): Stretch | undefined =>
    starts
      .within(padBox(boxOfPoints([to]), slack))
      .filter((stretch) => unused.has(stretch))
      .sort((a, b) => distance(a.from, to) - distance(b.from, to))[0];
  const runs: Stretch[][] = [];
  for (const first of unused) {
    const run: Stretch[] = [];
    for (let next: Stretch | undefined = first; next; next = following(next)) {
      unused.delete(next);
      run.push(next);
    }
    runs.push(run);
  }
  return runs;
}

/** Corners that are sharp in the source become sharp again where both their sides are left, and there is room. */
function sharpened(run: readonly Stretch[], closed: boolean, isClear: (span: Span) => boolean): Span[] {
  const spans: (Span | undefined)[] = [...run];
  run.forEach(({ isCorner }, i) => {
    if (!closed && (i === 0 || i === run.length - 1)) return;
    const [before, after] = [i + run.length - 1, i + 1].map((place) => place % run.length);
    const [first, second] = [spans[before], spans[after]];
    const mitre = isCorner && first && second && mitreOf(first, second);
    if (!mitre) return;
    const sides = [withEnds(first, first.from, mitre), withEnds(second, mitre, second.to)];
    if (sides.every((side) => side && isClear(side)) && before !== after)
      [spans[before], spans[i], spans[after]] = [sides[0], undefined, sides[1]];
  });
  return spans.filter((span) => span !== undefined);
}

/** Where an inward offset falls apart into islands, the one nearest to `sidePoint`. Empty when nothing is left. */
export function clippedOffset(source: readonly Span[], toLeft: number, sidePoint: Point, closed: boolean): Span[] {
  const gap = Math.abs(toLeft);
  const raw = rawRun(source, toLeft, closed);
  const index = new BoxIndex(raw, roomOf);
  const looseEnds = closed ? [] : [source[0].from, source[source.length - 1].to];
  const caps = looseEnds.flatMap((end) => circleAbout(end, gap));
  const isClear = clearanceTest(source, gap);
  const kept = raw
    .flatMap((stretch) => cutAtCrossings(stretch, [...index.within(roomOf(stretch)), ...caps], ROUNDING * gap))
    .filter(isClear);
  const turn = Math.sign(enclosedArea(source));
  const reach = (run: Span[]) =>
    run.reduce((least, span) => Math.min(least, distanceToSpan(sidePoint, span)), Infinity);
  const slack = SEAM_SLACK * gap;
  // A loop that runs the other way round is a cavity that the offset has closed off.
  const isLoop = (run: Span[]) =>
    run.length > 1 && distance(run[run.length - 1].to, run[0].from) <= slack && enclosedArea(run) * turn > slack ** 2;
  const [nearest = []] = runsAmong(kept, slack)
    .filter((run) => !closed || isLoop(run))
    .sort((a, b) => reach(a) - reach(b));
  return sharpened(nearest, closed, isClear);
}
