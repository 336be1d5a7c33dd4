/** What the reviewer has kept out of the comparison. It stops no approval, but every report has to own up to it. */
import { groupBy } from '#core/collections';
import { createRegistry } from '#core/events';
import { type IgnoreZone, zoneToRaster } from '#engines/raster';
import { compareParams } from '../params';
import { formatRegionBox } from '../sheet-scale';
import { CMP, pageCount } from '../state';

/** Each answers a line for every kind of thing that its workbench keeps off the sheets, such as hidden layers. */
export const exclusionProviders = createRegistry<() => string[]>();

export const providedExclusions = (): string[] => exclusionProviders.all().flatMap((provider) => provider());

function boxOfZone(zone: IgnoreZone): string {
  const { dpi } = compareParams;
  return formatRegionBox({ ...zoneToRaster(zone, dpi), dpi });
}

/** One line for all pages that have an area in the same place. */
function describeZones(): string[] {
  const zones = CMP.ignore.filter(({ page }) => (page ?? 0) <= pageCount());
  return [...groupBy(zones, boxOfZone)].map(([box, alike]) => {
    const pages = alike.flatMap(({ page }) => page ?? []);
    const some = `${pages.length > 1 ? 'pages' : 'page'} ${pages.join(', ')}`;
    return `Ignore area on ${pages.length < alike.length ? 'every page' : some}: ${box}`;
  });
}

export const describeExclusions = (): string[] => [...describeZones(), ...providedExclusions()];
