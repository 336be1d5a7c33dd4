/** The parallel curve of a run of lines and arcs. */
import { distance, distanceToSegment, lerp, type Point, polygonContains, TAU } from '#core/geometry';
import type { Vertex } from '#engines/dxf';
import { expandBulges } from '#engines/dxf/geometry/arcs';
import { extendedCrossings } from './intersect';
import { centreOf, cross, dot, parameterOf, pointOf, vectorTo } from './points';
import {
  arcOf,
  COINCIDENT,
  distanceToSpan,
  enclosedArea,
  type Span,
  spanMiddle,
  spansThrough,
  verticesOf,
} from './spans';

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

/** The share of the offset by which the result may come nearer to its source: curves drawn as chords need some. */
const CLEARANCE_SLACK = 0.01;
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

/** Nothing for an arc that shrinks away. */
function parallelOf(span: Span, toLeft: number): Span | undefined {
  const { from, to, bulge } = span;
  const arc = arcOf(span);
  if (arc) {
    const radius = arc.r - toLeft * Math.sign(bulge);
    const moved = (point: Point) => lerp(centreOf(arc), point, radius / arc.r);
    return radius > COINCIDENT ? { from: moved(from), to: moved(to), bulge } : undefined;
  }
  const along = vectorTo(from, to);
  const share = toLeft / distance(from, to);
  const moved = ({ x, y }: Point) => ({ x: x - along.y * share, y: y + along.x * share });
  return { from: moved(from), to: moved(to), bulge: 0 };
}

function angleAt(centre: Point, from: Point, to: Point): number {
  const [first, second] = [vectorTo(centre, from), vectorTo(centre, to)];
  return Math.atan2(cross(first, second), dot(first, second));
}

function jointOf(first: Parallel, second: Parallel, source: readonly Span[], toLeft: number): Joint | undefined {
  const { to: end } = first;
  const { from: start } = second;
  if (distance(end, start) <= SMOOTH_JOINT * Math.abs(toLeft)) return { end, start: end };
  const reach = (point: Point) => distance(point, end) + distance(point, start);
  const [mitre] = extendedCrossings(first, second).sort((a, b) => reach(a) - reach(b));
  if (mitre) return { end: mitre, start: mitre };
  if (second.index !== (first.index + 1) % source.length) return undefined;
  const sweep = Math.abs(angleAt(source[first.index].to, end, start));
  return { end, start, bridge: { from: end, to: start, bulge: -Math.sign(toLeft) * Math.tan(sweep / 4) } };
}

/** The span cut or lengthened to new ends; nothing when these have passed each other. */
function withEnds(span: Span, from: Point, to: Point): Span | undefined {
  if (distance(from, to) <= COINCIDENT) return undefined;
  const arc = arcOf(span);
  if (!arc) {
    return parameterOf(to, span.from, span.to) > parameterOf(from, span.from, span.to)
      ? { from, to, bulge: 0 }
      : undefined;
  }
  const sweep = arc.sweep + angleAt(centreOf(arc), span.to, to) - angleAt(centreOf(arc), span.from, from);
  return sweep * arc.sweep > 0 && Math.abs(sweep) < TAU ? { from, to, bulge: Math.tan(sweep / 4) } : undefined;
}

/** Joins neighbours, and does so again without the spans that their neighbours have swallowed. */
function joined(parallels: Parallel[], source: readonly Span[], closed: boolean, toLeft: number): Span[] {
  for (let kept = parallels; kept.length >= (closed ? 2 : 1); ) {
    const last = kept.length - 1;
    const joints = kept.map((span, i) =>
      i < last || closed
        ? jointOf(span, kept[i < last ? i + 1 : 0], source, toLeft)
        : { end: span.to, start: kept[0].from },
    );
    if (!joints.every((joint) => joint !== undefined)) break;
    const cut = kept.map((span, i) => withEnds(span, joints[i > 0 ? i - 1 : last].start, joints[i].end));
    if (cut.every((span) => span !== undefined)) {
      return cut.flatMap((span, i) => [span, joints[i].bridge]).filter((span) => span !== undefined);
    }
    kept = kept.filter((_, i) => cut[i]);
  }
  return [];
}

function keepsClear(result: readonly Span[], source: readonly Span[], gap: number): boolean {
  const isClear = (point: Point) => source.every((span) => distanceToSpan(point, span) >= gap * (1 - CLEARANCE_SLACK));
  return result.every((span) => isClear(span.from) && isClear(spanMiddle(span)));
}

/** The curve `gap` away from the spans on the side of `sidePoint`; nothing when no single curve is left there. */
export function offsetSpans(source: readonly Span[], closed: boolean, sidePoint: Point, gap: number): Vertex[] | null {
  if (source.length === 0) return null;
  const isLoop = closed || distance(source[0].from, source[source.length - 1].to) <= COINCIDENT;
  const toLeft = gap * sideOfRun(sidePoint, source, isLoop);
  const parallels = source.flatMap((span, index) => {
    const parallel = parallelOf(span, toLeft);
    return parallel ? [{ ...parallel, index }] : [];
  });
  const result = joined(parallels, source, isLoop, toLeft);
  if (result.length === 0 || (isLoop && !keepsClear(result, source, gap))) return null;
  return verticesOf(result, closed);
}
