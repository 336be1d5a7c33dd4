/** Compares the two revisions of one layer, feature by feature. */

import { lazy } from '#core/lazy';
import { SLOTS, type Slot } from '#core/slots';
import {
  CAMCompare,
  type CAMLayerEntry,
  type CAMLayerPair,
  joinHoles,
  type PrimitiveDiff,
  statedChanges,
} from '#engines/cam';
import { type Framing, layerToPage, NO_OFFSET, type Offset } from '../sheets/sheets';
import { layersIn } from '../state/layers';
import { describeHiddenChange } from '../state/passed-over';
import { describeUnreadable } from '../state/readability';
import { featureToleranceMils } from '../state/rules';
import { type CAMLayerCompareStat, CAMState, perSlot } from '../state/state';
import { onPage, REGION_DPI, regionsOf } from './feature-regions';
import { createLayerCache, readingOf } from './layer-cache';
import { netWords } from './net-words';

/**
 * A side without files joins to an empty string, so the dash stands in for it. Two files read as
 * "nonplated.drl + plated.drl".
 */
const namesOf = (layers: readonly CAMLayerEntry[]): string => layers.map(({ name }) => name).join(' + ') || '—';

/**
 * Shared by all calls in this module and keyed by Rev A's layer object. It holds one result per
 * layer, so another offset or tolerance replaces the last.
 */
const cachedDiff = createLayerCache<PrimitiveDiff>();

/** The parses are taken at once: the files may have been read in another way by the time that the result is wanted. */
function diffOf(pair: CAMLayerPair, offsetBInches: Offset): () => PrimitiveDiff {
  const { layerA, layerB } = pair;
  const layers = perSlot((slot) => layersIn(pair, slot));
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
  // Whatever can change the result must be in here, because the cache compares this basis alone,
  // as JSON. An input left out would bring back a stale diff.
  const basis = [SLOTS.map((slot) => layers[slot].map(readingOf)), options.compareTolMils, offsetBInches];
  const compare = () => new CAMCompare().comparePrimitives(gerberA, gerberB, options);
  // With one side missing the comparison bypasses the cache, which needs Rev A's layer as its key.
  return lazy(() => (layerA && layerB ? cachedDiff(layerA, basis, compare) : compare()));
}

/** The features are compared when the first of their differences or counts is asked for. */
export function compareLayer(pair: CAMLayerPair, framing: Framing): CAMLayerCompareStat {
  const { pairIndex, code, label, side, layerA, layerB } = pair;
  const { A, B } = perSlot((slot) => layersIn(pair, slot));
  // Stated changes are told for two files at most. Two drill files merged into one make three, and
  // get an empty list.
  const isOneToOne = A.length + B.length <= 2;
  const { invertPolarity } = CAMState;
  const diff = diffOf(pair, framing.offsets.B);
  // Read now, along with the parses, so that the net words rest on the same tolerance as the diff
  // however late they are asked for.
  const [ipcA, ipcB, tolerance] = [layerA?.parsedIPC, layerB?.parsedIPC, featureToleranceMils()];
  const roles = [layerA, layerB].map((layer) => layer?.layerMeta.pairKey);
  const regions = lazy(() => {
    const { removed, added } = diff();
    // The added features carry Rev B's offset already.
    const toPage = layerToPage(framing, REGION_DPI, NO_OFFSET, side === 'bottom');
    const wordsFor = ipcA && ipcB ? netWords(ipcA, ipcB, framing.offsets.B, tolerance) : undefined;
    // Sorting makes the role the same whichever revision is called A. It enters each fingerprint,
    // which keeps the same change apart on layers of different roles.
    const look = { isNegative: invertPolarity, wordsFor, role: roles.sort().join() };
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
    // Reading a getter runs the comparison, and so does spreading this object.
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
