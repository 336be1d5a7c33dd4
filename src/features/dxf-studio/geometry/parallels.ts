/** The raw material of an offset. `toLeft` is the distance, negative for the right-hand side. */
import { boxOfPoints, distance, lerp, type Point, padBox } from '#core/geometry';
import { BoxIndex } from '#engines/dxf/compare/box-index';
import { centreOf, vectorTo } from './points';
import { angleAt, arcOf, COINCIDENT, distanceToSpan, roomOf, type Span, spanMiddle } from './spans';

/** The share of the offset by which rounding may bring the result nearer to its source. */
const CLEARANCE_SLACK = 1e-6;

/** Whether the span is an arc that the offset takes to its centre or beyond. */
export const shrinksAway = (span: Span, toLeft: number): boolean =>
  (arcOf(span)?.r ?? Infinity) - toLeft * Math.sign(span.bulge) <= COINCIDENT;

export function parallelOf(span: Span, toLeft: number): Span {
  const { from, to, bulge } = span;
  const arc = arcOf(span);
  if (arc) {
    const moved = (point: Point) => lerp(centreOf(arc), point, 1 - (toLeft * Math.sign(bulge)) / arc.r);
    return { from: moved(from), to: moved(to), bulge };
  }
  const along = vectorTo(from, to);
  const share = toLeft / distance(from, to);
  const moved = ({ x, y }: Point) => ({ x: x - along.y * share, y: y + along.x * share });
  return { from: moved(from), to: moved(to), bulge: 0 };
}

/** The arc about a corner of the source that leads from one parallel to the next. */
export const roundCorner = (corner: Point, from: Point, to: Point): Span => ({
  from,
  to,
  bulge: Math.tan(angleAt(corner, from, to) / 4),
});

/** Tells whether a span keeps its distance from all of the source. */
export function clearanceTest(source: readonly Span[], gap: number): (span: Span) => boolean {
  const index = new BoxIndex(source, roomOf);
  const isClear = (point: Point) =>
    index
      .within(padBox(boxOfPoints([point]), gap))
      .every((near) => distanceToSpan(point, near) >= gap * (1 - CLEARANCE_SLACK));
  return (span) => [spanMiddle(span), span.from, span.to].every(isClear);
}
