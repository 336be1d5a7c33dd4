import { determinant, type Matrix } from '#core/matrix';
import { transformRect } from '#engines/raster';
import { refitBetween } from '#features/compare';
import type { DefectRecord } from './record';

/** A resolution that is scaled there and back is to be the same one again. */
const withoutDrift = (dpi: number): number => (Math.abs(dpi - Math.round(dpi)) < 1e-6 ? Math.round(dpi) : dpi);

/**
 * A record as it reads on the page that its CAD drawing is fitted onto now. Where the drawing has grown, the same pixels
 * are those of a lower resolution.
 */
export function onFit(record: DefectRecord, fit: Matrix | undefined): DefectRecord {
  const { _fit, _place, _clearedPixels } = record;
  if (!fit) return record;
  // A session file need not say which fit a place was measured on. Its box is where the session shows it.
  if (!_fit || !_place) return { ...record, _place: undefined };
  const refit = refitBetween(_fit, fit);
  if (!refit) return record;
  const rescaled = (dpi: number): number => withoutDrift(dpi / Math.sqrt(Math.abs(determinant(refit))));
  const counts = Object.entries(_clearedPixels ?? {}).map(([dpi, pixels]) => [rescaled(Number(dpi)), pixels] as const);
  return {
    ...record,
    dpi: rescaled(record.dpi),
    _fit: fit,
    _place: transformRect(refit, _place),
    _clearedPixels: Object.fromEntries(counts),
  };
}
