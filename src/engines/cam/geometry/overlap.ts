/*
 * Breaks a Gerber command into convex or polygonal patches and tells whether two patches touch.
 * Regions, flashes and moves each yield parts in their own way; the exposed ones gain a box, which
 * lets the meeting test reject distant pairs before it compares sides.
 */
import { type Box, boxesOverlap, boxOfPoints, type Point, padBox, polygonContains } from '#core/geometry';
import { translation } from '#core/matrix';
import type { GerberCommand } from '../formats/gerber/types';
import { loadedShape, penWidth, sweptArea } from './aperture-shape';
import { arcOf, flattenArc } from './arc';
import { endGaps, segmentsCross } from './distance';
import { type ShapePart, transformPart } from './shape';

/** A part of what a command covers. */
export interface Patch extends ShapePart {
  /**
   * Already padded by the radius, so it bounds the grown outline and not just the corners.
   */
  box: Box;
}

function partsOf(command: GerberCommand, chordError: number): ShapePart[] {
  if (command.op === 'REGION') return command.contours.map((points) => ({ exposure: true, points, radius: 0 }));
  if (command.op === 'FLASH') {
    return loadedShape(command).parts.map((part) => transformPart(part, translation(command.x, command.y)));
  }
  const swept = sweptArea(command);
  if (swept) return [swept];
  const arc = arcOf(command);
  const path = [
    { x: command.x1, y: command.y1 },
    ...(arc ? flattenArc(arc, chordError) : [{ x: command.x2, y: command.y2 }]),
  ];
  // Each chord becomes an obround with round ends, so neighbours join without a notch; an arc
  // flattened into 8 chords gives 8 parts.
  return path.slice(1).map((end, at) => ({ exposure: true, points: [path[at], end], radius: penWidth(command) / 2 }));
}

export const patchOf = (points: Point[], radius = 0): Patch => ({
  exposure: true,
  points,
  radius,
  box: padBox(boxOfPoints(points), radius),
});

/** Cut-outs of an aperture count as covered. */
export const exposedParts = (command: GerberCommand, chordError: number): ShapePart[] =>
  partsOf(command, chordError).filter(({ exposure, points }) => exposure && points.length > 0);

/**
 * Parts without points are gone by here, so `patchesMeet` can read the first corner.
 */
export const patchesOf = (command: GerberCommand, chordError: number): Patch[] =>
  exposedParts(command, chordError).map(({ points, radius }) => patchOf(points, radius));

/**
 * A lone corner yields a side from itself to itself, so discs go through the same test.
 */
function sidesNear({ points, radius }: Patch, box: Box): [Point, Point][] {
  const reach = padBox(box, radius);
  return points
    .map((corner, at): [Point, Point] => [corner, points[(at + 1) % points.length]])
    .filter((side) => boxesOverlap(boxOfPoints(side), reach));
}

export function patchesMeet(a: Patch, b: Patch): boolean {
  if (!boxesOverlap(a.box, b.box)) return false;
  // One corner is enough: a patch that is only partly inside the other also has sides that cross
  // or touch.
  if (polygonContains(a.points, b.points[0]) || polygonContains(b.points, a.points[0])) return true;
  const sidesOfB = sidesNear(b, a.box);
  return sidesNear(a, b.box).some((side) =>
    sidesOfB.some(
      (other) =>
        segmentsCross(...side, ...other) ||
        endGaps(...side, ...other).some(({ length }) => length <= a.radius + b.radius),
    ),
  );
}
