/*
 * Writes the text that a measurement shows, from its points or circle and the calibrator's present
 * scale. `withLengthLabel` puts that text on the record and has to be run again whenever scale or
 * unit changes, while `angleLabel` needs no calibrator, since an angle does not depend on scale.
 */
import { type Point, pathLength } from '#core/geometry';
import { fixed } from '#core/numbers';
import { type CalibrationManager, calc3PointAngle, calcPolygonArea } from '#engines/measure';
import type { CompareAnnotation } from '../records/annotation';

export const angleLabel = ([first, vertex, third]: readonly Point[]): string =>
  `∠ ${fixed(calc3PointAngle(first, vertex, third).degrees, 2)}°`;

/** What a measurement reads at the calibrator's scale; nothing for a record that measures no length. */
function lengthLabel(annotation: CompareAnnotation, calibrator: CalibrationManager): string | undefined {
  // Points are in pixels of the raster the record was drawn on, so its own dpi goes along.
  const length = (pixels: number): string => calibrator.formatDistance(pixels, annotation.dpi);
  switch (annotation.kind) {
    case 'dist':
      return length(pathLength(annotation.pts.slice(0, 2)));
    case 'poly':
      return `Σ = ${length(pathLength(annotation.pts))}`;
    case 'area': {
      const area = calibrator.formatArea(calcPolygonArea(annotation.pts), annotation.dpi);
      return `${area} (P: ${length(pathLength(annotation.pts, true))})`;
    }
    case 'rad3':
      // Without a circle this yields undefined, and the record keeps its label.
      return annotation.circle && `⌀ ${length(annotation.circle.diameter)} (R: ${length(annotation.circle.r)})`;
    default:
      return undefined;
  }
}

export function withLengthLabel(annotation: CompareAnnotation, calibrator: CalibrationManager): CompareAnnotation {
  const label = lengthLabel(annotation, calibrator);
  // A copy is made only when the text differs.
  return label === undefined || label === annotation.label ? annotation : { ...annotation, label };
}
