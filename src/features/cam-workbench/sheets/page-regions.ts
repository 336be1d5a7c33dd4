/** What the feature comparison adds to the differences and the problems of a board's page. */
import { type Box, rectToBox } from '#core/geometry';
import { invert, transformBox } from '#core/matrix';
import { SLOTS } from '#core/slots';
import { anyDifferIn, type ComparedPixels, type DiffRegion } from '#engines/raster';
import {
  areTurnedAlike,
  CMP,
  compareParams,
  hasPair,
  type RegionProvider,
  type RegionRequest,
} from '#features/compare';
import { measuredBox, REGION_DPI } from '../stack/feature-regions';
import type { CAMLayerCompareStat } from '../state/state';
import { boardToSheet, pageToSheet } from './board-mapping';
import { listChanges } from './feature-listing';
import { changesBeside } from './left-out';
import { sheetsVersion, shownSheets, statsOfPage } from './sheets';

const PIXELS_ALONE =
  'The boards lie apart in their files and are aligned on the sheet only, so their features (nets, fine widths) ' +
  'were not compared. Reset the alignment, and press Auto-Align.';

function withFeatures(found: DiffRegion[], request: RegionRequest, pixels: ComparedPixels): DiffRegion[] {
  const { n, dpi, ignore, layout } = request;
  const [a, b] = [layout.A ?? layout.B, layout.B ?? layout.A];
  if (!a || !b) return found;
  const toSheet = { r: pageToSheet(REGION_DPI, a.toSheet), a: pageToSheet(REGION_DPI, b.toSheet) };
  const toBoard = invert(boardToSheet(n, layout, 'A'));
  const differsIn = (box: Box) => anyDifferIn(box, pixels);
  return listChanges(found, statsOfPage(n), { dpi, toSheet, ignore, differsIn }).map((region) => ({
    ...region,
    measured: region.measured ?? measuredBox(transformBox(toBoard, rectToBox(region))),
  }));
}

const slotsLieAlike = (): boolean =>
  areTurnedAlike() && [compareParams.dx, compareParams.dy, CMP.rotA, CMP.rotB].every((amount) => amount === 0);

export const boardsLieApart = (): boolean => shownSheets()?.boardsLieApart?.() ?? false;

/** Asks for no comparison of features that is still to come. */
export const needsAligning = (): boolean => shownSheets()?.isCounted === true && slotsLieAlike() && boardsLieApart();

/**
 * The features were compared where the files put them, which holds under any nudge as long as most of them found their
 * partners there. Where they did not, and the reviewer has moved a side, the comparison was of the wrong places.
 */
const featuresAreMisplaced = (): boolean => !slotsLieAlike() && boardsLieApart();

export const differs = ({ addedCount, removedCount }: CAMLayerCompareStat): boolean => addedCount + removedCount > 0;

/** Equal features are not enough: dark and clear ones may have changed their order. */
function isKnownEqual(n: number): boolean {
  const page = shownSheets()?.pages.at(n - 1);
  const mayDiffer = (stat: CAMLayerCompareStat) => stat.statedChanges.length > 0 || differs(stat);
  if (!page || page.A.length === 0 || !slotsLieAlike() || statsOfPage(n).some(mayDiffer)) return false;
  if (n === 1 && changesBeside().length > 0) return false;
  const [textsA, textsB] = SLOTS.map((slot) => page[slot].map(({ text }) => text).join());
  return textsA === textsB;
}

export const camRegionProvider: RegionProvider = {
  applies: () => shownSheets() !== null && hasPair() && !featuresAreMisplaced(),
  cacheKey: () => `cam${sheetsVersion()}`,
  refine: withFeatures,
  isKnownEqual,
};

export function pageProblem(n: number): string | null {
  const problems = statsOfPage(n).map(({ problem }) => problem);
  if (featuresAreMisplaced() && statsOfPage(n).some(differs)) problems.push(PIXELS_ALONE);
  return problems.filter(Boolean).join(' ') || null;
}
