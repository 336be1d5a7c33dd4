import { MM_PER_INCH } from '#core/numbers';
import { type DiffRegion, joinRegions } from '#engines/raster';
import { type Finder, isByPixels } from './finder';

/** So many rows are read one by one. */
const SHORT_LIST = 10;

/**
 * A newer CAD program or another pen moves the edges of lines by a hair, all over the sheet. Many such rows become one, so
 * that they bury no other.
 */
export const gatherLineEdges: Finder = (pair, found) => {
  const { dpi, options } = pair;
  if (found.length <= SHORT_LIST || options.softens || !isByPixels(pair)) return undefined;
  const edges = found.filter((row) => row.isLineEdges && !row.note);
  if (edges.length <= SHORT_LIST) return undefined;
  const most = Math.ceil((10 * MM_PER_INCH) / dpi) / 10;
  const gathered: DiffRegion = {
    ...edges.reduce(joinRegions),
    kind: 'c',
    note: `Line edges differ by no more than ${most} mm in ${edges.length} places`,
    places: edges.map(({ x, y, w, h }) => ({ x, y, w, h })),
    quoted: [],
    fingerprint: `line edges within ${most} mm`,
    goesByInk: true,
  };
  return { rows: [...found.filter((row) => !edges.includes(row)), gathered] };
};
