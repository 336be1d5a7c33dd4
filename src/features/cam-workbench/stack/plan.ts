/** The comparison of the two stacks, as far as it goes without a page: frame, features, rules. */

import { type Box, boxCentre, emptyBox, includeBox, isEmptyBox } from '#core/geometry';
import { transformBox, translation } from '#core/matrix';
import { SLOTS } from '#core/slots';
import {
  CAMCompare,
  CAMJobStack,
  type CAMLayerEntry,
  type CAMLayerPair,
  contentBounds,
  findBoardShift,
  type PrimitiveDiff,
  statedChanges,
} from '#engines/cam';
import { checkPairs } from '../dfm/checks';
import type { SheetPage } from '../sheets/page-order';
import { type Framing, layerToPage, NO_OFFSET, type Offset, type Sheets } from '../sheets/sheets';
import { activePair, enabledLayers, pairStacks, stackOf } from '../state/layers';
import { parseActiveLayers, parsed } from '../state/parsing';
import { describeHiddenChange } from '../state/passed-over';
import { describeUnreadable } from '../state/readability';
import { presentReading } from '../state/reading';
import { featureToleranceMils } from '../state/rules';
import { type CAMLayerCompareStat, CAMState, type DFMAlert, perSlot } from '../state/state';
import { onPage, REGION_DPI, regionsOf } from './feature-regions';
import { createLayerCache, readingOf } from './layer-cache';
import type { Run } from './run';

export interface StackPlan {
  sheets: Sheets;
  alerts: DFMAlert[];
}

const NO_FILE = '—';

const cachedDiff = createLayerCache<PrimitiveDiff>();

async function parseStacks(run: Run): Promise<void> {
  for (const slot of SLOTS) {
    const layers = enabledLayers(slot);
    for (const [index, layer] of layers.entries()) {
      await run.step(`Reading Rev ${slot}`, index, layers.length);
      parsed(layer, slot);
    }
  }
  pairStacks();
  parseActiveLayers();
}

function offsetOfB(): Offset {
  if (CAMState.alignmentMode === 'autoalign') {
    const shift = findBoardShift(enabledLayers('A'), enabledLayers('B'));
    return shift ? { dxIn: shift.x, dyIn: shift.y } : NO_OFFSET;
  }
  const boxes = perSlot((slot) => contentBounds(enabledLayers(slot)));
  if (CAMState.alignmentMode !== 'center' || isEmptyBox(boxes.A) || isEmptyBox(boxes.B)) return NO_OFFSET;
  const [a, b] = [boxCentre(boxes.A), boxCentre(boxes.B)];
  return { dxIn: a.x - b.x, dyIn: a.y - b.y };
}

/** The area that both revisions cover once Rev B is in its place. */
function sharedBounds(layers: SheetPage, { dxIn, dyIn }: Offset): Box {
  const bounds = emptyBox();
  const boxB = contentBounds(layers.B);
  includeBox(bounds, contentBounds(layers.A));
  if (!isEmptyBox(boxB)) includeBox(bounds, transformBox(translation(dxIn, dyIn), boxB));
  return isEmptyBox(bounds) ? CAMJobStack.computeUnifiedBoundsInches([]) : bounds;
}

const layersOf = (pairs: readonly CAMLayerPair[]): SheetPage =>
  perSlot((slot) => pairs.flatMap((pair) => pair[`layer${slot}`] ?? []));

function diffOf({ layerA, layerB }: CAMLayerPair, offsetBInches: Offset): PrimitiveDiff {
  const compareTolMils = featureToleranceMils();
  const compare = () =>
    new CAMCompare().comparePrimitives(layerA?.parsedGbr, layerB?.parsedGbr, {
      compareTolMils,
      offsetBInches,
      drillA: layerA?.parsedDrl,
      drillB: layerB?.parsedDrl,
      ipcA: layerA?.parsedIPC,
      ipcB: layerB?.parsedIPC,
    });
  const basis = [readingOf(layerA), readingOf(layerB), compareTolMils, offsetBInches];
  return layerA && layerB ? cachedDiff(layerA, basis, compare) : compare();
}

export function statOf(pair: CAMLayerPair, framing: Framing, alerts: readonly DFMAlert[] = []): CAMLayerCompareStat {
  const { pairIndex, code, label, layerA, layerB } = pair;
  const { removed, added, unchangedCount } = diffOf(pair, framing.offsets.B);
  // The added features carry Rev B's offset already.
  const toPage = (layer: CAMLayerEntry | null) => layerToPage(framing, REGION_DPI, NO_OFFSET, layer?.layerMeta.side);
  return {
    pairIndex,
    code,
    label,
    nameA: layerA?.name ?? NO_FILE,
    nameB: layerB?.name ?? NO_FILE,
    addedCount: added.length,
    removedCount: removed.length,
    unchangedCount,
    dfmCount: alerts.filter(({ page }) => page === pairIndex).length,
    regions: [
      ...regionsOf(onPage(removed, toPage(layerA), CAMState.invertPolarity), 'r', code),
      ...regionsOf(onPage(added, toPage(layerB), CAMState.invertPolarity), 'a', code),
    ],
    statedChanges: statedChanges(layerA, layerB),
    problem: describeUnreadable([layerA, layerB]) ?? describeHiddenChange(layerA, layerB),
  };
}

/** Compares the enabled layers under the present settings. Answers nothing when there are none. */
export async function planStackCompare(run: Run): Promise<StackPlan | undefined> {
  const reading = presentReading();
  await parseStacks(run);
  const { stackCompareMode, pairedLayers, mirrorX, autoMirrorBottom, runDFMOnCompare } = CAMState;
  const active = activePair();
  if (!active) return undefined;
  const pairs = stackCompareMode === 'single' ? [active] : pairedLayers;
  const offsets = { A: NO_OFFSET, B: offsetOfB() };
  const framing = {
    bounds: sharedBounds(layersOf(pairs), offsets.B),
    mirrorX,
    mirrorBottom: autoMirrorBottom,
    offsets,
  };
  const alerts = runDFMOnCompare ? await checkPairs(pairs, run) : [];
  const stats: CAMLayerCompareStat[] = [];
  for (const [index, pair] of pairs.entries()) {
    await run.step('Comparing features', index, pairs.length);
    stats.push(statOf(pair, framing, alerts));
  }
  const isComposite = stackCompareMode === 'composite';
  const pages = isComposite ? [perSlot(enabledLayers)] : pairs.map((pair) => layersOf([pair]));
  const stacks = perSlot((slot) =>
    stackOf(slot)
      .map(({ id }) => id)
      .join(),
  );
  return { sheets: { layout: isComposite ? 'composite' : 'pairs', framing, pages, stats, reading, stacks }, alerts };
}
