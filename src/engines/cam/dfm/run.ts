/*
 * Turns a copper layer and its drill files into one list of violations. The checks share a single
 * `Copper`, and with it one budget of effort, as well as conductors and rings that are worked out
 * on first use. Each check runs through `capped`, which limits its list and turns an exhausted
 * budget into a notice, and repeated notices are dropped at the end.
 */
import { type Box, boxContains, boxesOverlap } from '#core/geometry';
import type { DrillLayer } from '../formats/excellon/types';
import type { GerberLayer } from '../formats/gerber/types';
import { commandBox } from '../geometry/aperture-shape';
import { boxInInches } from '../geometry/bounds';
import { IPC_DFM_RULES } from '../rule-presets';
import { tracesNearPads, tracesNearTraces } from './clearance';
import { type Conductors, conductorsOf } from './conductors';
import { Copper, inInches, LayerTooDense } from './copper';
import { coincidentHoles, holesOf, repeatedHoles, smallHoles, thinRings } from './drill-checks';
import { acidTraps, narrowTraces } from './trace-checks';
import { type DFMRules, type DFMViolation, type Rule, ruleOf } from './violations';

/** For each check by itself, so that a flood of warnings cannot hide an error. */
const MAX_VIOLATIONS = 250;

/**
 * Must stay this one object, since `runDFMChecks` finds repeats by identity.
 */
const NOT_CHECKED_WHOLE: DFMViolation = {
  category: 'TRACE_TO_TRACE_CLEARANCE',
  severity: 'Error',
  xIn: 0,
  yIn: 0,
  description: 'This layer was not checked whole: too many of its traces and pads lie on each other',
};

function capped(check: () => Iterable<DFMViolation>): DFMViolation[] {
  const listed: DFMViolation[] = [];
  // Covers the call of `check` too, as `joined()` may throw before there is anything to iterate.
  // What was listed by then is kept.
  try {
    for (const violation of check()) {
      // Only a violation beyond the limit sets the mark, so a list of exactly 250 counts as
      // complete.
      if (listed.length === MAX_VIOLATIONS) {
        listed[MAX_VIOLATIONS - 1].truncated = true;
        break;
      }
      listed.push(violation);
    }
  } catch (error) {
    if (!(error instanceof LayerTooDense)) throw error;
    listed.push(NOT_CHECKED_WHOLE);
  }
  return listed;
}

/** Checks one copper layer, with the drill files that pass through it, against design rules. */
export function runDFMChecks(
  gerber?: GerberLayer | null,
  drills?: DrillLayer | readonly DrillLayer[] | null,
  rules?: DFMRules | null,
  /** The edges of the board in inches, where they are known. */
  board?: Box | null,
): DFMViolation[] {
  if (!gerber) return [];
  const isMetric = gerber.units === 'MM';
  // A rule of 0 falls back to the preset as well, not just a missing one.
  const rule = (name: keyof DFMRules & `min${string}`): Rule =>
    ruleOf(rules?.[name] || IPC_DFM_RULES.class2[name], isMetric);
  const drillFiles = [drills ?? []].flat();
  const holes = drillFiles.flatMap(holesOf);
  // What leaves out a hole is some other drawing.
  const isOutline = board && holes.every((hole) => boxContains(board, inInches(hole)));
  // Passing `undefined` makes `Copper` accept every command.
  const copper = new Copper(
    gerber,
    isOutline ? (command) => boxesOverlap(boxInInches(commandBox(command), gerber), board) : undefined,
  );
  let conductors: Conductors | undefined;
  // Called only from within a check, so that `capped` catches a layer too dense to join. After
  // such a failure the next call tries again, and throws at its first count.
  const joined = (): Conductors => {
    conductors ??= conductorsOf(copper);
    return conductors;
  };
  let rings: DFMViolation[] | undefined;
  // Errors and warnings are listed apart, each with a cap of its own, from rings measured once.
  function* ringsOf(severity: DFMViolation['severity']): Generator<DFMViolation> {
    rings ??= thinRings(holes, copper, joined(), rule('minAnnularRingMils'));
    yield* rings.filter((ring) => ring.severity === severity);
  }
  // The order here is the order of the result.
  const checks: (() => Iterable<DFMViolation>)[] = [
    () => narrowTraces(copper, rule('minTraceWidthMils')),
    () => acidTraps(copper, joined()),
    () => smallHoles(holes, rule('minDrillDiaMils')),
    () => repeatedHoles(drillFiles),
    () => coincidentHoles(holes),
    () => ringsOf('Error'),
    () => ringsOf('Warning'),
    () => tracesNearPads(copper, joined(), rule('minClearanceMils')),
    () => tracesNearTraces(copper, joined(), rule('minClearanceMils')),
  ];
  const found = checks.flatMap(capped);
  return found.filter((violation, index) => violation !== NOT_CHECKED_WHOLE || index === found.indexOf(violation));
}
