import { RASTER_CEILINGS, type RasterCeiling } from '#engines/raster';
import { isLowSpecMachine, reportedMemoryGb } from '#platform/memory';
import { PREF } from '#platform/preferences';
import { hasNativeDXF } from '../state';

export interface PerformanceBounds extends RasterCeiling {
  isLowSpec: boolean;
  deviceMemory: number;
  mode: string;
}

export function getComparePerfBounds(): PerformanceBounds {
  const deviceMemory = reportedMemoryGb();
  const isLowSpec = PREF.perfMode === 'perf' || (PREF.perfMode === 'auto' && isLowSpecMachine());
  return { ...RASTER_CEILINGS[isLowSpec ? 'perf' : 'detail'], isLowSpec, deviceMemory, mode: PREF.perfMode };
}

export const rasterCeiling = (): RasterCeiling => (hasNativeDXF() ? RASTER_CEILINGS.nativeDxf : getComparePerfBounds());
