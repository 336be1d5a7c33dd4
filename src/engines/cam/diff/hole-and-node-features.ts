import type { Point } from '#core/geometry';
import type { DrillHit, DrillSlot } from '../formats/excellon/types';
import type { IPCTestRecord } from '../formats/netlist/records';
import { squareAround } from '../geometry/box-index';
import { extentOf, type FeatureKind, isWithin, sameCentre, sameEndsEitherWay, strokeExtent } from './frame';
import type { Extent, HitPrimitive, NodePrimitive, SlotPrimitive } from './primitives';

const SMALLEST_NODE_INCHES = 0.02;

const discExtent = (centre: Point, diameter: number): Extent =>
  extentOf(squareAround(centre.x, centre.y, diameter / 2), diameter / 2, centre);

export const hitFeatures: FeatureKind<DrillHit, HitPrimitive> = {
  writeKey({ x, y, diameter }, frame) {
    frame.keyPoint(x, y);
    frame.keySize(diameter);
  },
  toPrimitive({ x, y, diameter }, frame) {
    const dIn = frame.size(diameter);
    return { kind: 'DRILL_HIT', dIn, ...discExtent(frame.point(x, y), dIn) };
  },
  isSameWithin: (a, b, tolerance) => sameCentre(a, b, tolerance) && isWithin(tolerance, a.dIn - b.dIn),
};

export const slotFeatures: FeatureKind<DrillSlot, SlotPrimitive> = {
  writeKey(slot, frame) {
    frame.keyEnds(slot);
    frame.keySize(slot.diameter);
  },
  toPrimitive(slot, frame) {
    const ends = frame.ends(slot);
    const dIn = frame.size(slot.diameter);
    return { kind: 'DRILL_SLOT', dIn, ...ends, ...strokeExtent(ends, dIn) };
  },
  isSameWithin: (a, b, tolerance) => sameEndsEitherWay(a, b, tolerance) && isWithin(tolerance, a.dIn - b.dIn),
};

export const nodeFeatures: FeatureKind<IPCTestRecord, NodePrimitive> = {
  writeKey({ net, refDes, pin, xIn, yIn }, frame) {
    for (const name of [net, refDes, pin]) frame.keys.add(frame.keys.word(name));
    frame.keyPoint(xIn, yIn);
  },
  toPrimitive({ net, refDes, pin, xIn, yIn, holeDiaIn }, frame) {
    const extent = discExtent(frame.point(xIn, yIn), Math.max(holeDiaIn, SMALLEST_NODE_INCHES));
    return { kind: 'IPC_NODE', net, refDes, pin, ...extent };
  },
  isSameWithin: (a, b, tolerance) =>
    a.net === b.net && a.refDes === b.refDes && a.pin === b.pin && sameCentre(a, b, tolerance),
};
