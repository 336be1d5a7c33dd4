/**
 * The offset of a closed outline whose parallels run into one another, as they do in a slot narrower than the offset.
 * They are cut wherever they cross, the stretches too near the source are dropped, and the rest is strung together.
 */
import { boxOfPoints, distance, type Point, padBox } from '#core/geometry';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { mitreOf, spanCrossings } from './intersect';
import { clearanceTest, parallelOf, roundCorner } from './parallels';
import { COINCIDENT, distanceToSpan, enclosedArea, roomOf, type Span, shareBefore, withEnds } from './spans';

interface Stretch extends Span {
  /** An uncut arc round a corner of the source. */
  isCorner?: boolean;
}

/** The share of the offset within which one stretch continues another. */
const SEAM_SLACK = 1e-3;

const hasLength = ({ from, to }: Span): boolean => distance(from, to) > COINCIDENT;

function rawLoop(source: readonly Span[], toLeft: number): Stretch[] {
  const parallels = source.map((span) => parallelOf(span, toLeft));
  return parallels
    .flatMap((parallel, i): Stretch[] => {
      const next = parallels[(i + 1) % parallels.length];
      return [parallel, { ...roundCorner(source[i].to, parallel.to, next.from), isCorner: true }];
    })
    .filter(hasLength);
}

function cutAtCrossings(stretch: Stretch, others: readonly Span[]): Stretch[] {
  const { from, to, bulge } = stretch;
  const cuts = others
    .flatMap((other) => (other === stretch ? [] : spanCrossings(stretch, other)))
    .filter((point) => distance(point, from) > COINCIDENT && distance(point, to) > COINCIDENT)
    .map((point) => ({ point, share: shareBefore(point, stretch) }))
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

function loopsAmong(stretches: readonly Stretch[], slack: number): Stretch[][] {
  const starts = new BoxIndex(stretches, ({ from }) => boxOfPoints([from]));
  const unused = new Set(stretches);
  const following = ({ to }: Span): Stretch | undefined =>
    starts
      .within(padBox(boxOfPoints([to]), slack))
      .filter((stretch) => unused.has(stretch))
      .sort((a, b) => distance(a.from, to) - distance(b.from, to))[0];
  const loops: Stretch[][] = [];
  for (const first of unused) {
    const run: Stretch[] = [];
    for (let next: Stretch | undefined = first; next; next = following(next)) {
      unused.delete(next);
      run.push(next);
    }
    if (run.length > 1 && distance(run[run.length - 1].to, first.from) <= slack) loops.push(run);
  }
  return loops;
}

/** Corners that are sharp in the source become sharp again where both their sides are left. */
function sharpened(loop: readonly Stretch[]): Span[] {
  const spans: (Span | undefined)[] = [...loop];
  loop.forEach(({ isCorner }, i) => {
    const [before, after] = [i + loop.length - 1, i + 1].map((place) => place % loop.length);
    const [first, second] = [spans[before], spans[after]];
    const mitre = isCorner && first && second && mitreOf(first, second);
    if (!mitre) return;
    const sides = [withEnds(first, first.from, mitre), withEnds(second, mitre, second.to)];
    if (sides.every(Boolean) && before !== after)
      [spans[before], spans[i], spans[after]] = [sides[0], undefined, sides[1]];
  });
  return spans.filter((span) => span !== undefined);
}

/** Where an inward offset falls apart into islands, the one nearest to `sidePoint`. Empty when nothing is left. */
export function clippedLoop(source: readonly Span[], toLeft: number, sidePoint: Point): Span[] {
  const gap = Math.abs(toLeft);
  const raw = rawLoop(source, toLeft);
  const index = new BoxIndex(raw, roomOf);
  const kept = raw
    .flatMap((stretch) => cutAtCrossings(stretch, index.within(roomOf(stretch))))
    .filter(clearanceTest(source, gap));
  const turn = Math.sign(enclosedArea(source));
  const reach = (loop: Span[]) =>
    loop.reduce((least, span) => Math.min(least, distanceToSpan(sidePoint, span)), Infinity);
  // A loop that runs the other way round is a cavity that the offset has closed off.
  const [nearest = []] = loopsAmong(kept, SEAM_SLACK * gap)
    .filter((loop) => enclosedArea(loop) * turn > (SEAM_SLACK * gap) ** 2)
    .sort((a, b) => reach(a) - reach(b));
  return sharpened(nearest);
}
