import { boxCorners, distanceToSegment, type Point, type Rect, rectContains, rectToBox } from '#core/geometry';
import { invert, transformPoint } from '#core/matrix';
import {
  bbox,
  centreOf,
  distanceLabelAnchor,
  drawnBox,
  endOf,
  grown,
  pointsOf,
  startOf,
  strokeOf,
  textBox,
  turnOfText,
} from './geometry';
import type { Ann, AnnOf } from './types';

/** How near counts as touching. */
export interface Reach {
  /** In points. */
  readonly radius: number;
  /** One screen pixel, in points. */
  readonly pixel: number;
}

export type Handle = 'nw' | 'ne' | 'sw' | 'se';

/** Points between a record's box and its selection frame. */
export const FRAME_MARGIN = 4;
const HANDLE_REACH_PX = 8;
const STROKE_SLACK_PX = 4;

export function handlesOf(ann: Ann): [Handle, Point][] {
  const [nw, ne, se, sw] = boxCorners(rectToBox(grown(bbox(ann), FRAME_MARGIN)));
  return [
    ['nw', nw],
    ['ne', ne],
    ['sw', sw],
    ['se', se],
  ];
}

export function hitHandle(ann: Ann, at: Point, pixel: number): Handle | undefined {
  const reach = HANDLE_REACH_PX * pixel;
  return handlesOf(ann).find(([, { x, y }]) => Math.abs(at.x - x) <= reach && Math.abs(at.y - y) <= reach)?.[0];
}

function nearPath(points: readonly Point[], closed: boolean, at: Point, tolerance: number): boolean {
  const beforeFirst = closed ? points[points.length - 1] : points[0];
  return points.some((point, i) => distanceToSegment(at, points[i - 1] ?? beforeFirst, point) <= tolerance);
}

function nearEllipse(box: Rect, at: Point, tolerance: number): boolean {
  const centre = centreOf(box);
  const rx = Math.max(4, Math.abs(box.w) / 2);
  const ry = Math.max(4, Math.abs(box.h) / 2);
  const normalised = Math.hypot((at.x - centre.x) / rx, (at.y - centre.y) / ry);
  return Math.abs(normalised - 1) <= Math.max(0.18, tolerance / Math.min(rx, ry));
}

function onDistanceLabel(line: AnnOf<'meas'>, at: Point, radius: number): boolean {
  const anchor = distanceLabelAnchor(line);
  return Math.abs(at.x - anchor.x) <= 55 + radius && Math.abs(at.y - (anchor.y - 3)) <= 12 + radius;
}

export function touches(ann: Ann, at: Point, { radius, pixel }: Reach): boolean {
  const tolerance = Math.max(radius, strokeOf(ann) / 2 + STROKE_SLACK_PX * pixel);
  const inBox = (margin: number): boolean => rectContains(grown(drawnBox(ann), margin), at);
  if ('x1' in ann) {
    if (distanceToSegment(at, startOf(ann), endOf(ann)) <= tolerance) return true;
    return ann.t === 'meas' ? onDistanceLabel(ann, at, radius) : ann.t === 'leader' && inBox(radius);
  }
  if (ann.t === 'rect' && !ann.fill) return nearPath(boxCorners(rectToBox(ann)), true, at, tolerance);
  if (ann.t === 'circle' && !ann.fill) return nearEllipse(ann, at, tolerance);
  if (ann.t === 'draw' || ann.t === 'poly' || ann.t === 'area') {
    if (!inBox(tolerance)) return false;
    const enclosing = ann.pts.length >= 3;
    const filled = enclosing && ann.t === 'poly' && ann.fill === true;
    const closed = filled || (enclosing && ann.closed === true);
    return (filled && inBox(radius)) || nearPath(pointsOf(ann), closed, at, tolerance);
  }
  // What replaces the page's own text lies among others that are just as close.
  const reach = ann.g ? 0 : radius;
  if (ann.t !== 'text' || !ann.angle) return inBox(reach);
  return rectContains(grown(textBox(ann), reach), transformPoint(invert(turnOfText(ann)), at));
}

/** Of what lies on a large record, even the smallest can be met. What lies beside one must not take its clicks. */
export const liesOn = (box: Rect, ann: Ann): boolean => rectContains(bbox(ann), centreOf(box));

const cornersOf = (ann: Ann): Point[] => boxCorners(rectToBox(bbox(ann)));

const surrounds = (cloud: Ann, ann: Ann): boolean =>
  cornersOf(ann).every((corner) => rectContains(bbox(cloud), corner));

/** `records` in drawing order. A cloud is mostly drawn last, and within its line leaves the clicks to what was there. */
export function topmostAt(records: readonly Ann[], at: Point, reach: Reach): Ann | undefined {
  const near = records.findLast((ann) => touches(ann, at, reach));
  const under = records.findLast((ann) => touches(ann, at, { ...reach, radius: 0 }));
  const topmost = near && under && !liesOn(bbox(near), under) ? under : near;
  if (topmost?.t !== 'cloud' || nearPath(cornersOf(topmost), true, at, STROKE_SLACK_PX * reach.pixel)) return topmost;
  const within = records.filter((ann) => ann !== topmost && surrounds(topmost, ann));
  return topmostAt(within, at, { ...reach, radius: 0 }) ?? topmost;
}

/** The whiteout of a text edit stands for the text that replaces what it covers. */
export function representativeOf(ann: Ann, records: readonly Ann[]): Ann {
  if (ann.t !== 'whiteout' || !ann.g) return ann;
  return records.find((other) => other.t === 'text' && other.g === ann.g) ?? ann;
}
