import { clamp, distance, midpoint, type Point, squareAround, toDegrees } from '#core/geometry';
import { fixed, roundTo } from '#core/numbers';
import { type Copper, inInches } from './copper';
import { belowRuleText, breaksRule, type DFMViolation, measuredAt } from './violations';

/** The code shown for a trace drawn before any aperture was selected. */
const SUBSTITUTE_CODE = 10;
/** Ends that round to the same half mil meet in one corner. */
const VERTEX_GRID_MILS = 0.5;
/** More ends than this in one place are a fill pattern, not a corner. */
const MAX_ENDS_AT_CORNER = 8;
/** At this angle or less, one trace lies on the other. */
const OVERLAID_DEGREES = 5;
const ACID_TRAP_DEGREES = 75;

interface TraceEnd {
  trace: number;
  at: Point;
  far: Point;
}

export function* narrowTraces(copper: Copper, ruleMils: number): Generator<DFMViolation> {
  for (const { path, width, aperture } of copper.traces) {
    if (!breaksRule(width, ruleMils)) continue;
    yield {
      category: 'MIN_TRACE_WIDTH',
      severity: 'Warning',
      ...measuredAt(inInches(midpoint(path[0], path[path.length - 1])), width),
      ruleMils,
      description: `Trace width ${belowRuleText(width, ruleMils)} minimum (D${aperture ?? SUBSTITUTE_CODE})`,
    };
  }
}

const snap = (mils: number): number => Math.round(mils / VERTEX_GRID_MILS);
const sameVertex = (a: Point, b: Point): boolean => snap(a.x) === snap(b.x) && snap(a.y) === snap(b.y);

function endsOf(copper: Copper, trace: number): TraceEnd[] {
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

function acuteAngleAmong(ends: readonly TraceEnd[]): number | undefined {
  for (let first = 0; first < ends.length; first++) {
    for (let second = first + 1; second < ends.length; second++) {
      const degrees = angleBetween(ends[first], ends[second]);
      if (degrees > OVERLAID_DEGREES && degrees < ACID_TRAP_DEGREES) return degrees;
    }
  }
  return undefined;
}

export function* acidTraps(copper: Copper): Generator<DFMViolation> {
  for (let trace = 0; trace < copper.traces.length; trace++) {
    for (const { at } of endsOf(copper, trace)) {
      const meeting = copper
        .traceIndexesIn(squareAround(at.x, at.y, VERTEX_GRID_MILS))
        .flatMap((other) => endsOf(copper, other).filter((end) => sameVertex(end.at, at)));
      // A corner is judged once, with the first trace that ends in it.
      if (meeting[0]?.trace !== trace || meeting.length > MAX_ENDS_AT_CORNER) continue;
      const degrees = acuteAngleAmong(meeting);
      if (degrees === undefined) continue;
      const { x: xIn, y: yIn } = inInches(at);
      const description = `Acute trace corner (${fixed(degrees, 1)}° < ${ACID_TRAP_DEGREES}°) creates copper acid trap risk`;
      yield { category: 'ACID_TRAP', severity: 'Warning', measuredDeg: roundTo(degrees, 1), xIn, yIn, description };
    }
  }
}
