/**
 * Where Rev B lies on Rev A, as the user reads and changes it on the page on screen. A scanned page has a place of its
 * own and moves alone; all others share the nudge and the skew.
 */
import { about, rotation, translation } from '#core/matrix';
import { POINTS_PER_INCH, roundTo } from '#core/numbers';
import { SLOTS, type Slot } from '#core/slots';
import { fitRaster, type Shift, turnedSize } from '#engines/raster';
import { rasterCeiling } from '../analysis/raster-ceiling';
import { type CompareParams, compareParams, type Nudge } from '../params';
import { CMP, shownPage } from '../state';
import { nudgeAt } from './pose';
import { moveScannedPage, shownDisplacement } from './scanned-pages';

/**
 * What the page on screen gets of the dpi that is set, under the raster's ceiling. An aligned scan may lie on a finer
 * raster, but a step to the left must take back one to the right.
 */
function shownResolution(): number | undefined {
  const layout = shownPage()?.layout;
  const turns = { A: CMP.degA, B: CMP.degB };
  const pages = SLOTS.flatMap((slot) => {
    const placed = layout?.[slot];
    return placed ? turnedSize(placed.size, turns[slot]) : [];
  });
  return pages.length > 0 ? fitRaster(pages, compareParams.dpi, rasterCeiling()).dpi : undefined;
}

/** The nudge in pixels of the page on screen. */
export function shownNudge(): Nudge {
  const nudgeDpi = shownResolution() ?? compareParams.nudgeDpi;
  const displacement = shownDisplacement();
  if (displacement) {
    const [dx, dy] = [displacement.dx, displacement.dy].map((by) => roundTo((by / POINTS_PER_INCH) * nudgeDpi, 1) || 0);
    return { dx, dy, nudgeDpi };
  }
  return { ...nudgeAt(nudgeDpi), nudgeDpi };
}

export function setShownNudge(nudge: Partial<Shift>): void {
  const shown = shownNudge();
  const { dx = shown.dx, dy = shown.dy } = nudge;
  const scale = (CMP.cur?.dpi ?? shown.nudgeDpi) / shown.nudgeDpi;
  if (moveScannedPage(CMP.cur, translation(scale * (dx - shown.dx), scale * (dy - shown.dy)))) return;
  Object.assign(compareParams, shown, { dx, dy });
}

/** In degrees clockwise. */
export const shownSkew = (slot: Slot = 'B'): number =>
  (slot === 'B' ? shownDisplacement()?.turn : undefined) ?? CMP[`rot${slot}`];

export function setShownSkew(slot: Slot, degrees: number): void {
  const { W = 0, H = 0 } = CMP.cur ?? {};
  // A scanned page of Rev B goes where Rev A goes, so it stays behind only when it is turned back.
  const turn = (degrees - shownSkew(slot)) * (slot === 'B' ? 1 : -1);
  const isTurned = moveScannedPage(CMP.cur, about({ x: W / 2, y: H / 2 }, rotation(turn)));
  if (!isTurned || slot === 'A') CMP[`rot${slot}`] = degrees || 0;
}

export const shownParams = (): CompareParams => ({ ...compareParams, ...shownNudge() });
