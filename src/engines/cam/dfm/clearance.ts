import { distance, lerp, type Point, padBox } from '#core/geometry';
import { MILS_PER_INCH } from '#core/numbers';
import { endGaps, type Gap, segmentsCross, shorterGap } from '../geometry/distance';
import type { Conductors } from './conductors';
import { type Copper, endsOn, gapToPad, inInches, type Pad, type Trace } from './copper';
import { belowRuleText, breaksRule, type DFMViolation, measuredAt, type Rule, SLACK_MILS } from './violations';

/** What is reported for a trace that runs into a pad. */
const TOUCHING_MILS = 0.1;
/** Pads closer than this are stacked in one place. */
const STACKED_MILS = 1;
/** Two conductors that come too close to each other again within this reach are in one gap. */
const ONE_GAP_MILS = 50;

function clearanceAlert(other: 'pad' | 'trace', at: Point, clearance: number, { mils }: Rule): DFMViolation {
  return {
    category: other === 'pad' ? 'TRACE_TO_PAD_CLEARANCE' : 'TRACE_TO_TRACE_CLEARANCE',
    severity: 'Error',
    ...measuredAt(inInches(at), clearance),
    ruleMils: mils,
    description: `Trace-to-${other} clearance ${belowRuleText(clearance, mils)} minimum`,
  };
}

/** Halfway across the bare board between a trace's edge and its neighbour. */
const middleOf = (gap: Gap, trace: Trace, clearance: number): Point =>
  lerp(gap.onSegment, gap.onOther, (trace.width + clearance) / 2 / gap.length);

export function* tracesNearPads(copper: Copper, conductors: Conductors, rule: Rule): Generator<DFMViolation> {
  for (const trace of copper.traces) {
    const { path, width } = trace;
    const reported: Pad[] = [];
    for (const pad of copper.padsIn(padBox(trace.box, rule.mils))) {
      // Pads stacked in one place give one alert.
      if (endsOn(trace, pad) || reported.some((other) => distance(other, pad) < STACKED_MILS)) continue;
      const gap = path
        .slice(1)
        .map((to, index) => gapToPad(pad, path[index], to))
        .reduce(shorterGap);
      const clearance = gap.length - width / 2;
      if (!breaksRule(clearance, rule) || conductors.areJoined(trace, pad)) continue;
      reported.push(pad);
      yield clearanceAlert('pad', gap.onSegment, Math.max(TOUCHING_MILS, clearance), rule);
    }
  }
}

function gapBetweenTraces(copper: Copper, a: Trace, b: Trace, rule: Rule): DFMViolation | undefined {
  const [fromA, toA] = a.path;
  const [fromB, toB] = b.path;
  if (segmentsCross(fromA, toA, fromB, toB)) return undefined;
  const clearanceOf = (gap: Gap): number => gap.length - (a.width + b.width) / 2;
  const gap = endGaps(fromA, toA, fromB, toB).reduce(shorterGap);
  const clearance = clearanceOf(gap);
  // Traces whose copper overlaps are taken to be one conductor.
  if (clearance <= SLACK_MILS || !breaksRule(clearance, rule)) return undefined;
  // A gap filled with other copper is none.
  if (copper.covers(middleOf(gap, a, clearance))) return undefined;
  const measuredAgainst = a.path.includes(gap.onSegment) ? gap.onOther : gap.onSegment;
  return clearanceAlert('trace', measuredAgainst, clearance, rule);
}

export function* tracesNearTraces(copper: Copper, conductors: Conductors, rule: Rule): Generator<DFMViolation> {
  const { traces } = copper;
  const reported: { sides: [Trace, Trace]; at: Point }[] = [];
  const isInReportedGap = (sides: [Trace, Trace], at: Point): boolean =>
    reported.some(
      (gap) =>
        distance(gap.at, at) < ONE_GAP_MILS &&
        gap.sides.every((side) => sides.some((other) => side === other || conductors.areJoined(side, other))),
    );
  for (const [index, trace] of traces.entries()) {
    if (!trace.isLine) continue;
    for (const later of copper.traceIndexesIn(padBox(trace.box, rule.mils))) {
      if (later <= index || !traces[later].isLine || conductors.areJoined(trace, traces[later])) continue;
      const alert = gapBetweenTraces(copper, trace, traces[later], rule);
      if (!alert) continue;
      const at = { x: alert.xIn * MILS_PER_INCH, y: alert.yIn * MILS_PER_INCH };
      if (isInReportedGap([trace, traces[later]], at)) continue;
      reported.push({ sides: [trace, traces[later]], at });
      yield alert;
    }
  }
}
