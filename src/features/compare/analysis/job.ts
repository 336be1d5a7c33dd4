import type { IgnoreZone } from '#engines/raster';
import { settingsUnder, slotPose, type Trial } from '../alignment/pose';
import { CMP, ignoreZonesOn } from '../state';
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

function sharedSettings(trial?: Trial) {
  const { dpi, tol, minpx, edge, dx, dy, nudgeDpi } = settingsUnder(trial);
  const poses = { A: slotPose('A'), B: slotPose('B', { trial }) };
  const posesDpi = dx !== 0 || dy !== 0 ? nudgeDpi : dpi;
  return { dpi, tol, minpx, edge, ceiling: rasterCeiling(), poses, posesDpi };
}

/** Answers the key of any page's present job. What all pages share is worked out once. */
export function presentKeys(trial?: Trial): (n: number) => string {
  const providerKeys = activeRegionProviders().map((provider) => provider.cacheKey?.() ?? '');
  const shared = JSON.stringify([CMP.gen, sharedSettings(trial), providerKeys]);
  return (n) => `${n}|${shared}|${JSON.stringify([ignoreZonesOn(n), settingsUnder(trial).ownPlaces[n]])}`;
}

export const presentJob = (n: number, trial?: Trial): AnalysisJob => ({
  key: presentKeys(trial)(n),
  n,
  documents: { A: CMP.A, B: CMP.B },
  providers: activeRegionProviders(),
  ignore: structuredClone(ignoreZonesOn(n)),
  ...sharedSettings(trial),
  poses: { A: slotPose('A'), B: slotPose('B', { page: n, trial }) },
});
