import type { DrillLayer } from '../formats/excellon/types';
import type { GerberLayer } from '../formats/gerber/types';
import { IPC_DFM_RULES } from '../rule-presets';
import { tracesNearPads, tracesNearTraces } from './clearance';
import { Conductors } from './conductors';
import { Copper, LayerTooDense } from './copper';
import { coincidentHoles, holesOf, smallHoles, thinRings } from './drill-checks';
import { acidTraps, narrowTraces } from './trace-checks';
import { type DFMRules, type DFMViolation, type Rule, ruleOf } from './violations';

/** For each check by itself, so that a flood of warnings cannot hide an error. */
const MAX_VIOLATIONS = 250;

const NOT_CHECKED_WHOLE: DFMViolation = {
  category: 'TRACE_TO_TRACE_CLEARANCE',
  severity: 'Error',
  xIn: 0,
  yIn: 0,
  description: 'This layer was not checked whole: too many of its traces and pads lie on each other',
};

function capped(check: () => Iterable<DFMViolation>): DFMViolation[] {
  const listed: DFMViolation[] = [];
  try {
    for (const violation of check()) {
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
): DFMViolation[] {
  if (!gerber) return [];
  const isMetric = gerber.units === 'MM';
  const rule = (name: keyof DFMRules & `min${string}`): Rule =>
    ruleOf(rules?.[name] || IPC_DFM_RULES.class2[name], isMetric);
  const copper = new Copper(gerber);
  let conductors: Conductors | undefined;
  const joined = (): Conductors => {
    conductors ??= new Conductors(copper);
    return conductors;
  };
  const holes = [drills ?? []].flat().flatMap(holesOf);
  let rings: DFMViolation[] | undefined;
  function* ringsOf(severity: DFMViolation['severity']): Generator<DFMViolation> {
    rings ??= thinRings(holes, copper, joined(), rule('minAnnularRingMils'));
    yield* rings.filter((ring) => ring.severity === severity);
  }
  const checks: (() => Iterable<DFMViolation>)[] = [
    () => narrowTraces(copper, rule('minTraceWidthMils')),
    () => acidTraps(copper, joined()),
    () => smallHoles(holes, rule('minDrillDiaMils')),
    () => coincidentHoles(holes),
    () => ringsOf('Error'),
    () => ringsOf('Warning'),
    () => tracesNearPads(copper, joined(), rule('minClearanceMils')),
    () => tracesNearTraces(copper, joined(), rule('minClearanceMils')),
  ];
  const found = checks.flatMap(capped);
  return found.filter((violation, index) => violation !== NOT_CHECKED_WHOLE || index === found.indexOf(violation));
}
