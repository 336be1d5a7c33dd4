import type { Slot } from '#core/slots';
import type { IgnoreZone, SlotPose } from '#engines/raster';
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

/** How a slot's pages are laid on the raster at present. */
export const slotPose = (slot: Slot): SlotPose => ({
  deg: CMP[`deg${slot}`],
  mirrorX: CMP[`mirrorX${slot}`],
  mirrorY: CMP[`mirrorY${slot}`],
  rot: CMP[`rot${slot}`],
  dx: slot === 'B' ? compareParams.dx : 0,
  dy: slot === 'B' ? compareParams.dy : 0,
});

export function presentJob(n: number): AnalysisJob {
  const { dpi, tol, minpx, edge } = compareParams;
  const providers = activeRegionProviders();
  const settings = {
    dpi,
    tol,
    minpx,
    edge,
    ceiling: rasterCeiling(),
    poses: { A: slotPose('A'), B: slotPose('B') },
    ignore: structuredClone(ignoreZonesOn(n)),
  };
  const providerKeys = providers.map((provider) => provider.cacheKey?.() ?? '');
  const key = `${n}|${CMP.gen}|${JSON.stringify([settings, providerKeys])}`;
  return { key, n, documents: { A: CMP.A, B: CMP.B }, providers, ...settings };
}
