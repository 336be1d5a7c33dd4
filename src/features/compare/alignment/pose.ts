/**
 * How the pages of each revision lie on the sheet. All pages of Rev B share its turns and the nudge, except a scanned one
 * that has a place of its own.
 */
import { roundTo } from '#core/numbers';
import type { Slot } from '#core/slots';
import type { Shift, SlotPose } from '#engines/raster';
import { type AnalysisSettings, compareParams, type Nudge } from '../params';
import { CMP, type CompareState } from '../state';

/** What a search tries out in place of the present settings. Nobody else meets it. */
export type Trial = Partial<AnalysisSettings & Pick<CompareState, 'ownPlaces'>>;

export const settingsUnder = (trial?: Trial) => ({ ...compareParams, ownPlaces: CMP.ownPlaces, ...trial });

/**
 * The nudge in pixels of a raster of `dpi`. A page's raster may get another resolution than the next page's, so the nudge
 * stays as it was measured, and shifts every page by as much of its paper.
 */
export function nudgeAt(dpi: number, { dx, dy, nudgeDpi }: Nudge = compareParams): Shift {
  const scale = dpi / nudgeDpi;
  return scale === 1 ? { dx, dy } : { dx: roundTo(dx * scale, 1) || 0, dy: roundTo(dy * scale, 1) || 0 };
}

interface PoseRequest {
  /** Of the raster whose pixels the nudge is wanted in, if not those that it was measured in. */
  dpi?: number;
  /** Left out for the pages that have no place of their own. */
  page?: number;
  trial?: Trial;
}

export function slotPose(slot: Slot, { dpi, page, trial }: PoseRequest = {}): SlotPose {
  const pose = {
    deg: CMP[`deg${slot}`],
    mirrorX: CMP[`mirrorX${slot}`],
    mirrorY: CMP[`mirrorY${slot}`],
    rot: CMP[`rot${slot}`],
    dx: 0,
    dy: 0,
  };
  if (slot === 'A') return pose;
  const settings = settingsUnder(trial);
  const place = page === undefined ? undefined : settings.ownPlaces[page];
  if (!place) return { ...pose, ...nudgeAt(dpi ?? settings.nudgeDpi, settings) };
  return { ...pose, onto: { map: place.map, size: place.sizes.A, pose: slotPose('A') } };
}
