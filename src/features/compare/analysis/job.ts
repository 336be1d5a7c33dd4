import type { Slot } from '#core/slots';
import type { IgnoreZone, SlotPose } from '#engines/raster';
import { nudgeAt } from '../alignment/resolution';
import { compareParams } from '../params';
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

/** How a slot's pages are laid at present on a raster of `dpi`: one of them, or those that have no place of their own. */
export function slotPose(slot: Slot, dpi = compareParams.nudgeDpi, page?: number): SlotPose {
  const pose = {
    deg: CMP[`deg${slot}`],
    mirrorX: CMP[`mirrorX${slot}`],
    mirrorY: CMP[`mirrorY${slot}`],
    rot: CMP[`rot${slot}`],
    dx: 0,
    dy: 0,
  };
  if (slot === 'A') return pose;
  const scanned = page === undefined ? undefined : CMP.scanned[page];
  if (!scanned) return { ...pose, ...nudgeAt(dpi) };
  return { ...pose, onto: { map: scanned.map, size: scanned.sizes.A, pose: slotPose('A') } };
}

function presentSettings() {
  const { dpi, tol, minpx, edge, dx, dy, nudgeDpi } = compareParams;
  const poses = { A: slotPose('A'), B: slotPose('B') };
  const posesDpi = dx !== 0 || dy !== 0 ? nudgeDpi : dpi;
  return { dpi, tol, minpx, edge, ceiling: rasterCeiling(), poses, posesDpi };
}

/** Answers the key of any page's present job. What all pages share is worked out once. */
export function presentKeys(): (n: number) => string {
  const providerKeys = activeRegionProviders().map((provider) => provider.cacheKey?.() ?? '');
  const shared = JSON.stringify([CMP.gen, presentSettings(), providerKeys]);
  return (n) => `${n}|${shared}|${JSON.stringify([ignoreZonesOn(n), CMP.scanned[n]])}`;
}

export const presentJob = (n: number): AnalysisJob => ({
  key: presentKeys()(n),
  n,
  documents: { A: CMP.A, B: CMP.B },
  providers: activeRegionProviders(),
  ignore: structuredClone(ignoreZonesOn(n)),
  ...presentSettings(),
  poses: { A: slotPose('A'), B: slotPose('B', undefined, n) },
});
