/** Where a record lies once its drawing has moved on the sheet: fitted onto the page anew, or swapped while nudged. */
import { boxCentre, type Point } from '#core/geometry';
import { determinant, type Matrix, scaling, sequence, transformPoint, translation } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import type { TallyItem } from '#engines/measure';
import { onPresentFit, onSwappedSheet, onTurnedSheet, type SheetTurn } from '#features/compare';
import { shownDpi } from '../sheet';
import { boundsOf, type CompareAnnotation, movedAnnotation } from './annotation';
import { withSlotsSwapped } from './redaction';

/** A move in points of the sheet, for pixels of its raster. */
export const inPixels = (move: Matrix, dpi = shownDpi()): Matrix =>
  sequence(scaling(POINTS_PER_INCH / dpi), move, scaling(dpi / POINTS_PER_INCH));

/** A stamp keeps its size and is never mirrored, so it goes where its middle does. */
function shiftOfStamp(stamp: CompareAnnotation, move: Matrix): Matrix {
  const from = boxCentre(boundsOf(stamp));
  const to = transformPoint(move, from);
  return translation(to.x - from.x, to.y - from.y);
}

const theOtherWayRound = ([first, second, ...rest]: readonly Point[]): Point[] => [second, first, ...rest.reverse()];

function annotationMovedBy(annotation: CompareAnnotation, onSheet: Matrix): CompareAnnotation {
  const move = inPixels(onSheet, annotation.dpi);
  const moved = movedAnnotation(annotation, annotation.kind === 'stamp' ? shiftOfStamp(annotation, move) : move);
  // The sense in which a cloud's corners run says to which side its scallops bulge.
  return moved.kind === 'cloud' && determinant(move) < 0 ? { ...moved, pts: theOtherWayRound(moved.pts) } : moved;
}

const badgeMovedBy = (badge: TallyItem, move: Matrix): TallyItem => ({
  ...badge,
  ...transformPoint(inPixels(move, badge.dpi), badge),
});

export const refittedAnnotation = (annotation: CompareAnnotation): CompareAnnotation =>
  onPresentFit(annotation, annotationMovedBy);

export const refittedBadge = (badge: TallyItem): TallyItem => onPresentFit(badge, badgeMovedBy);

/** The records after the slots have changed sides. */
export const swappedAnnotation = (annotation: CompareAnnotation): CompareAnnotation =>
  withSlotsSwapped(onSwappedSheet(annotation, annotationMovedBy));

export const swappedBadge = (badge: TallyItem): TallyItem => onSwappedSheet(badge, badgeMovedBy);

/** After the sheets were turned or mirrored. */
export const turnedAnnotation = (annotation: CompareAnnotation, turn: SheetTurn): CompareAnnotation =>
  onTurnedSheet(turn)(annotation, annotationMovedBy);

export const turnedBadge = (badge: TallyItem, turn: SheetTurn): TallyItem => onTurnedSheet(turn)(badge, badgeMovedBy);
