/** The comparison of the two stacks, as far as it goes without a page: which layers, and where they lie. */

import { type Box, boxCentre, emptyBox, includeBox, isEmptyBox } from '#core/geometry';
import { lazy } from '#core/lazy';
import { transformBox, translation } from '#core/matrix';
import { SLOTS } from '#core/slots';
import { CAMJobStack, type CAMLayerPair, contentBounds, findBoardShift, outlineBounds } from '#engines/cam';
import type { SheetPage } from '../sheets/page-order';
import { bottomLayersOf, NO_OFFSET, type Offset, type Sheets } from '../sheets/sheets';
import { activePair, enabledLayers, layersIn, stackOf } from '../state/layers';
import { parsed } from '../state/parsing';
import { presentReading } from '../state/reading';
import { type CAMLayerCompareStat, CAMState, perSlot } from '../state/state';
import { compareLayer } from './compare-layer';
import type { Run } from './run';

/**
 * `pairs` are the pairs that were compared, and `sheets.stats` holds one entry for each in the
 * same order. The number of pages can differ, because a composite has a single page for all of
 * them.
 */
export interface StackPlan {
  sheets: Sheets;
  pairs: CAMLayerPair[];
}

/**
 * The results of `parsed` are not collected here. Waiting for `run.step` before each layer is what
 * lets a called-off run stop between two files, and the progress starts again at zero for the
 * second revision.
 */
async function parseStacks(run: Run): Promise<void> {
  for (const slot of SLOTS) {
    const layers = enabledLayers(slot);
    for (const [index, layer] of layers.entries()) {
      await run.step(`Reading Rev ${slot}`, index, layers.length);
      parsed(layer, slot);
    }
  }
}

/**
 * The distance in inches by which Rev B has to move to lie on Rev A. With centres at (3, 2) for A
 * and (1, 2) for B, the centre mode answers dxIn 2 and dyIn 0.
 */
function offsetOfB(): Offset {
  if (CAMState.alignmentMode === 'autoalign') {
    const shift = findBoardShift(enabledLayers('A'), enabledLayers('B'));
    return shift ? { dxIn: shift.x, dyIn: shift.y } : NO_OFFSET;
  }
  if (CAMState.alignmentMode !== 'center') return NO_OFFSET;
  const outlines = SLOTS.flatMap((slot) => outlineBounds(enabledLayers(slot)) ?? []);
  // Outlines count only if both revisions have one. With a single outline both sides fall back to
  // their content, so that like is measured against like.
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

/** Whether most features found no partner where the files put them, though Auto-Align knows where they would. */
function lieApart(stats: readonly CAMLayerCompareStat[], { A, B }: SheetPage): boolean {
  // A feature that merely moved shows up once as added and once as removed, so the smaller count
  // bounds the possible moves. With 10 unchanged, 40 added and 45 removed the balance is -30; a
  // layer that only gained features never falls below zero.
  const balance = ({ unchangedCount, addedCount, removedCount }: CAMLayerCompareStat) =>
    unchangedCount - Math.min(addedCount, removedCount);
  return stats.reduce((sum, stat) => sum + balance(stat), 0) < 0 && findBoardShift(A, B) !== undefined;
}

/** Compares the enabled layers under the present settings. Answers nothing when there are none. */
export async function planStackCompare(run: Run): Promise<StackPlan | undefined> {
  const reading = presentReading();
  await parseStacks(run);
  // Read after the parsing, because drill layers are paired by what their parse has found.
  const { stackCompareMode, pairedLayers, mirrorX, autoMirrorBottom, alignmentMode } = CAMState;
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
  const stats = pairs.map((pair) => compareLayer(pair, framing));
  const layers = perSlot(enabledLayers);
  // Worked out on the first call and not here. It needs the parses, so that call has to come
  // before they are dropped.
  const boardsLieApart = lazy(() => alignmentMode !== 'autoalign' && lieApart(stats, layers));
  const isComposite = stackCompareMode === 'composite';
  const pages = isComposite ? [layers] : pairs.map((pair) => layersOf([pair]));
  // Ids in stack order, disabled layers included, such as "3,7" for two layers.
  const stacks = perSlot((slot) =>
    stackOf(slot)
      .map(({ id }) => id)
      .join(),
  );
  const layout = isComposite ? 'composite' : 'pairs';
  return { sheets: { layout, framing, pages, stats, boardsLieApart, reading, stacks }, pairs };
}
