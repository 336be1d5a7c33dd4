import { createRegistry } from '#core/events';
import type { Rect } from '#core/geometry';
import { fixed, MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { SLOTS } from '#core/slots';
import type { DiffRegion } from '#engines/raster';
import { unitSystem } from '#ui/unit-system';
import { CMP } from './state';

const DEFAULT_DPI = 300;

const NATIVE = ['cam', 'dxf'] as const;

/** The first kind that knows the scale decides. */
const PRECEDENCE = ['calibration', ...NATIVE] as const;

export interface SheetScaleProvider {
  kind: (typeof PRECEDENCE)[number];
  /** Raster pixels per real inch on a raster of this resolution; nothing while the slots show another kind of sheet. */
  pixelsPerInch(rasterDpi: number): number | undefined;
}

/** Whoever knows that the sheet is not at full size joins here, and raises `scaleChanged` when the answer changes. */
export const sheetScaleProviders = createRegistry<SheetScaleProvider>();

function statedScale(kinds: readonly SheetScaleProvider['kind'][], dpi: number): number | undefined {
  for (const kind of kinds) {
    for (const provider of sheetScaleProviders.all()) {
      const answer = provider.kind === kind ? provider.pixelsPerInch(dpi) : undefined;
      if (answer !== undefined && Number.isFinite(answer) && answer > 0) return answer;
    }
  }
  return undefined;
}

/** Raster pixels per real inch of the sheet on screen. */
export function getEffectiveDpi(baseDpi?: number | null): number {
  const dpi = baseDpi || DEFAULT_DPI;
  return statedScale(PRECEDENCE, dpi) ?? dpi;
}

/**
 * Sizes as calibrated over those at the sheet's native scale; 1 without a calibration. Pages differ in paper and scale, but
 * not in this.
 */
export function calibrationFactor(): number {
  const calibrated = statedScale(['calibration'], DEFAULT_DPI);
  return calibrated ? (statedScale(NATIVE, DEFAULT_DPI) ?? DEFAULT_DPI) / calibrated : 1;
}

/** For a report. */
export function describeCalibration(): string[] {
  if (!statedScale(['calibration'], DEFAULT_DPI)) return [];
  const factor = Number(calibrationFactor().toPrecision(4));
  return [`Calibrated: sizes on every page are ${factor} × those at the native 1:1 scale`];
}

/** For the status line, while the sizes of a picture are those of its pixels and not of its paper. */
export function adviceOnScale(dpi = DEFAULT_DPI): string {
  const isUnknown = SLOTS.some((slot) => CMP[slot]?.picture && !CMP[slot].picture.dpi);
  return isUnknown && getEffectiveDpi(dpi) === dpi ? 'The picture states no resolution: calibrate to measure it.' : '';
}

const BOX_FORMATS = {
  metric: { unit: 'mm', perInch: MM_PER_INCH, sizeDecimals: 2, placeDecimals: 1 },
  english: { unit: 'mil', perInch: MILS_PER_INCH, sizeDecimals: 1, placeDecimals: 0 },
};

function formatBox({ x, y, w, h }: Rect, perInchOfSheet: number): string {
  const { unit, perInch, sizeDecimals, placeDecimals } = BOX_FORMATS[unitSystem()];
  const size = (length: number) => fixed((length / perInchOfSheet) * perInch, sizeDecimals);
  const place = (length: number) => fixed((length / perInchOfSheet) * perInch, placeDecimals);
  return `${size(w)}×${size(h)} ${unit} @ (${place(x)}, ${place(y)}) ${unit}`;
}

/** A box in raster pixels as "25.40×12.70 mm @ (50.8, 76.2) mm", in the engineering unit system. */
export const formatBoxFromPx = (w: number, h: number, x: number, y: number, dpi?: number | null): string =>
  formatBox({ x, y, w, h }, getEffectiveDpi(dpi));

type MeasuredBox = Rect & Pick<DiffRegion, 'dpi' | 'measured' | 'isWholeSheet' | 'isUnshown'>;

/** What two files only state has no place there. */
const isOnSheet = ({ isWholeSheet, isUnshown }: MeasuredBox): boolean => !(isWholeSheet && isUnshown);

/** For a table, as `formatRegionBox` tells it; NaN for what is not on the sheet. */
export function regionInches(region: MeasuredBox, side: keyof Rect): number {
  if (!isOnSheet(region)) return Number.NaN;
  return region.measured ? region.measured[side] * calibrationFactor() : region[side] / getEffectiveDpi(region.dpi);
}

/** What a comparison has measured itself is told exactly, and where its file has it; else from the sheet's top left corner. */
export function formatRegionBox(region: MeasuredBox): string {
  if (!isOnSheet(region)) return 'Not on the sheet';
  const { measured, dpi } = region;
  return measured ? formatBox(measured, 1 / calibrationFactor()) : formatBox(region, getEffectiveDpi(dpi));
}

/** What the comparison says of a difference, in the engineering unit system. */
export const noteOfRegion = ({ note, metricNote }: Pick<DiffRegion, 'note' | 'metricNote'>): string | undefined =>
  (unitSystem() === 'metric' ? metricNote : undefined) ?? note;

/** A point in raster pixels as "50.80, 76.20 mm". */
export function formatPointFromPx(xPx: number, yPx: number, dpi: number): string {
  const { unit, perInch, sizeDecimals } = BOX_FORMATS[unitSystem()];
  const length = (pixels: number) => fixed((pixels / getEffectiveDpi(dpi)) * perInch, sizeDecimals);
  return `${length(xPx)}, ${length(yPx)} ${unit}`;
}
