import type { Point } from '#core/geometry';
import { squareAround } from '#core/geometry';
import { MILS_PER_INCH } from '#core/numbers';
import type { GerberLayer } from '../formats/gerber/types';
import type { Netlist } from '../formats/netlist/records';
import type { InFileUnits } from '../geometry/bounds';
import { indexBoxes } from '../geometry/box-index';
import { ORIGIN } from '../geometry/shape';
import {
  type FeatureKind,
  Frame,
  type Partners,
  type Plotted,
  sameCentre,
  sameEndsEitherWay,
  type TraceTest,
} from './frame';
import { gerberFeatures } from './gerber-features';
import { type Holes, hitFeatures, nodeFeatures, slotFeatures } from './hole-and-node-features';
import { KeyHash, KeyTable } from './key-table';
import type { CAMPrimitive, ChangedPrimitive, PrimitiveDiff } from './primitives';

export interface PrimitiveCompareOptions {
  compareTolMils?: number;
  /** Added to every position of Rev B. */
  offsetBInches?: { dxIn?: number; dyIn?: number };
  drillA?: Holes | null;
  drillB?: Holes | null;
  ipcA?: Netlist | null;
  ipcB?: Netlist | null;
}

interface Side<Item> {
  items?: readonly Item[];
  /** Inches when missing. */
  file?: InFileUnits | null;
}

const DEFAULT_TOLERANCE_MILS = 0.25;
const FINEST_STEP_INCHES = 0.00005;
/** The second pass allows a little more than a step, so that a move of exactly one step is not left to rounding. */
const SECOND_PASS_SLACK = 1.05;
/** With more on both sides the boards lie apart, and it is chance what covers what. */
const MOST_CHANGES = 10_000;
const INCHES: InFileUnits = { toInches: (value) => value };

function extractSigs<Item>(kind: FeatureKind<Item, unknown>, items: readonly Item[], frame: Frame): Int32Array {
  const keys = new Int32Array(items.length);
  for (let index = 0; index < items.length; index++) {
    kind.writeKey(items[index], frame);
    keys[index] = frame.keys.finish();
  }
  return keys;
}

/** The positions of the keys that the other side has too few of: the later of each, grouped by first appearance. */
function surplus(own: Int32Array, other: Int32Array, keyCount: number): number[] {
  const partners = new Int32Array(keyCount);
  const firstSeen = new Int32Array(keyCount);
  for (let index = 0; index < other.length; index++) partners[other[index]]++;
  for (let index = own.length - 1; index >= 0; index--) firstSeen[own[index]] = index;
  const left: number[] = [];
  for (let index = 0; index < own.length; index++) if (--partners[own[index]] < 0) left.push(index);
  return left.sort((a, b) => firstSeen[own[a]] - firstSeen[own[b]]);
}

/** A point that lies within the tolerance for any two features that match. */
function anchorOf(primitive: CAMPrimitive): Point {
  if (primitive.kind !== 'DRAW') return { x: primitive.xIn, y: primitive.yIn };
  return { x: (primitive.x1In + primitive.x2In) / 2, y: (primitive.y1In + primitive.y2In) / 2 };
}

/**
 * Features that fall either side of a rounding boundary get different keys; this pass gives them their partners. Answers
 * for each added feature the position of its partner among the removed, or -1.
 */
function nearMatches<Primitive extends CAMPrimitive>(
  removed: Primitive[],
  added: Primitive[],
  isSamePrimWithinTol: FeatureKind<never, Primitive>['isSameWithin'],
  tolerance: number,
): number[] {
  const around = (primitive: Primitive, reach = 0) => {
    const { x, y } = anchorOf(primitive);
    return squareAround(x, y, reach);
  };
  const search = indexBoxes(removed, around);
  const taken = new Uint8Array(removed.length);
  return added.map((candidate) => {
    const partner = search(around(candidate, 2 * tolerance)).find(
      (index) => !taken[index] && isSamePrimWithinTol(removed[index], candidate, tolerance),
    );
    if (partner !== undefined) taken[partner] = 1;
    return partner ?? -1;
  });
}

/** Perhaps of another size or shape. */
function isInPlace(a: CAMPrimitive, b: CAMPrimitive, tolerance: number): boolean {
  if (a.kind === 'DRAW') return b.kind === a.kind && sameEndsEitherWay(a, b, tolerance);
  return a.kind === b.kind && sameCentre(a, b, tolerance);
}

/**
 * Leaves out what does not show. Where a feature was changed in its place, both states stay when either shows: a pad that has
 * shrunk is no missing one. Sizes may differ by the tolerance, so each side of such a pad by half.
 */
function noticeable<Primitive extends CAMPrimitive>(
  lost: Primitive[],
  gained: Primitive[],
  showsInA: TraceTest,
  showsInB: TraceTest,
  tolerance: number,
): [removed: Primitive[], added: Primitive[]] {
  const former = nearMatches(lost, gained, isInPlace, tolerance);
  const changes = new Map<number, boolean>();
  for (const [at, before] of former.entries()) {
    if (before < 0) continue;
    const shows = showsInA(before, tolerance / 2) || showsInB(at, tolerance / 2);
    changes.set(before, shows);
  }
  return [
    lost.filter((_, at) => changes.get(at) ?? showsInA(at, tolerance)),
    gained.filter((_, at) => changes.get(former[at]) ?? showsInB(at, tolerance)),
  ];
}

