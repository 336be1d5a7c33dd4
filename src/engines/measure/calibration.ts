import * as v from 'valibot';
import { fixed, MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';

const LENGTH_UNITS = ['mm', 'mils', 'in', 'um'] as const;
export type LengthUnit = (typeof LENGTH_UNITS)[number];

export const CALIBRATION_KEY = 'qv_calibration';
const DEFAULT_PX_PER_UNIT = POINTS_PER_INCH / MM_PER_INCH;
const AREA_UNITS: Record<LengthUnit, string> = { mm: 'mm²', mils: 'sq mils', in: 'sq in', um: 'um²' };

/** Where a calibration is kept between runs. */
export interface KeyValueStore {
  getItem(key: string): string | null | undefined;
  setItem(key: string, value: string): void;
}

const positive = v.pipe(v.number(), v.finite(), v.gtValue(0));

/** A calibration as it is stored, and as a review session carries it. */
export const StoredCalibration = v.object({
  unit: v.fallback(v.picklist(LENGTH_UNITS), 'mm'),
  pxPerUnit: v.fallback(positive, DEFAULT_PX_PER_UNIT),
  calibrated: v.pipe(v.optional(v.unknown(), false), v.transform(Boolean)),
  dpi: v.fallback(v.optional(positive), undefined),
});

/** The scale between sheet units and a real-world unit. */
export class CalibrationManager {
  unit: LengthUnit = 'mm';
  pxPerUnit = DEFAULT_PX_PER_UNIT;
  /** False while the scale is the drawing's own. */
  calibrated = false;
  /** The resolution of the raster that `pxPerUnit` holds for. Without one it holds for any. */
  dpi: number | undefined;

  constructor(private readonly store?: KeyValueStore) {}

  setCalibration(pixelDistance: number, realDistance: number, unit: LengthUnit = 'mm', dpi?: number): boolean {
    if (!v.is(positive, pixelDistance) || !v.is(positive, realDistance)) return false;
    this.unit = unit;
    this.pxPerUnit = pixelDistance / realDistance;
    this.calibrated = true;
    this.dpi = dpi;
    this.save();
    return true;
  }

  save(): void {
    const { unit, pxPerUnit, calibrated, dpi } = this;
    try {
      this.store?.setItem(CALIBRATION_KEY, JSON.stringify({ unit, pxPerUnit, calibrated, dpi }));
    } catch {
      // The calibration still holds for this run.
    }
  }

  loadSaved(): void {
    try {
      const stored = v.parse(StoredCalibration, JSON.parse(this.store?.getItem(CALIBRATION_KEY) ?? 'null'));
      Object.assign(this, { dpi: undefined }, stored);
    } catch {
      // Nothing is stored, or nothing readable: the scale stays as it is.
    }
  }

  /** Sheet units to one `unit` on a raster of that resolution. */
  pxPerUnitAt(dpi?: number): number {
    return dpi && this.dpi ? (this.pxPerUnit * dpi) / this.dpi : this.pxPerUnit;
  }

  toRealDistance(px: number, dpi?: number): number {
    return px / this.pxPerUnitAt(dpi);
  }

  toRealArea(pxArea: number, dpi?: number): number {
    return pxArea / this.pxPerUnitAt(dpi) ** 2;
  }

  formatDistance(px: number, dpi?: number): string {
    const decimals = this.unit === 'mils' || this.unit === 'in' ? 3 : 2;
    return `${fixed(this.toRealDistance(px, dpi), decimals)} ${this.unit}`;
  }

  formatArea(pxArea: number, dpi?: number): string {
    return `${fixed(this.toRealArea(pxArea, dpi), 2)} ${AREA_UNITS[this.unit]}`;
  }
}
