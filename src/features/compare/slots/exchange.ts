import { crossed } from '#core/slots';
import { exchangedPlaces } from '../alignment/scanned-pages';
import { tracked } from '../analysis/activity';
import { clearRenderCache } from '../analysis/cache';
import { dropScanResults } from '../analysis/scan';
import { blankSheet, refresh } from '../analysis/show';
import { slotsSwapped } from '../events';
import { compareParams } from '../params';
import { CMP } from '../state';
import { outdatedSession } from './sessions';

/** Lets the slots change sides with everything that belongs to them. */
export function exchangeSlots(): void {
  Object.assign(CMP, crossed(CMP), {
    names: crossed(CMP.names),
    paths: crossed(CMP.paths),
    rawBytes: crossed(CMP.rawBytes),
    swapped: !CMP.swapped,
    ownPlaces: exchangedPlaces(),
    gen: CMP.gen + 1,
  });
  for (const field of ['deg', 'rot', 'mirrorX', 'mirrorY'] as const) {
    Object.assign(CMP, { [`${field}A`]: CMP[`${field}B`], [`${field}B`]: CMP[`${field}A`] });
  }
  const { dx, dy } = compareParams;
  Object.assign(compareParams, { dx: -dx || 0, dy: -dy || 0 });
  dropScanResults();
  blankSheet();
  clearRenderCache();
  slotsSwapped.emit();
}

/** A workbench draws its drawings again where they lie otherwise than on its pages. */
export async function compareDrawnAnew(): Promise<void> {
  await tracked(outdatedSession()?.redraw() ?? refresh());
}
