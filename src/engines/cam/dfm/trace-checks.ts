import { groupBy } from '#core/collections';
import { clamp, distance, lerp, type Point, squareAround, toDegrees, toRadians } from '#core/geometry';
import { fixed, roundTo } from '#core/numbers';
import type { Conductors } from './conductors';
import { type Copper, type Drawn, endsOf, inInches, type Trace } from './copper';
import { Groups } from './groups';
import { isWidened, lengthOf, probesAlong } from './strokes';
import { belowRuleText, breaksRule, type DFMViolation, measuredAt, type Rule } from './violations';

/** The code shown for a trace drawn before any aperture was selected. */
const SUBSTITUTE_CODE = 10;
/** Ends that round to the same half mil meet in one corner. */
const VERTEX_GRID_MILS = 0.5;
/** More ends than this in one place are a fill pattern, not a corner. */
const MAX_ENDS_AT_CORNER = 8;
/** At this angle or less, one trace lies on the other. */
const OVERLAID_DEGREES = 5;
const ACID_TRAP_DEGREES = 75;
const POCKET_MILS = 1;
/** Shorter than this many times the least width it is no track. */
const LEAST_TRACK_LENGTHS = 2;

interface TraceEnd {
  trace: number;
  at: Point;
  far: Point;
}

interface ThinStretch {
  trace: Trace;
  length: number;
  middle: Point;
}

/** The part of a trace that nothing beside it makes wide enough. */
function thinPart(copper: Copper, trace: Trace, { least }: Rule): ThinStretch[] {
  const thin = probesAlong(trace).filter((probe) => !isWidened(probe, trace.width, least, (at) => copper.covers(at)));
  if (thin.length === 0) return [];
  const [before, after] = [thin[(thin.length - 1) >> 1], thin[thin.length >> 1]];
  return [{ trace, length: lengthOf(thin), middle: lerp(before.at, after.at, 0.5) }];
}

/** One for each thin track, however many pieces it has. */
export function* narrowTraces(copper: Copper, rule: Rule): Generator<DFMViolation> {
  const stretches = copper.traces
    .filter(({ width }) => breaksRule(width, rule))
    .flatMap((trace) => thinPart(copper, trace, rule));
  const positions = new Map<Drawn, number>(stretches.map(({ trace }, index) => [trace, index]));
  const tracks = new Groups(stretches.length);
  for (const [index, { trace }] of stretches.entries()) {
    for (const other of endsOf(trace).flatMap((end) => copper.piecesAt(end))) {
      tracks.join(index, positions.get(other) ?? index);
    }
  }
  for (const pieces of groupBy(stretches, ({ trace }) => tracks.rootOf(positions.get(trace) ?? 0)).values()) {
    // The pen that rounds the corners of a pour leaves tips.
    if (pieces.reduce((sum, { length }) => sum + length, 0) < LEAST_TRACK_LENGTHS * rule.mils) continue;
    const { trace, middle } = pieces.reduce((a, b) => (b.length > a.length ? b : a));
    yield {
      category: 'MIN_TRACE_WIDTH',
      severity: 'Warning',
      ...measuredAt(inInches(middle), trace.width),
      ruleMils: rule.mils,
      description: `Trace width ${belowRuleText(trace.width, rule.mils)} minimum (D${trace.aperture ?? SUBSTITUTE_CODE})`,
    };
  }
}

const snap = (mils: number): number => Math.round(mils / VERTEX_GRID_MILS);
const sameVertex = (a: Point, b: Point): boolean => snap(a.x) === snap(b.x) && snap(a.y) === snap(b.y);

function cornersOf(copper: Copper, trace: number): TraceEnd[] {
  const { path, isLine } = copper.traces[trace];
  const [from, to] = path;
  if (!isLine || sameVertex(from, to)) return [];
  return [
    { trace, at: from, far: to },
    { trace, at: to, far: from },
  ];
}

function angleBetween(a: TraceEnd, b: TraceEnd): number {
  const dot = (a.far.x - a.at.x) * (b.far.x - b.at.x) + (a.far.y - a.at.y) * (b.far.y - b.at.y);
  return toDegrees(Math.acos(clamp(dot / (distance(a.at, a.far) * distance(b.at, b.far)), -1, 1)));
}

/**
 * Just outside the corner in which the inner edges of two traces meet, where etchant would stay. Traces that are too short to
 * reach it leave no corner.
 */
function pocketBetween(copper: Copper, a: TraceEnd, b: TraceEnd, degrees: number): Point | undefined {
  const sine = Math.sin(toRadians(degrees));
  const cosine = Math.cos(toRadians(degrees));
  const lengths = [distance(a.at, a.far), distance(b.at, b.far)];
  const widths = [copper.traces[a.trace].width, copper.traces[b.trace].width];
  const reaches = [widths[1] / 2 / sine + POCKET_MILS, widths[0] / 2 / sine + POCKET_MILS];
  if (reaches[0] + reaches[1] * cosine > lengths[0] || reaches[1] + reaches[0] * cosine > lengths[1]) return undefined;
  const alongA = lerp(a.at, a.far, reaches[0] / lengths[0]);
  const alongB = lerp(b.at, b.far, reaches[1] / lengths[1]);
  return { x: alongA.x + alongB.x - a.at.x, y: alongA.y + alongB.y - a.at.y };
}

function acuteAngleAmong(copper: Copper, ends: readonly TraceEnd[]): number | undefined {
  for (let first = 0; first < ends.length; first++) {
    for (let second = first + 1; second < ends.length; second++) {
      const degrees = angleBetween(ends[first], ends[second]);
      if (degrees <= OVERLAID_DEGREES || degrees >= ACID_TRAP_DEGREES) continue;
      const pocket = pocketBetween(copper, ends[first], ends[second], degrees);
      if (pocket && !copper.covers(pocket)) return degrees;
    }
  }
  return undefined;
}

export function* acidTraps(copper: Copper, conductors: Conductors): Generator<DFMViolation> {
  for (let trace = 0; trace < copper.traces.length; trace++) {
    for (const { at } of cornersOf(copper, trace)) {
      const meeting = copper
        .traceIndexesIn(squareAround(at.x, at.y, VERTEX_GRID_MILS))
        .flatMap((other) => cornersOf(copper, other).filter((end) => sameVertex(end.at, at)));
      // A corner is judged once, with the first trace that ends in it.
      if (meeting[0]?.trace !== trace || meeting.length > MAX_ENDS_AT_CORNER) continue;
      // Lettering and frames lead to no pads.
      if (!conductors.get(copper.traces[trace])?.hasPads) continue;
      const degrees = acuteAngleAmong(copper, meeting);
      if (degrees === undefined) continue;
      const { x: xIn, y: yIn } = inInches(at);
      const description = `Acute trace corner (${fixed(degrees, 1)}° < ${ACID_TRAP_DEGREES}°) creates copper acid trap risk`;
      yield { category: 'ACID_TRAP', severity: 'Warning', measuredDeg: roundTo(degrees, 1), xIn, yIn, description };
    }
  }
}
