/** Where a record lies once its CAD drawing has been fitted onto the page anew. */
import { boxCentre, type Point } from '#core/geometry';
import { determinant, type Matrix, scaling, sequence, transformPoint, translation } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import type { TallyItem } from '#engines/measure';
import { onPresentFit } from '#features/compare';
import { shownDpi } from '../sheet';
import { boundsOf, type CompareAnnotation, movedAnnotation } from './annotation';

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

export const refittedAnnotation = (kept: CompareAnnotation): CompareAnnotation =>
  onPresentFit(kept, (annotation, onSheet) => {
    const move = inPixels(onSheet, annotation.dpi);
    const moved = movedAnnotation(annotation, annotation.kind === 'stamp' ? shiftOfStamp(annotation, move) : move);
    // The sense in which a cloud's corners run says to which side its scallops bulge.
    return moved.kind === 'cloud' && determinant(move) < 0 ? { ...moved, pts: theOtherWayRound(moved.pts) } : moved;
  });

export const refittedBadge = (kept: TallyItem): TallyItem =>
  onPresentFit(kept, (badge, move) => ({ ...badge, ...transformPoint(inPixels(move, badge.dpi), badge) }));
