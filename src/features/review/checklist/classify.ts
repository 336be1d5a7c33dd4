/** What a difference region says about itself, before anybody has reviewed it. */
import { POINTS_PER_INCH } from '#core/numbers';
import { COLOUR_ONLY, type DiffKind, type DiffRegion, type SheetRaster } from '#engines/raster';
import type { DefectRecord, DefectType, Severity } from './record';

/** A region, or a record of one. */
type Measured = Partial<
  Pick<DiffRegion, 'x' | 'y' | 'w' | 'h' | 'onlyA' | 'onlyB' | 'dpi' | 'note' | 'places'> & {
    pixels: number;
    area: number;
  }
>;

export const DEFAULT_PAGE_SIDE = 1000;

/** The first grade that either figure reaches. */
const GRADES: readonly { severity: Severity; pixels: number; area: number }[] = [
  { severity: 'CRITICAL', pixels: 500, area: 2500 },
  { severity: 'MAJOR', pixels: 120, area: 600 },
  { severity: 'MINOR', pixels: 25, area: 64 },
];

/** In points. A recoloured spot up to this size is a junction or a crossing that was drawn in another order. */
const LARGEST_SPECK = 8;

/** Smaller differences are taken for noise, whatever their box. */
const NOISE_BELOW_PIXELS = 25;

/** As shares of the page's width and height. */
const TITLE_BLOCK_CORNER = { x: 0.6, y: 0.72 };
const SLENDER_ASPECT = 3.2;
const LARGEST_AREA = { dimension: 1800, component: 3500 };

const TYPE_OF_KIND: Record<DiffKind, DefectType> = { r: 'removed', a: 'added', c: 'changed' };

const TYPE_PHRASES: Record<DefectType, string> = {
  removed: 'Removed in Rev B (Present in Rev A)',
  added: 'Added in Rev B',
  changed: 'Modified between Rev A & Rev B',
};

const sidesOf = ({ w, h }: Measured): [number, number] => [Math.max(1, w || 1), Math.max(1, h || 1)];

const countedPixels = ({ pixels, onlyA = 0, onlyB = 0 }: Measured): number => pixels || onlyA + onlyB;

export const pixelMeasure = (region: DiffRegion): number => countedPixels(region) || region.w * region.h;

export function classifySeverity(region?: Measured | null): Severity {
  if (!region) return 'MINOR';
  const [w, h] = sidesOf(region);
  if (region.note === COLOUR_ONLY && region.dpi) {
    // A longer stroke in another colour may be on another net or layer, so triage must not dismiss it.
    return (Math.max(w, h) * POINTS_PER_INCH) / region.dpi <= LARGEST_SPECK ? 'COSMETIC' : 'MINOR';
  }
  // Nothing there is new, but triage must not dismiss it unseen.
  if (region.places) return 'MINOR';
  const pixels = countedPixels(region) || w * h;
  return GRADES.find((grade) => pixels >= grade.pixels || w * h >= grade.area)?.severity ?? 'COSMETIC';
}

/** Whatever the comparison can name, such as a changed digit or a moved hole, is no noise, however few its pixels. */
const isNamed = (note?: string): boolean => Boolean(note) && note !== COLOUR_ONLY;

export const isListed = (region: DiffRegion, noiseThreshold: number): boolean =>
  isNamed(region.note) || pixelMeasure(region) >= noiseThreshold;

export const isNoise = ({ severity, pixels, _startNote }: DefectRecord): boolean =>
  !isNamed(_startNote) && (severity === 'COSMETIC' || pixels < NOISE_BELOW_PIXELS);

export function classifySemanticCategory(
  region?: Measured | null,
  pageWidth = DEFAULT_PAGE_SIDE,
  pageHeight = DEFAULT_PAGE_SIDE,
): string {
  if (!region) return 'Geometry';
  const { x = 0, y = 0 } = region;
  if (x > TITLE_BLOCK_CORNER.x * pageWidth && y > TITLE_BLOCK_CORNER.y * pageHeight) return 'Title Block';
  const [w, h] = sidesOf(region);
  const area = region.pixels || region.area || w * h;
  if (Math.max(w / h, h / w) >= SLENDER_ASPECT) return area < LARGEST_AREA.dimension ? 'Dimension' : 'Geometry';
  return area < LARGEST_AREA.component ? 'Component' : 'Geometry';
}

/** An open record of a region. `boxText` is its size and position as the reviewer reads them. */
export function recordOfRegion(
  region: DiffRegion,
  numbers: Pick<DefectRecord, 'id' | 'regionIndex' | 'page'>,
  raster: SheetRaster,
  boxText: string,
): DefectRecord {
  const { x, y, w, h, dxfLayer = '', dxfType = '', dxfSummary = '' } = region;
  const type = region.type ?? TYPE_OF_KIND[region.kind] ?? 'changed';
  const entityText = dxfSummary && `[${dxfLayer || '0'}] ${dxfSummary}`;
  const note = region.note || entityText;
  return {
    ...numbers,
    type,
    x,
    y,
    w,
    h,
    dpi: region.dpi || raster.dpi,
    measured: region.measured,
    isWholeSheet: region.isWholeSheet,
    isUnshown: region.isUnshown,
    pixels: Math.round(pixelMeasure(region)),
    severity: classifySeverity(region),
    status: 'Open',
    semanticCategory: dxfLayer ? `Layer: ${dxfLayer}` : classifySemanticCategory(region, raster.W, raster.H),
    dxfLayer,
    dxfType,
    dxfSummary,
    autoSummary: entityText || region.note || `${TYPE_PHRASES[type]} · ${boxText}`,
    note,
    _startNote: note,
    _gist: region.gist,
  };
}
