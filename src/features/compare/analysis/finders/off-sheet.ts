/** Finds what differs where an alignment has moved a page past the sheet's edge, and the raster does not reach. */
import { groupBy } from '#core/collections';
import { type Box, boxCentre, boxEncloses, boxToRect, includeBox, padBox, type Rect, rectToBox } from '#core/geometry';
import { invert, multiply, scaling, sequence, transformBox, translation } from '#core/matrix';
import { type DiffRegion, joinRegions, kindOf, RASTER_CEILINGS } from '#engines/raster';
import { runPixelDiff } from '#platform/pixel-diff';
import { drawPair } from '../draw-pair';
import { noisyAreas } from '../render-page';
import type { SheetLayout } from '../sheet-layout';
import { type Finder, isByPixels, type PagePair } from './finder';
import { rectOnSheet, unshown, wholeSheetRegion } from './rows';

/** The strips round the sheet are mostly empty, and need not cost another whole comparison. */
const SHARE_OF_DPI = 0.5;
/** A page that was moved so far off that a full raster would be coarser can only be put right by hand. */
const LEAST_DPI = 20;
/** Page sizes are rounded up to whole pixels. */
const ROUNDING_PX = 1;

const TOO_FAR = 'A page lies far off the sheet: reset the alignment.';
const FINDING = 'Beyond the edge of the sheet, since the pages were aligned';

interface Surroundings {
  /** The pages on a coarser raster that holds all of them. */
  layout: SheetLayout;
  /** The sheet on it. */
  sheet: Rect;
}

function reachOf({ A, B, W, H }: SheetLayout): Box {
  const reach = { minX: 0, minY: 0, maxX: W, maxY: H };
  for (const placed of [A, B]) {
    if (placed)
      includeBox(
        reach,
        transformBox(placed.toSheet, rectToBox({ x: 0, y: 0, w: placed.size.width, h: placed.size.height })),
      );
  }
  return reach;
}

/** The side of the sheet that something lies beyond: at a corner, the one that it is farther from. */
function sideOf(piece: Rect, sheet: Rect): number {
  const { x, y } = boxCentre(rectToBox(piece));
  const { minX, minY, maxX, maxY } = rectToBox(sheet);
  const distances = [minX - x, minY - y, x - maxX, y - maxY];
  return distances.indexOf(Math.max(...distances));
}

/** What differs around the sheet. */
async function compareAround(
  { layout, sheet }: Surroundings,
  pair: PagePair,
  signal: AbortSignal,
): Promise<DiffRegion[]> {
  const { A, B, imageAreas } = await drawPair(pair.n, layout, signal);
  const images = noisyAreas(layout, imageAreas);
  return (await runPixelDiff(A, B, { ...pair.options, dpi: layout.dpi, ignore: [sheet], images })).regions;
}

/** Each side of the sheet is one row: of a scan, the edge of its paper lies there in many pieces. */
export const findChangesOffSheet: Finder = async (pair, found, signal) => {
  const { layout } = pair;
  const { A, B, W, H, dpi } = layout;
  if (!A || !B || !isByPixels(pair)) return undefined;
  const sheet = { x: 0, y: 0, w: W, h: H };
  const reach = reachOf(layout);
  if (boxEncloses(padBox(rectToBox(sheet), ROUNDING_PX), reach)) return undefined;
  const [width, height] = [reach.maxX - reach.minX, reach.maxY - reach.minY];
  const { MAXDIM } = RASTER_CEILINGS.perf;
  const scale = Math.min(SHARE_OF_DPI, MAXDIM / Math.max(width, height));
  if (dpi * scale < Math.min(LEAST_DPI, dpi * SHARE_OF_DPI)) {
    return { rows: [...found, { ...wholeSheetRegion(TOO_FAR, layout), fingerprint: 'too far' }] };
  }
  const move = sequence(translation(-reach.minX, -reach.minY), scaling(scale));
  const sheetOnWider = boxToRect(padBox(transformBox(move, rectToBox(sheet)), ROUNDING_PX));
  const wider = {
    dpi: dpi * scale,
    W: Math.ceil(width * scale),
    H: Math.ceil(height * scale),
    A: { ...A, toSheet: multiply(move, A.toSheet) },
    B: { ...B, toSheet: multiply(move, B.toSheet) },
  };
  const pieces = await compareAround({ layout: wider, sheet: sheetOnWider }, pair, signal);
  const beyondSheet = [...groupBy(pieces, (piece) => sideOf(piece, sheetOnWider)).values()].map((beyond) => {
    const joined = beyond.reduce(joinRegions);
    return {
      ...joined,
      ...rectOnSheet(transformBox(invert(move), rectToBox(joined)), layout),
      dpi,
      kind: kindOf(joined.onlyA, joined.onlyB),
      subBoxes: [],
      onlyA: Math.round(joined.onlyA / scale ** 2),
      onlyB: Math.round(joined.onlyB / scale ** 2),
      ...unshown(FINDING),
      fingerprint: 'off the sheet',
      goesByInk: true,
    };
  });
  return { rows: [...found, ...beyondSheet] };
};
