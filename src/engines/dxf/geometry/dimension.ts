/** What a dimension measures. */
import { normalizeDegrees, toRadians } from '#core/geometry';
import { fixed } from '#core/numbers';
import type { DimensionDefinition, DimensionEntity, Vertex } from '../model/entities';
import {
  type DimensionKind,
  DRAWN_DIMENSION_STYLE,
  dimensionKind,
  drawnDimensionFlags,
  MEASUREMENT_MARK,
} from '../model/format';
import { decimalsFor } from '../model/units';
import { gapBetween, headingBetween, polarVertex, reachAlong } from './vertices';

/** Lengths in millimetres. */
export const DIMENSION_DECIMALS = { length: 2, angle: 1 };
/** The bit of an ordinate dimension's flags that says it measures x. */
const MEASURES_X = 64;
const SIGNS: Partial<Record<DimensionKind, string>> = { radius: 'R', diameter: '⌀' };

/** One side of an angle: its direction from the vertex in degrees, and the line that it is measured from. */
export interface Leg {
  heading: number;
  line: [Vertex, Vertex];
}

/** It opens anticlockwise from the first leg. */
export interface Sector {
  vertex: Vertex;
  radius: number;
  legs: [Leg, Leg];
  sweep: number;
}

export const kindOf = ({ definition, radialKind }: DimensionEntity): DimensionKind =>
  definition ? dimensionKind(definition.flags) : (radialKind ?? 'aligned');

export const isAngular = (dimension: DimensionEntity): boolean => kindOf(dimension).startsWith('angular');

export const endsOf = ({ x1, y1, x2, y2 }: DimensionEntity): [Vertex, Vertex] => [
  [x1, y1],
  [x2, y2],
];

/** From the centre, or from the far rim of a diameter, to the rim. */
export function radialSpan(dimension: DimensionEntity): [Vertex, Vertex] {
  const [start, end] = endsOf(dimension);
  if (dimension.definition) return [start, dimension.definition.curvePoint];
  return [dimension.radialKind === 'diameter' ? [2 * start[0] - end[0], 2 * start[1] - end[1]] : start, end];
}

/** The direction in which a linear dimension measures, in degrees. */
export const axisOf = (dimension: DimensionEntity): number =>
  kindOf(dimension) === 'rotated' ? (dimension.rotation ?? 0) : headingBetween(...endsOf(dimension));

/** Parallel lines are taken to meet at the start of the first. */
function crossingOf([a, b]: Leg['line'], [c, d]: Leg['line']): Vertex {
  const across = headingBetween(c, d) + 90;
  const share = reachAlong(a, c, across) / reachAlong(a, b, across);
  return Number.isFinite(share) ? [a[0] + share * (b[0] - a[0]), a[1] + share * (b[1] - a[1])] : a;
}

/** Of the angles between the legs, the one that the dimension's arc passes through. */
function sectorThrough(point: Vertex, vertex: Vertex, legs: Leg[]): Sector {
  const ahead = ({ heading }: Leg): number => normalizeDegrees(heading - headingBetween(vertex, point));
  const inTurn = legs.toSorted((a, b) => ahead(a) - ahead(b));
  const [from, to] = [inTurn[inTurn.length - 1], inTurn[0]];
  const sweep = normalizeDegrees(to.heading - from.heading);
  return { vertex, radius: gapBetween(vertex, point), legs: [from, to], sweep };
}

/** Nothing for a dimension that is no angle. */
export function sectorOf(dimension: DimensionEntity): Sector | undefined {
  if (!dimension.definition || !isAngular(dimension)) return undefined;
  const { linePoint, curvePoint, arcPoint } = dimension.definition;
  const ends = endsOf(dimension);
  if (kindOf(dimension) === 'angular3Point') {
    const legs = ends.map((end): Leg => ({ heading: headingBetween(curvePoint, end), line: [end, end] }));
    return sectorThrough(linePoint, curvePoint, legs);
  }
  const lines: Leg['line'][] = [ends, [curvePoint, linePoint]];
  const legs = lines.flatMap((line) => [0, 180].map((turn) => ({ heading: headingBetween(...line) + turn, line })));
  return sectorThrough(arcPoint, crossingOf(lines[0], lines[1]), legs);
}

