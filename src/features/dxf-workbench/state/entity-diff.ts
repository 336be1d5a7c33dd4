/** The entity comparison of the two slots, run only when somebody needs it. */
import {
  compareDXFEntities,
  type DXFCompareOptions,
  type DXFEntityDiff,
  type DXFParser,
  findUnseenChanges,
  ownsMarks,
  type UnseenChange,
} from '#engines/dxf';
import { offsetOfB } from './frame';
import { DXFState } from './state';

const unseenBeside = new WeakMap<DXFEntityDiff, UnseenChange[]>();

/** A copy of the settings that say what takes part, the choice of layers and the registration aside. */
export function filterOptions(): DXFCompareOptions {
  const { compareTol, ignoreLockedLayers, ignoreText, ignoreDimensions, layerMapping } = DXFState;
  const mapping = new Map(layerMapping instanceof Map ? layerMapping : Object.entries(layerMapping));
  return {
    tol: compareTol,
    hiddenLayers: [...DXFState.hiddenLayers],
    frozenLayers: [...DXFState.frozenLayers],
    lockedLayers: [...DXFState.lockedLayers],
    ignoreLockedLayers,
    ignoreText,
    ignoreDimensions,
    // Even an empty mapping would keep the engine from using its cache.
    layerMapping: mapping.size > 0 ? mapping : null,
  };
}

export const comparisonOptions = (revA: DXFParser, revB: DXFParser): DXFCompareOptions => ({
  ...filterOptions(),
  comparedLayers: DXFState.comparedLayers.size > 0 ? [...DXFState.comparedLayers] : null,
  offsetB: offsetOfB(revA, revB, DXFState.alignmentMode),
});

/** The differences of the drawings as they are now; nothing without a pair. Free while nothing has changed. */
export function currentEntityDiff(): DXFEntityDiff | null {
  const { parsedA, parsedB, keptDiff } = DXFState;
  if (!parsedA || !parsedB) return null;
  if (keptDiff && ownsMarks(keptDiff)) return keptDiff;
  DXFState.keptDiff = compareDXFEntities(parsedA, parsedB, comparisonOptions(parsedA, parsedB));
  return DXFState.keptDiff;
}

/** What differs in the content that neither drawing shows. It goes stale together with the entity comparison. */
export function currentUnseenChanges(): UnseenChange[] {
  const { parsedA, parsedB } = DXFState;
  const diff = currentEntityDiff();
  if (!parsedA || !parsedB || !diff) return [];
  const changes = unseenBeside.get(diff) ?? findUnseenChanges(parsedA, parsedB, comparisonOptions(parsedA, parsedB));
  unseenBeside.set(diff, changes);
  return changes;
}
