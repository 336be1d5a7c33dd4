/** Brings the exact feature differences of a page together with what its pixels show. */
import { boxCentre, boxesOverlap, boxToRect, padBox, rectContains, rectToBox } from '#core/geometry';
import { transformBox } from '#core/matrix';
import type { DiffRegion } from '#engines/raster';
import { CMP, compareParams, hasPair, type RegionProvider, type RegionRequest } from '#features/compare';
import { kindOf } from '../state/layers';
import { describeHiddenChange } from '../state/passed-over';
import type { CAMRegion } from '../state/state';
import { pageToSheet } from './board-mapping';
import { sheetsVersion, shownSheets, statsOfPage } from './sheets';

const LEAST_SIDE_PX = 12;
const SAME_CHANGE_PX = 8;
const MAX_SPECK_PIXELS = 64;
const CLEAR_POLARITY = /LPC\s*\*/;

function placed({ sa, sb, ...region }: CAMRegion, { layout, dpi }: RegionRequest): DiffRegion[] {
  const page = layout.A ?? layout.B;
  if (!page) return [];
  const box = boxToRect(transformBox(pageToSheet(region.dpi, page.toSheet), rectToBox(region)));
  const [w, h] = [box.w, box.h].map((side) => Math.max(LEAST_SIDE_PX, Math.round(side)));
  const [x, y] = [box.x + (box.w - w) / 2, box.y + (box.h - h) / 2].map(Math.round);
  return [{ ...region, x, y, w, h, dpi, onlyA: sa, onlyB: sb, subBoxes: [] }];
}

function featureRegions(request: RegionRequest): DiffRegion[] {
  const isIgnored = (region: DiffRegion) =>
    request.ignore.some((zone) => rectContains(zone, boxCentre(rectToBox(region))));
  return statsOfPage(request.n)
    .flatMap(({ regions }) => regions.flatMap((region) => placed(region, request)))
    .filter((region) => !isIgnored(region));
}

/** A feature that the pixels show only names that region; one too small or too hidden for them is listed itself. */
function mergeWithPixels(found: readonly DiffRegion[], features: readonly DiffRegion[]): DiffRegion[] {
  // Smallest first, so that a track is named rather than the pour around it.
  const reaches = features
    .toSorted((a, b) => a.w * a.h - b.w * b.h)
    .map((feature) => ({ feature, box: padBox(rectToBox(feature), SAME_CHANGE_PX) }));
  const unseen = new Set(features);
  const named = found.map((region) => {
    const box = rectToBox(region);
    const near = reaches.filter((reach) => boxesOverlap(reach.box, box)).map(({ feature }) => feature);
    for (const feature of near) unseen.delete(feature);
    const source = near.find(({ kind }) => kind === region.kind) ?? near.at(0);
    if (!source) return region;
    const { dxfLayer = source.dxfLayer, dxfSummary = source.dxfSummary, note = source.note } = region;
    return { ...region, dxfLayer, dxfSummary, note };
  });
  return [...named, ...unseen];
}

/** The features were compared where the files put them; a nudge or a skew says that they belong elsewhere. */
function slotsLieAlike(): boolean {
  const sameTurns = CMP.degA === CMP.degB && CMP.mirrorXA === CMP.mirrorXB && CMP.mirrorYA === CMP.mirrorYB;
  return sameTurns && [compareParams.dx, compareParams.dy, CMP.rotA, CMP.rotB].every((amount) => amount === 0);
}

/** Equal features can still make another picture, when dark and clear come in another order. */
function withoutPixels(request: RegionRequest): DiffRegion[] | undefined {
  const page = shownSheets()?.pages.at(request.n - 1);
  const regions = featureRegions(request);
  return regions.length > 0 || page?.A.at(0)?.text === page?.B.at(0)?.text ? regions : undefined;
}

/**
 * An arc that was exported again a few nanometres off gets other edge pixels. Such specks are dropped only where they
 * cannot be a change: every feature of the page has its match, and none is clear, so their order does not matter.
 */
function withoutEdgeNoise(found: DiffRegion[], n: number): DiffRegion[] {
  const stats = statsOfPage(n);
  const page = shownSheets()?.pages.at(n - 1);
  const allMatch = stats.length > 0 && stats.every(({ addedCount, removedCount }) => addedCount + removedCount === 0);
  if (!allMatch || !page || [...page.A, ...page.B].some(({ text }) => CLEAR_POLARITY.test(text))) return found;
  return found.filter(({ onlyA, onlyB }) => onlyA + onlyB > MAX_SPECK_PIXELS);
}

export const camRegionProvider: RegionProvider = {
  applies: () => shownSheets() !== null && hasPair() && slotsLieAlike(),
  cacheKey: () => `cam${sheetsVersion()}`,
  refine: (found, request) => mergeWithPixels(withoutEdgeNoise(found, request.n), featureRegions(request)),
  withoutPixels,
};

export function pageProblem(n: number): string | null {
  const sheets = shownSheets();
  // Layers that were opened by themselves have no feature comparison to carry their problem.
  const loose = sheets?.layout === 'loose' ? sheets.pages[0] : undefined;
  const problems = loose
    ? loose.A.map((a) => describeHiddenChange(a, loose.B.find((b) => kindOf(b) === kindOf(a)) ?? null))
    : statsOfPage(n).map(({ problem }) => problem);
  return problems.filter(Boolean).join(' ') || null;
}
