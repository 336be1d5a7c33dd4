/*
 * Paints the measuring shapes: distances, the calibration line, areas, angles and circles through
 * three points. For each kind one helper lays out the label, and both `paint` and `overhang` call
 * it, so the reported box is that of the label drawn. The helpers for areas, angles and circles
 * return undefined while points are lacking; the painters then draw what there is without a label,
 * and `overhang` has nothing to report.
 */
import type { Context2D } from '#core/context-2d';
import { centroid, distance, midpoint, type Point, TAU } from '#core/geometry';
import { fixed } from '#core/numbers';
import { calc3PointAngle, calc3PointCircle } from '#engines/measure';
import { centredOn, endOf, pointsOf, startOf, strokeOf } from '../annotations/geometry';
import { areaLabel, circleLabel, distanceLabel, type MeasureScale } from '../annotations/labels';
import type { AnnOf, SegmentShape } from '../annotations/types';
import type { Painter } from './painter';
import {
  boxOfTag,
  circlePath,
  drawTag,
  layOutTag,
  polylinePath,
  strokePolylines,
  type Tag,
  type TagLook,
} from './primitives';

/**
 * The keys are the records' `t` values, which `colourOf` uses to look up the default.
 */
export const MEASURE_COLOURS = { meas: '#0066ff', cal: '#d97706', area: '#10b981', angle: '#8b5cf6', rad3: '#0284c7' };

const DOT_RADIUS = 3.2;
const ARC_RADIUS = 22;
const CROSS_ARM = 5;

const labelFont = (size: number): string => `700 ${size}px "Segoe UI", system-ui, -apple-system, Consolas, sans-serif`;

/**
 * Outline and ink are left out so that each label has to bring its own.
 */
const LABEL: Omit<TagLook, 'outline' | 'ink'> = {
  font: labelFont(11.5),
  fill: 'rgba(255, 255, 255, 0.97)',
  width: 1.3,
  padding: 12,
  height: 18.5,
  corner: 5,
};

const colourOf = (shape: AnnOf<'meas' | 'area' | 'angle' | 'rad3'>): string => shape.color || MEASURE_COLOURS[shape.t];

/**
 * The y axis points down, so raising a point subtracts.
 */
const raised = ({ x, y }: Point, by: number): Point => ({ x, y: y - by });

function paintDots(context: Context2D, points: readonly Point[], colour: string): void {
  context.fillStyle = colour;
  for (const point of points) {
    circlePath(context, point, DOT_RADIUS);
    context.fill();
  }
}

const lengthOf = (line: SegmentShape): number => distance(startOf(line), endOf(line));

const lineTag = (line: SegmentShape, text: string, outline: string, ink: string): Tag =>
  layOutTag(text, raised(midpoint(startOf(line), endOf(line)), 11), 'centre', { ...LABEL, padding: 13, outline, ink });

function paintLabelledLine(context: Context2D, line: SegmentShape, tag: Tag): void {
  const ends = [startOf(line), endOf(line)];
  // Line and dots take their colour from the tag's outline, so the three always match.
  context.strokeStyle = tag.look.outline;
  context.lineWidth = 1.75;
  strokePolylines(context, ends);
  paintDots(context, ends, tag.look.outline);
  drawTag(context, tag);
}

const distanceTag = (line: AnnOf<'meas'>, scale: MeasureScale): Tag =>
  lineTag(line, distanceLabel(lengthOf(line), scale), colourOf(line), '#0044cc');

export const distancePainter: Painter<'meas'> = {
  paint: (context, line, { scale }) => paintLabelledLine(context, line, distanceTag(line, scale)),
  overhang: (line, { scale }) => boxOfTag(distanceTag(line, scale)),
};

const calibrationTag = (line: SegmentShape): Tag =>
  lineTag(line, `${fixed(lengthOf(line), 1)} pt (Release to Calibrate Scale)`, MEASURE_COLOURS.cal, '#b45309');

export const calibrationPainter: Painter<'cal'> = {
  paint(context, line) {
    context.setLineDash([4, 3]);
    paintLabelledLine(context, line, calibrationTag(line));
  },
  overhang: (line) => boxOfTag(calibrationTag(line)),
};

function areaTag(area: AnnOf<'area'>, scale: MeasureScale): Tag | undefined {
  const points = pointsOf(area);
  // Two points enclose nothing, so the label starts with the third.
  if (points.length < 3) return undefined;
  return layOutTag(areaLabel(points, scale), centroid(points), 'centre', {
    ...LABEL,
    font: labelFont(11.2),
    fill: 'rgba(15, 23, 42, 0.95)',
    outline: colourOf(area),
    ink: '#34d399',
    padding: 14,
    height: 19,
  });
}

