/*
 * Painters for the plain geometric kinds, from rectangles and pen strokes to highlights and
 * redactions. They rely on the state that `paintShape` has set and change only what differs,
 * without restoring it, since `paintShape` does that afterwards. Outlined shapes build a path
 * first and then share one finishing step, which fills faintly and strokes with the record's dash
 * pattern.
 */
import type { Context2D } from '#core/context-2d';
import { rectBetween, TAU } from '#core/geometry';
import { arrowHead, centreOf, dashPattern, endOf, pointsOf, startOf } from '../annotations/geometry';
import type { AnnOf } from '../annotations/types';
import type { Painter } from './painter';
import { fillRoundRect, polylinePath, roundRectPath, strokePolylines } from './primitives';

export const SHAPE_FILL_OPACITY = 0.28;
const POLYGON_FILL_OPACITY = 0.25;
export const HIGHLIGHT_OPACITY = 0.35;

/**
 * Expects the path to be current already; `save` and `restore` do not touch it, so the same path
 * is filled and then stroked.
 */
function finishOutline(context: Context2D, shape: AnnOf<'rect' | 'circle' | 'poly'>, fillOpacity: number): void {
  if (shape.fill) {
    context.save();
    // Multiplied, so that the record's own opacity still counts: 0.5 with a fill opacity of 0.28
    // gives 0.14. The restore keeps this and the background colour away from the outline.
    context.globalAlpha *= fillOpacity;
    if (shape.bgColor) context.fillStyle = shape.bgColor;
    context.fill();
    context.restore();
  }
  context.setLineDash(dashPattern(shape));
  context.stroke();
}

export const rectPainter: Painter<'rect'> = {
  paint(context, rect) {
    // The corners shrink with small boxes: 100 by 20 gives a radius of 4.4, not 6.
    roundRectPath(context, rect, Math.min(6, 0.22 * rect.w, 0.22 * rect.h));
    finishOutline(context, rect, SHAPE_FILL_OPACITY);
  },
};

export const circlePainter: Painter<'circle'> = {
  paint(context, circle, { pixel }) {
    const { x, y } = centreOf(circle);
    context.beginPath();
    // A circle without width or height still shows as a thin mark, and the radii cannot become
    // negative, for which `ellipse` would throw.
    context.ellipse(x, y, Math.max(pixel, circle.w / 2), Math.max(pixel, circle.h / 2), 0, 0, TAU);
    finishOutline(context, circle, SHAPE_FILL_OPACITY);
  },
};

export const polygonPainter: Painter<'poly'> = {
  paint(context, polygon) {
    if (polygon.pts.length < 2) return;
    // A filled polygon is closed as well, so that its outline runs all round the filled area.
    polylinePath(context, pointsOf(polygon), polygon.closed || polygon.fill);
    finishOutline(context, polygon, POLYGON_FILL_OPACITY);
  },
};

export const penPainter: Painter<'draw'> = {
  paint(context, stroke, { pixel }) {
    const points = pointsOf(stroke);
    // Canvas draws nothing for a line without length. A tenth of a pixel is enough for the round
    // caps to make a dot of a single tap.
    if (points.length === 1) points.push({ x: points[0].x + 0.1 * pixel, y: points[0].y });
    context.setLineDash(dashPattern(stroke));
    polylinePath(context, points);
    context.stroke();
  },
};

function paintShaft(context: Context2D, line: AnnOf<'line' | 'arrow'>): void {
  context.setLineDash(dashPattern(line));
  strokePolylines(context, [startOf(line), endOf(line)]);
}

export const linePainter: Painter<'line'> = { paint: paintShaft };

export const arrowPainter: Painter<'arrow'> = {
  paint(context, arrow) {
    paintShaft(context, arrow);
    const [left, right] = arrowHead(arrow);
    // The head stays solid when the shaft is dashed, or gaps could swallow its short barbs.
    context.setLineDash([]);
    strokePolylines(context, [left, endOf(arrow), right]);
  },
  // One rectangle for each barb, spanned between its end and the tip of the arrow.
  overhang: (arrow) => arrowHead(arrow).map((barb) => rectBetween(barb, endOf(arrow))),
};

export const highlightPainter: Painter<'highlight'> = {
  paint(context, highlight) {
    // Replaces the opacity that `paintShape` took from the record, so a highlight is equally faint
    // whatever its `op` is.
    context.globalAlpha = HIGHLIGHT_OPACITY;
    fillRoundRect(context, highlight, 4);
  },
};

/** Under an edited text the colour is the page's own background; the tool's whiteout only inherits the pen's. */
export const whiteoutColour = (whiteout: AnnOf<'whiteout'>): string => (whiteout.g && whiteout.color) || '#ffffff';

export const whiteoutPainter: Painter<'whiteout'> = {
  paint(context, whiteout) {
    context.fillStyle = whiteoutColour(whiteout);
    fillRoundRect(context, whiteout, whiteout.g ? 0 : 3);
  },
};

export const redactionPainter: Painter<'redact'> = {
  paint(context, redaction) {
    context.fillStyle = '#000000';
    fillRoundRect(context, redaction, 4);
  },
};

export const commentAreaPainter: Painter<'crect'> = {
  paint(context, { x, y, w, h }) {
    context.globalAlpha = 0.25;
    context.fillRect(x, y, w, h);
    // Only the area is faint; the dashed border is drawn at full opacity.
    context.globalAlpha = 1;
    context.lineWidth = 1.5;
    context.setLineDash([5, 4]);
    context.strokeRect(x, y, w, h);
  },
};
