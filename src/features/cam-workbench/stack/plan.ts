/** The comparison of the two stacks, as far as it goes without a page: frame, features, rules. */

import { type Box, boxCentre, emptyBox, includeBox, isEmptyBox } from '#core/geometry';
import { transformBox, translation } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import {
  CAMCompare,
  CAMJobStack,
  type CAMLayerEntry,
  type CAMLayerPair,
  contentBounds,
  findBoardShift,
  joinHoles,
  outlineBounds,
  type PrimitiveDiff,
  statedChanges,
} from '#engines/cam';
import { lazy } from '#ui/mount';
import type { SheetPage } from '../sheets/page-order';
import { bottomLayersOf, type Framing, layerToPage, NO_OFFSET, type Offset, type Sheets } from '../sheets/sheets';
import { activePair, enabledLayers, layersIn, stackOf } from '../state/layers';
import { parsed } from '../state/parsing';
import { describeHiddenChange } from '../state/passed-over';
import { describeUnreadable } from '../state/readability';
import { presentReading } from '../state/reading';
import { featureToleranceMils } from '../state/rules';
import { type CAMLayerCompareStat, CAMState, perSlot } from '../state/state';
import { onPage, REGION_DPI, regionsOf } from './feature-regions';
import { createLayerCache, readingOf } from './layer-cache';
import { netWords } from './net-words';
import type { Run } from './run';

export interface StackPlan {
  sheets: Sheets;
  pairs: CAMLayerPair[];
}

const namesOf = (layers: readonly CAMLayerEntry[]): string => layers.map(({ name }) => name).join(' + ') || '—';

const cachedDiff = createLayerCache<PrimitiveDiff>();

async function parseStacks(run: Run): Promise<void> {
  for (const slot of SLOTS) {
    const layers = enabledLayers(slot);
    for (const [index, layer] of layers.entries()) {
      await run.step(`Reading Rev ${slot}`, index, layers.length);
      parsed(layer, slot);
    }
  }
}

function offsetOfB(): Offset {
  if (CAMState.alignmentMode === 'autoalign') {
    const shift = findBoardShift(enabledLayers('A'), enabledLayers('B'));
    return shift ? { dxIn: shift.x, dyIn: shift.y } : NO_OFFSET;
  }
  if (CAMState.alignmentMode !== 'center') return NO_OFFSET;
  const outlines = SLOTS.flatMap((slot) => outlineBounds(enabledLayers(slot)) ?? []);
  const boxes = outlines.length === 2 ? outlines : SLOTS.map((slot) => contentBounds(enabledLayers(slot)));
  if (boxes.some(isEmptyBox)) return NO_OFFSET;
  const [a, b] = boxes.map(boxCentre);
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
  perSlot((slot) => pairs.flatMap((pair) => layersIn(pair, slot)));

/** The parses are taken at once: the files may have been read in another way by the time that the result is wanted. */
function diffOf(pair: CAMLayerPair, offsetBInches: Offset): () => PrimitiveDiff {
  const { layerA, layerB } = pair;
  const layers = layersOf([pair]);
  const holesIn = (slot: Slot) => joinHoles(layers[slot].flatMap(({ parsedDrl }) => parsedDrl ?? []));
  const [gerberA, gerberB] = [layerA?.parsedGbr, layerB?.parsedGbr];
  const options = {
    compareTolMils: featureToleranceMils(),
    offsetBInches,
    drillA: holesIn('A'),
    drillB: holesIn('B'),
    ipcA: layerA?.parsedIPC,
    ipcB: layerB?.parsedIPC,
  };
  const basis = [SLOTS.map((slot) => layers[slot].map(readingOf)), options.compareTolMils, offsetBInches];
  const compare = () => new CAMCompare().comparePrimitives(gerberA, gerberB, options);
  return lazy(() => (layerA && layerB ? cachedDiff(layerA, basis, compare) : compare()));
}

/** The features are compared when the first of their differences or counts is asked for. */
export function statOf(pair: CAMLayerPair, framing: Framing): CAMLayerCompareStat {
  const { pairIndex, code, label, side, layerA, layerB } = pair;
  const { A, B } = layersOf([pair]);
  const isOneToOne = A.length + B.length <= 2;
  const { invertPolarity } = CAMState;
  const diff = diffOf(pair, framing.offsets.B);
  const [ipcA, ipcB, tolerance] = [layerA?.parsedIPC, layerB?.parsedIPC, featureToleranceMils()];
  const regions = lazy(() => {
    const { removed, added } = diff();
    // The added features carry Rev B's offset already.
    const toPage = layerToPage(framing, REGION_DPI, NO_OFFSET, side === 'bottom');
    const wordsFor = ipcA && ipcB ? netWords(ipcA, ipcB, framing.offsets.B, tolerance) : undefined;
    const look = { isNegative: invertPolarity, wordsFor };
    return [
      ...regionsOf(onPage(removed, toPage, look), 'r', code),
      ...regionsOf(onPage(added, toPage, look), 'a', code),
    ];
  });
  return {
    pairIndex,
    code,
    label,
    nameA: namesOf(A),
    nameB: namesOf(B),
    get addedCount() {
      return diff().added.length;
    },
    get removedCount() {
      return diff().removed.length;
    },
    get unchangedCount() {
      return diff().unchangedCount;
    },
    dfmCount: 0,
    get regions() {
      return regions();
    },
    statedChanges: isOneToOne ? statedChanges(layerA, layerB) : [],
    problem: describeUnreadable([...A, ...B]) ?? describeHiddenChange(A, B),
  };
}

/** Compares the enabled layers under the present settings. Answers nothing when there are none. */
export async function planStackCompare(run: Run): Promise<StackPlan | undefined> {
  const reading = presentReading();
  await parseStacks(run);
  const { stackCompareMode, pairedLayers, mirrorX, autoMirrorBottom } = CAMState;
  const active = activePair();
  if (!active) return undefined;
  const pairs = stackCompareMode === 'single' ? [active] : pairedLayers;
  const offsets = { A: NO_OFFSET, B: offsetOfB() };
  const framing = {
    bounds: sharedBounds(layersOf(pairs), offsets.B),
    mirrorX,
    mirrorBottom: autoMirrorBottom,
    bottomLayers: bottomLayersOf(pairs),
    offsets,
  };
  const stats = pairs.map((pair) => statOf(pair, framing));
  const isComposite = stackCompareMode === 'composite';
  const pages = isComposite ? [perSlot(enabledLayers)] : pairs.map((pair) => layersOf([pair]));
  const stacks = perSlot((slot) =>
    stackOf(slot)
      .map(({ id }) => id)
      .join(),
  );
  return { sheets: { layout: isComposite ? 'composite' : 'pairs', framing, pages, stats, reading, stacks }, pairs };
}