/** What the dimension's points give, whatever its text says. Degrees for an angle. */
export function measuredValue(dimension: DimensionEntity): number {
  const { definition, rotation = 0 } = dimension;
  const [start, end] = endsOf(dimension);
  const kind = kindOf(dimension);
  if (kind === 'radius' || kind === 'diameter') return gapBetween(...radialSpan(dimension));
  if (kind === 'ordinate' && definition)
    return Math.abs(reachAlong(definition.linePoint, start, definition.flags & MEASURES_X ? rotation : rotation + 90));
  return sectorOf(dimension)?.sweep ?? Math.abs(reachAlong(start, end, axisOf(dimension)));
}

/** Group 42. */
export const measurementOf = (dimension: DimensionEntity): number =>
  isAngular(dimension) ? toRadians(measuredValue(dimension)) : measuredValue(dimension);

/** The decimals of a length in a dimension that is drawn here. */
export const dimensionDecimals = (millimetresPerUnit: number): number =>
  decimalsFor(millimetresPerUnit, DIMENSION_DECIMALS.length);

/** `withSign` puts R before a radius and ⌀ before a diameter. */
function valueText(dimension: DimensionEntity, decimals: number, withSign = true): string {
  const value = measuredValue(dimension);
  if (isAngular(dimension)) return `${fixed(value, DIMENSION_DECIMALS.angle)}°`;
  return ((withSign && SIGNS[kindOf(dimension)]) || '') + fixed(value, decimals);
}

/** What a text shows in the place that `template` leaves for the measured value; nothing when it was not made from that. */
export function valueWithin(text: string, template: string): string | undefined {
  const [before, after = ''] = template.split(MEASUREMENT_MARK);
  const fits = text.startsWith(before) && text.endsWith(after) && text.length > before.length + after.length;
  return fits ? text.slice(before.length, text.length - after.length) : undefined;
}

/** What a dimension reads that a program letters in pieces, such as "⌀", "4" and "H7". The template has their blanks. */
export function joinedLabel(pieces: readonly string[], template: string): string {
  if (pieces.length < 2) return pieces.join();
  const [prefix] = template.split(MEASUREMENT_MARK);
  for (const shape of [template || MEASUREMENT_MARK, prefix + MEASUREMENT_MARK]) {
    const value = valueWithin(pieces.join('\n'), shape.replaceAll(' ', ''));
    if (value) return shape.replaceAll(MEASUREMENT_MARK, () => value.trim().replaceAll('\n', ' '));
  }
  return pieces.join(' ');
}

/** The text with the measured value in the place that it leaves for one. A prefix of its own replaces the sign. */
export function labelOf(dimension: DimensionEntity, decimals = DIMENSION_DECIMALS.length): string {
  const text = dimension.text || MEASUREMENT_MARK;
  return text.replaceAll(MEASUREMENT_MARK, valueText(dimension, decimals, text.startsWith(MEASUREMENT_MARK)));
}

/** That of a dimension drawn here follows from its points, and leaves the value for a CAD program to measure. */
export function definitionOf(dimension: DimensionEntity, decimals = DIMENSION_DECIMALS.length): DimensionDefinition {
  const { definition, radialKind, text, textX, textY } = dimension;
  if (definition) return definition;
  const [, end] = endsOf(dimension);
  const across = axisOf(dimension) + 90;
  const value = valueText(dimension, decimals);
  const isMeasured = text === value || text.startsWith(`${value} `);
  return {
    flags: drawnDimensionFlags(kindOf(dimension)),
    styleName: DRAWN_DIMENSION_STYLE,
    linePoint: radialKind
      ? radialSpan(dimension)[0]
      : polarVertex(end, reachAlong(end, [textX, textY], across), across),
    curvePoint: end,
    arcPoint: end,
    measurement: measurementOf(dimension),
    rawText: isMeasured ? text.replace(value, text === value ? '' : MEASUREMENT_MARK) : '',
    shownText: isMeasured ? text : '',
  };
}
