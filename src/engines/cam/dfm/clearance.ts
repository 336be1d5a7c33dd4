import { distance, lerp, type Point, padBox } from '#core/geometry';
import { endGaps, type Gap, segmentsCross, shorterGap } from '../geometry/distance';
import { Conductors } from './conductors';
import { type Copper, endsOn, gapToPad, inInches, type Pad, type Trace } from './copper';
import { belowRuleText, breaksRule, type DFMViolation, measuredAt, SLACK_MILS } from './violations';

/** What is reported for a trace that runs into a pad. */
const TOUCHING_MILS = 0.1;
/** Ends closer than this are joined. */
const JOINED_MILS = 1;

function clearanceAlert(other: 'pad' | 'trace', at: Point, clearance: number, ruleMils: number): DFMViolation {
  return {
    category: other === 'pad' ? 'TRACE_TO_PAD_CLEARANCE' : 'TRACE_TO_TRACE_CLEARANCE',
    severity: 'Error',
    ...measuredAt(inInches(at), clearance),
    ruleMils,
    description: `Trace-to-${other} clearance ${belowRuleText(clearance, ruleMils)} minimum`,
  };
}

/** Halfway across the bare board between a trace's edge and its neighbour. */
const middleOf = (gap: Gap, trace: Trace, clearance: number): Point =>
  lerp(gap.onSegment, gap.onOther, (trace.width + clearance) / 2 / gap.length);

/** Whether the trace is led into the pad right there. Another track that crosses it on its way to the pad does not do that. */
function leadsInto(copper: Copper, gap: Gap, trace: Trace, clearance: number): boolean {
  const [from, to] = trace.path;
  const joins = ({ path }: Trace): boolean => !segmentsCross(from, to, path[0], path[1]);
  return clearance > 0 && copper.covers(middleOf(gap, trace, clearance), joins);
}

export function* tracesNearPads(copper: Copper, ruleMils: number): Generator<DFMViolation> {
  const conductors = new Conductors(copper);
  for (const trace of copper.traces) {
    const { path, width } = trace;
    const reported: Pad[] = [];
    for (const pad of copper.padsIn(padBox(trace.box, ruleMils))) {
      // Pads stacked in one place give one alert.
      if (endsOn(trace, pad) || reported.some((other) => distance(other, pad) < JOINED_MILS)) continue;
      const gap = path
        .slice(1)
        .map((to, index) => gapToPad(pad, path[index], to))
        .reduce(shorterGap);
      const clearance = gap.length - width / 2;
      if (!breaksRule(clearance, ruleMils) || leadsInto(copper, gap, trace, clearance)) continue;
      const isSolidCopper = clearance <= 0 || copper.covers(middleOf(gap, trace, clearance));
      if (isSolidCopper && conductors.areJoined(trace, pad)) continue;
      reported.push(pad);
      yield clearanceAlert('pad', gap.onSegment, Math.max(TOUCHING_MILS, clearance), ruleMils);
    }
  }
}

function gapBetweenTraces(copper: Copper, a: Trace, b: Trace, ruleMils: number): DFMViolation | undefined {
  const [fromA, toA] = a.path;
  const [fromB, toB] = b.path;
  const joined = a.path.some((end) => distance(end, fromB) < JOINED_MILS || distance(end, toB) < JOINED_MILS);
  if (joined || segmentsCross(fromA, toA, fromB, toB)) return undefined;

  const clearanceOf = (gap: Gap): number => gap.length - (a.width + b.width) / 2;
  const gaps = endGaps(fromA, toA, fromB, toB);
  // Traces whose copper overlaps are taken to be one conductor.
  if (gaps.some((gap) => clearanceOf(gap) <= SLACK_MILS)) return undefined;
  // A gap filled with other copper is none: the segment that joins the two, or the pad or pour both belong to.
  const open = gaps.filter(
    (gap) => breaksRule(clearanceOf(gap), ruleMils) && !copper.covers(middleOf(gap, a, clearanceOf(gap))),
  );
  if (open.length === 0) return undefined;
  const gap = open.reduce(shorterGap);
  const measuredAgainst = a.path.includes(gap.onSegment) ? gap.onOther : gap.onSegment;
  return clearanceAlert('trace', measuredAgainst, clearanceOf(gap), ruleMils);
}

export function* tracesNearTraces(copper: Copper, ruleMils: number): Generator<DFMViolation> {
  const { traces } = copper;
  for (const [index, trace] of traces.entries()) {
    if (!trace.isLine) continue;
    for (const later of copper.traceIndexesIn(padBox(trace.box, ruleMils))) {
      const alert = later > index && traces[later].isLine && gapBetweenTraces(copper, trace, traces[later], ruleMils);
      if (alert) yield alert;
    }
  }
}
