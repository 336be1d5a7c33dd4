import { sortRegions } from '#engines/raster';
import type { Finder } from './finder';

/** Asks the comparisons that know more than pixels do: of DXF entities, and of the features of boards. */
export const findExactly: Finder = (pair, found) => {
  const { n, dpi, W, H, layout, job, options } = pair;
  const request = { n, dpi, W, H, layout, ignore: options.ignore ?? [] };
  return { rows: job.providers.reduce((rows, provider) => sortRegions(provider.refine(rows, request, pair)), found) };
};
