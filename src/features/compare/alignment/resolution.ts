/**
 * The nudge is in raster pixels, and a page's raster may get another resolution than the next page's. So it stays as it
 * was measured, with the resolution of that raster, and shifts every page by as much of its paper.
 */
import { POINTS_PER_INCH, roundTo } from '#core/numbers';
import { SLOTS } from '#core/slots';
import { fitRaster, type Shift, turnedSize } from '#engines/raster';
import { rasterCeiling } from '../analysis/raster-ceiling';
import { type CompareParams, compareParams, type Nudge } from '../params';
import { CMP, shownPage } from '../state';
import { shownDisplacement } from './scanned-pages';

/** The nudge in pixels of a raster of `dpi`. */
export function nudgeAt(dpi: number, { dx, dy, nudgeDpi }: Nudge = compareParams): Shift {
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

/** The nudge in pixels of the page on screen, as the user reads it and adds to it. */
export function shownNudge(): Nudge {
  const nudgeDpi = shownResolution() ?? compareParams.nudgeDpi;
  const displacement = shownDisplacement();
  if (displacement) {
    const [dx, dy] = [displacement.dx, displacement.dy].map((by) => roundTo((by / POINTS_PER_INCH) * nudgeDpi, 1) || 0);
    return { dx, dy, nudgeDpi };
  }
  return { ...nudgeAt(nudgeDpi), nudgeDpi };
}

/** In degrees clockwise, as the nudge of the page on screen. */
export const shownSkew = (): number => shownDisplacement()?.turn ?? CMP.rotB;

export const shownParams = (): CompareParams => ({ ...compareParams, ...shownNudge() });
