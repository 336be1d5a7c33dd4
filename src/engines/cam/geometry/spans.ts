import type { Point } from '#core/geometry';
import { type Outline, outlineOf } from './outline-test';
import type { Shape } from './shape';

/** A stretch of a horizontal line. */
export interface Span {
  from: number;
  to: number;
}

/** Answers what something covers of the line at a height. */
export type Scan = (y: number) => Span[];

/** Of a polygon grown by a radius, which is convex. Makes few objects, as a layer is asked a million times. */
export function scanRounded(points: readonly Point[], radius: number, y: number): Span[] {
  const span = { from: Infinity, to: -Infinity };
  for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
    const { x, y: height } = points[i];
    const half = Math.sqrt(radius * radius - (y - height) * (y - height));
    if (half >= 0) widen(span, x - half, x + half);
    const dx = points[j].x - x;
    const dy = points[j].y - height;
    if (dy === 0) continue;
    // The edge, moved to either side.
    const scale = radius / Math.sqrt(dx * dx + dy * dy);
    for (let sign = -1; sign <= 1; sign += 2) {
      const side = sign * scale;
      const along = (y - height - side * dx) / dy;
      const crossing = x + along * dx - side * dy;
      if (along >= 0 && along <= 1) widen(span, crossing, crossing);
    }
  }
  return span.from <= span.to ? [span] : [];
}

function widen(span: Span, from: number, to: number): void {
  if (from < span.from) span.from = from;
  if (to > span.to) span.to = to;
}

export function scanOutline(outline: Outline, y: number): Span[] {
  const crossings = outline.crossings(y);
  return crossings.flatMap((to, index) => (index % 2 ? { from: crossings[index - 1], to } : []));
}

/** Cut-outs of the shape count as covered. */
export function scanOf({ parts }: Shape): Scan {
  const scans = parts
    .filter(({ exposure }) => exposure)
    .map(({ points, radius }): Scan => {
      if (radius > 0) return (y) => scanRounded(points, radius, y);
      const outline = outlineOf(points);
      return (y) => scanOutline(outline, y);
    });
  return (y) => scans.flatMap((scan) => scan(y));
}