/** Items of equal keys are paired in their order. */
function partnersByKey(keysA: Int32Array, keysB: Int32Array, keyCount: number): Partners {
  const firstFree = new Int32Array(keyCount).fill(-1);
  const nextEqual = new Int32Array(keysA.length);
  for (let index = keysA.length - 1; index >= 0; index--) {
    nextEqual[index] = firstFree[keysA[index]];
    firstFree[keysA[index]] = index;
  }
  return keysB.map((key) => {
    const partner = firstFree[key];
    if (partner >= 0) firstFree[key] = nextEqual[partner];
    return partner;
  });
}

/** The numbers of its own file give a feature its fingerprint, so that neither an alignment nor a tolerance alters it. */
function featuresAt<Item, Primitive extends CAMPrimitive>(
  kind: FeatureKind<Item, Primitive>,
  { items, frame }: Plotted<Item>,
  file: InFileUnits,
) {
  const ownFrame = new Frame(file, ORIGIN, FINEST_STEP_INCHES, new KeyHash());
  return (positions: readonly number[]) =>
    positions.map((at) => {
      kind.writeKey(items[at], ownFrame);
      return Object.assign(kind.toPrimitive(items[at], frame), { fingerprint: ownFrame.keys.finish() });
    });
}

function diffFeatures<Item, Primitive extends CAMPrimitive>(
  kind: FeatureKind<Item, Primitive>,
  { items: itemsA = [], file: fileA }: Side<Item>,
  { items: itemsB = [], file: fileB }: Side<Item>,
  { compareTolMils = DEFAULT_TOLERANCE_MILS, offsetBInches }: PrimitiveCompareOptions,
) {
  const step = Math.max(FINEST_STEP_INCHES, compareTolMils / MILS_PER_INCH);
  const table = new KeyTable(itemsA.length + itemsB.length);
  const frameA = new Frame(fileA ?? INCHES, ORIGIN, step, table);
  const frameB = new Frame(fileB ?? INCHES, { x: offsetBInches?.dxIn ?? 0, y: offsetBInches?.dyIn ?? 0 }, step, table);
  const keysA = extractSigs(kind, itemsA, frameA);
  const keysB = extractSigs(kind, itemsB, frameB);
  const [plottedA, plottedB] = [
    { items: itemsA, frame: frameA },
    { items: itemsB, frame: frameB },
  ];
  const featuresA = featuresAt(kind, plottedA, fileA ?? INCHES);
  const featuresB = featuresAt(kind, plottedB, fileB ?? INCHES);
  const [leftA, leftB] = [surplus(keysA, keysB, table.size), surplus(keysB, keysA, table.size)];
  const [restA, restB] = [featuresA(leftA), featuresB(leftB)];
  const near = nearMatches(restA, restB, kind.isSameWithin, step * SECOND_PASS_SLACK);
  const taken = new Set(near);
  const isLost = (_: unknown, at: number): boolean => !taken.has(at);
  const isGained = (_: unknown, at: number): boolean => near[at] < 0;
  const [lost, gained] = [restA.filter(isLost), restB.filter(isGained)];
  let [removed, added] = [lost, gained];
  if (kind.traceTest && Math.min(lost.length, gained.length) <= MOST_CHANGES) {
    const [positionsA, positionsB] = [leftA.filter(isLost), leftB.filter(isGained)];
    const showsInA = kind.traceTest(plottedA, plottedB);
    const showsInB = kind.traceTest(plottedB, plottedA);
    [removed, added] = noticeable(
      lost,
      gained,
      (at, tolerance) => showsInA(positionsA[at], tolerance),
      (at, tolerance) => showsInB(positionsB[at], tolerance),
      step,
    );
  }

  let partners: Partners | undefined;
  const findPartners = (): Partners => {
    if (partners) return partners;
    partners = partnersByKey(keysA, keysB, table.size);
    for (const [at, partner] of near.entries()) if (partner >= 0) partners[leftB[at]] = leftA[partner];
    return partners;
  };
  const reordered = kind.reordered?.(itemsB, findPartners, frameB) ?? [];
  return {
    removed: [...removed, ...featuresA(reordered.map((index) => findPartners()[index]))],
    added: [...added, ...featuresB(reordered)],
    unchangedCount: itemsA.length - lost.length - reordered.length,
  };
}

/** Compares two revisions of a layer feature by feature, in inches. Gerber features come first, then holes and nodes. */
export function comparePrimitives(
  camA?: GerberLayer | null,
  camB?: GerberLayer | null,
  options: PrimitiveCompareOptions = {},
): PrimitiveDiff {
  const { drillA, drillB, ipcA, ipcB } = options;
  const diffs = [
    diffFeatures(gerberFeatures, { items: camA?.commands, file: camA }, { items: camB?.commands, file: camB }, options),
    diffFeatures(hitFeatures, { items: drillA?.hits, file: drillA }, { items: drillB?.hits, file: drillB }, options),
    diffFeatures(slotFeatures, { items: drillA?.slots, file: drillA }, { items: drillB?.slots, file: drillB }, options),
    diffFeatures(nodeFeatures, { items: ipcA?.records }, { items: ipcB?.records }, options),
  ];
  const added = diffs.flatMap((diff): ChangedPrimitive[] => diff.added);
  const removed = diffs.flatMap((diff): ChangedPrimitive[] => diff.removed);
  const unchangedCount = diffs.reduce((sum, diff) => sum + diff.unchangedCount, 0);
  return { added, removed, unchangedCount, totalDiffs: added.length + removed.length };
}
