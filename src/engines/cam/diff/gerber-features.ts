/*
 * Tells the comparison how to key, record and match Gerber commands. There is one set of rules
 * each for flashes, draws and regions, and gerberFeatures picks the set by the command's op or the
 * record's kind. Keys come first and pair most of what is equal to the step; records are built for
 * the commands left over, and isSameWithin then pairs those that rounding had split. Visibility
 * and paint order are handled on the combined set alone, because features of different kinds can
 * cover one another.
 */
import type { DrawCommand, FlashCommand, GerberCommand, RegionCommand } from '../formats/gerber/types';
import { commandBox, isRound } from '../geometry/aperture-shape';
import { isSameOutline } from '../geometry/same-outline';
import { apertureWidth, formOf, sameForm } from './aperture-form';
import {
  extentOf,
  type FeatureKind,
  halfDiagonal,
  isWithin,
  sameCentre,
  sameEnds,
  sameEndsEitherWay,
  strokeExtent,
} from './frame';
import { reorderedFeatures } from './paint-order';
import type { DrawPrimitive, Extent, FlashPrimitive, GerberPrimitive, RegionPrimitive } from './primitives';
import { traceTest } from './trace';

/** The first number of a key, which keeps the kinds apart. */
const TAG = { flash: 0, region: 1, G01: 2, G02: 3, G03: 4 };
/**
 * Stands in the place of a form's word; KeyTable numbers its words from 0, so -1 is none of them.
 * The width that follows tells round pens apart.
 */
const ROUND_PEN = -1;
const LEAST_ARC_OFFSET = 1e-7;
/** In tolerances: an arc's start, centre, radius and width may each be one off. */
const ARC_BOX_SLACK = 4;
/**
 * A floor in inches for the radius of a tiny region; its box keeps its true size.
 */
const LEAST_REGION_RADIUS = 0.008;

const hasArcOffset = (i: number, j: number): boolean => Math.max(Math.abs(i), Math.abs(j)) > LEAST_ARC_OFFSET;
/**
 * A G02 or G03 whose offsets are both next to nothing is keyed like a straight stroke, though its
 * mode stays in the key.
 */
const isArc = ({ mode, i, j }: DrawCommand): boolean => mode !== 'G01' && hasArcOffset(i, j);

/** The same numbers give a dot or a whole circle, a short arc or a long one, depending on the quadrant mode. */
const sameSweep = (a: Extent, b: Extent, tolerance: number): boolean =>
  isWithin(ARC_BOX_SLACK * tolerance, a.xIn - b.xIn, a.yIn - b.yIn) &&
  isWithin(ARC_BOX_SLACK * tolerance, a.rIn - b.rIn);

const flashes: FeatureKind<FlashCommand, FlashPrimitive> = {
  writeKey(flash, frame) {
    frame.keys.add(TAG.flash);
    frame.keys.add(formOf(flash, frame).word);
    frame.keyPoint(flash.x, flash.y);
  },
  toPrimitive(flash, frame) {
    const { form } = formOf(flash, frame);
    // Half the longer side, not half the diagonal: a form of 0.06 by 0.02 gives 0.03.
    const radius = Math.max(form.wIn, form.hIn) / 2;
    const extent = extentOf(frame.box(commandBox(flash)), radius, frame.point(flash.x, flash.y));
    return { kind: 'FLASH', polarity: flash.polarity, ...form, ...extent };
  },
  isSameWithin: (a, b, tolerance) => sameCentre(a, b, tolerance) && sameForm(a, b, tolerance),
};

