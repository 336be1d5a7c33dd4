import { type Matrix, scaling, sequence } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { otherSlot, type Slot } from '#core/slots';
import { boardToRaster, CAM_PAGE, fitBoard, type LayerMeta } from '#engines/cam';
import type { SheetLayout } from '#features/compare';
import { CAMState } from '../state/state';
import { everyPageOf, layerToPage, shownSheets } from './sheets';

/** Stands in for the board while the sheet is not a CAM page. */
const NOMINAL_BOARD = { minX: 0, minY: 0, maxX: 2.5, maxY: 1.5 };

/** A CAM page is the board's fit at any resolution. */
export function boardPixelsPerInch(rasterDpi: number): number | undefined {
  const bounds = CAMState._isActiveCAMSession ? CAMState.activeSharedBoundsInches : null;
  return bounds ? (fitBoard(bounds).scale * rasterDpi) / POINTS_PER_INCH : undefined;
}

function nominalBoardToSheet({ W, H }: SheetLayout): Matrix {
  const sheet = { width: W, height: H, margin: (CAM_PAGE.margin * W) / CAM_PAGE.width };
  const fit = fitBoard(CAMState.activeSharedBoundsInches ?? NOMINAL_BOARD, sheet);
  return boardToRaster(fit, POINTS_PER_INCH, { mirrored: CAMState.mirrorX });
}

/**
 * From inches of one revision to points of page n, with the mirroring and the offset that the page was drawn with.
 * `side` matters on a composite page, whose layers differ in it, and without a page.
 */
export function boardToCAMPage(n: number | null, slot: Slot, side?: LayerMeta['side']): Matrix | undefined {
  const sheets = shownSheets();
  if (!sheets) return undefined;
  const page = n === null ? undefined : everyPageOf(sheets).at(n - 1);
  const [layer] = page && !page.isComposite ? [...page[slot], ...page[otherSlot(slot)]] : [];
  const { framing } = sheets;
  const isBottom = layer ? framing.bottomLayers.has(layer.id) : side === 'bottom';
  return layerToPage(framing, POINTS_PER_INCH, framing.offsets[slot], isBottom);
}

/** The same on to the raster, with the turns that the slot has been given since. */
export function boardToSheet(n: number, layout: SheetLayout, slot: Slot, side?: LayerMeta['side']): Matrix {
  const toPage = boardToCAMPage(n, slot, side);
  const placed = layout[slot] ?? layout[otherSlot(slot)];
  return toPage && placed ? sequence(toPage, placed.toSheet) : nominalBoardToSheet(layout);
}

/** From pixels of a CAM page at `dpi` to the raster. */
export const pageToSheet = (dpi: number, toSheet: Matrix): Matrix => sequence(scaling(POINTS_PER_INCH / dpi), toSheet);
