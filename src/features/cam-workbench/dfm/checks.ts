/** The design-rule checks of a stack, shared by the comparison and the scan. */

import type { Box } from '#core/geometry';
import { SLOTS, type Slot } from '#core/slots';
import {
  CAMCompare,
  type CAMLayerEntry,
  type CAMLayerPair,
  type DFMCategory,
  type DFMViolation,
  GerberParser,
  outlineBounds,
} from '#engines/cam';
import { createLayerCache, readingOf } from '../stack/layer-cache';
import type { Run } from '../stack/run';
import { enabledLayers, layersIn, stackOf } from '../state/layers';
import { getParseKey, parsed } from '../state/parsing';
import { rulesInForce } from '../state/rules';
import { CAMState, camChanged, type DFMAlert } from '../state/state';

/** Found again on every copper layer that the hole passes through. */
const HOLE_ALERTS: readonly DFMCategory[] = ['MIN_DRILL_SIZE', 'COINCIDENT_DRILL'];
/** The code of a plot that nothing identifies. It counts as copper, but has no place in the stack. */
const UNTYPED = 'GBR';

const cachedViolations = createLayerCache<DFMViolation[]>();

const isCopper = ({ layerMeta }: CAMLayerEntry): boolean => layerMeta.category === 'copper';
const isDrill = ({ layerMeta }: CAMLayerEntry): boolean => layerMeta.category === 'drill';

function drillsThrough(copper: CAMLayerEntry, slot: Slot): CAMLayerEntry[] {
  const stack = CAMState[`layers${slot}`].filter((layer) => isCopper(layer) && layer.layerMeta.code !== UNTYPED);
  const { side, layerIndex } = copper.layerMeta;
  // Between both outer layers the place tells the depth. In a part of a board an inner layer states its number.
  const isWhole = ['top', 'bottom'].every((face) => stack.some(({ layerMeta }) => layerMeta.side === face));
  const place = side === 'bottom' ? stack.length : stack.indexOf(copper) + 1;
  const depth = side === 'inner' && !isWhole ? Math.max(place, layerIndex) : place;
  return enabledLayers(slot).filter((layer) => {
    const span = layer.layerMeta.drillSpan;
    const isReached = !span || (depth >= Math.min(span.from, span.to) && depth <= Math.max(span.from, span.to));
    return isDrill(layer) && isReached;
  });
}

/** Checks a parsed layer with the parsed drill files that pass through it. A drill file itself has only holes to check. */
export function checkLayer(
  layer: CAMLayerEntry,
  drills: readonly CAMLayerEntry[],
  board: Box | undefined,
): DFMViolation[] {
  const rules = rulesInForce();
  return cachedViolations(layer, [[layer, ...drills].map(readingOf), rules, board], () => {
    const copper = layer.parsedGbr ?? new GerberParser('', { allowEmpty: true }).parse();
    const holes = drills.flatMap(({ parsedDrl }) => parsedDrl ?? []);
    return new CAMCompare().runDFMChecks(copper, holes, rules, board);
  });
}

function checkPair(pair: CAMLayerPair): DFMAlert[] {
  const { pairIndex, code, side } = pair;
  const slot = pair.layerB ? 'B' : 'A';
  const layers = layersIn(pair, slot);
  const [layer] = layers;
  const drills = (isDrill(layer) ? layers : drillsThrough(layer, slot)).map((drill) => parsed(drill, slot));
  const place = { layerLabel: `L${pairIndex} (${code})`, page: pairIndex, slot, side } as const;
  const drawings = enabledLayers(slot).filter(({ layerMeta }) => layerMeta.category === 'mech');
  const board = outlineBounds(drawings.map((drawing) => parsed(drawing, slot)));
  return checkLayer(parsed(layer, slot), drills, board).map((violation) => ({ ...violation, ...place }));
}

function withHolesOnce(alerts: readonly DFMAlert[]): DFMAlert[] {
  const firstPage = new Map<string, number | undefined>();
  return alerts.filter(({ category, xIn, yIn, page }) => {
    if (!HOLE_ALERTS.includes(category)) return true;
    const hole = [category, xIn, yIn].join();
    if (!firstPage.has(hole)) firstPage.set(hole, page);
    return firstPage.get(hole) === page;
  });
}

/** Checks the copper of each pair, Rev B's where there is one. Without any copper the holes are still checked. */
export async function checkPairs(pairs: readonly CAMLayerPair[], run: Run): Promise<DFMAlert[]> {
  const copper = pairs.filter(({ category }) => category === 'copper');
  const checked = copper.length > 0 ? copper : pairs.filter(({ category }) => category === 'drill');
  const alerts: DFMAlert[] = [];
  for (const [index, pair] of checked.entries()) {
    await run.step('Checking design rules', index, checked.length);
    alerts.push(...checkPair(pair));
  }
  return withHolesOnce(alerts);
}

const presentBasis = (): string =>
  JSON.stringify([SLOTS.map(getParseKey), rulesInForce(), stackOf('B').map(({ id }) => id)]);

let recordedBasis = '';

export function recordAlerts(alerts: DFMAlert[]): void {
  CAMState.lastDFMViolations = alerts;
  for (const stat of CAMState.perLayerCompareStats)
    stat.dfmCount = alerts.filter(({ page }) => page === stat.pairIndex).length;
  recordedBasis = presentBasis();
  camChanged.emit();
}

/** Until a check has run, a report must not take an empty list for a clean board. */
export function forgetAlerts(): void {
  CAMState.lastDFMViolations = [];
  recordedBasis = '';
}

/** Whether the listed alerts were found under the rules and the reading now in force. */
export const alertsAreCurrent = (): boolean => recordedBasis === presentBasis();
