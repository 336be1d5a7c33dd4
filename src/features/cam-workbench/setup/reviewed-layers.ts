/**
 * Staging works on the very stacks that the open comparison is redrawn from. They are noted first, so that a setup that
 * is called off does not change the review with the next redraw. With nothing open, staged files stay for the next try.
 */
import { SLOTS } from '#core/slots';
import { CMP, hasDocument, jobSettings, SETTING_OWNERS } from '#features/compare';
import { sheetsVersion } from '../sheets/sheets';
import { looseLayers, setAside, setStacks, stackOf } from '../state/layers';
import { type CAMSettings, CAMState, camChanged, perSlot, presentLookups } from '../state/state';

const shownWork = (): string => `${CMP.gen} ${sheetsVersion()}`;

const snapshot = () => ({
  work: shownWork(),
  stacks: perSlot((slot) => [...stackOf(slot)]),
  loose: perSlot((slot) => ({ ...looseLayers[slot] })),
  ticks: SLOTS.flatMap(stackOf).map((layer) => ({ layer, enabled: layer.enabled })),
  setAside: { ...setAside },
  settings: jobSettings<CAMSettings>(SETTING_OWNERS.boards, CAMState),
  lookups: presentLookups(),
});

let noted: ReturnType<typeof snapshot> | undefined;

/** Call before the stacks are changed. Of several calls for one comparison the first counts. */
export function noteReviewedLayers(): void {
  if (noted?.work !== shownWork()) noted = hasDocument() ? snapshot() : undefined;
}

/** Ends a setup. Unless the slots have taken other pages meanwhile, the noted layers come back. */
export function returnToReviewedLayers(): void {
  const reviewed = noted;
  noted = undefined;
  if (reviewed?.work !== shownWork()) return;
  for (const { layer, enabled } of reviewed.ticks) layer.enabled = enabled;
  setStacks(reviewed.stacks, reviewed.loose);
  Object.assign(setAside, reviewed.setAside);
  Object.assign(CAMState, reviewed.settings, reviewed.lookups);
  camChanged.emit();
}
