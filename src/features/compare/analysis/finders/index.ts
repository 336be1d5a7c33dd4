import { type DiffRegion, isOneSided, sortRegions } from '#engines/raster';
import type { PageResult } from '../results';
import { findAnnotationChanges } from './annotations';
import { findDoubts } from './doubtful-rows';
import { findExactly } from './exact-comparisons';
import type { Finder, PagePair } from './finder';
import { findHiddenLayerChanges } from './hidden-layers';
import { gatherLineEdges } from './line-edges';
import { findLonePage } from './lone-page';
import { findMissingParts } from './missing-parts';
import { findChangesOffSheet } from './off-sheet';
import { findOtherGrounds } from './other-grounds';
import { findSizeChange } from './page-sizes';
import { findTextChanges } from './page-text';
import { findPassedOver } from './passed-over';
import { describeUnshown } from './rows';

/** Each is given the rows of those before it, and the first of them those of the pixel pass. */
const FINDERS: readonly Finder[] = [
  findMissingParts,
  // What the sheet shows: first in general, then by whoever knows better than pixels and words.
  findLonePage,
  findTextChanges,
  findExactly,
  // An annotation is noted on the row that shows it, so all that is drawn has its row by now.
  findAnnotationChanges,
  // What the sheet does not show has rows of its own.
  findHiddenLayerChanges,
  findChangesOffSheet,
  // These tell of the whole sheet, and the last of them leads the list: another paper size explains all other rows.
  findDoubts,
  findSizeChange,
  findOtherGrounds,
  // Only what no row covers has been passed over.
  findPassedOver,
  // Rows that are left without a note by now; the box around them covers much that has no row.
  gatherLineEdges,
];

/** No alignment makes another change of what lies on blank ground. */
const holdsAnywhere = (region: DiffRegion, pair: PagePair): boolean =>
  !region.isUnshown && isOneSided(region, pair, pair.job.tol);

/** The differences of a page, and what keeps them from being all. */
export async function askFinders(
  pair: PagePair,
  signal: AbortSignal,
): Promise<Pick<PageResult, 'regions' | 'problem' | 'notice'>> {
  let { regions } = pair;
  const reservations: string[] = [];
  const notices: string[] = [];
  for (const find of FINDERS) {
    const { rows, reservation, notice } = (await find(pair, regions, signal)) ?? {};
    signal.throwIfAborted();
    if (rows) regions = sortRegions(rows);
    if (reservation) reservations.push(reservation);
    if (notice) notices.push(notice);
  }
  return {
    regions: regions.map((region) => ({ ...region, holdsAnywhere: holdsAnywhere(region, pair) })),
    problem: reservations.join(' ') || null,
    notice: notices.at(0) ?? describeUnshown(regions),
  };
}
