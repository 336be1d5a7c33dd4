/*
 * Turns the primitives of an aperture macro into one shape. Each primitive becomes parts laid out
 * as if it had no rotation, which are then turned about the origin and handed to `shapeOf`, where
 * parts without area drop out. The order of primitives is kept, because a part with false exposure
 * cuts only what came before it.
 */
import { distance, type Point, toDegrees } from '#core/geometry';
import { rotation, sequence, translation } from '#core/matrix';
import type { MacroPrimitive } from '../formats/gerber/types';
import { arcAbout, flattenArc } from './arc';
import {
  disc,
  ORIGIN,
  polygon,
  rectangleCorners,
  regularCorners,
  type Shape,
  type ShapePart,
  shapeOf,
  transformPart,
} from './shape';

type Primitive<Code> = Extract<MacroPrimitive, { code: Code }>;

/** Of the outer radius; a share keeps the corner count the same in inches and millimetres. */
const THERMAL_CHORD_ERROR = 0.001;

function vectorLineCorners({ x1, y1, x2, y2, w }: Primitive<20>): Point[] {
  const length = distance({ x: x1, y: y1 }, { x: x2, y: y2 });
  // Without a length there is no direction to divide by; the empty polygon is dropped later by
  // `shapeOf`.
  if (length === 0) return [];
  // Half the width, square to the line: from (0, 0) to (10, 0) with `w` 2 this gives (0, -1), so
  // the corners run anticlockwise from (0, -1).
  const dx = ((y2 - y1) / length) * (w / 2);
  const dy = ((x1 - x2) / length) * (w / 2);
  return [
    { x: x1 + dx, y: y1 + dy },
    { x: x2 + dx, y: y2 + dy },
    { x: x2 - dx, y: y2 - dy },
    { x: x1 - dx, y: y1 - dy },
  ];
}

/** A ring less a cross: four equal pieces. */
function thermalParts({ cx, cy, outerR, innerR, gap }: Primitive<7>): ShapePart[] {
  const halfGap = gap / 2;
  const quarterBetweenGaps = (radius: number): Point[] => {
    // Where the circle leaves the gap's edge: radius 5 and gap 6 give 4, so the arc runs from (4,
    // 3) to (3, 4).
    const reach = Math.sqrt(Math.max(0, radius ** 2 - halfGap ** 2));
    // A circle that stays within the cross shrinks to the corner of the gap. If both do, `polygon`
    // removes the coinciding points and nothing is left.
    if (reach <= halfGap) return [{ x: halfGap, y: halfGap }];
    const from = { x: reach, y: halfGap };
    return [from, ...flattenArc(arcAbout(ORIGIN, from, { x: halfGap, y: reach }, false), outerR * THERMAL_CHORD_ERROR)];
  };
  // The inner arc runs backwards so that the outline closes without crossing itself.
  const piece = polygon([...quarterBetweenGaps(outerR), ...quarterBetweenGaps(innerR).reverse()]);
  return [0, 90, 180, 270].map((turn) => transformPart(piece, sequence(rotation(turn), translation(cx, cy))));
}

function unturnedParts(primitive: MacroPrimitive): ShapePart[] {
  const { exposure } = primitive;
  switch (primitive.code) {
    case 1:
      return [disc({ x: primitive.cx, y: primitive.cy }, primitive.r, exposure)];
    case 4:
      return [polygon(primitive.pts, exposure)];
    case 5:
      return [polygon(regularCorners({ x: primitive.cx, y: primitive.cy }, primitive.r, primitive.nSides), exposure)];
    case 7:
      return thermalParts(primitive);
    case 20:
      return [polygon(vectorLineCorners(primitive), exposure)];
    case 21:
      return [polygon(rectangleCorners({ x: primitive.cx, y: primitive.cy }, primitive.w, primitive.h), exposure)];
  }
}

/** A primitive turns about the macro's origin, not about its own centre. */
export const macroShape = (primitives: readonly MacroPrimitive[]): Shape =>
  shapeOf(
    primitives.flatMap((primitive) =>
      unturnedParts(primitive).map((part) => transformPart(part, rotation(toDegrees(primitive.rot)))),
    ),
  );
