/*
 * Runs the design-rule check on request and reports the result. Stacked pairs are checked one
 * after another as a run with progress; without pairs, one loose Gerber layer is checked directly.
 * Either way the alerts are recorded, the pane is opened, listeners are told and a toast sums up.
 * With nothing to check, the setup dialog opens instead.
 */
import { isCancellation, messageOf } from '#core/errors';
import { createEvent } from '#core/events';
import { MILS_PER_INCH } from '#core/numbers';
import { SLOTS } from '#core/slots';
import { alertCount, UnitConverter } from '#engines/cam';
import { activateComparePane, tracked } from '#features/compare';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { showCAMPreCompareModal } from '../setup/dialog';
import { joinRun } from '../stack/run';
import { enabledLayers, looseLayers } from '../state/layers';
import { describeUnreadable } from '../state/readability';
import { rulesInForce } from '../state/rules';
import { CAMState, type DFMAlert } from '../state/state';
import { checkLayer, checkPairs, recordAlerts } from './checks';

const NOTICE_MS = 6000;

/** A scan that the user asked for has listed its alerts. */
export const scanFinished = createEvent();

export const hasLooseGerberPair = (): boolean => SLOTS.every((slot) => looseLayers[slot].gerber);

function checkLooseLayer(): DFMAlert[] | undefined {
  const slot = looseLayers.B.gerber ? 'B' : 'A';
  const { gerber } = looseLayers[slot];
  const drill = looseLayers.B.drill ?? looseLayers.A.drill;
  // Undefined means that there is nothing to check and sends the user to the setup dialog. An
  // empty list counts as a finished scan without alerts, which is also the answer for a layer
  // other than copper.
  if (!gerber) return undefined;
  if (gerber.layerMeta.category !== 'copper') return [];
  return checkLayer(gerber, drill ? [drill] : [], undefined).map((violation) => ({ ...violation, slot }));
}

function summaryOf(alerts: readonly DFMAlert[]): string {
  const { pairedLayers, unitSystem } = CAMState;
  const count = alertCount(alerts);
  if (pairedLayers.length === 0 && !hasLooseGerberPair()) {
    return `Single-Layer DFM Scan Complete: ${count} DFM rule alerts detected.`;
  }
  const { name, minClearanceMils } = rulesInForce();
  // The rule is kept in mils and formatted from inches, so 6 mils go in as 0.006. In the text
  // below, a rule name such as "A — B" is cut to "A".
  const clearance = UnitConverter.formatDual(minClearanceMils / MILS_PER_INCH, unitSystem);
  const layers = Math.max(1, pairedLayers.length);
  return `DFM Scan (${name.split('—')[0].trim()}, Min Clr ${clearance}): ${count} DFM rule alerts across ${layers} layer(s).`;
}

async function scan(): Promise<void> {
  const pairs = CAMState.pairedLayers;
  const alerts = pairs.length > 0 ? await whileBusy(() => checkPairs(pairs, joinRun())) : checkLooseLayer();
  if (!alerts) {
    showCAMPreCompareModal();
    showToast('Open CAM layer files to run DFM / Clearance analysis.');
    return;
  }
  // Recorded before the pane opens and the event fires, so that both find the new list.
  recordAlerts(alerts);
  activateComparePane('cam');
  scanFinished.emit();
  const problem = describeUnreadable(SLOTS.flatMap(enabledLayers));
  showToast(problem ? `${summaryOf(alerts)} ${problem}` : summaryOf(alerts), NOTICE_MS);
}

/** Checks every copper layer against the rules in force and lists the alerts in the pane. */
export async function runCAMClearanceScan(): Promise<void> {
  try {
    await tracked(scan());
  } catch (error) {
    // A cancelled run ends without a message. It stops before anything is recorded, so the scan
    // leaves the list as it was.
    if (!isCancellation(error)) showToast(`DFM Scan failed: ${messageOf(error)}`, NOTICE_MS);
  }
}
