import { distance, distanceToSegment, lerp, type Point } from '#core/geometry';
import { pointsOf, strokeOf, toVertex } from './geometry';
import { type Reach, touches } from './hit-test';
import type { Ann, AnnOf } from './types';

const SHORTEST_SPLIT = 3;
const STEP = 2.5;
const MAX_STEPS = 40;

/** A fast pen leaves long segments; those near the brush get points enough to be cut in the middle. */
function densifyStrokeForBrush(points: readonly Point[], centre: Point, radius: number): Point[] {
  return points.flatMap((point, i) => {
    const previous = points[i - 1] ?? point;
    const length = distance(previous, point);
    if (length <= SHORTEST_SPLIT || distanceToSegment(centre, previous, point) > radius + 2) return [point];
    const steps = Math.min(MAX_STEPS, Math.ceil(length / STEP));
    return [...Array.from({ length: steps - 1 }, (_, step) => lerp(previous, point, (step + 1) / steps)), point];
  });
}

function cutStroke(stroke: AnnOf<'draw'>, centre: Point, brushRadius: number): Ann[] {
  const radius = brushRadius + strokeOf(stroke) / 2;
  const runs: Point[][] = [[]];
  for (const point of densifyStrokeForBrush(pointsOf(stroke), centre, radius)) {
    if (distance(point, centre) <= radius) runs.push([]);
    else runs[runs.length - 1].push(point);
  }
  if (runs.length === 1) return [stroke];
  return runs.filter((run) => run.length >= 2).map((run) => ({ ...stroke, pts: run.map(toVertex) }));
}

/** What the eraser's brush leaves of a record: the record itself when it is untouched, or the pieces of a stroke. */
export function leftByBrush(ann: Ann, centre: Point, reach: Reach): Ann[] {
  if (ann.t === 'draw') return cutStroke(ann, centre, reach.radius);
  return touches(ann, centre, reach) ? [] : [ann];
}
