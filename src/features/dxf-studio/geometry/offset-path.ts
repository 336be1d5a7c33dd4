/** The parallel curve of a run of lines and arcs. */
import { distance, distanceToSegment, type Point, polygonContains } from '#core/geometry';
import type { Vertex } from '#engines/dxf';
import { expandBulges } from '#engines/dxf/geometry/arcs';
import { mitreOf } from './intersect';
import { clippedOffset } from './offset-loop';
import { clearanceTest, parallelOf, roundCorner, shrinksAway } from './parallels';
import { cross, pointOf, vectorTo } from './points';
import { COINCIDENT, enclosedArea, type Span, spansThrough, verticesOf, withEnds } from './spans';

interface Parallel extends Span {
  /** The place in the source of the span that this one runs beside. */
  index: number;
}

/** Where one parallel ends and the next begins; `bridge` closes the gap between two that never meet. */
interface Joint {
  end: Point;
  start: Point;
  bridge?: Span;
}

/** The share of the offset below which two ends are taken to continue one another. */
const SMOOTH_JOINT = 1e-4;

/** Positive to the left of the span's chord. */
const sideOf = (point: Point, { from, to }: Span): number =>
  cross(vectorTo(from, to), vectorTo(from, point)) / distance(from, to);

/** 1 when `point` lies to the left of the run, -1 when to its right. */
function sideOfRun(point: Point, spans: readonly Span[], closed: boolean): number {
  const outline = expandBulges(verticesOf(spans, closed), closed);
  if (closed) return polygonContains(outline.map(pointOf), point) === enclosedArea(spans) > 0 ? 1 : -1;
  const chords = spansThrough(outline, false);
  const gaps = chords.map(({ from, to }) => distanceToSegment(point, from, to));
  const least = gaps.reduce((a, b) => Math.min(a, b), Infinity);
  // Beyond a corner two chords are equally near, and only their sum tells the side.
  const side = chords.reduce((sum, chord, i) => (gaps[i] - least <= COINCIDENT ? sum + sideOf(point, chord) : sum), 0);
  return side < 0 ? -1 : 1;
}

function jointOf(first: Parallel, second: Parallel, source: readonly Span[], toLeft: number): Joint | undefined {
  const { to: end } = first;
  const { from: start } = second;
  if (distance(end, start) <= SMOOTH_JOINT * Math.abs(toLeft)) return { end, start: end };
  const mitre = mitreOf(first, second);
  if (mitre) return { end: mitre, start: mitre };
  if (second.index !== (first.index + 1) % source.length) return undefined;
  return { end, start, bridge: roundCorner(source[first.index].to, end, start) };
}

/** Joins neighbours; nothing when some have swallowed what lies between them. */
function joined(parallels: readonly Parallel[], source: readonly Span[], closed: boolean, toLeft: number): Span[] {
  if (parallels.length < (closed ? 2 : 1)) return [];
  const last = parallels.length - 1;
  const joints = parallels.map((span, i) =>
    i < last || closed
      ? jointOf(span, parallels[i < last ? i + 1 : 0], source, toLeft)
      : { end: span.to, start: parallels[0].from },
  );
  if (!joints.every((joint) => joint !== undefined)) return [];
  const cut = parallels.map((span, i) => withEnds(span, joints[i > 0 ? i - 1 : last].start, joints[i].end));
  if (!cut.every((span) => span !== undefined)) return [];
  return cut.flatMap((span, i) => [span, joints[i].bridge]).filter((span) => span !== undefined);
}

/** The curve `gap` away from the spans on the side of `sidePoint`; nothing when none is left there. */
export function offsetSpans(source: readonly Span[], closed: boolean, sidePoint: Point, gap: number): Vertex[] | null {
  if (source.length === 0) return null;
  const isLoop = closed || distance(source[0].from, source[source.length - 1].to) <= COINCIDENT;
  const toLeft = gap * sideOfRun(sidePoint, source, isLoop);
  const parallels = source.flatMap((span, index) =>
    shrinksAway(span, toLeft) ? [] : { ...parallelOf(span, toLeft), index },
  );
  const simple = joined(parallels, source, isLoop, toLeft);
  const isSound = simple.length > 0 && simple.every(clearanceTest(source, gap));
  const result = isSound ? simple : clippedOffset(source, toLeft, sidePoint, isLoop);
  return result.length > 0 ? verticesOf(result, closed) : null;
}
