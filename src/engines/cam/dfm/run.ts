import type { DrillLayer } from '../formats/excellon/types';
import type { GerberLayer } from '../formats/gerber/types';
import { IPC_DFM_RULES } from '../rule-presets';
import { tracesNearPads, tracesNearTraces } from './clearance';
import { Copper } from './copper';
import { coincidentHoles, holesOf, smallHoles, thinRings } from './drill-checks';
import { acidTraps, narrowTraces } from './trace-checks';
import type { DFMRules, DFMViolation } from './violations';

/** For each check by itself, so that a flood of warnings cannot hide an error. */
const MAX_VIOLATIONS = 250;

function capped(check: Iterable<DFMViolation>): DFMViolation[] {
  const listed: DFMViolation[] = [];
  for (const violation of check) {
    if (listed.length === MAX_VIOLATIONS) {
      listed[MAX_VIOLATIONS - 1].truncated = true;
      break;
    }
    listed.push(violation);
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
  const rule = (name: keyof DFMRules & `min${string}`): number => rules?.[name] || IPC_DFM_RULES.class2[name];
  const copper = new Copper(gerber);
  const holes = [drills ?? []].flat().flatMap(holesOf);
  const rings = thinRings(holes, copper, rule('minAnnularRingMils'));
  return [
    narrowTraces(copper, rule('minTraceWidthMils')),
    acidTraps(copper),
    smallHoles(holes, rule('minDrillDiaMils')),
    coincidentHoles(holes),
    rings.filter(({ severity }) => severity === 'Error'),
    rings.filter(({ severity }) => severity === 'Warning'),
    tracesNearPads(copper, rule('minClearanceMils')),
    tracesNearTraces(copper, rule('minClearanceMils')),
  ].flatMap(capped);
}
