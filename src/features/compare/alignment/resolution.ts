/**
 * The nudge is in raster pixels, and a page's raster may get another resolution than the next page's. So it is kept with
 * the resolution that it was measured at, and shifts every page by as much of its paper.
 */
import { roundTo } from '#core/numbers';
import { SLOTS } from '#core/slots';
import { fitRaster, type Shift, turnedSize } from '#engines/raster';
import { rasterCeiling } from '../analysis/raster-ceiling';
import { compareParams, type Nudge } from '../params';
import { CMP, shownPage } from '../state';

/** What the settings show of a nudge that was measured at another resolution. */
let converted: Record<'measured' | 'shown', Nudge> | undefined;

/** The nudge as it was measured: one rounding after another would move Rev B. */
export function measuredNudge(): Nudge {
  const { dx, dy, nudgeDpi } = compareParams;
  const shown = converted?.shown;
  const isConverted = shown?.dx === dx && shown.dy === dy && shown.nudgeDpi === nudgeDpi && (dx !== 0 || dy !== 0);
  return converted && isConverted ? converted.measured : { dx, dy, nudgeDpi };
}

/** The nudge in pixels of a raster of `dpi`. */
export function nudgeAt(dpi: number, { dx, dy, nudgeDpi }: Nudge = measuredNudge()): Shift {
  const scale = dpi / nudgeDpi;
  return scale === 1 ? { dx, dy } : { dx: roundTo(dx * scale, 1) || 0, dy: roundTo(dy * scale, 1) || 0 };
}

/** What the page on screen gets of the dpi that is set, under the raster's ceiling. */
function shownResolution(): number | undefined {
  const layout = shownPage()?.layout;
  const turns = { A: CMP.degA, B: CMP.degB };
  const pages = SLOTS.flatMap((slot) => {
    const placed = layout?.[slot];
    return placed ? turnedSize(placed.size, turns[slot]) : [];
  });
  return pages.length > 0 ? fitRaster(pages, compareParams.dpi, rasterCeiling()).dpi : undefined;
}

/** Shows the nudge in pixels of the page on screen, and leaves Rev B where it lies on the paper. */
export function remeasureNudge(): void {
  const nudgeDpi = shownResolution();
  if (!nudgeDpi) return;
  const measured = measuredNudge();
  converted = { measured, shown: { ...nudgeAt(nudgeDpi, measured), nudgeDpi } };
  Object.assign(compareParams, converted.shown);
}
