/** A redaction hides an area of the pages, not of the raster: it goes wherever either is turned, moved or refitted. */

import { boxCorners, boxOfPoints, type Point, type Size } from '#core/geometry';
import { invert, type Matrix, transformPoint } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import { pageToSheet, type SheetRaster, type SlotPose } from '#engines/raster';
import { type AnnotationOf, type CompareAnnotation, scalePoint, scaleTo } from './annotation';

type Redaction = AnnotationOf<'redact'>;

/** From each slot's CAD drawing, if it holds one, to its page. */
type DrawingFits = Partial<Record<Slot, Matrix>>;

/** A page's raster, and how each slot lies on it. */
export interface PosedRaster extends SheetRaster {
  poses: Record<Slot, SlotPose>;
  fits?: DrawingFits;
}

const mapped = (matrix: Matrix, pts: readonly Point[]): Point[] => pts.map((point) => transformPoint(matrix, point));

const cornersOf = (pts: readonly Point[]): Point[] => boxCorners(boxOfPoints(pts.slice(0, 2)));

/** What the box between two raster points covers of each page. */
export function coveredAreas(
  pts: readonly Point[],
  pages: Record<Slot, { size: Size; toSheet: Matrix } | null>,
  fits: DrawingFits = {},
): Redaction['covers'] {
  const [A, B] = SLOTS.map((slot) => {
    const page = pages[slot];
    if (!page) return undefined;
    const corners = mapped(invert(page.toSheet), cornersOf(pts));
    const fit = fits[slot];
    return { size: page.size, corners, onDrawing: fit && mapped(invert(fit), corners) };
  });
  return { A, B };
}

/** The quadrilaterals to black out on a raster. */
export function redactedAreas(redaction: Redaction, raster: PosedRaster): Point[][] {
  const areas = SLOTS.flatMap((slot) => {
    const area = redaction.covers?.[slot];
    if (!area) return [];
    const fit = raster.fits?.[slot];
    const corners = fit && area.onDrawing ? mapped(fit, area.onDrawing) : area.corners;
    return [mapped(pageToSheet(area.size, raster.poses[slot], raster), corners)];
  });
  if (areas.length > 0) return areas;
  return [cornersOf(redaction.pts).map((corner) => scalePoint(corner, scaleTo(redaction, raster.dpi)))];
}

/** The record after the slots have changed sides. */
export function withSlotsSwapped(annotation: CompareAnnotation): CompareAnnotation {
  if (annotation.kind !== 'redact' || !annotation.covers) return annotation;
  return { ...annotation, covers: { A: annotation.covers.B, B: annotation.covers.A } };
}
