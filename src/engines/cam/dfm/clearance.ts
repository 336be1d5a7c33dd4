/*
 * Finds places where a trace runs closer than the rule to a pad or to another trace of a different
 * conductor. Candidates come from a box search around each trace and are then measured exactly,
 * from centre line to copper edge. The tight places are grouped by pair of conductors and thinned
 * to one per gap before they become violations. Measuring is done in mils; only the reported
 * position is turned into inches.
 */
import { groupBy } from '#core/collections';
import { boxSpan, distance, type Point, padBox } from '#core/geometry';
import { endGaps, type Gap, segmentsCross, shorterGap } from '../geometry/distance';
import type { Conductors } from './conductors';
import { type Copper, type Drawn, gapToPad, inInches, type Trace } from './copper';
import { belowRuleText, breaksRule, type DFMViolation, measuredAt, type Rule, SLACK_MILS } from './violations';

/** Two conductors that come too close to each other again within this reach are in one gap. */
const ONE_GAP_MILS = 50;
/**
 * Largest span of a conductor that can still pass as lettering.
 */
const LARGEST_LETTER_MILS = 200;

interface Tight {
  sides: [Drawn, Drawn];
  at: Point;
  clearance: number;
}

/** Each gap between two conductors once, at its narrowest. */
function* narrowest(found: Iterable<Tight>, conductors: Conductors): Generator<Tight> {
  // Sorting the two conductor numbers gives a pair the same key whichever side was found first.
  const between = groupBy(found, ({ sides }) =>
    sides
      .map((side) => conductors.get(side)?.number)
      .sort()
      .join(),
  );
  for (const places of between.values()) {
    const told: Tight[] = [];
    // Narrowest first, so a place is dropped only in favour of a tighter one nearby. With 3 mils
    // at x = 0, 3.5 at x = 60 and 4 at x = 40, the first two are told and the third is not.
    for (const tight of places.sort((a, b) => a.clearance - b.clearance)) {
      if (told.some(({ at }) => distance(at, tight.at) < ONE_GAP_MILS)) continue;
      told.push(tight);
      yield tight;
    }
  }
}

function* clearanceAlerts(other: 'pad' | 'trace', gaps: Iterable<Tight>, { mils }: Rule): Generator<DFMViolation> {
  for (const { at, clearance } of gaps) {
    yield {
      category: other === 'pad' ? 'TRACE_TO_PAD_CLEARANCE' : 'TRACE_TO_TRACE_CLEARANCE',
      severity: 'Error',
      ...measuredAt(inInches(at), clearance),
      ruleMils: mils,
      description: `Trace-to-${other} clearance ${belowRuleText(clearance, mils)} minimum`,
    };
  }
}

/** Where copper overlaps copper there is no gap. */
const isTight = (clearance: number, rule: Rule): boolean => clearance > SLACK_MILS && breaksRule(clearance, rule);

function* besidePads(copper: Copper, conductors: Conductors, rule: Rule): Generator<Tight> {
  for (const trace of copper.traces) {
    const { path, width } = trace;
    for (const pad of copper.padsIn(padBox(trace.box, rule.mils))) {
      // Copper of one conductor may lie as close as it likes. Two pieces that both lack a
      // conductor also compare equal here and are passed over.
      if (conductors.get(pad) === conductors.get(trace)) continue;
      // Pairs each point with the one before it, so three points give two segments. The path needs
      // at least two points, because `reduce` has no starting value.
      const gap = path
        .slice(1)
        .map((to, index) => gapToPad(pad, path[index], to))
        .reduce(shorterGap);
      // The gap runs from the centre line: 9 mils beside a trace 10 wide leaves 4.
      const clearance = gap.length - width / 2;
      if (isTight(clearance, rule)) yield { sides: [trace, pad], at: gap.onSegment, clearance };
    }
  }
}

/**
 * Segments that do not cross are nearest at an end of one of them, so comparing the end gaps is
 * enough. Uses only the first two points of each path, hence the `isLine` checks in the caller.
 */
function gapBetween({ path: [fromA, toA] }: Trace, { path: [fromB, toB] }: Trace): Gap | undefined {
  if (segmentsCross(fromA, toA, fromB, toB)) return undefined;
  return endGaps(fromA, toA, fromB, toB).reduce(shorterGap);
}

function* besideTraces(copper: Copper, conductors: Conductors, rule: Rule): Generator<Tight> {
  const { traces, pads } = copper;
  /** Letters and logos are small, and lead to none of the layer's pads. */
  const isLettering = (trace: Trace): boolean => {
    const { hasPads, box = trace.box } = conductors.get(trace) ?? {};
    return pads.length > 0 && !hasPads && boxSpan(box) <= LARGEST_LETTER_MILS;
  };
  for (const [index, trace] of traces.entries()) {
    if (!trace.isLine) continue;
    for (const later of copper.traceIndexesIn(padBox(trace.box, rule.mils))) {
      const other = traces[later];
      // Taking only later indexes measures each pair once and never a trace against itself.
      if (later <= index || !other.isLine || conductors.get(trace) === conductors.get(other)) continue;
      const gap = gapBetween(trace, other);
      const clearance = gap ? gap.length - (trace.width + other.width) / 2 : 0;
      // Tight spacing is let pass only when both traces are lettering; lettering beside a real
      // track is still told.
      if (!gap || !isTight(clearance, rule) || (isLettering(trace) && isLettering(other))) continue;
      // `includes` compares point objects by identity, not by coordinates. When the gap starts at
      // an end of `trace`, the place told is the point opposite.
      const measuredAgainst = trace.path.includes(gap.onSegment) ? gap.onOther : gap.onSegment;
      yield { sides: [trace, other], at: measuredAgainst, clearance };
    }
  }
}

export const tracesNearPads = (copper: Copper, conductors: Conductors, rule: Rule): Generator<DFMViolation> =>
  clearanceAlerts('pad', narrowest(besidePads(copper, conductors, rule), conductors), rule);

export const tracesNearTraces = (copper: Copper, conductors: Conductors, rule: Rule): Generator<DFMViolation> =>
  clearanceAlerts('trace', narrowest(besideTraces(copper, conductors, rule), conductors), rule);