export const areaPainter: Painter<'area'> = {
  paint(context, area, { pixel, scale }) {
    const points = pointsOf(area);
    context.setLineDash([5, 3]);
    context.strokeStyle = colourOf(area);
    context.lineWidth = Math.max(1.5 * pixel, strokeOf(area));
    context.fillStyle = 'rgba(16, 185, 129, 0.18)';
    // Up to two points the path stays open; from the third on it closes back to the first. The
    // fill comes before the stroke, so the tint does not lie over the inner half of the outline.
    polylinePath(context, points, points.length >= 3);
    context.fill();
    context.stroke();
    paintDots(context, points, colourOf(area));
    const tag = areaTag(area, scale);
    if (tag) drawTag(context, tag);
  },
  overhang: (area, { scale }) => boxOfTag(areaTag(area, scale)),
};

function measuredAngle(angle: AnnOf<'angle'>) {
  const [start, vertex, end] = pointsOf(angle);
  // The points are used in the order start, vertex, end, so a missing third one means the angle is
  // not complete.
  if (!end) return undefined;
  const { degrees, startAngle, endAngle } = calc3PointAngle(start, vertex, end);
  const tag = layOutTag(`${fixed(degrees, 2)}°`, raised(vertex, 20), 'centre', {
    ...LABEL,
    fill: 'rgba(255, 255, 255, 0.96)',
    outline: angle.color || '#7c3aed',
    ink: angle.color || '#5b21b6',
    height: 18,
  });
  return { vertex, startAngle, endAngle, tag };
}

export const anglePainter: Painter<'angle'> = {
  paint(context, angle) {
    const points = pointsOf(angle);
    // A single point draws nothing at all, not even its dot.
    if (points.length < 2) return;
    context.strokeStyle = colourOf(angle);
    strokePolylines(context, points);
    paintDots(context, points, colourOf(angle));
    const measured = measuredAngle(angle);
    // With two points only the first arm and its dots are shown.
    if (!measured) return;
    const { vertex, startAngle, endAngle, tag } = measured;
    // Picks the direction that sweeps the smaller angle. Adding `TAU` keeps the remainder positive
    // when the end angle is the lower one: from 3 to -3 it gives about 0.28, so the arc runs
    // clockwise. From 0.5 to 5 it gives 4.5, more than half a turn, so it runs backwards.
    const shorterBackwards = (endAngle - startAngle + TAU) % TAU > Math.PI;
    context.beginPath();
    context.arc(vertex.x, vertex.y, ARC_RADIUS, startAngle, endAngle, shorterBackwards);
    context.stroke();
    drawTag(context, tag);
  },
  overhang(angle) {
    const measured = measuredAngle(angle);
    // The square of 44 by 44 encloses the full circle of the arc, whichever part of it is drawn.
    return measured ? [centredOn(measured.vertex, 2 * ARC_RADIUS, 2 * ARC_RADIUS), measured.tag.box] : [];
  },
};

function measuredCircle(circle: AnnOf<'rad3'>, scale: MeasureScale) {
  const [first, second, third] = pointsOf(circle);
  if (!third) return undefined;
  const { cx, cy, r, valid } = calc3PointCircle(first, second, third);
  // Three points on one straight line, for instance, have no circle through them.
  if (!valid) return undefined;
  const centre = { x: cx, y: cy };
  const look = { ...LABEL, outline: colourOf(circle), ink: '#0369a1' };
  // The label's middle is 12 above the top of the circle, so at a height of 18.5 its lower edge
  // clears the circle by 2.75.
  return { centre, radius: r, tag: layOutTag(circleLabel(r, scale), raised(centre, r + 12), 'centre', look) };
}

export const threePointCirclePainter: Painter<'rad3'> = {
  paint(context, circle, { scale }) {
    // The dots come before the check, so points already set are visible while the circle is still
    // unknown.
    paintDots(context, pointsOf(circle), colourOf(circle));
    const measured = measuredCircle(circle, scale);
    if (!measured) return;
    const { centre, radius, tag } = measured;
    context.strokeStyle = colourOf(circle);
    circlePath(context, centre, radius);
    // The cross joins the circle's path, and one stroke draws both. Each `moveTo` lifts the pen;
    // without it a line would run from the circle to the cross.
    context.moveTo(centre.x - CROSS_ARM, centre.y);
    context.lineTo(centre.x + CROSS_ARM, centre.y);
    context.moveTo(centre.x, centre.y - CROSS_ARM);
    context.lineTo(centre.x, centre.y + CROSS_ARM);
    context.stroke();
    drawTag(context, tag);
  },
  overhang(circle, { scale }) {
    const measured = measuredCircle(circle, scale);
    // The square holds the whole circle, which reaches beyond its three points, and the label
    // above it has a box of its own.
    return measured ? [centredOn(measured.centre, 2 * measured.radius, 2 * measured.radius), measured.tag.box] : [];
  },
};
