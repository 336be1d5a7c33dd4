/*
 * Paints the measured records: distances, runs, areas, angles and circles. Each painter traces a
 * path in raster pixels, strokes it through the shared styling step, and in most cases sets a
 * label pill at a point of the figure. Line widths and label gaps are in screen pixels, so they
 * keep their size as the zoom changes.
 */
import { centroid, midpoint } from '#core/geometry';
import type { AnnotationOf, CompareAnnotation } from '../records/annotation';
import {
  above,
  applyCompareDash,
  type Brush,
  drawDots,
  drawPillLabel,
  fill,
  stroke,
  traceCircle,
  tracePath,
} from './brush';

export const ANGLE_STYLE = { color: '#8b5cf6', lineWidth: 2.2 };
export const CIRCLE_STYLE = { color: '#0284c7', lineWidth: 2.2 };

const PILLS = {
  poly: { fill: 'rgba(15, 23, 42, 0.9)', outline: '#60a5fa' },
  area: { fill: 'rgba(6, 78, 59, 0.92)', outline: '#34d399' },
  angle: { fill: 'rgba(46, 16, 101, 0.92)', outline: '#c4b5fd' },
  rad3: { fill: 'rgba(12, 74, 110, 0.92)', outline: '#7dd3fc' },
};
const AREA_FILL = 'rgba(16, 185, 129, 0.18)';

/** How far a label floats above a line, and above a corner, in screen pixels. */
const OVER_LINE = 12;
const OVER_CORNER = 14;

/** Strokes the traced path in the record's own style, and answers the colour used. */
export function strokeAs(brush: Brush, record: CompareAnnotation, usual: { color: string; lineWidth: number }): string {
  // The path must have been traced before the call. A record's own colour and width win over the
  // usual ones, each by itself.
  const { color = usual.color, lineWidth = usual.lineWidth } = record;
  applyCompareDash(brush, record.dash, record.lineWidth);
  stroke(brush, color, lineWidth);
  return color;
}

export function paintDistance(brush: Brush, record: AnnotationOf<'dist'>): void {
  const [from, to] = record.pts;
  tracePath(brush, [from, to]);
  // The stroke is an argument, so it runs before the dots are drawn: they lie on top of the line
  // and take its colour.
  drawDots(brush, [from, to], strokeAs(brush, record, { color: '#06b6d4', lineWidth: 2 }));
  drawPillLabel(brush, record.label, above(brush, midpoint(from, to), OVER_LINE));
}

export function paintRun(brush: Brush, record: AnnotationOf<'poly'>): void {
  const { pts, label } = record;
  tracePath(brush, pts);
  strokeAs(brush, record, { color: '#3b82f6', lineWidth: 2.2 });
  // The label hangs on the last point, so it moves along as the run grows.
  drawPillLabel(brush, label, above(brush, pts[pts.length - 1], OVER_CORNER), PILLS.poly);
}

export function paintArea(brush: Brush, record: AnnotationOf<'area'>): void {
  const { pts, label } = record;
  // Two points enclose nothing: they give an open line without a fill, and the label moves 12
  // pixels up to clear it. From three points on, the outline closes and the label sits on the
  // centroid.
  const isClosed = pts.length > 2;
  tracePath(brush, pts, isClosed);
  if (isClosed) fill(brush, AREA_FILL);
  drawDots(brush, pts, strokeAs(brush, record, { color: '#10b981', lineWidth: 2 }));
  drawPillLabel(brush, label, above(brush, centroid(pts), isClosed ? 0 : OVER_LINE), PILLS.area);
}

export function paintAngle(brush: Brush, record: AnnotationOf<'angle'>): void {
  tracePath(brush, record.pts.slice(0, 3));
  strokeAs(brush, record, ANGLE_STYLE);
  // The second point is the corner of the angle, so the label goes there.
  drawPillLabel(brush, record.label || 'Angle', above(brush, record.pts[1], OVER_CORNER), PILLS.angle);
}

export function paintCircle(brush: Brush, record: AnnotationOf<'rad3'>): void {
  const { circle } = record;
  // Without a usable circle, the path through the picked points is shown instead, with no label.
  if (!circle || circle.r <= 0) {
    tracePath(brush, record.pts);
    strokeAs(brush, record, CIRCLE_STYLE);
    return;
  }
  const { cx, cy, r } = circle;
  // The radius is in raster pixels but the helper takes screen pixels: 50 at zoom 2 is passed as
  // 100. The label below needs no such change, as `cy - r` is a raster position.
  traceCircle(brush, { x: cx, y: cy }, r * brush.zoom);
  strokeAs(brush, record, CIRCLE_STYLE);
  drawPillLabel(brush, record.label || '⌀ / R', above(brush, { x: cx, y: cy - r }, OVER_LINE), PILLS.rad3);
}
