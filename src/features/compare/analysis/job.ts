import type { Slot } from '#core/slots';
import type { IgnoreZone, SlotPose } from '#engines/raster';
import { nudgeAt } from '../alignment/shown-placement';
import { type AnalysisSettings, compareParams } from '../params';
import { CMP, type CompareState, ignoreZonesOn } from '../state';
import { activeRegionProviders, type RegionProvider } from './providers';
import { rasterCeiling } from './raster-ceiling';
import type { LayoutRequest } from './sheet-layout';

/** Everything an analysis depends on, taken at one moment so that later changes cannot reach into it. */
export interface AnalysisJob extends LayoutRequest {
  /** Equal for two jobs that give the same result. Begins with the page number. */
  key: string;
  tol: number;
  minpx: number;
  edge: number;
  ignore: IgnoreZone[];
  providers: RegionProvider[];
}

/** What a search tries out in place of the present settings. Nobody else meets it. */
export type Trial = Partial<AnalysisSettings & Pick<CompareState, 'scanned'>>;

const settingsOf = (trial?: Trial) => ({ ...compareParams, scanned: CMP.scanned, ...trial });

/** How a slot's pages are laid on a raster of `dpi`: one of them, or those that have no place of their own. */
export function slotPose(slot: Slot, dpi?: number, page?: number, trial?: Trial): SlotPose {
  const pose = {
    deg: CMP[`deg${slot}`],
    mirrorX: CMP[`mirrorX${slot}`],
    mirrorY: CMP[`mirrorY${slot}`],
    rot: CMP[`rot${slot}`],
    dx: 0,
    dy: 0,
  };
  if (slot === 'A') return pose;
  const settings = settingsOf(trial);
  const scanned = page === undefined ? undefined : settings.scanned[page];
  if (!scanned) return { ...pose, ...nudgeAt(dpi ?? settings.nudgeDpi, settings) };
  return { ...pose, onto: { map: scanned.map, size: scanned.sizes.A, pose: slotPose('A') } };
}

function sharedSettings(trial?: Trial) {
  const { dpi, tol, minpx, edge, dx, dy, nudgeDpi } = settingsOf(trial);
  const poses = { A: slotPose('A'), B: slotPose('B', undefined, undefined, trial) };
  const posesDpi = dx !== 0 || dy !== 0 ? nudgeDpi : dpi;
  return { dpi, tol, minpx, edge, ceiling: rasterCeiling(), poses, posesDpi };
}

/** Answers the key of any page's present job. What all pages share is worked out once. */
export function presentKeys(trial?: Trial): (n: number) => string {
  const providerKeys = activeRegionProviders().map((provider) => provider.cacheKey?.() ?? '');
  const shared = JSON.stringify([CMP.gen, sharedSettings(trial), providerKeys]);
  return (n) => `${n}|${shared}|${JSON.stringify([ignoreZonesOn(n), settingsOf(trial).scanned[n]])}`;
}

export const presentJob = (n: number, trial?: Trial): AnalysisJob => ({
  key: presentKeys(trial)(n),
  n,
  documents: { A: CMP.A, B: CMP.B },
  providers: activeRegionProviders(),
  ignore: structuredClone(ignoreZonesOn(n)),
  ...sharedSettings(trial),
  poses: { A: slotPose('A'), B: slotPose('B', undefined, n, trial) },
});
