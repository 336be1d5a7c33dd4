/*
 * Tells the comparison how to key, record and match drill hits, slots and netlist nodes. joinHoles
 * first brings the holes of several files into one list, which then passes through the same steps
 * as that of a single file. None of the three sets has a traceTest or reordered, so an unmatched
 * item is always reported, whether or not it would show, and order does not count.
 */
import type { Point } from '#core/geometry';
import { squareAround } from '#core/geometry';
import type { DrillHit, DrillLayer, DrillSlot } from '../formats/excellon/types';
import { type IPCTestRecord, nodeDiameter } from '../formats/netlist/records';
import { extentOf, type FeatureKind, isWithin, sameCentre, sameEndsEitherWay, strokeExtent } from './frame';
import type { Extent, HitPrimitive, NodePrimitive, SlotPrimitive } from './primitives';

export type Holes = Pick<DrillLayer, 'hits' | 'slots' | 'toInches'>;

/** The holes of several files, which may be in several units, as those of one in inches. */
export function joinHoles(files: readonly Holes[]): Holes {
  // A lone file is handed back as it is, in its own units. No files at all give empty lists.
  if (files.length === 1) return files[0];
  return {
    hits: files.flatMap((file) =>
      file.hits.map((hit) => ({
        ...hit,
        x: file.toInches(hit.x),
        y: file.toInches(hit.y),
        diameter: file.toInches(hit.diameter),
      })),
    ),
    slots: files.flatMap((file) =>
      file.slots.map((slot) => ({
        ...slot,
        x1: file.toInches(slot.x1),
        y1: file.toInches(slot.y1),
        x2: file.toInches(slot.x2),
        y2: file.toInches(slot.y2),
        diameter: file.toInches(slot.diameter),
      })),
    ),
    // The values are inches by now and must not be converted again: a hit at 25.4 mm has become 1
    // and stays 1.
    toInches: (value) => value,
  };
}

const discExtent = (centre: Point, diameter: number): Extent =>
  extentOf(squareAround(centre.x, centre.y, diameter / 2), diameter / 2, centre);

/**
 * Unknown gets a value of its own, so a silent file's hole misses a plated twin by key. The second
 * pass pairs them through sameHole, where undefined and true both resolve to true; true and false
 * stay apart.
 */
const platingKey = (plated?: boolean): number => (plated === undefined ? -1 : Number(plated));

/** A file that is silent on plating contradicts none. */
const sameHole = (a: HitPrimitive | SlotPrimitive, b: HitPrimitive | SlotPrimitive, tolerance: number): boolean =>
  isWithin(tolerance, a.dIn - b.dIn) && (a.plated ?? b.plated) === (b.plated ?? a.plated);

export const hitFeatures: FeatureKind<DrillHit, HitPrimitive> = {
  writeKey({ x, y, diameter, plated }, frame) {
    frame.keyPoint(x, y);
    frame.keySize(diameter);
    frame.keys.add(platingKey(plated));
  },
  toPrimitive({ x, y, diameter, plated }, frame) {
    const dIn = frame.size(diameter);
    return { kind: 'DRILL_HIT', dIn, plated, ...discExtent(frame.point(x, y), dIn) };
  },
  isSameWithin: (a, b, tolerance) => sameCentre(a, b, tolerance) && sameHole(a, b, tolerance),
};

export const slotFeatures: FeatureKind<DrillSlot, SlotPrimitive> = {
  writeKey(slot, frame) {
    // A slot routed from the other end gets the same key.
    frame.keyEnds(slot);
    frame.keySize(slot.diameter);
    frame.keys.add(platingKey(slot.plated));
  },
  toPrimitive(slot, frame) {
    const ends = frame.ends(slot);
    const dIn = frame.size(slot.diameter);
    return { kind: 'DRILL_SLOT', dIn, plated: slot.plated, ...ends, ...strokeExtent(ends, dIn) };
  },
  isSameWithin: (a, b, tolerance) => sameEndsEitherWay(a, b, tolerance) && sameHole(a, b, tolerance),
};

export const nodeFeatures: FeatureKind<IPCTestRecord, NodePrimitive> = {
  writeKey({ net, refDes, pin, xIn, yIn, holeDiaIn, plated }, frame) {
    // Names enter the key as numbers, one per distinct text, so a renamed net, part or pin makes
    // another node even in the same place.
    for (const name of [net, refDes, pin]) frame.keys.add(frame.keys.word(name));
    frame.keyPoint(xIn, yIn);
    frame.keySize(holeDiaIn);
    frame.keys.add(platingKey(plated));
  },
  toPrimitive(record, frame) {
    const { net, refDes, pin, holeDiaIn, plated } = record;
    // The disc takes its size from nodeDiameter, while nodes are compared by the diameter of their
    // hole.
    const extent = discExtent(frame.point(record.xIn, record.yIn), nodeDiameter(record));
    return { kind: 'IPC_NODE', net, refDes, pin, holeIn: holeDiaIn, plated, ...extent };
  },
  isSameWithin: (a, b, tolerance) =>
    a.net === b.net &&
    a.refDes === b.refDes &&
    a.pin === b.pin &&
    a.plated === b.plated &&
    isWithin(tolerance, a.holeIn - b.holeIn) &&
    sameCentre(a, b, tolerance),
};
