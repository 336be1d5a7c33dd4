/** The nudge is in raster pixels, so it has to follow whatever gives the raster another resolution. */
import { roundTo } from '#core/numbers';
import { SLOTS } from '#core/slots';
import { fitRaster, type Shift, turnedSize } from '#engines/raster';
import { rasterCeiling } from '../analysis/raster-ceiling';
import { compareParams } from '../params';
import { CMP, type SlotTransforms, shownPage } from '../state';

export interface SheetResolution {
  /** As it is set. */
  dpi: number;
  /** What the page on screen gets of it under the raster's ceiling. */
  reached?: number;
}

export function sheetResolution({ degA, degB }: Pick<SlotTransforms, 'degA' | 'degB'> = CMP): SheetResolution {
  const { dpi } = compareParams;
  const layout = shownPage()?.layout;
  const turns = { A: degA, B: degB };
  const pages = SLOTS.flatMap((slot) => {
    const placed = layout?.[slot];
    return placed ? turnedSize(placed.size, turns[slot]) : [];
  });
  return pages.length > 0 ? { dpi, reached: fitRaster(pages, dpi, rasterCeiling()).dpi } : { dpi };
}

/** A nudge that was measured in pixels of one resolution, in pixels of another. */
export function nudgeAt({ dx, dy }: Shift, before: SheetResolution, now: SheetResolution): Shift {
  const scale = before.reached && now.reached ? now.reached / before.reached : now.dpi / before.dpi;
  return scale === 1 ? { dx, dy } : { dx: roundTo(dx * scale, 1) || 0, dy: roundTo(dy * scale, 1) || 0 };
}

/** Makes a change that may give the raster another resolution, and leaves Rev B where it lies on the paper. */
export function keepingAlignment(change: () => void): void {
  const before = sheetResolution();
  change();
  Object.assign(compareParams, nudgeAt(compareParams, before, sheetResolution()));
}
