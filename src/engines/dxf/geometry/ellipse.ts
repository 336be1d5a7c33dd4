import { clamp, TAU } from '#core/geometry';
import type { EllipseEntity, Vertex } from '../model/entities';

type Axes = Pick<EllipseEntity, 'mx' | 'my' | 'ratio' | 'rx' | 'ry' | 'rotation'>;
type EllipticArc = Pick<EllipseEntity, 'cx' | 'cy' | 'rx' | 'ry' | 'rotation' | 'startParam' | 'endParam'>;

export const DEFAULT_MAJOR_RADIUS = 10;
const DEFAULT_RATIO = 0.5;
/** The thinnest ellipse that CAD programs keep, and the same with its axes exchanged. */
const MIN_RATIO = 1e-6;
const MAX_RATIO = 1e6;
const FULL_TURN_SLACK = 0.001;

/** Everything that follows from the major axis and the ratio. `fallbackRadius` stands in for an axis of no length. */
export function ellipseAxes(mx: number, my: number, givenRatio: number, fallbackRadius = 0): Axes {
  const rx = Math.hypot(mx, my) || fallbackRadius || DEFAULT_MAJOR_RADIUS;
  const ratio = clamp(Math.abs(givenRatio) || DEFAULT_RATIO, MIN_RATIO, MAX_RATIO);
  return { mx, my, ratio, rx, ry: rx * ratio, rotation: Math.atan2(my, mx) };
}

export function majorAxisOf({ mx, my, rx = DEFAULT_MAJOR_RADIUS, rotation = 0 }: Partial<Axes>): Vertex {
  return mx !== undefined && my !== undefined ? [mx, my] : [rx * Math.cos(rotation), rx * Math.sin(rotation)];
}

/** The same curve with its other axis as the major one. The turn of -1 undoes that of 1. */
export function withAxesSwapped(ellipse: EllipseEntity, turn: 1 | -1): EllipseEntity {
  const [mx, my] = majorAxisOf(ellipse);
  const { ratio, startParam, endParam } = ellipse;
  const shift = (turn * Math.PI) / 2;
  return {
    ...ellipse,
    ...ellipseAxes(-turn * my * ratio, turn * mx * ratio, 1 / ratio),
    startParam: startParam - shift,
    endParam: endParam - shift,
  };
}

/** Radians from the start parameter to the end parameter, in (0, 2π]. */
export function ellipseSweep({ startParam, endParam }: Pick<EllipticArc, 'startParam' | 'endParam'>): number {
  const sweep = endParam - startParam;
  return sweep > 0 ? Math.min(sweep, TAU) : (sweep % TAU) + TAU;
}

export const isFullEllipse = (ellipse: EllipticArc): boolean => TAU - ellipseSweep(ellipse) < FULL_TURN_SLACK;

/** `steps + 1` points of the drawn part, both ends included. */
export function ellipsePoints(ellipse: EllipticArc, steps = 48): Vertex[] {
  const { cx, cy, rx, ry, rotation, startParam } = ellipse;
  const sweep = ellipseSweep(ellipse);
  const cos = Math.cos(rotation);
  const sin = Math.sin(rotation);
  const points: Vertex[] = [];
  for (let step = 0; step <= steps; step++) {
    const parameter = startParam + (sweep * step) / steps;
    const along = rx * Math.cos(parameter);
    const across = ry * Math.sin(parameter);
    points.push([cx + along * cos - across * sin, cy + along * sin + across * cos]);
  }
  return points;
}
