/** What the reviewer has kept out of the comparison. It stops no approval, but every report has to own up to it. */
import { createRegistry } from '#core/events';
import { type IgnoreZone, zoneToRaster } from '#engines/raster';
import { compareParams } from '../params';
import { formatRegionBox } from '../sheet-scale';
import { CMP, pageCount } from '../state';

/** Each answers a line for every kind of thing that its workbench keeps off the sheets, such as hidden layers. */
export const exclusionProviders = createRegistry<() => string[]>();

export const providedExclusions = (): string[] => exclusionProviders.all().flatMap((provider) => provider());

function describeZone(zone: IgnoreZone): string {
  const { dpi } = compareParams;
  const where = zone.page ? `page ${zone.page}` : 'every page';
  return `Ignore area on ${where}: ${formatRegionBox({ ...zoneToRaster(zone, dpi), dpi })}`;
}

export const describeExclusions = (): string[] => [
  ...CMP.ignore.filter(({ page }) => (page ?? 0) <= pageCount()).map(describeZone),
  ...providedExclusions(),
];
