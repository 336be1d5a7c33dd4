/*
 * Cuts outlines where they cross redacted boxes. Each segment is reduced to the fractions of its
 * length that lie outside the boxes, and the remaining parts are joined into open runs for as long
 * as they connect.
 */
import { type Box, boxesOverlap, boxOfPoints, lerp, type Point } from '#core/geometry';
import type { Outline } from './paths';

type Span = [from: number, to: number];

/** The part of the way from `start` to `end` that lies between `min` and `max`. */
function spanBetween(start: number, end: number, min: number, max: number): Span {
  // A constant coordinate would divide by zero. The reversed span [1, 0] stands for no overlap,
  // since it makes `enters` exceed `leaves`.
  if (start === end) return start >= min && start <= max ? [0, 1] : [1, 0];
  const [a, b] = [(min - start) / (end - start), (max - start) / (end - start)];
  return [Math.min(a, b), Math.max(a, b)];
}

function visibleSpans(a: Point, b: Point, redacted: readonly Box[]): Span[] {
  let spans: Span[] = [[0, 1]];
  for (const box of redacted) {
    const alongX = spanBetween(a.x, b.x, box.minX, box.maxX);
    const alongY = spanBetween(a.y, b.y, box.minY, box.maxY);
    const enters = Math.max(alongX[0], alongY[0]);
    const leaves = Math.min(alongX[1], alongY[1]);
    if (enters >= leaves) continue;
    // From (0, 0) to (10, 0), a box over x 4 to 6 leaves [0, 0.4] and [0.6, 1]. Parts that come
    // out empty or reversed are filtered away.
    spans = spans
      .flatMap(([from, to]): Span[] => [
        [from, Math.min(to, enters)],
        [Math.max(from, leaves), to],
      ])
      .filter(([from, to]) => from < to);
  }
  return spans;
}

/** What is left of an outline outside the redacted boxes. Lettering drawn as strokes goes the same way. */
export function outsideRedactions(outline: Outline, redactions: readonly Box[]): Outline[] {
  const extent = boxOfPoints(outline.points);
  const redacted = redactions.filter((box) => boxesOverlap(box, extent));
  if (redacted.length === 0) return [outline];

  // The first point is repeated so that the closing side is cut too.
  const points = outline.closed ? [...outline.points, outline.points[0]] : outline.points;
  const runs: Point[][] = [];
  let isUnbroken = false;
  let isWhole = true;
  for (let i = 1; i < points.length; i++) {
    const [a, b] = [points[i - 1], points[i]];
    const spans = visibleSpans(a, b, redacted);
    for (const [from, to] of spans) {
      // A new run starts after any gap, be it within this segment or at the end of the one before.
      if (from > 0 || !isUnbroken) runs.push([lerp(a, b, from)]);
      runs[runs.length - 1].push(lerp(a, b, to));
    }
    isUnbroken = spans.at(-1)?.[1] === 1;
    isWhole &&= isUnbroken && spans.length === 1 && spans[0][0] === 0;
  }
  return isWhole ? [outline] : runs.map((run) => ({ ...outline, points: run, closed: false }));
}
