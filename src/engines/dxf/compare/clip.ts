import { type Box, boxesOverlap, normalizeDegrees, padBox, toDegrees } from '#core/geometry';
import type { ArcSegment, LineSegment, PrimitiveSegment } from '../model/entities';
import { MIN_LENGTH, segmentBox } from './segments';

export type Interval = [start: number, end: number];

export interface SegmentClipResult {
  /** What the pool does not cover. */
  diff: PrimitiveSegment[];
  common: PrimitiveSegment[];
}

const TOUCHING = 1e-5;
/** The sine of the angle up to which two lines always count as parallel. */
const MIN_PARALLEL_SINE = 0.02;
/** Drawing units. Shorter lines and smaller radii get no more angular slack than this length does. */
const MIN_LEVER = 0.5;
/** Degrees. */
const MIN_ARC_OVERLAP = 0.25;
const MIN_ARC_GAP = 0.5;
const MIN_COMMON_ARC = 0.1;

/** Sorts the list it is given. */
export function merge1DIntervals(intervals?: Interval[] | null): Interval[] {
  const merged: Interval[] = [];
  for (const [start, end] of intervals?.sort((a, b) => a[0] - b[0]) ?? []) {
    const last = merged.at(-1);
    if (last && start <= last[1] + TOUCHING) last[1] = Math.max(last[1], end);
    else merged.push([start, end]);
  }
  return merged;
}

/** How far a segment may lie from another and still cover it. */
export const clipReach = (tolerance: number): number => Math.max(1e-4, 1.15 * tolerance);

/** A gap of at most `minGap` belongs to neither list. */
function split(
  [start, end]: Interval,
  covered: Interval[],
  limits: { minGap: number; minCommon: number },
  stretch: (from: number, to: number) => PrimitiveSegment,
): SegmentClipResult {
  const result: SegmentClipResult = { diff: [], common: [] };
  let cursor = start;
  for (const [from, to] of merge1DIntervals(covered)) {
    if (from - cursor > limits.minGap) result.diff.push(stretch(cursor, from));
    if (to - from > limits.minCommon) result.common.push(stretch(from, to));
    cursor = Math.max(cursor, to);
  }
  if (end - cursor > limits.minGap) result.diff.push(stretch(cursor, end));
  return result;
}

function clipLine(line: LineSegment, pool: readonly PrimitiveSegment[], reach: number): SegmentClipResult {
  const { x1, y1, layer } = line;
  const length = Math.hypot(line.x2 - x1, line.y2 - y1);
  if (length <= MIN_LENGTH) return { diff: [], common: [] };
  const [ux, uy] = [(line.x2 - x1) / length, (line.y2 - y1) / length];
  const along = (x: number, y: number) => (x - x1) * ux + (y - y1) * uy;
  const across = (x: number, y: number) => (y - y1) * ux - (x - x1) * uy;
  const window: Box = padBox(segmentBox(line), reach);

  const covered: Interval[] = [];
  for (const other of pool) {
    if (other.type !== 'LINE' || !boxesOverlap(window, segmentBox(other))) continue;
    const otherLength = Math.hypot(other.x2 - other.x1, other.y2 - other.y1);
    const [startOffset, endOffset] = [across(other.x1, other.y1), across(other.x2, other.y2)];
    if (otherLength <= MIN_LENGTH || Math.abs(startOffset) > reach || Math.abs(endOffset) > reach) continue;
    const maxSine = Math.max(MIN_PARALLEL_SINE, reach / Math.max(MIN_LEVER, Math.min(length, otherLength)));
    if (Math.abs(endOffset - startOffset) / otherLength > maxSine) continue;
    const ends = [along(other.x1, other.y1), along(other.x2, other.y2)];
    const overlap: Interval = [Math.max(0, Math.min(...ends)), Math.min(length, Math.max(...ends))];
    if (overlap[1] - overlap[0] > TOUCHING) covered.push(overlap);
  }
  if (covered.length === 0) return { diff: [line], common: [] };

  return split([0, length], covered, { minGap: reach, minCommon: TOUCHING }, (from, to) => ({
    type: 'LINE',
    layer,
    x1: x1 + ux * from,
    y1: y1 + uy * from,
    x2: x1 + ux * to,
    y2: y1 + uy * to,
  }));
}

function angularRange(arc: ArcSegment): Interval {
  if (arc.isFullCircle) return [0, 360];
  const [start, end] = [normalizeDegrees(arc.startAngle), normalizeDegrees(arc.endAngle)];
  return [start, end > start ? end : end + 360];
}

function overlapsOf([start, end]: Interval, other: ArcSegment): Interval[] {
  if (other.isFullCircle) return [[start, end]];
  const [from, to] = angularRange(other);
  return [-360, 0, 360]
    .map((turn): Interval => [Math.max(start, from + turn), Math.min(end, to + turn)])
    .filter((overlap) => overlap[1] - overlap[0] > MIN_ARC_OVERLAP);
}

function clipArc(arc: ArcSegment, pool: readonly PrimitiveSegment[], reach: number): SegmentClipResult {
  const { cx, cy, r, layer } = arc;
  const range = angularRange(arc);
  const isOnSameCircle = (other: PrimitiveSegment): other is ArcSegment =>
    other.type === 'ARC' && Math.hypot(other.cx - cx, other.cy - cy) <= reach && Math.abs(other.r - r) <= reach;
  const covered = pool.filter(isOnSameCircle).flatMap((other) => overlapsOf(range, other));
  if (covered.length === 0) return { diff: [arc], common: [] };

  const minGap = Math.max(MIN_ARC_GAP, toDegrees(reach / Math.max(MIN_LEVER, r)));
  return split(range, covered, { minGap, minCommon: MIN_COMMON_ARC }, (startAngle, endAngle) => ({
    type: 'ARC',
    layer,
    cx,
    cy,
    r,
    startAngle,
    endAngle,
  }));
}

/** Cuts a segment into the stretches that segments of the pool run along, and the rest. */
export function clipSegmentAgainstPool(
  segment: PrimitiveSegment,
  pool: readonly PrimitiveSegment[] | null | undefined,
  tolerance: number,
): SegmentClipResult {
  if (!pool?.length) return { diff: [segment], common: [] };
  const reach = clipReach(tolerance);
  return segment.type === 'LINE' ? clipLine(segment, pool, reach) : clipArc(segment, pool, reach);
}