const draws: FeatureKind<DrawCommand, DrawPrimitive> = {
  writeKey(draw, frame) {
    frame.keys.add(TAG[draw.mode]);
    frame.keys.add(isRound(draw.apertureDef) ? ROUND_PEN : formOf(draw, frame).word);
    frame.keySize(apertureWidth(draw));
    // A straight stroke looks the same from either end. An arc does not: with its ends swapped,
    // the same mode sweeps another way, so its points are keyed in order.
    if (!isArc(draw)) {
      frame.keyEnds(draw);
      return;
    }
    frame.keyPoint(draw.x1, draw.y1);
    frame.keyPoint(draw.x2, draw.y2);
    // The offsets are distances, not positions, so the shift of the frame must not be added to
    // them.
    frame.keySize(draw.i);
    frame.keySize(draw.j);
    frame.keys.add(Number(draw.quadrant === 'SINGLE'));
  },
  toPrimitive(draw, frame) {
    const { mode, polarity } = draw;
    const ends = frame.ends(draw);
    const wIn = frame.size(apertureWidth(draw));
    const pen = isRound(draw.apertureDef) ? undefined : formOf(draw, frame).form;
    const box = isArc(draw) || pen ? frame.box(commandBox(draw)) : undefined;
    const extent = box ? extentOf(box, halfDiagonal(box)) : strokeExtent(ends, wIn);
    const iIn = mode === 'G01' ? 0 : frame.size(draw.i);
    const jIn = mode === 'G01' ? 0 : frame.size(draw.j);
    return { kind: 'DRAW', mode, polarity, iIn, jIn, wIn, pen, ...ends, ...extent };
  },
  isSameWithin(a, b, tolerance) {
    // If just one of the two has a pen, the plain comparison is false; if neither has, it is true.
    const samePen = a.pen && b.pen ? sameForm(a.pen, b.pen, tolerance) : a.pen === b.pen;
    if (a.mode !== b.mode || !samePen || !isWithin(tolerance, a.wIn - b.wIn)) return false;
    if (!hasArcOffset(a.iIn, a.jIn) && !hasArcOffset(b.iIn, b.jIn)) return sameEndsEitherWay(a, b, tolerance);
    return sameEnds(a, b, tolerance) && isWithin(tolerance, a.iIn - b.iIn, a.jIn - b.jIn) && sameSweep(a, b, tolerance);
  },
};

const regions: FeatureKind<RegionCommand, RegionPrimitive> = {
  writeKey({ contours }, frame) {
    frame.keys.add(TAG.region);
    for (const contour of contours) {
      // The length marks where a contour ends: without it, one contour of eight points and two of
      // four could share a key.
      frame.keys.add(contour.length);
      for (const { x, y } of contour) frame.keyPoint(x, y);
    }
  },
  toPrimitive(region, frame) {
    const box = frame.box(commandBox(region));
    const contours = region.contours.map((contour) => contour.map(({ x, y }) => frame.point(x, y)));
    const extent = extentOf(box, Math.max(LEAST_REGION_RADIUS, halfDiagonal(box)));
    return { kind: 'REGION', polarity: region.polarity, contours, ...extent };
  },
  isSameWithin: (a, b, tolerance) =>
    a.contours.length === b.contours.length &&
    a.contours.every((contour, index) => isSameOutline(contour, b.contours[index], tolerance)),
};

export const gerberFeatures: FeatureKind<GerberCommand, GerberPrimitive> = {
  writeKey(command, frame) {
    // Keeps dark and clear twins from being paired by key, as isSameWithin does for records.
    frame.keys.add(Number(command.polarity === 'CLEAR'));
    if (command.op === 'DRAW') draws.writeKey(command, frame);
    else if (command.op === 'FLASH') flashes.writeKey(command, frame);
    else regions.writeKey(command, frame);
  },
  toPrimitive(command, frame) {
    if (command.op === 'DRAW') return draws.toPrimitive(command, frame);
    return command.op === 'FLASH' ? flashes.toPrimitive(command, frame) : regions.toPrimitive(command, frame);
  },
  isSameWithin(a, b, tolerance) {
    if (a.polarity !== b.polarity) return false;
    if (a.kind === 'DRAW') return b.kind === a.kind && draws.isSameWithin(a, b, tolerance);
    if (a.kind === 'FLASH') return b.kind === a.kind && flashes.isSameWithin(a, b, tolerance);
    return b.kind === a.kind && regions.isSameWithin(a, b, tolerance);
  },
  traceTest,
  reordered: reorderedFeatures,
};
