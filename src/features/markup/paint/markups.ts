/*
 * Paints the records that comment on a drawing, and the redacted areas. Positions arrive in raster
 * pixels, while sizes are meant in screen pixels, so each painter has to bring the two together.
 * Clouds and leaders do it by rescaling the context before the measuring engine draws them; pins,
 * balloons and pen strokes stay in raster pixels and lean on the brush helpers. Values that a
 * record lacks are filled in with the defaults here.
 */
import { inkOnPin } from '#core/colour';
import type { Point } from '#core/geometry';
import { scaling, transformBox } from '#core/matrix';
import { drawEngineeringStamp, drawLeaderCallout, drawRevisionCloud } from '#engines/measure';
import { type AnnotationOf, DEFAULT_PIN_SIZE, DEFAULT_REV_TEXT, scalePoint } from '../records/annotation';
import {
  above,
  type Brush,
  drawCentredText,
  drawPillLabel,
  fill,
  type Pen,
  stroke,
  traceCircle,
  tracePath,
} from './brush';
import { strokeAs } from './measurements';

export const PIN_COLOR = '#f59e0b';
export const CALLOUT_COLOR = '#ef4444';
export const BALLOON_COLOR = '#dc2626';
export const DEFAULT_CALLOUT = 'Engineering Note';

const SCALLOP_SIZE = 16;
const LABEL_GAP = 10;
/** In pin heights, and the angles at which the head opens towards the tip. */
const PIN = { headHeight: 0.8, headRadius: 0.44, outline: 0.07, from: 0.82 * Math.PI, to: 0.18 * Math.PI };
const BALLOON_PILL = { fill: 'rgba(127, 29, 29, 0.92)', outline: '#fca5a5' };
/** A path needs some length for its round cap to show as a dot. */
const DOT_LENGTH = 0.1;
const REDACTION_COLOR = '#000000';

/** Turns the context to screen pixels, so that a cloud's tag and a leader's arrow stay legible on a whole sheet. */
function inScreenPixels({ context, zoom }: Brush, pts: readonly Point[]): Point[] {
  // Points and context are scaled against each other, so places hold: at zoom 0.5 a point at 300
  // becomes 150, and the context's factor of 2 puts it back at 300. The scale stays on the
  // context, so what is drawn after it must be in screen pixels too.
  context.scale(1 / zoom, 1 / zoom);
  return pts.map((point) => scalePoint(point, zoom));
}

export function paintCloud(brush: Brush, record: AnnotationOf<'cloud'>): void {
  const { revText = DEFAULT_REV_TEXT, color, lineWidth = 2.2 } = record;
  // The visible box must be in the same screen pixels as the cloud's points.
  const visible = transformBox(scaling(brush.zoom), brush.visible);
  const pts = inScreenPixels(brush, record.pts);
  drawRevisionCloud(brush.context, pts, revText, { color, lineWidth, scallopSize: SCALLOP_SIZE, visible });
}

export function paintLeader(brush: Brush, { pts, label, color, lineWidth = 2 }: AnnotationOf<'leader'>): void {
  const [tip, anchor] = inScreenPixels(brush, pts);
  // The sheet goes first into the list so that it can be taken off again after all the boxes are
  // scaled alike.
  const [sheet, ...keepClear] = [brush.sheet, ...brush.keepClear].map((box) => transformBox(scaling(brush.zoom), box));
  // An empty label gets the default text too, not just a missing one.
  drawLeaderCallout(brush.context, tip, anchor, label || DEFAULT_CALLOUT, { color, lineWidth, sheet, keepClear });
}

export function paintPenStroke(brush: Brush, record: AnnotationOf<'pen'>): void {
  const [first] = record.pts;
  brush.context.lineCap = 'round';
  brush.context.lineJoin = 'round';
  // A stroke of a single point is stretched into a tiny segment. The record must hold at least one
  // point, as `first` is read without a check.
  tracePath(brush, record.pts.length > 1 ? record.pts : [first, { x: first.x + DOT_LENGTH, y: first.y }]);
  strokeAs(brush, record, { color: '#e11d48', lineWidth: 3 });
}

export function paintPin(brush: Brush, record: AnnotationOf<'pin'>): void {
  const { size = DEFAULT_PIN_SIZE, color = PIN_COLOR, pinNum = 1 } = record;
  const { context, zoom } = brush;
  // The record's point is the tip, and the head floats above it: a size of 30 puts its centre 24
  // screen pixels up, with a radius of 13.2.
  const head = above(brush, record, PIN.headHeight * size);
  const radius = PIN.headRadius * size;
  context.beginPath();
  // The arc runs clockwise from the lower left over the top to the lower right. The line to the
  // tip and the closing of the path then form the point of the pin.
  context.arc(head.x, head.y, radius / zoom, PIN.from, PIN.to);
  context.lineTo(record.x, record.y);
  context.closePath();
  fill(brush, color);
  // Small pins keep an outline of 1.2, as 0.07 of the size falls below that under a size of about
  // 17.
  stroke(brush, '#ffffff', Math.max(1.2, PIN.outline * size));
  drawCentredText(brush, String(pinNum), head, 0.95 * radius, inkOnPin(color));
  const pill = { fill: 'rgba(15, 23, 42, 0.92)', outline: color };
  drawPillLabel(brush, record.label, above(brush, head, radius + LABEL_GAP), pill);
}

export function paintBalloon(brush: Brush, record: AnnotationOf<'fai'>): void {
  const { size = DEFAULT_PIN_SIZE, color = BALLOON_COLOR, charNo = 1 } = record;
  // The size is the diameter here, so a balloon of 30 has its label anchored 25 screen pixels
  // above its centre.
  const radius = size / 2;
  traceCircle(brush, record, radius);
  fill(brush, 'rgba(220, 38, 38, 0.16)');
  stroke(brush, color, 2.2);
  drawCentredText(brush, String(charNo), record, 0.92 * radius, color);
  drawPillLabel(brush, record.label, above(brush, record, radius + LABEL_GAP), BALLOON_PILL);
}

export function paintStamp({ context }: Brush, record: AnnotationOf<'stamp'>): void {
  const { x, y, stampType, reviewer, docHash, placedAt = null } = record;
  drawEngineeringStamp(context, x, y, stampType, reviewer, docHash, placedAt);
}

/** The outline takes in the raster pixels that the edge only cuts, which would otherwise show through. */
export function paintRedactedAreas(pen: Pen, areas: readonly Point[][]): void {
  for (const area of areas) {
    tracePath(pen, area, true);
    fill(pen, REDACTION_COLOR);
    // The width is multiplied by the zoom to make it two raster pixels. As a stroke is centred on
    // the edge, one of them falls outside the area.
    stroke(pen, REDACTION_COLOR, 2 * pen.zoom);
  }
}
