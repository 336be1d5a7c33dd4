/** How a dimension without a block looks: on every canvas, in a PDF or SVG, and in the block that saving makes for it. */
import { nearestOnSegment, normalizeDegrees, type Point, toRadians } from '#core/geometry';
import { roundTo } from '#core/numbers';
import type { DimensionEntity, PrimitiveSegment, TextEntity, Vertex } from '../model/entities';
import { axisOf, definitionOf, endsOf, kindOf, labelOf, radialSpan, type Sector, sectorOf } from './dimension';
import { gapBetween, headingBetween, polarVertex, reachAlong } from './vertices';

export const DIMENSION_LABEL_MM = 2.5;
/** Of the drawing's width: a label of this size can still be read when the whole sheet is in view. */
export const DIMENSION_LABEL_SHARE = 0.0095;
/** In drawing units. Rounding leaves no more of a line that has no length. */
const MIN_STROKE = 1e-9;
/** So that rounding does not turn the label of an upright line round. */
const HEADING_DECIMALS = 6;

/** `tail` lies as far behind the tip as the dimension line is long. */
export type Arrow = [tip: Vertex, tail: Vertex];

/** Arrow heads and lettering have no size here: each surface gives them the one that can be read on it. */
export interface DimensionPicture {
  strokes: PrimitiveSegment[];
  arrows: Arrow[];
  label: Omit<TextEntity, 'height'>;
}

/** `heading` is that of the line which the label stands on. */
type Figure = Omit<DimensionPicture, 'label'> & { heading: number };

const stroke = (from: Vertex, to: Vertex): PrimitiveSegment[] =>
  gapBetween(from, to) > MIN_STROKE
    ? [{ type: 'LINE', layer: '0', x1: from[0], y1: from[1], x2: to[0], y2: to[1] }]
    : [];

/** It runs on to a label that stands beyond its ends. */
function dimensionLine(from: Vertex, to: Vertex, label: Vertex): Figure {
  const heading = headingBetween(from, to);
  const reach = reachAlong(from, label, heading);
  const foot = polarVertex(from, reach, heading);
  const arrows: Arrow[] = [
    [to, from],
    [from, to],
  ];
  return { strokes: stroke(reach < 0 ? foot : from, reach > gapBetween(from, to) ? foot : to), arrows, heading };
}

function linearFigure(dimension: DimensionEntity, label: Vertex): Figure {
  const ends = endsOf(dimension);
  const { linePoint } = definitionOf(dimension);
  const across = axisOf(dimension) + 90;
  const [from, to] = ends.map((end) => polarVertex(end, reachAlong(end, linePoint, across), across));
  const line = dimensionLine(from, to, label);
  return { ...line, strokes: [...stroke(ends[0], from), ...stroke(ends[1], to), ...line.strokes] };
}

function angularFigure({ vertex, radius, legs, sweep }: Sector, label: Vertex): Figure {
  const heading = headingBetween(vertex, label) + 90;
  const length = radius * toRadians(sweep);
  if (!(length > MIN_STROKE)) return { strokes: [], arrows: [], heading };
  const tips = legs.map((leg) => polarVertex(vertex, radius, leg.heading));
  const pointOf = ([x, y]: Vertex): Point => ({ x, y });
  const extensions = legs.flatMap(({ line }, i) => {
    const { x, y } = nearestOnSegment(pointOf(tips[i]), pointOf(line[0]), pointOf(line[1]));
    return stroke([x, y], tips[i]);
  });
  const [startAngle, endAngle] = legs.map((leg) => normalizeDegrees(leg.heading));
  return {
    strokes: [
      ...extensions,
      { type: 'ARC', layer: '0', cx: vertex[0], cy: vertex[1], r: radius, startAngle, endAngle },
    ],
    arrows: [
      [tips[0], polarVertex(tips[0], length, startAngle + 90)],
      [tips[1], polarVertex(tips[1], length, endAngle - 90)],
    ],
    heading,
  };
}

function figureOf(dimension: DimensionEntity, label: Vertex): Figure {
  const sector = sectorOf(dimension);
  if (sector) return angularFigure(sector, label);
  switch (kindOf(dimension)) {
    case 'diameter':
      return dimensionLine(...radialSpan(dimension), label);
    case 'radius': {
      const line = dimensionLine(...radialSpan(dimension), label);
      return { ...line, arrows: line.arrows.slice(0, 1) };
    }
    case 'ordinate':
      return { ...dimensionLine(...endsOf(dimension), label), arrows: [] };
    default:
      return linearFigure(dimension, label);
  }
}

/** The direction along a line in which its lettering is read from below or from the right. */
export const readingDirection = (heading: number): number =>
  90 - (normalizeDegrees(90 - roundTo(heading, HEADING_DECIMALS)) % 180);

export function dimensionPicture(dimension: DimensionEntity): DimensionPicture {
  const { textX: x, textY: y } = dimension;
  const { strokes, arrows, heading } = figureOf(dimension, [x, y]);
  const rotation = readingDirection(heading || 0);
  return {
    strokes,
    arrows,
    label: { type: 'TEXT', layer: '0', text: labelOf(dimension), x, y, rotation, hMode: 'center', vMode: 'bottom' },
  };
}

/** The corners of an arrow head. `halfAngle` is in radians. */
export function arrowhead(tip: Point, towards: Point, size: number, halfAngle: number): Point[] {
  const direction = Math.atan2(towards.y - tip.y, towards.x - tip.x);
  const corner = (angle: number): Point => ({ x: tip.x + size * Math.cos(angle), y: tip.y + size * Math.sin(angle) });
  return [tip, corner(direction - halfAngle), corner(direction + halfAngle)];
}
