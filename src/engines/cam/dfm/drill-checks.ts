import { distance, squareAround, TAU } from '#core/geometry';
import { fixed, MILS_PER_INCH } from '#core/numbers';
import type { DrillHit, DrillLayer } from '../formats/excellon/types';
import { pointOnCircle } from '../geometry/arc';
import { indexBoxes } from '../geometry/box-index';
import { MM_PER_MIL } from '../units';
import type { Conductors } from './conductors';
import { type Copper, inInches } from './copper';
import { belowRuleText, breaksRule, type DFMViolation, measuredAt, type Rule } from './violations';

/** A drill hit in mils. */
export interface Hole extends DrillHit {
  file: DrillLayer;
  /** How far the numbers of its file may be off by their rounding. */
  rounding: number;
}

const COINCIDENT_MILS = 1;
const FINEST_STEP = 1e-6;
const RING_ANGLES = Array.from({ length: 16 }, (_, index) => (index * TAU) / 16);

const toolName = ({ tool }: Hole): string => `T${tool ?? '?'}`;

/** The finest step of a file's numbers, in its unit, and no coarser than such files are written at all. */
function stepOf({ hits, units }: DrillLayer): number {
  const isWhole = (value: number): boolean => Math.abs(value - Math.round(value)) < 1e-3;
  let step = units === 'METRIC' ? 1e-3 : 1e-4;
  const isStep = (): boolean =>
    hits.every((hit) => [hit.x, hit.y, hit.diameter].every((value) => isWhole(value / step)));
  while (step > FINEST_STEP && !isStep()) step /= 10;
  return step;
}

export function holesOf(drill: DrillLayer): Hole[] {
  const mils = (value: number): number => drill.toInches(value) * MILS_PER_INCH;
  const rounding = mils(stepOf(drill));
  return drill.hits.map(({ tool, plated, diameter, x, y }) => ({
    tool,
    plated,
    diameter: mils(diameter),
    x: mils(x),
    y: mils(y),
    rounding,
    file: drill,
  }));
}

export function* smallHoles(holes: readonly Hole[], rule: Rule): Generator<DFMViolation> {
  for (const hole of holes) {
    if (!breaksRule(hole.diameter, rule)) continue;
    const size = `${fixed(hole.diameter, 1)} mil / ${fixed(hole.diameter * MM_PER_MIL, 3)} mm`;
    yield {
      category: 'MIN_DRILL_SIZE',
      severity: 'Warning',
      ...measuredAt(inInches(hole), hole.diameter),
      ruleMils: rule.mils,
      description: `Drill hole ${toolName(hole)} (${size}) < ${fixed(rule.mils, 1)} mil minimum`,
    };
  }
}

/** A blind via on another has the same size, and stands in another file. */
const isStacked = (a: Hole, b: Hole): boolean =>
  a.file !== b.file && Math.abs(a.diameter - b.diameter) <= a.rounding + b.rounding;

export function* repeatedHoles(drills: readonly DrillLayer[]): Generator<DFMViolation> {
  const repeated = drills.flatMap((drill) => drill.repeated.map((hit) => ({ drill, hit })));
  if (repeated.length === 0) return;
  const [{ drill, hit }] = repeated;
  yield {
    category: 'COINCIDENT_DRILL',
    severity: 'Warning',
    xIn: drill.toInches(hit.x),
    yIn: drill.toInches(hit.y),
    description: `${repeated.length} drill hit(s) are in two drill files, and count once`,
  };
}

export function* coincidentHoles(holes: readonly Hole[]): Generator<DFMViolation> {
  const search = indexBoxes(holes, ({ x, y }) => squareAround(x, y));
  for (const [index, hole] of holes.entries()) {
    for (const earlier of search(squareAround(hole.x, hole.y, COINCIDENT_MILS))) {
      const apart = distance(hole, holes[earlier]);
      if (earlier >= index || apart >= COINCIDENT_MILS || isStacked(hole, holes[earlier])) continue;
      const tools = `${toolName(hole)} & ${toolName(holes[earlier])}`;
      yield {
        category: 'COINCIDENT_DRILL',
        severity: 'Error',
        ...measuredAt(inInches(hole), apart),
        description: `Coincident/overlapping drill hits (${tools}) at (${fixed(hole.x, 1)}, ${fixed(hole.y, 1)}) mil`,
      };
    }
  }
}

/** Whether the copper round a hole is as wide as the rule asks, be it a pad's or that of a pour or a track. */
function isEnclosed(hole: Hole, copper: Copper, { least }: Rule): boolean {
  const reach = hole.diameter / 2 + least;
  return RING_ANGLES.every((angle) => copper.covers(pointOnCircle(hole, reach, angle)));
}

/** The copper left round a hole by the pad that gives it most; nothing for a hole that needs none. */
function ringAround(hole: Hole, copper: Copper, conductors: Conductors): number | undefined {
  const rings = copper
    .padsIn(squareAround(hole.x, hole.y))
    .map((pad) => ({ pad, width: pad.diameter / 2 - distance(pad, hole) - hole.diameter / 2 }))
    .filter(({ width }) => width > -hole.diameter / 2);
  if (hole.plated === false || rings.length === 0) return undefined;
  const { pad, width } = rings.reduce((a, b) => (b.width > a.width ? b : a));
  // A pad that leads nowhere and is drilled away marks a hole without plating.
  const isMark =
    pad.diameter / 2 + distance(pad, hole) + hole.rounding < hole.diameter / 2 && !conductors.get(pad)?.hasTracks;
  return isMark ? undefined : width;
}

export function thinRings(holes: readonly Hole[], copper: Copper, conductors: Conductors, rule: Rule): DFMViolation[] {
  return holes.flatMap((hole): DFMViolation[] => {
    const measured = ringAround(hole, copper, conductors);
    if (measured === undefined || !breaksRule(measured, rule) || isEnclosed(hole, copper, rule)) return [];
    // A pad of the hole's own size, given in the other unit, misses it by a rounding.
    const ring = measured + hole.rounding < 0 ? measured : Math.max(0, measured);
    const finding = ring < 0 ? 'Pad breakout!' : 'Narrow annular ring:';
    const description = `${finding} ${belowRuleText(ring, rule.mils)} rule`;
    const severity = ring < 0 ? 'Error' : 'Warning';
    return [
      { category: 'ANNULAR_RING', severity, ...measuredAt(inInches(hole), ring), ruleMils: rule.mils, description },
    ];
  });
}
